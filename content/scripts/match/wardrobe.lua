-- The clothes and colours of fighters. The choices of players are saved. Bots wear random clothes.

local lines = require "framework/lines"
local Settings = engine.Settings
local wardrobe = {}

--- All items of clothing, in the rows of the wardrobe menu. An item consists of pieces. Each piece lists the bone to
-- which it is attached, its slot on the body, and its template. With `along`, it points from one bone to another. To
-- add an item, create its template and add a line here with an `id` of its own.
wardrobe.rows = {
    {name = "Head", items = {
        {id = 101, name = "Propeller cap", pieces = {{"kHead", "kHead", "skins/propeller_cap"}}},
    }},
    {name = "Body", items = {
        {id = 201, name = "Cape", pieces = {{"kNeck", "kBack", "skins/cape"}}},
        {id = 202, name = "Hot dog", pieces = {{"kTorso", "kBack", "skins/hot_dog", along = {"kHip", "kNeck"}}}},
    }},
    {name = "Hands", items = {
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
    {name = "Trail", items = {
        {id = 401, name = "Sparks", isEffect = true, pieces = {{"kHip", "kFxBack", "skins/effects/sparks"}}},
    }},
}
wardrobe.colors = {"yellow", "blue", "red", "green"}

local function GetBone(name) return game.SkinPartType[name] end
local function GetSlot(name) return game.SkinBigPartType[name] end

local items = {} -- by id
for _, row in ipairs(wardrobe.rows) do
    lines.Keep(row.items, function(item)
        local name = item.name or "An item without a name"
        if not item.id then error(name .. " needs an `id`", 0) end
        if items[item.id] then error(("%s and %s have the same id, %d"):format(name, items[item.id].name, item.id), 0) end
        for _, piece in ipairs(item.pieces) do
            GetBone(piece[1])
            GetSlot(piece[2])
            if not engine.Assets.Has(piece[3]) then error(("%s: there is no content/%s.json"):format(name, piece[3]), 0) end
        end
        items[item.id], item.row = item, row
    end)
end

--- Returns the first fighter in the match for which `matches` returns true.
local function FindFighter(matches)
    local fighters = game.MultiplayerManager.Instance.PlayerControllers
    for slot = 1, #fighters do
        if fighters[slot] and matches(fighters[slot]) then return fighters[slot] end
    end
end

local function GetSkinManager(fighter) return fighter:GetComponent(game.SkinManager) end

--- Returns the item that a fighter wears from this row, if any. An effect counts as soon as it is chosen, although it
-- takes a while to load.
function wardrobe.GetWornItem(fighter, row)
    local manager = GetSkinManager(fighter)
    for _, item in ipairs(row.items) do
        if item.isEffect and item.pieces[1][3] == manager.wanted_fx then return item end
    end
    local worn = manager.skin_part_dict_
    for slot = 1, #worn do
        local item = worn[slot] and items[worn[slot].shop_item_id_]
        if item and item.row == row then return item end
    end
end

--- Puts on an item and takes off the previous one from the same row. If `item` is nil, the fighter wears
-- nothing from this row.
function wardrobe.Wear(fighter, row, item)
    local manager, oldItem = GetSkinManager(fighter), wardrobe.GetWornItem(fighter, row)
    if oldItem == item then return end
    if oldItem and oldItem.isEffect then manager:ClearFx() end
    for _, piece in ipairs(oldItem and not oldItem.isEffect and oldItem.pieces or {}) do manager:DelSkinPart(piece[2]) end
    for _, piece in ipairs(item and item.pieces or {}) do
        local wear = item.isEffect and manager.LoadFX or manager.AddSkinPart
        local works, problem = pcall(wear, manager, piece[1], piece[3], item.id, piece[2])
        if not works then lines.Complain(problem) end -- the game can go on without this item
    end
end

--- Hides the body lines that a costume covers. Otherwise they would be visible where the costume bends.
local function HideCoveredLines(manager)
    local covering = {}
    for slot = 1, #manager.skin_part_dict_ do
        local part = manager.skin_part_dict_[slot]
        if part and part.skin_part_ == GetBone "kTorso" then covering[part.skin_part_] = part end
    end
    game.LineSkins(manager.object:Find("line_renderers"), manager.physics_bone_dict_):UpdateLines(covering)
end

--- Called for each piece that was put on. Makes it turn with its bone, or point along the body.
function wardrobe.OnPieceAdded(manager, slot, id)
    local part, item = manager.skin_part_dict_[slot], items[id]
    if not part.go_ then return end
    local along
    for _, piece in ipairs(item and item.pieces or {}) do -- other scripts may use ids that aren't in this list
        if GetSlot(piece[2]) == slot then along = piece.along end
    end
    for _, follower in ipairs(part.go_:GetComponentsInChildren(game.FollowRotation, true)) do
        follower.target = manager.physics_bone_dict_[part.skin_part_]
    end
    for _, pointer in ipairs(item and part.go_:GetComponentsInChildren(game.AttachmentRotation, true) or {}) do
        pointer.from = manager.skeleton_bone_dict_[GetBone(along[1])]
        pointer.to = manager.skeleton_bone_dict_[GetBone(along[2])]
    end
    HideCoveredLines(manager)
end

--- Called when a slot on the body becomes empty.
function wardrobe.OnPieceRemoved(manager) HideCoveredLines(manager) end

-- --- Colours

-- Every fighter has a different one, so that players can tell them apart. In online matches the colour
-- depends on the slot, so that "the red one" is the same fighter on all devices.

local function IsOnline() return game.MatchmakingHandler.IsNetworkMatch end

function wardrobe.GetColor(fighter) return GetSkinManager(fighter).color_material_name_ end

local function FindWearer(color)
    local fighter = FindFighter(function(fighter) return wardrobe.GetColor(fighter) == color end)
    return fighter and GetSkinManager(fighter)
end

--- Changes the colour of a fighter. If another fighter has it, the two swap their colours.
function wardrobe.SetColor(fighter, color)
    if IsOnline() then return end
    local manager, other = GetSkinManager(fighter), FindWearer(color)
    if other == manager then return end
    if other then other:SetColorMaterial(manager.color_material_name_, 0) end
    manager:SetColorMaterial(color, 0)
end

--- Gives a new fighter the colour that it wants. If another fighter has it, it gets the next free one.
local function AssignFreeColor(manager, preferred)
    for _, color in ipairs {preferred, unpack(wardrobe.colors)} do
        if not FindWearer(color) then
            manager:SetLineMaterialDir("materials")
            manager.color_material_name_ = color
            manager:GetComponent(game.CharacterInformation):SetCharMaterial(engine.Assets.Load("materials/" .. color))
            return
        end
    end
end

-- --- Trying on clothes

--- Stores the current clothes, so that `UndoTryingOn` can bring them back. It also loads all effects in advance,
-- because that takes a while.
function wardrobe.BeginTryingOn(fighter)
    local manager = GetSkinManager(fighter)
    manager:SaveWear()
    for _, item in pairs(items) do
        for _, piece in ipairs(item.isEffect and item.pieces or {}) do
            manager:PreLoadFX(piece[1], piece[3], item.id, piece[2])
        end
    end
end

--- Brings back the clothes and the colour from the last call of `BeginTryingOn`.
function wardrobe.UndoTryingOn(fighter)
    local manager = GetSkinManager(fighter)
    for _, row in ipairs(wardrobe.rows) do wardrobe.Wear(fighter, row, nil) end
    wardrobe.SetColor(fighter, manager.color_material_name_pre) -- if another fighter has this colour now, they swap
    manager:RestoreWear()
end

-- --- Saving

-- The setting begins with the colour. For each piece follow its bone, its item and its slot, in the game's own
-- format.

--- Returns the name of the setting for a fighter. In online matches, the player of this device can be in any slot, but
-- always uses the first setting.
local function GetSettingsKey(fighter) return "Wear" .. (IsOnline() and 1 or fighter.playerID + 1) end
local function GetSavedColor(fighter) return Settings.GetString(GetSettingsKey(fighter)):match "^%a+" end

function wardrobe.Save(fighter)
    local manager = GetSkinManager(fighter)
    local pieces = manager:GetSaveSkinPartType()
    local effects = manager:GetSaveFXPartType()
    local texts = {IsOnline() and GetSavedColor(fighter) or manager.color_material_name_}
    for _, list in ipairs {pieces, effects} do
        for _, piece in ipairs(list) do texts[#texts + 1] = piece end
    end
    Settings.SetString(GetSettingsKey(fighter), table.concat(texts, " "))
end

--- Returns the ids of all items that a fighter wears, as a text for other devices.
function wardrobe.GetItemIds(fighter)
    local ids = {}
    for _, row in ipairs(wardrobe.rows) do
        local item = wardrobe.GetWornItem(fighter, row)
        if item then ids[#ids + 1] = item.id end
    end
    return table.concat(ids, " ")
end

--- Makes a fighter wear the items with these ids, and nothing else. Unknown ids are ignored.
function wardrobe.WearItems(fighter, ids)
    local chosen = {}
    for id in ids:gmatch "%d+" do
        local item = items[tonumber(id)]
        if item then chosen[item.row] = item end
    end
    for _, row in ipairs(wardrobe.rows) do wardrobe.Wear(fighter, row, chosen[row]) end
end

local function IsWornBySomebody(row, item)
    return FindFighter(function(fighter) return wardrobe.GetWornItem(fighter, row) == item end) ~= nil
end

local outfits = {} -- clothes of the bots, by slot

--- Chooses random clothes for a bot, which are different each time. It doesn't use the game's random numbers, because
-- those would then change the course of fights.
local function ChooseOutfit()
    local outfit, count = {}, Settings.GetInt("Outfits") + 1
    Settings.SetInt("Outfits", count)
    math.randomseed(count)
    for _, row in ipairs(wardrobe.rows) do
        local item = row.items[math.random(3 * #row.items)] -- two thirds of the bots wear nothing from a row
        if item and not IsWornBySomebody(row, item) then outfit[#outfit + 1] = item end
    end
    return outfit
end

local function DressBot(fighter)
    local slot = fighter.playerID
    outfits[slot] = outfits[slot] or ChooseOutfit()
    for _, item in ipairs(outfits[slot]) do wardrobe.Wear(fighter, item.row, item) end
end

--- Dresses a new fighter. Players get the clothes that they saved, and bots random ones. A remote fighter wears what
-- its device has reported, and keeps that if this device takes over its control.
function wardrobe.DressNewFighter(fighter, isPerson, online)
    local savedColor = isPerson and not IsOnline() and GetSavedColor(fighter)
    AssignFreeColor(GetSkinManager(fighter), savedColor or wardrobe.colors[fighter.playerID + 1])
    if online and (online.isRemote or online.clothes) then return wardrobe.WearItems(fighter, online.clothes or "") end
    if not isPerson then return DressBot(fighter) end
    wardrobe.WearItems(fighter, Settings.GetString(GetSettingsKey(fighter)):gsub("%d+_(%d+)_%d+", "%1"))
end

return wardrobe
