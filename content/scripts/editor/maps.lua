-- Saves and loads the player's maps, and shows the window that lists them.

local sharing = require "editor/sharing"
local matchMaps = require "match/maps"
local lazyPictures = require "match/lazy_pictures"
local Scene, Editor, CSCall, Settings = engine.Scene, game.LevelEditor, game.CSCall, engine.Settings
local Loader, Utility = Editor.WorkshopMapsLoader, Editor.Utility

local maps = {}
local window, nameField, showHint
local currentMapName = "" -- name under which the current map was opened or saved, or "" for a new one

local function AskPlayer(...) Editor.DialougePanelUI.Instance:GiveChoice(...) end

--- Returns whether a map is part of the game: "home" is the home scene, and "editor" is an example.
local function IsBuiltIn(name) return name == "home" or name == "editor" end

function maps.IsWindowOpen() return window.activeSelf end

--- Removes all entries from the list of maps. This frees the memory of their pictures.
local function ClearList(list)
    for i = 0, list.childCount - 1 do
        list:GetChild(i):SetActive(false)
        Scene.Destroy(list:GetChild(i))
    end
end

function maps.CloseWindow()
    window:SetActive(false)
    ClearList(window:Find("box/view/list"))
    nameField.text = currentMapName -- the player may have entered another name without saving the map
    Editor.LevelEditorInputManager.SetNewInputState(true, true)
end

-- --- The draft: an automatic copy of the unfinished map

-- The draft is loaded when the player opens the editor again, even after a crash.
local draftFolder = Utility.TempMapsPath .. "draft"
-- The level in the draft, the seconds until the draft is stored again, and whether storing it worked the last time.
local draftLevel, secondsUntilDraft, couldStoreDraft = nil, 0, true
local draftTime -- save time of the draft file when this game last wrote or read it
-- The level when the map was last opened or saved, and the folder of its file. The player can delete this file.
local savedLevel, savedFolder

local function GetCurrentLevel() return Editor.LevelManager.Instance:CreateCurrentLevelData() end

local function GetSaveTime(folder) return matchMaps.GetSaveTime(CSCall.GetBinFilePath(folder)) end

local function HasUnsavedChanges()
    return not GetSaveTime(savedFolder) or not GetCurrentLevel():HasSameContent(savedLevel)
end

--- Stores the current level as draft. Returns false if unsaved changes couldn't be stored, because the file can't be
-- written, or because the game is running twice and the other instance has stored its own draft in the meantime.
function maps.StoreDraft()
    local currentLevel = GetCurrentLevel()
    if currentLevel:HasSameContent(draftLevel) then return true end
    local hasOtherDraft = (GetSaveTime(draftFolder) or draftTime) ~= draftTime
    if hasOtherDraft or not Loader.SaveLevelData(draftFolder, "", nil, false) then return not HasUnsavedChanges() end
    draftLevel, draftTime = currentLevel, GetSaveTime(draftFolder)
    Settings.SetString("EditedMap", currentMapName)
    Settings.SetString("EditedMapFolder", savedFolder)
    Settings.SetInt("EditedMapIsSafe", HasUnsavedChanges() and 0 or 1)
    Settings.Save()
    return true
end

--- Sets the name of the current map, and stores it with the map in the draft. "" stands for a new map.
local function SetCurrentMapName(mapName)
    currentMapName, nameField.text = mapName, mapName
    draftLevel = nil
    maps.StoreDraft()
end

--- Must be called when the player has cleared the map, so that saving it asks for a new name. If the player undoes this,
-- the map gets its old name back.
function maps.StartNewMap()
    local clearedMapName = currentMapName
    game.LevelOperationHandler.Instance:SetUndoAction(function() SetCurrentMapName(clearedMapName) end)
    SetCurrentMapName ""
end

--- Called in every frame. Stores the draft every ten seconds.
function maps.Update()
    secondsUntilDraft = secondsUntilDraft - engine.Time.unscaledDeltaTime
    if secondsUntilDraft > 0 then return end
    secondsUntilDraft = 10
    local couldStoreBefore = couldStoreDraft
    couldStoreDraft = maps.StoreDraft()
    if couldStoreBefore and not couldStoreDraft then showHint("Can't save: the disk is full or write-protected") end
end

