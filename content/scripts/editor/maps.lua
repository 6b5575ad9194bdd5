-- The player's own maps: saving them, and the window that lists them.

local sharing = require "editor/sharing"
local Scene, Editor = engine.Scene, game.LevelEditor
local Loader, Utility = Editor.WorkshopMapsLoader, Editor.Utility

local maps = {}
local window, field, say

local function Ask(...) Editor.DialougePanelUI.Instance:GiveChoice(...) end

function maps.Close()
    window:SetActive(false)
    Editor.LevelEditorInputManager.SetNewMouseInputState(true)
end

--- Opens a map in the editor, in place of the one there.
function maps.Load(folder, name)
    local data = Loader.Instance:LoadLevelData(folder, name)
    if not data then return say("This map can't be read") end
    Editor.LevelManager.Instance:ClearLevel(false, true)
    Editor.WorkshopLevelManager.SetNewLoadedLevel(data.levelData)
    Editor.LevelManager.Instance:PopulateLevel()
    Editor.LevelOperationHandler.Instance:ClearCommand()
    field.text = name
    say("Loaded " .. name)
end

local function Share(folder, name, label)
    say("Sending " .. name)
    sharing.Send(folder, name, function(number, problem)
        say(number and ("Friends fetch %s with the number %s"):format(name, number) or "It wasn't shared: " .. problem)
        if number and label then label.text = "No. " .. number end
    end)
end

local function Add(list, folder, name, isOthers)
    local entry = Scene.Copy(engine.Assets.Load("menus/map").root, list)
    local image = Loader.LoadLevelImageData(folder)
    if #image > 0 then entry:Find("picture"):GetComponent(engine.Image).sprite = engine.Sprite.FromPicture(image) end
    entry:GetComponent(Editor.LevelButtonUI):Init(name, isOthers, not isOthers, function()
        maps.Close()
        maps.Load(folder, name)
    end, function()
        Ask("Throw " .. name .. " away for good?", function()
            if not isOthers then sharing.TakeBack(name, function() end) end
            Loader.DeleteMapFiles(folder)
            Scene.Destroy(entry)
        end, "Throw away", function() end, "Keep it")
    end)
    local share = entry:Find("share")
    share:SetActive(not isOthers)
    local label = share:Find("label"):GetComponent(engine.Text)
    if sharing.NumberOf(name) then label.text = "No. " .. sharing.NumberOf(name) end
    share:GetComponent(engine.Button).onClick:AddListener(function() Share(folder, name, label) end)
end

function maps.Open()
    local list = window:Find("box/view/list")
    for i = list.childCount - 1, 0, -1 do Scene.DestroyNow(list:GetChild(i)) end
    for _, found in ipairs(Loader.GetDirectories(Utility.LocalMapsPath)) do
        local folder, name = found:match("^(.*)|(.*)$")
        if name ~= "home" then Add(list, folder, name, false) end -- where matches begin
    end
    for _, found in ipairs(Loader.GetDirectories(Utility.WorkshopMapsPath)) do
        local folder, name = found:match("^(.*)|(.*)$")
        Add(list, folder, name, true)
    end
    window:SetActive(true)
    Editor.LevelEditorInputManager.SetNewMouseInputState(false)
end

local function Keep(name)
    local saved = Loader.SaveLevelData(Utility.LocalMapsPath .. name, name, nil, true)
    say(saved and name .. " is saved. It comes up in tonight's fights." or "It couldn't be saved")
    if saved then maps.Close() end
end

--- Under the name in the field; the window asks for one when there is none.
function maps.Save()
    local name = field.text:gsub("[/\\%c]", " "):match("^%s*(.-)%s*$")
    if name == "" or name:sub(1, 1) == "." then
        maps.Open()
        return say("Give your map a name, then save it")
    end
    Keep(name)
end

local function Fetch()
    local number = window:Find("box/saving/number"):GetComponent(engine.InputField).text:match("%d+")
    if not number then return say("Ask a friend for the number of a map") end
    sharing.Fetch(number, function(problem)
        say(problem and "It didn't come: " .. problem or "There it is, with a blue dot")
        if not problem then maps.Open() end
    end)
end

function maps.Start(to, tell)
    window, say = to, tell
    field = window:Find("box/saving/name"):GetComponent(engine.InputField)
    field.text = ""
    window:Find("box/close"):GetComponent(engine.Button).onClick:AddListener(maps.Close)
    window:Find("box/saving/fetch"):GetComponent(engine.Button).onClick:AddListener(Fetch)
    window:Find("box/saving/keep"):GetComponent(engine.Button).onClick:AddListener(maps.Save)
end

return maps
