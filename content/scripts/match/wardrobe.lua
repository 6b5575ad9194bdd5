-- Manages the clothes and colors of fighters. The clothes of players are saved. Bots wear random clothes.

local validation = require "framework/validation"
local Settings = engine.Settings
local wardrobe = {}

--- The clothes in the wardrobe menu. Each row contains items, and a fighter can wear one item from each row. To add an
-- item, create its templates and add a line here. An item has these fields:
--   id         a number that no other item has
--   name       the name in the menu
--   isEffect   true: the item is an effect, such as a trail of sparks
--   pieces     for each piece: the bone to which it is attached, its slot on the body, and its template; optionally
--              `along`, with the two bones between which the piece points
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

local function GetBoneNumber(boneName) return game.SkinPartType[boneName] end
local function GetSlotNumber(slotName) return game.SkinBigPartType[slotName] end

local items = {} -- by id
local effects = {} -- by template, because the game identifies an effect by its template
for _, row in ipairs(wardrobe.rows) do
    validation.RemoveInvalidEntries(row.items, function(item)
        local name, pieces = item.name, item.pieces
        if not name then error("An item in the wardrobe needs a `name`", 0) end
        if type(item.id) ~= "number" then error(name .. " needs an `id`, which must be a number", 0) end
        if items[item.id] then error(("%s and %s have the same id, %d"):format(name, items[item.id].name, item.id), 0) end
        if type(pieces) ~= "table" or type(pieces[1]) ~= "table" then
            error(name .. ' needs a list of pieces, such as `pieces = {{"kHead", "kHead", "skins/propeller_cap"}}`', 0)
        end
        if item.isEffect then
            local template = pieces[1][3]
            if #pieces > 1 then error(name .. " is an effect, and can only have one piece", 0) end
            if effects[template] then
                error(("%s and %s use the same template, %s; give one of them a copy")
                    :format(name, effects[template], template), 0)
            end
            effects[template] = name
        end
        for _, piece in ipairs(pieces) do
            GetBoneNumber(piece[1]) -- raises an error if the bone doesn't exist
            GetSlotNumber(piece[2])
            if not engine.Assets.Has(piece[3], engine.Template) then
                error(("%s: there is no content/%s.json"):format(name, piece[3]), 0)
            end
        end
        items[item.id], item.row = item, row
    end)
end

--- Returns the first fighter for which `predicate` returns true, or nil.
local function FindFighter(predicate)
    local fighters = game.MultiplayerManager.Instance.PlayerControllers
    for slot = 1, #fighters do
        if fighters[slot] and predicate(fighters[slot]) then return fighters[slot] end
    end
end

local function GetSkinManager(fighter) return fighter:GetComponent(game.SkinManager) end

--- Returns the item from this row that a fighter wears, or nil. Also returns effects that were chosen, but are still
-- being loaded.
function wardrobe.GetWornItem(fighter, menuRow)
    local manager = GetSkinManager(fighter)
    for _, item in ipairs(menuRow.items) do
        if item.isEffect and item.pieces[1][3] == manager.wanted_fx then return item end
    end
    local worn = manager.skin_part_dict_
    for slot = 1, #worn do
        local item = worn[slot] and items[worn[slot].shop_item_id_]
        if item and item.row == menuRow then return item end
    end
end

--- Makes a fighter wear an item instead of the previous one from the same row. If `item` is nil, the fighter wears
-- nothing from this row.
function wardrobe.Wear(fighter, menuRow, item)
    local manager, oldItem = GetSkinManager(fighter), wardrobe.GetWornItem(fighter, menuRow)
    if oldItem == item then return end
    if oldItem and oldItem.isEffect then manager:ClearFx() end
    for _, piece in ipairs(oldItem and not oldItem.isEffect and oldItem.pieces or {}) do manager:DelSkinPart(piece[2]) end
    for _, piece in ipairs(item and item.pieces or {}) do
        local wear = item.isEffect and manager.LoadFX or manager.AddSkinPart
        local works, problem = pcall(wear, manager, piece[1], piece[3], item.id, piece[2])
        if not works then validation.LogError(problem) end -- the game can go on without this item
    end
end

--- Returns the piece of an item that is worn in a slot. Returns nil if the item is unknown, because mods can use other
-- ids.
local function FindPiece(itemId, slot)
    for _, piece in ipairs(items[itemId] and items[itemId].pieces or {}) do
        if GetSlotNumber(piece[2]) == slot then return piece end
    end
end

