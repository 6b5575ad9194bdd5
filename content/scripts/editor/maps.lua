-- The player's own maps: saving them, and the window that lists them.

local sharing = require "editor/sharing"
local Scene, Editor, CSCall, Settings = engine.Scene, game.LevelEditor, game.CSCall, engine.Settings
local Loader, Utility = Editor.WorkshopMapsLoader, Editor.Utility

local maps = {}
local window, field, say
local opened = "" -- the map that is being edited, by the name under which it was opened or saved

local function Ask(...) Editor.DialougePanelUI.Instance:GiveChoice(...) end

local function IsBuiltIn(name) return name == "home" or name == "editor" end

function maps.IsOpen() return window.activeSelf end

function maps.Close()
    window:SetActive(false)
    Editor.LevelEditorInputManager.SetNewMouseInputState(true)
end

-- --- The unfinished one. Whoever leaves, or whose machine stops, finds the editor as it was.

local draft = "draft"
local kept, untilKept = 0, 0

function maps.KeepDraft()
    Loader.Instance:SaveTempLevel(draft)
    Settings.SetString("EditedMap", opened)
end

--- What is there now belongs to this map, or to none yet.
local function Call(name)
    opened, field.text = name, name
    maps.KeepDraft()
end

--- What is built next is another map.
function maps.Forget() Call "" end

--- Every frame.
function maps.Update()
    untilKept = untilKept - engine.Time.unscaledDeltaTime
    local changes = Editor.LevelOperationHandler.Instance.CommandCount
    if untilKept > 0 or changes == kept then return end
    kept, untilKept = changes, 10
    maps.KeepDraft()
end

-- --- Opening

--- Opens a map in the editor, in place of the one there.
function maps.Load(folder, name)
    local data = Loader.Instance:LoadLevelData(folder, name)
    if not data then return say("This map can't be read") end
    Editor.LevelManager.Instance:ClearLevel(false, true)
    Editor.WorkshopLevelManager.SetNewLoadedLevel(data.levelData)
    Editor.LevelManager.Instance:PopulateLevel()
    Editor.LevelOperationHandler.Instance:ClearCommand()
    Editor.ThemeButtonsUI.Instance:SetNewTheme(data.levelData.Theme)
    Call(IsBuiltIn(name) and "" or name)
    kept = 0
    return true
end

local function Share(folder, name, label)
    say("Sending it")
    sharing.Send(folder, name, function(number, problem)
        say(number and "Friends fetch it with the number " .. number or problem)
        if number then label.text = "No. " .. number end
    end)
end

local function ThrowAway(folder, name, isOthers, entry)
    Ask("Throw " .. name .. " away for good?", function()
        if not isOthers then sharing.TakeBack(name, function() end) end
        Loader.DeleteMapFiles(folder)
        Scene.Destroy(entry)
    end, "Throw away", function() end, "Keep it")
end

local function Add(list, folder, name, isOthers)
    local entry = Scene.Copy(engine.Assets.Load("menus/map").root, list)
    local image, bytes = entry:Find("picture"):GetComponent(engine.Image), Loader.LoadLevelImageData(folder)
    if #bytes > 0 then image.sprite, image.color = engine.Sprite.FromPicture(bytes), engine.Color(1, 1, 1, 1) end
    local title = IsBuiltIn(name) and Language.Say("An example") or isOthers and Language.Say("No. " .. name) or name
    entry:GetComponent(Editor.LevelButtonUI):Init(title, isOthers, not isOthers, function()
        maps.Close()
        if maps.Load(folder, isOthers and "" or name) then say("") end
    end, function() ThrowAway(folder, name, isOthers, entry) end)
    entry:Find("delete"):SetActive(not IsBuiltIn(name))
    local share = entry:Find("share")
    share:SetActive(not isOthers and not IsBuiltIn(name))
    local label = share:Find("label"):GetComponent(engine.Text)
    if sharing.NumberOf(name) then label.text = "No. " .. sharing.NumberOf(name) end
    share:GetComponent(engine.Button).onClick:AddListener(function() Share(folder, name, label) end)
end

--- All below the folder but the one in which matches begin, the newest first.
local function Find(root)
    local found = {}
    for _, entry in ipairs(Loader.GetDirectories(root)) do
        local folder, name = entry:match("^(.*)|(.*)$")
        local file = CSCall.GetBinFilePath(folder)
        local isThere, time = pcall(CSCall.LastWriteTime, file)
        if isThere and name ~= "home" then found[#found + 1] = {folder = folder, name = name, time = IsBuiltIn(name) and 0 or time} end
    end
    table.sort(found, function(a, b) return a.time > b.time end)
    return found
end

function maps.Open()
    local list = window:Find("box/view/list")
    for i = list.childCount - 1, 0, -1 do Scene.DestroyNow(list:GetChild(i)) end
    for _, map in ipairs(Find(Utility.LocalMapsPath)) do Add(list, map.folder, map.name, false) end
    for _, map in ipairs(Find(Utility.WorkshopMapsPath)) do Add(list, map.folder, map.name, true) end
    window:SetActive(true)
    Editor.LevelEditorInputManager.SetNewMouseInputState(false)
end

-- --- Saving

local function IsTaken(name) return CSCall.CheckHome(name) end

local function Keep(name)
    local isSaved = Loader.SaveLevelData(Utility.LocalMapsPath .. name, name, nil, true)
    say(isSaved and name .. " is saved, and comes up in your fights" or "It couldn't be saved")
    if not isSaved then return end
    Call(name)
    maps.Close()
end

--- For who has no keyboard at hand.
local function FreeName()
    local number = 1
    while IsTaken("Arena " .. number) do number = number + 1 end
    return "Arena " .. number
end

--- Under the name in the field; the window asks for one when there is none.
function maps.Save()
    local name = field.text:gsub("[/\\%c]", " "):match("^%s*(.-)%s*$")
    if name == "" or name:sub(1, 1) == "." or IsBuiltIn(name) then
        maps.Open()
        field.text = FreeName()
        return say("Give your map a name, then save it")
    end
    if name == opened or not IsTaken(name) then return Keep(name) end
    Ask("There is a map called " .. name .. ". Replace it?", function() Keep(name) end, "Replace", function() end, "Keep it")
end

local function Fetch()
    local number = window:Find("box/saving/number"):GetComponent(engine.InputField).text:match("%d+")
    if not number then return say("Ask a friend for the number of a map") end
    sharing.Fetch(number, function(problem)
        say(problem or "There it is, with a blue dot")
        if not problem then maps.Open() end
    end)
end

function maps.Start(to, tell)
    window, say = to, tell
    field = window:Find("box/saving/name"):GetComponent(engine.InputField)
    window:Find("box/close"):GetComponent(engine.Button).onClick:AddListener(maps.Close)
    window:Find("box/saving/fetch"):GetComponent(engine.Button).onClick:AddListener(Fetch)
    window:Find("box/saving/keep"):GetComponent(engine.Button).onClick:AddListener(maps.Save)
    window:GetComponent(engine.Menu).onBack:AddListener(maps.Close)
    CSCall.SetDefaultHome(false)
    local folder = Utility.TempMapsPath .. draft
    if CSCall.IsDirectoryExists(folder) then maps.Load(folder, Settings.GetString("EditedMap")) end
end

return maps
