-- Saves and loads the player's maps, and shows the window that lists them.

local sharing = require "editor/sharing"
local fights = require "match/maps"
local lazyPictures = require "match/lazy_pictures"
local Scene, Editor, CSCall, Settings = engine.Scene, game.LevelEditor, game.CSCall, engine.Settings
local Loader, Utility = Editor.WorkshopMapsLoader, Editor.Utility

local maps = {}
local window, field, say
local opened = "" -- name under which the current map was opened or saved, or "" for a new one

local function Ask(...) Editor.DialougePanelUI.Instance:GiveChoice(...) end

local function IsBuiltIn(name) return name == "home" or name == "editor" end

function maps.IsOpen() return window.activeSelf end

--- Removes all entries from the list of maps. This frees the memory of their pictures.
local function Clear(list)
    for i = 0, list.childCount - 1 do
        list:GetChild(i):SetActive(false)
        Scene.Destroy(list:GetChild(i))
    end
end

function maps.Close()
    window:SetActive(false)
    Clear(window:Find("box/view/list"))
    Editor.LevelEditorInputManager.SetNewInputState(true, true)
end

-- --- The draft: an automatic copy of the unfinished map

-- The draft is loaded when the player opens the editor again, even after a crash.
local draft = Utility.TempMapsPath .. "draft"
-- The level in the draft, the seconds until it is stored again, and whether this worked the last time.
local kept, untilKept, hasRoom = nil, 0, true
local keptAt -- when this game wrote or read the draft
local safe -- the level when the map was last opened or saved

local function Now() return Editor.LevelManager.Instance:CreateCurrentLevelData() end

local function WrittenAt(folder) return fights.GetSaveTime(CSCall.GetBinFilePath(folder)) end

--- Stores the current level as draft. Returns false if it can't be written, or if another game has stored its own draft
-- in the meantime.
function maps.KeepDraft()
    local now = Now()
    if now:IsLike(kept) then return true end
    if (WrittenAt(draft) or keptAt) ~= keptAt then return false end
    if not Loader.SaveLevelData(draft, "", nil, false) then return false end
    kept, keptAt = now, WrittenAt(draft)
    Settings.SetString("EditedMap", opened)
    Settings.SetInt("EditedMapIsSafe", now:IsLike(safe) and 1 or 0)
    Settings.Save()
    return true
end

--- Sets the name of the current map, and stores the draft together with it. "" stands for a new map.
local function Call(name)
    opened, field.text = name, name
    kept = nil
    maps.KeepDraft()
end

--- Must be called when the player begins a new map, so that saving it asks for a new name.
function maps.Forget() Call "" end

--- Called in every frame. Stores the draft every ten seconds.
function maps.Update()
    untilKept = untilKept - engine.Time.unscaledDeltaTime
    if untilKept > 0 then return end
    untilKept = 10
    local hadRoom = hasRoom
    hasRoom = maps.KeepDraft()
    if hadRoom and not hasRoom then say("The disk is full or locked. Nothing can be kept") end
end

--- Calls `open`, which opens another map. Asks the player first if the current map has unsaved changes.
local function Replace(open)
    local now = Now()
    if #now.PlacedObjects + #now.PlacedWeapons == 0 or now:IsLike(safe) then return open() end
    Ask("The map you are building isn't saved. Open another one?", open, "Open it", function() end, "Keep building")
end

-- --- Opening

--- Shows a hint if the map contains objects of a mod that isn't installed. They stay in the map when it is saved.
function maps.TellWhatIsUnseen()
    if Editor.LevelManager.Instance.NumberOfUnknownThings == 0 then return end
    say("Things of a mod that isn't here stay in this map, unseen")
end

local function Show(folder, name)
    local data = Loader.Instance:LoadLevelData(folder, name)
    if not data then return say("This map can't be read") end
    Editor.LevelManager.Instance:ClearLevel(false, true)
    Editor.WorkshopLevelManager.SetNewLoadedLevel(data.levelData)
    Editor.LevelManager.Instance:PopulateLevel()
    game.LevelOperationHandler.Instance:ClearCommand()
    Editor.ThemeButtonsUI.Instance:SetNewTheme(data.levelData.Theme)
    maps.TellWhatIsUnseen()
    return true
end

--- Opens a map from a folder in the editor, and replaces the current one. Returns false if the map can't be read.
function maps.Load(folder, name)
    if not Show(folder, name) then return false end
    safe = Now()
    Call(IsBuiltIn(name) and "" or name)
    return true
end

--- Loads the draft from the last time.
local function OpenDraft()
    opened, kept, untilKept, hasRoom, safe = Settings.GetString("EditedMap"), nil, 10, true, nil
    keptAt = WrittenAt(draft)
    if not keptAt or not Show(draft, opened) then return end
    field.text, kept = opened, Now()
    if Settings.GetInt("EditedMapIsSafe") == 1 then safe = kept end
end

local function Share(folder, name, label)
    say("Sending it")
    sharing.Send(folder, name, function(number, problem)
        say(number and "Friends fetch it with the number " .. number or problem)
        if number and not engine.Object.IsNull(label) then label.text = "No. " .. number end
    end)