--- Returns whether a piece covers the torso, like a costume. Other pieces on the torso, such as a backpack, neither point
-- from one bone to another nor bend with the body.
local function CoversTorso(part, slot)
    if part.skin_part_ ~= GetBoneNumber "kTorso" or not part.go_ then return false end
    local piece = FindPiece(part.shop_item_id_, slot)
    return not piece or piece.along or part.go_:GetComponentInChildren("SkinnedMeshRenderer")
end

--- The body of a fighter is drawn with lines. This function hides the lines that a costume covers. Otherwise they would
-- be visible where the costume bends.
local function HideBodyUnderClothes(skinManager)
    local covering = {}
    for slot = 1, #skinManager.skin_part_dict_ do
        local part = skinManager.skin_part_dict_[slot]
        if part and CoversTorso(part, slot) then covering[part.skin_part_] = part end
    end
    game.LineSkins(skinManager.object:Find("line_renderers"), skinManager.physics_bone_dict_):UpdateLines(covering)
end

-- Bones don't turn round with the fighter. The clothes on them follow a child object with this name, which turns round.
local turningObjectName = "facing"

local function SetFacing(turningObject, looksRight)
    turningObject.localEulerAngles = engine.Vector3(0, looksRight and 180 or 0, 0)
end

EventManager.Listen(game.GameRuntime.CharacterForwardChangeEventArgs.EventID, function(arguments, fighter)
    local manager = fighter and GetSkinManager(fighter) -- `fighter` is nil if it was destroyed after it has turned round
    for bone = 1, manager and #manager.physics_bone_dict_ or 0 do
        local turningObject = manager.physics_bone_dict_[bone]:Find(turningObjectName)
        if turningObject then SetFacing(turningObject, arguments.LookingRight) end
    end
end)

--- Called when a fighter has put on a piece of clothing. Makes the piece turn with its bone. If the piece has the field
-- `along`, it points from one bone to another instead.
function wardrobe.OnClothingPieceAdded(skinManager, slot, itemId)
    local part, piece = skinManager.skin_part_dict_[slot], FindPiece(itemId, slot)
    if not part.go_ then
        return validation.LogError(part.skin_asset_name_ .. ".json isn't visible, because the name of its first object "
            .. "doesn't end with _skin_G; if it is an effect, its line in the wardrobe needs `isEffect = true`")
    end
    for _, follower in ipairs(part.go_:GetComponentsInChildren(game.FollowRotation, true)) do
        local bone = skinManager.physics_bone_dict_[part.skin_part_]
        follower.target = bone:Find(turningObjectName) or engine.Scene.New(turningObjectName, bone)
        SetFacing(follower.target, skinManager:GetComponent(game.Controller):GetLookDirection())
    end
    for _, pointer in ipairs(piece and part.go_:GetComponentsInChildren(game.AttachmentRotation, true) or {}) do
        if not piece.along then error(items[itemId].name .. " needs `along`, with the two bones between which it points", 0) end
        pointer.from = skinManager.skeleton_bone_dict_[GetBoneNumber(piece.along[1])]
        pointer.to = skinManager.skeleton_bone_dict_[GetBoneNumber(piece.along[2])]
    end
    HideBodyUnderClothes(skinManager)
end

--- Called when a fighter has taken off a piece of clothing. Shows the lines of the body that were hidden under it.
function wardrobe.OnClothingPieceRemoved(skinManager) HideBodyUnderClothes(skinManager) end

-- --- Colors

-- Every fighter has a different color, so that players can tell them apart. In online matches, the color depends on
-- the slot, so that "the red one" is the same fighter on all devices.

local function IsOnline() return game.MatchmakingHandler.IsNetworkMatch end

function wardrobe.GetColor(fighter) return GetSkinManager(fighter).color_material_name_ end

local function FindFighterByColor(color)
    return FindFighter(function(fighter) return wardrobe.GetColor(fighter) == color end)
end

--- Changes the color of a fighter. If another fighter already has this color, the two fighters swap their colors.
function wardrobe.SetColor(fighter, color)
    if IsOnline() then return end
    local manager, other = GetSkinManager(fighter), FindFighterByColor(color)
    if other == fighter then return end
    if other then GetSkinManager(other):SetColorMaterial(manager.color_material_name_, 0) end
    manager:SetColorMaterial(color, 0)
end

