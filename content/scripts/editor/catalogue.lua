-- What home-made maps are made of, by numbers and names, and how it is set going.

local Levels = game.LevelEditor.WorkshopLevelManager
local catalogue = {}

--- Stored maps know a theme by its place here, counted from 0: put new ones at the end.
catalogue.themes = {"winter", "meadow"}

--- What the level editor offers, in this order, and what it is called there.
catalogue.things = {
    {"GROUND", "Ground"},
    {"PLATFORM", "Platform"},
    {"BLINK", "Blinker"},
    {"PLANK", "Plank"},
    {"CRATE", "Crate"},
    {"SPIKE", "Spikes"},
    {"BLADE", "Saw"},
    {"ICE", "Ice"},
    {"MELON", "Melon"},
    {"MUSHROOM", "Mushroom"},
    {"CACTUS", "Cactus"},
    {"BELT", "Belt"},
    {"PUMPKIN", "Pumpkin"},
}

--- For people: of a weapon it is that of its file.
function catalogue.LabelOf(name)
    for _, thing in ipairs(catalogue.things) do
        if thing[1] == name then return thing[2] end
    end
    return (name:match("([^/]+)$"):gsub("_", " "):gsub("^%l", string.upper))
end

CSCallback = CSCallback or {}

--- For the editor. Whoever builds is in no match any more: the others go on.
function CSCallback.OnLeaveMatch()
    require("online/match").Leave()
    require("match/rounds").Stop()
end
function CSCallback.OnLevelEditorOpened() require("editor/editor").Open() end
function CSCallback.OnLevelEditorClosed() require("editor/editor").Close() end

function CSCallback.GetThemePathById(number)
    return "themes/" .. (catalogue.themes[number + 1] or "meadow") -- other games may know more of them
end

function CSCallback.GetThemeIdByPath(path)
    for place, name in ipairs(catalogue.themes) do
        if path == name or path == "themes/" .. name then return place - 1 end
    end
    return 0
end

function CSCallback.GetThemeCount() return #catalogue.themes end

--- Plants come hidden, in the middle of their block. They belong on top of it, here and there.
function catalogue.Plant(block)
    local size, planted = block.lossyScale, 0
    for i = 0, block.childCount - 1 do
        local plant = block:GetChild(i)
        if not plant.activeSelf then
            local aside = (planted * 0.618 % 1 - 0.5) * (math.abs(size.z) - 1)
            planted = planted + 1
            plant.position = block.position + engine.Vector3(1, math.abs(size.y) / 2, aside)
            plant:SetActive(true)
        end
    end
end

--- Saved platforms travel as they were told to. In a match they wait for the fight, which begins on all devices at once,
-- while the map comes sooner to some than to others.
Levels.SetSpawnLevelObjectAction(function(object, record)
    local behaviours = object:GetComponent(game.LevelEditor.EditObjectManager)
    if behaviours then
        behaviours:SetInfo(record.extendInfo)
        if require("match/rounds").phase ~= "travel" then behaviours:Play() end
    end
    if record.ObjectID == "GROUND" then game.LevelEditor.ResourcesManager.Instance:UpdateThemeMaterial(object) end
    if record.HasValidSeed then
        startRoutine(function()
            waitFrame()
            if not engine.Object.IsNull(object) then catalogue.Plant(object) end
        end)
    end
end)

CSharpCallLuaManager = CSharpCallLuaManager or {}

--- A map asks for a character, a door or a flag.
function CSharpCallLuaManager:CreateNpcObject(name, z, y) Levels.CreateNpcObject(name, z, y) end

return catalogue
