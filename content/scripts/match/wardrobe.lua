-- What fighters can wear, and who wears what. People find their things again the next time; computer opponents take
-- whatever hangs there.

local lines = require "framework/lines"
local Settings = engine.Settings
local wardrobe = {}

--- Row by row, as the wardrobe shows them. The pieces of a thing say on which bone they hang, in which place they are
-- worn, and which template they are; some lie `along` the way from one bone to another. To add a thing, draw it and give
-- it a line here with a number of its own.
wardrobe.rows = {
    {name = "Head", things = {
        {id = 101, name = "Propeller cap", pieces = {{"kHead", "kHead", "skins/propeller_cap"}}},
    }},
    {name = "Body", things = {
        {id = 201, name = "Cape", pieces = {{"kNeck", "kBack", "skins/cape"}}},
        {id = 202, name = "Hot dog", pieces = {{"kTorso", "kBack", "skins/hot_dog", along = {"kHip", "kNeck"}}}},
    }},
    {name = "Hands", things = {
        {id = 301, name = "Boxing gloves", pieces = {
            {"kHandLeft", "kLeftHand", "skins/boxing_glove_left"}, {"kHandRight", "kRightHand", "skins/boxing_glove_right"},
        }},
        {id = 302, name = "Foam finger", pieces = {
            {"kHandRight", "kRightHand", "skins/foam_finger", along = {"kElbowRight", "kHandRight"}},
        }},
        {id = 303, name = "Wristbands", pieces = {
            {"kHandLeft", "kLeftHand", "skins/wristband_left", along = {"kElbowLeft", "kHandLeft"}},
            {"kHandRight", "kRightHand", "skins/wristband_right", along = {"kElbowRight", "kHandRight"}},
        }},
    }},
    {name = "Trail", things = {
        {id = 401, name = "Sparks", isEffect = true, pieces = {{"kHip", "kFxBack", "skins/effects/sparks"}}},
    }},
}
wardrobe.colors = {"yellow", "blue", "red", "green"}

local function Bone(name) return game.SkinPartType[name] end
local function Place(name) return game.SkinBigPartType[name] end

local things = {} -- by number
for _, row in ipairs(wardrobe.rows) do
    lines.Keep(row.things, function(thing)
        local name = thing.name or "A thing without a name"
        if not thing.id then error(name .. " needs an `id`", 0) end
        if things[thing.id] then error(("%s and %s have the same id, %d"):format(name, things[thing.id].name, thing.id), 0) end
        for _, piece in ipairs(thing.pieces) do
            Bone(piece[1])
            Place(piece[2])
            if not engine.Assets.Has(piece[3]) then error(("%s: there is no content/%s.json"):format(name, piece[3]), 0) end
        end
        things[thing.id], thing.row = thing, row
    end)
end

--- The first of those in the match of whom that is true.
local function FindPlayer(isTrue)
    local players = game.MultiplayerManager.Instance.PlayerControllers
    for slot = 1, #players do
        if players[slot] and isTrue(players[slot]) then return players[slot] end
    end
end

local function ManagerOf(fighter) return fighter:GetComponent(game.SkinManager) end

--- The thing of that row that is worn, if any. Effects take a while to come, and count from the beginning.
function wardrobe.Worn(fighter, row)
    local manager = ManagerOf(fighter)
    for _, thing in ipairs(row.things) do
        if thing.isEffect and thing.pieces[1][3] == manager.wanted_fx then return thing end
    end
    local worn = manager.skin_part_dict_
    for place = 1, #worn do
        local thing = worn[place] and things[worn[place].shop_item_id_]
        if thing and thing.row == row then return thing end
    end
end

--- Takes off what is worn in that row and puts on another thing, if there is one.
function wardrobe.Wear(fighter, row, thing)
    local manager, before = ManagerOf(fighter), wardrobe.Worn(fighter, row)
    if before == thing then return end
    if before and before.isEffect then manager:ClearFx() end
    for _, piece in ipairs(before and not before.isEffect and before.pieces or {}) do manager:DelSkinPart(piece[2]) end
    for _, piece in ipairs(thing and thing.pieces or {}) do
        local wear = thing.isEffect and manager.LoadFX or manager.AddSkinPart
        local works, problem = pcall(wear, manager, piece[1], piece[3], thing.id, piece[2])
        if not works then lines.Complain(problem) end -- a torn hat is no reason to stay at home
    end
end

--- Lines that a costume covers aren't drawn: they would look out where it bends.
local function HideLines(manager)
    local covering = {}
    for place = 1, #manager.skin_part_dict_ do
        local part = manager.skin_part_dict_[place]
        if part and part.skin_part_ == Bone "kTorso" then covering[part.skin_part_] = part end
    end
    game.LineSkins(manager.object:Find("line_renderers"), manager.physics_bone_dict_):UpdateLines(covering)
end

--- Called by the game for each piece that was put on: some turn with the body, or lie along it.
function wardrobe.Fasten(manager, place, id)
    local part, thing = manager.skin_part_dict_[place], things[id]
    if not part.go_ then return end
    local along
    for _, piece in ipairs(thing and thing.pieces or {}) do -- other scripts may have numbers of their own
        if Place(piece[2]) == place then along = piece.along end
    end
    for _, follower in ipairs(part.go_:GetComponentsInChildren(game.FollowRotation, true)) do
        follower.target = manager.physics_bone_dict_[part.skin_part_]
    end
    for _, pointer in ipairs(thing and part.go_:GetComponentsInChildren(game.AttachmentRotation, true) or {}) do
        pointer.from = manager.skeleton_bone_dict_[Bone(along[1])]
        pointer.to = manager.skeleton_bone_dict_[Bone(along[2])]
    end
    HideLines(manager)