--- Calls the function `onConfirmed`, which opens another map. If the current map has unsaved changes, asks the player
-- first.
local function AskBeforeReplacingMap(onConfirmed)
    local currentLevel = GetCurrentLevel()
    if #currentLevel.PlacedObjects + #currentLevel.PlacedWeapons == 0 or not HasUnsavedChanges() then return onConfirmed() end
    AskPlayer("Open the other map? You'll lose your unsaved changes", onConfirmed, "Open anyway", function() end, "Keep building")
end

-- --- Opening

--- Shows a hint if the map contains objects of a mod that isn't installed. They stay in the map when it is saved.
function maps.ShowHintAboutUnknownObjects()
    if Editor.LevelManager.Instance.NumberOfUnknownObjects == 0 then return end
    showHint("Some objects are invisible because a mod is missing")
end

local function LoadIntoEditor(folder, name)
    local data = Loader.Instance:LoadLevelData(folder, name)
    if not data then return showHint("This map can't be loaded") end
    Editor.LevelManager.Instance:ClearLevel(false, true)
    Editor.WorkshopLevelManager.SetNewLoadedLevel(data.levelData)
    Editor.LevelManager.Instance:PopulateLevel()
    game.LevelOperationHandler.Instance:ClearCommand()
    Editor.ThemeButtonsUI.Instance:SetNewTheme(data.levelData.Theme)
    maps.ShowHintAboutUnknownObjects()
    return true
end

--- Opens a map from a folder in the editor, and replaces the current one. Returns false if the map can't be read.
function maps.LoadMap(folder, name)
    if not LoadIntoEditor(folder, name) then return false end
    savedLevel, savedFolder = GetCurrentLevel(), folder
    SetCurrentMapName(IsBuiltIn(name) and "" or name)
    return true
end

--- Loads the draft from the last time. If it has no unsaved changes, loads the saved map instead, because the player may
-- have edited this file as text since then.
local function LoadDraft()
    currentMapName, draftLevel, secondsUntilDraft, couldStoreDraft, savedLevel = "", nil, 10, true, nil
    local mapName = Settings.GetString("EditedMap")
    -- The stored folder is only used for maps without a name: maps from friends, and the example. For other maps, it
    -- can be wrong, because older versions of the game don't update it.
    savedFolder = mapName == "" and Settings.GetString("EditedMapFolder") or Utility.LocalMapsPath .. mapName
    draftTime = GetSaveTime(draftFolder)
    local isSaved = Settings.GetInt("EditedMapIsSafe") == 1 and GetSaveTime(savedFolder)
    if isSaved and LoadIntoEditor(savedFolder, mapName) then
        savedLevel = GetCurrentLevel()
    elseif draftTime and LoadIntoEditor(draftFolder, mapName) then
        draftLevel = GetCurrentLevel()
    else
        return
    end
    currentMapName, nameField.text = mapName, mapName
end

local mapsBeingUploaded = {} -- set of names

local function ShareMap(folder, name, label)
    if mapsBeingUploaded[name] then return end -- a second click would share the map under another number
    -- Friends would get the saved version, but the player expects that they get the visible one.
    if name == currentMapName and HasUnsavedChanges() then
        return showHint("Save your changes first, then share the map")
    end
    mapsBeingUploaded[name] = true
    showHint("Uploading the map")
    sharing.UploadMap(folder, name, function(number, errorMessage)
        mapsBeingUploaded[name] = nil
        showHint(number and "Friends can download it with the number " .. number or errorMessage)
        if number and not engine.Object.IsNull(label) then label.text = "#" .. number end
    end)
end

local function AskToDelete(folder, name, isDownloaded, entry)
    AskPlayer("Delete “" .. name .. "” forever?", function()
        if not isDownloaded then sharing.DeleteFromStore(name, function() end) end
        Loader.DeleteMapFiles(folder)
        Scene.Destroy(entry)
    end, "Delete", function() end, "Keep it")
end

local function AddEntry(list, folder, name, isDownloaded)
    local entry = Scene.Copy(engine.Assets.Load("menus/map").root, list)
    local title = IsBuiltIn(name) and Language.Translate("An example") or isDownloaded and "#" .. name or name
    entry:GetComponent(Editor.LevelButtonUI):Init(title, isDownloaded, not isDownloaded, function()
        AskBeforeReplacingMap(function()
            maps.CloseWindow()
            showHint("")
            maps.LoadMap(folder, isDownloaded and "" or name)
        end)
    end, function() AskToDelete(folder, name, isDownloaded, entry) end)
    entry:Find("delete"):SetActive(not IsBuiltIn(name))
    local share = entry:Find("share")
    share:SetActive(not isDownloaded and not IsBuiltIn(name))
    local label = share:Find("label"):GetComponent(engine.Text)
    if sharing.GetMapNumber(name) then label.text = "#" .. sharing.GetMapNumber(name) end
    share:GetComponent(engine.Button).onClick:AddListener(function() ShareMap(folder, name, label) end)
    local image = entry:Find("picture"):GetComponent(engine.Image)
    lazyPictures.CallWhenVisible(image, function()
        local picture = Loader.LoadLevelPicture(folder)
        if not picture then return end
        image:SetOwnedSprite(picture)
        image.color = engine.Color(1, 1, 1, 1)
    end)