--- Gives a new fighter its preferred color. If another fighter already has that color, or if it belongs to a mod that no
-- longer exists, the fighter gets the next free color.
local function AssignFreeColor(skinManager, preferredColor)
    for _, color in ipairs {preferredColor, unpack(wardrobe.colors)} do
        if engine.Assets.Has("materials/" .. color) and not FindFighterByColor(color) then
            skinManager:SetLineMaterialDir("materials")
            skinManager.color_material_name_ = color
            skinManager:GetComponent(game.CharacterInformation):SetCharMaterial(engine.Assets.Load("materials/" .. color))
            return
        end
    end
end

-- --- Trying on clothes

--- Stores the clothes and the color of a fighter, so that they can be restored later. Also loads all effects in
-- advance, because that takes a while.
function wardrobe.BackUpClothes(fighter)
    local manager = GetSkinManager(fighter)
    manager:SaveWear()
    manager:ClearPreCache() -- a developer may have changed the effects since they were loaded
    for _, item in pairs(items) do
        for _, piece in ipairs(item.isEffect and item.pieces or {}) do
            manager:PreLoadFX(piece[1], piece[3], item.id, piece[2])
        end
    end
end

--- Restores the clothes and the color that the fighter had before trying on others.
function wardrobe.RestoreClothes(fighter)
    local manager = GetSkinManager(fighter)
    for _, row in ipairs(wardrobe.rows) do wardrobe.Wear(fighter, row, nil) end
    wardrobe.SetColor(fighter, manager.color_material_name_pre) -- if another fighter has this color now, they swap
    manager:RestoreWear()
end

-- --- Saving

-- The clothes of each player are saved as one text. It contains the color, followed by the numbers `bone_item_slot`
-- for each piece.

--- Returns the name of the setting that contains a fighter's clothes. In online matches, the player on this device
-- always uses the first setting, but can be in any slot.
local function GetSettingsKey(fighter) return "Wear" .. (IsOnline() and 1 or fighter.playerID + 1) end
local function GetSavedColor(fighter) return Settings.GetString(GetSettingsKey(fighter)):match "^%S+" end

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

--- Returns the ids of all items that a fighter wears, separated by spaces. Online matches send this text to other
-- devices.
function wardrobe.GetWornItemIds(fighter)
    local ids = {}
    for _, row in ipairs(wardrobe.rows) do
        local item = wardrobe.GetWornItem(fighter, row)
        if item then ids[#ids + 1] = item.id end
    end
    return table.concat(ids, " ")
end

--- Makes a fighter wear the items with these ids, and nothing else. `itemIds` is a text with the ids, separated by
-- spaces. Unknown ids are ignored.
function wardrobe.WearItems(fighter, itemIds)
    local chosen = {}
    for id in itemIds:gmatch "%d+" do
        local item = items[tonumber(id)]
        if item then chosen[item.row] = item end
    end
    for _, row in ipairs(wardrobe.rows) do wardrobe.Wear(fighter, row, chosen[row]) end
end

local function IsWornBySomebody(menuRow, item)
    return FindFighter(function(fighter) return wardrobe.GetWornItem(fighter, menuRow) == item end) ~= nil
end

local outfits = {} -- clothes of the bots, by slot

--- Returns random clothes for a bot, which are different each time. A separate random generator is used, so that the
-- clothes don't influence the course of fights.
local function ChooseRandomOutfit()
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
    outfits[slot] = outfits[slot] or ChooseRandomOutfit()
    for _, item in ipairs(outfits[slot]) do wardrobe.Wear(fighter, item.row, item) end
end

--- Dresses a new fighter. Players get the clothes that they saved, and bots get random ones. A remote fighter gets the
-- clothes that its device has reported, and keeps them if this device takes control of it.
function wardrobe.DressNewFighter(fighter, isPerson, onlineData)
    local savedColor = isPerson and not IsOnline() and GetSavedColor(fighter)
    AssignFreeColor(GetSkinManager(fighter), savedColor or wardrobe.colors[fighter.playerID + 1])
    local colorOwner = savedColor and FindFighterByColor(savedColor)
    if colorOwner and not colorOwner.PlayerActions then wardrobe.SetColor(fighter, savedColor) end -- swap with a bot
    if onlineData and (onlineData.isRemote or onlineData.clothes) then
        return wardrobe.WearItems(fighter, onlineData.clothes or "")
    end
    if not isPerson then return DressBot(fighter) end
    local savedItems = Settings.GetString(GetSettingsKey(fighter)):gsub("^%S+", ""):gsub("%d+_(%d+)_%d+", "%1")
    wardrobe.WearItems(fighter, savedItems)
end

return wardrobe