end

local function ThrowAway(folder, name, isOthers, entry)
    Ask("Throw " .. name .. " away for good?", function()
        if not isOthers then sharing.TakeBack(name, function() end) end
        Loader.DeleteMapFiles(folder)
        if name == opened and not isOthers then safe = nil end
        Scene.Destroy(entry)
    end, "Throw away", function() end, "Keep it")
end

local function Add(list, folder, name, isOthers)
    local entry = Scene.Copy(engine.Assets.Load("menus/map").root, list)
    local title = IsBuiltIn(name) and Language.Translate("An example") or isOthers and Language.Translate("No. " .. name) or name
    entry:GetComponent(Editor.LevelButtonUI):Init(title, isOthers, not isOthers, function()
        Replace(function()
            maps.Close()
            say("")
            maps.Load(folder, isOthers and "" or name)
        end)
    end, function() ThrowAway(folder, name, isOthers, entry) end)
    entry:Find("delete"):SetActive(not IsBuiltIn(name))
    local share = entry:Find("share")
    share:SetActive(not isOthers and not IsBuiltIn(name))
    local label = share:Find("label"):GetComponent(engine.Text)
    if sharing.NumberOf(name) then label.text = "No. " .. sharing.NumberOf(name) end
    share:GetComponent(engine.Button).onClick:AddListener(function() Share(folder, name, label) end)
    local image = entry:Find("picture"):GetComponent(engine.Image)
    lazyPictures.CallWhenVisible(image, function()
        local picture = Loader.LoadLevelPicture(folder)
        if not picture then return end
        image:SetOwnedSprite(picture)
        image.color = engine.Color(1, 1, 1, 1)
    end)
end

--- Returns all maps in a folder, the newest first. Leaves out "home", which is the map of the home scene.
local function Find(root)
    local found = {}
    for _, map in ipairs(fights.FindMapsInFolder(root)) do
        if IsBuiltIn(map.name) then map.time = 0 end
        if map.name ~= "home" then found[#found + 1] = map end
    end
    table.sort(found, function(a, b) return a.time > b.time end)
    return found
end

function maps.Open()
    local list = window:Find("box/view/list")
    Clear(list)
    for _, map in ipairs(Find(Utility.LocalMapsPath)) do Add(list, map.folder, map.name, false) end
    for _, map in ipairs(Find(Utility.WorkshopMapsPath)) do Add(list, map.folder, map.name, true) end
    window:SetActive(true)
    Editor.LevelEditorInputManager.SetNewInputState(false, false)
end

-- --- Saving

local function IsTaken(name) return WrittenAt(Utility.LocalMapsPath .. name) end

local function Keep(name)
    if not Loader.SaveLevelData(Utility.LocalMapsPath .. name, name, nil, true) then return say("It couldn't be saved") end
    say(name .. " is saved, and comes up in your fights")
    safe = Now()
    fights.PlayNext(name)
    Call(name)
    maps.Close()
end

--- Returns an unused name for a new map, because players with a gamepad or touch screen may have no keyboard.
local function FreeName()
    local number = 1
    while IsTaken("Arena " .. number) do number = number + 1 end
    return "Arena " .. number
end

--- Saves the map under the name in the text field. If this isn't a valid name, opens the window with the list of maps
-- and suggests one.
function maps.Save()
    local name = field.text:gsub("[/\\%c]", " "):match("^%s*(.-)%s*$")
    if name == "" or name:sub(1, 1) == "." or IsBuiltIn(name) then
        maps.Open()
        field.text = FreeName()
        field:Select()
        field:SelectAll()
        return say("Give your map a name, then save it")
    end
    if name == opened or not IsTaken(name) then return Keep(name) end
    Ask("There is a map called " .. name .. ". Replace it?", function() Keep(name) end, "Replace", function() end, "Keep it")
end

local function Fetch()
    local typed = window:Find("box/saving/number"):GetComponent(engine.InputField)
    local number = typed.text:match("%d+")
    if not number then return say("Ask a friend for the number of a map") end
    sharing.Fetch(number, function(problem)
        say(problem or "There it is, with a blue dot")
        if problem or not maps.IsOpen() then return end
        typed.text = "" -- otherwise, the next number would be added to this one
        maps.Open()
    end)
end

function maps.Start(to, tell)
    window, say = to, tell
    field = window:Find("box/saving/name"):GetComponent(engine.InputField)
    window:Find("box/close"):GetComponent(engine.Button).onClick:AddListener(maps.Close)
    window:Find("box/saving/fetch"):GetComponent(engine.Button).onClick:AddListener(Fetch)
    window:Find("box/saving/keep"):GetComponent(engine.Button).onClick:AddListener(maps.Save)
    window:GetComponent(engine.Menu).onBack:AddListener(maps.Close)
    field.onSubmit:Add(maps.Save)
    window:Find("box/saving/number"):GetComponent(engine.InputField).onSubmit:Add(Fetch)
    CSCall.SetDefaultHome(false)
    OpenDraft()
end

return maps