end

--- Returns all maps in a folder: first those of the player, then the example. Leaves out the map of the home scene.
local function FindMaps(root)
    local found, example = {}, nil
    for _, map in ipairs(matchMaps.FindMapsInFolder(root)) do
        if not IsBuiltIn(map.name) then found[#found + 1] = map end
        if map.name == "editor" then example = map end
    end
    found[#found + 1] = example
    return found
end

function maps.OpenWindow()
    local list = window:Find("box/view/list")
    ClearList(list)
    for _, map in ipairs(FindMaps(Utility.LocalMapsPath)) do AddEntry(list, map.folder, map.name, false) end
    for _, map in ipairs(FindMaps(Utility.WorkshopMapsPath)) do AddEntry(list, map.folder, map.name, true) end
    window:SetActive(true)
    Editor.LevelEditorInputManager.SetNewInputState(false, false)
end

-- --- Saving

local function MapExists(name) return GetSaveTime(Utility.LocalMapsPath .. name) end

local function SaveAs(name)
    local folder = Utility.LocalMapsPath .. name
    if not Loader.SaveLevelData(folder, name, nil, true) then return showHint("The map couldn't be saved") end
    showHint("“" .. name .. "” is saved. You'll play it in your next round")
    savedLevel, savedFolder = GetCurrentLevel(), folder
    matchMaps.SetNextMap(name)
    SetCurrentMapName(name)
    maps.CloseWindow()
end

--- Returns an unused name for a new map, because players with a gamepad or touch screen may have no keyboard.
local function FindUnusedName()
    local prefix, number = Language.Translate("Map") .. " ", 1
    while MapExists(prefix .. number) do number = number + 1 end
    return prefix .. number
end

--- Saves the map under the name in the text field. If this isn't a valid name, opens the window with the list of maps
-- and suggests one.
function maps.SaveMap()
    local name = nameField.text:gsub("[/\\%c]", " "):match("^%s*(.-)%s*$")
    if name == "" or name:sub(1, 1) == "." or IsBuiltIn(name) then
        maps.OpenWindow()
        nameField.text = FindUnusedName()
        nameField:Select()
        nameField:SelectAll()
        return showHint("Give your map a name, then save it")
    end
    if name == currentMapName or not MapExists(name) then return SaveAs(name) end
    AskPlayer("There is a map called “" .. name .. "”. Replace it?", function() SaveAs(name) end, "Replace", function() end, "Cancel")
end

local function DownloadMap()
    local numberField = window:Find("box/saving/number"):GetComponent(engine.InputField)
    local number = numberField.text:match("%d+")
    if not number then return showHint("Enter the number of a friend's map") end
    sharing.DownloadMap(number, function(errorMessage)
        showHint(errorMessage or "Downloaded. A blue dot marks maps from friends")
        if errorMessage or not maps.IsWindowOpen() then return end
        numberField.text = "" -- otherwise, the next number would be added to this one
        maps.OpenWindow()
    end)
end

function maps.SetUp(panel, showHintFunction)
    window, showHint = panel, showHintFunction
    nameField = window:Find("box/saving/name"):GetComponent(engine.InputField)
    window:Find("box/close"):GetComponent(engine.Button).onClick:AddListener(maps.CloseWindow)
    window:Find("box/saving/download"):GetComponent(engine.Button).onClick:AddListener(DownloadMap)
    window:Find("box/saving/save"):GetComponent(engine.Button).onClick:AddListener(maps.SaveMap)
    window:GetComponent(engine.Menu).onBack:AddListener(maps.CloseWindow)
    nameField.onSubmit:Add(maps.SaveMap)
    window:Find("box/saving/number"):GetComponent(engine.InputField).onSubmit:Add(DownloadMap)
    CSCall.SetDefaultHome(false) -- copies the built-in maps to the player's maps
    LoadDraft()
end

return maps