end

--- Called for each place that was emptied.
function wardrobe.Unfasten(manager) HideLines(manager) end

-- Colours: no two fighters have the same, or nobody would know who is who. Online each place has its own, so that all mean
-- the same one by "the red one".

local function IsOnline() return game.MatchmakingHandler.IsNetworkMatch end

function wardrobe.Color(fighter) return ManagerOf(fighter).color_material_name_ end

local function WearerOf(color)
    local player = FindPlayer(function(fighter) return wardrobe.Color(fighter) == color end)
    return player and ManagerOf(player)
end

--- Whoever has that colour gets this fighter's.
function wardrobe.Paint(fighter, color)
    if IsOnline() then return end
    local manager, other = ManagerOf(fighter), WearerOf(color)
    if other == manager then return end
    if other then other:SetColorMaterial(manager.color_material_name_, 0) end
    manager:SetColorMaterial(color, 0)
end

--- The wished colour if nobody has it, or the next free one.
local function TakeColor(manager, wished)
    for _, color in ipairs {wished, unpack(wardrobe.colors)} do
        if not WearerOf(color) then
            manager:SetLineMaterialDir("materials")
            manager.color_material_name_ = color
            manager:GetComponent(game.CharacterInformation):SetCharMaterial(engine.Assets.Load("materials/" .. color))
            return
        end
    end
end

-- Trying on

--- What is worn now, until the next call. Effects take a while to come, so all are brought near before somebody chooses one.
function wardrobe.Remember(fighter)
    local manager = ManagerOf(fighter)
    manager:SaveWear()
    for _, thing in pairs(things) do
        for _, piece in ipairs(thing.isEffect and thing.pieces or {}) do
            manager:PreLoadFX(piece[1], piece[3], thing.id, piece[2])
        end
    end
end

--- As it was at the last call of `Remember`.
function wardrobe.Restore(fighter)
    local manager = ManagerOf(fighter)
    for _, row in ipairs(wardrobe.rows) do wardrobe.Wear(fighter, row, nil) end
    wardrobe.Paint(fighter, manager.color_material_name_pre) -- whoever has that colour by now gives it back
    manager:RestoreWear()
end

-- What is kept: for each piece its bone, thing and place, as the game writes them, and the colour.

--- Online, the one person of this device may sit in any place.
local function KeyOf(fighter) return "Wear" .. (IsOnline() and 1 or fighter.playerID + 1) end
local function KeptColor(fighter) return Settings.GetString(KeyOf(fighter)):match "^%a+" end

function wardrobe.Save(fighter)
    local manager = ManagerOf(fighter)
    local pieces = manager:GetSaveSkinPartType()
    local effects = manager:GetSaveFXPartType()
    local texts = {IsOnline() and KeptColor(fighter) or manager.color_material_name_}
    for _, list in ipairs {pieces, effects} do
        for _, piece in ipairs(list) do texts[#texts + 1] = piece end
    end
    Settings.SetString(KeyOf(fighter), table.concat(texts, " "))
end

--- What is worn, for other devices: the numbers of things.
function wardrobe.Clothes(fighter)
    local numbers = {}
    for _, row in ipairs(wardrobe.rows) do
        local thing = wardrobe.Worn(fighter, row)
        if thing then numbers[#numbers + 1] = thing.id end
    end
    return table.concat(numbers, " ")
end

--- Those things and no others. What is no longer there is left out.
function wardrobe.PutOn(fighter, numbers)
    local chosen = {}
    for number in numbers:gmatch "%d+" do
        local thing = things[tonumber(number)]
        if thing then chosen[thing.row] = thing end
    end
    for _, row in ipairs(wardrobe.rows) do wardrobe.Wear(fighter, row, chosen[row]) end
end

local function IsWorn(row, thing)
    return FindPlayer(function(fighter) return wardrobe.Worn(fighter, row) == thing end) ~= nil
end

local outfits = {} -- of computer opponents, by their place

--- They come in other clothes each evening. The game's own chance is left alone: it decides fights.
local function ChooseOutfit()
    local outfit, count = {}, Settings.GetInt("Outfits") + 1
    Settings.SetInt("Outfits", count)
    math.randomseed(count)
    for _, row in ipairs(wardrobe.rows) do
        local thing = row.things[math.random(3 * #row.things)] -- two thirds of them have nothing there
        if thing and not IsWorn(row, thing) then outfit[#outfit + 1] = thing end
    end
    return outfit
end

local function DressOpponent(fighter)
    local place = fighter.playerID
    outfits[place] = outfits[place] or ChooseOutfit()
    for _, thing in ipairs(outfits[place]) do wardrobe.Wear(fighter, thing.row, thing) end
end

--- Somebody new comes in, a person or not. What others wear, their devices tell, and they stay in it when this one drives
-- them from then on.
function wardrobe.Dress(fighter, isPerson, online)
    local kept = isPerson and not IsOnline() and KeptColor(fighter)
    TakeColor(ManagerOf(fighter), kept or wardrobe.colors[fighter.playerID + 1])
    if online and (online.isRemote or online.clothes) then return wardrobe.PutOn(fighter, online.clothes or "") end
    if not isPerson then return DressOpponent(fighter) end
    wardrobe.PutOn(fighter, Settings.GetString(KeyOf(fighter)):gsub("%d+_(%d+)_%d+", "%1"))
end

return wardrobe
