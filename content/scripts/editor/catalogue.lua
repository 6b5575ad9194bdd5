-- Lists the objects and themes for custom maps, and starts the moving objects of a map when it is played.

local Levels = game.LevelEditor.WorkshopLevelManager
local catalogue = {}

--- Themes of custom maps. Saved maps contain the index of their theme, counted from 0, so new themes must be added at
-- the end.
catalogue.themes = {"winter", "meadow"}

--- Objects in the palette of the level editor, in this order. Each entry consists of the template's name and a label.
catalogue.objects = {
    {"GROUND", "Ground"},
    {"PLATFORM", "Platform"},
    {"BLINK", "Vanishing block"},
    {"PLANK", "Plank"},
    {"CRATE", "Crate"},
    {"SPIKE", "Spikes"},
    {"BLADE", "Saw"},
    {"ICE", "Ice"},
    {"MELON", "Melon"},
    {"MUSHROOM", "Mushroom"},
    {"CACTUS", "Cactus"},
    {"BELT", "Conveyor"},
    {"PUMPKIN", "Pumpkin"},
}

--- Returns the label of an object or weapon for players, for example "Ice gun" for "weapons/ice_gun".
function catalogue.GetLabel(name)
    for _, thing in ipairs(catalogue.objects) do
        if thing[1] == name then return thing[2] end
    end
    return (name:match("([^/]+)$"):gsub("_", " "):gsub("^%l", string.upper))
end

CSCallback = CSCallback or {}

--- Called by the game when a player leaves a match to open the level editor. An online match continues without this
-- player.
function CSCallback.OnLeaveMatch()
    require("online/match").Leave()
    require("match/rounds").StopMatch()
end
function CSCallback.OnLevelEditorOpened() require("editor/editor").SetUp() end
function CSCallback.OnLevelEditorClosed() require("editor/editor").Close() end

function CSCallback.GetThemePathById(number)
    return "themes/" .. (catalogue.themes[number + 1] or "meadow") -- maps can contain unknown themes
end

function CSCallback.GetThemeIdByPath(path)
    for index, name in ipairs(catalogue.themes) do
        if path == name or path == "themes/" .. name then return index - 1 end
    end
    return 0
end

function CSCallback.GetThemeCount() return #catalogue.themes end

--- Shows the plants of a block of ground, and distributes them on its top. The game creates them as inactive children
-- in the middle of the block.
function catalogue.ShowPlants(block)
    local size, plantCount = block.lossyScale, 0
    for i = 0, block.childCount - 1 do
        local plant = block:GetChild(i)
        if not plant.activeSelf then
            local offset = (plantCount * 0.618 % 1 - 0.5) * (math.abs(size.z) - 1)
            plantCount = plantCount + 1
            plant.position = block.position + engine.Vector3(1, math.abs(size.y) / 2, offset)
            plant:SetActive(true)
        end
    end
end

--- Called for each object of a map when the map is played. Starts platforms and other moving objects with their saved
-- settings. In a match, they wait until the fight begins, which happens at the same time on all devices. The map itself
-- may load earlier on some devices than on others.
Levels.SetSpawnLevelObjectAction(function(object, record)
    local behaviours = object:GetComponent(game.LevelEditor.EditObjectManager)
    if behaviours then
        behaviours:SetInfo(record.extendInfo)
        if require("match/rounds").phase ~= "travel" then behaviours:Play() end
    end
    if game.LevelEditor.LevelObject.IsGround(record.ObjectID) then
        game.LevelEditor.ResourcesManager.Instance:UpdateThemeMaterial(object)
    end
    if record.HasValidSeed then
        startRoutine(function()
            waitFrame()
            if not engine.Object.IsNull(object) then catalogue.ShowPlants(object) end
        end)
    end
end)

CSharpCallLuaManager = CSharpCallLuaManager or {}

--- Called by the game for each NPC, door or flag of a map.
function CSharpCallLuaManager:CreateNpcObject(name, z, y) Levels.CreateNpcObject(name, z, y) end

return catalogue
