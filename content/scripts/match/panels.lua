-- Opens and closes panels, which are menus that don't belong to a scene. Each panel has a file in "ui/", which is
-- loaded when the panel is opened for the first time:
--   require("match/panels").Open("friends", function(newPanel) … end, function(panel) … end)

UIPathData = {
    online = {path = "ui/online.dat", destroy_type = 2}, -- 2: stays loaded when other panels are released
    friends = {path = "ui/friends.dat", destroy_type = 2}
}

-- This table is global, so that it keeps its content when the script runs again.
OpenedPanels = OpenedPanels or {byName = {}, isOpen = {}}
local loadedPanels = OpenedPanels.byName
local isOpen = OpenedPanels.isOpen -- for each panel: true while it is open, otherwise nil
local panels = {}

--- Shows or hides a panel. During a pause, the panel replaces the pause menu until it is closed.
function panels.Show(panel, isShown)
    local pauseManager = engine.Scene.FindAll(game.PauseManager)[1]
    if isShown then pauseManager:HidePanels() end
    panel:GetComponent(game.SlidingPanel):Show(isShown)
    if not isShown then pauseManager:BackToPause() end
    isOpen[panel] = isShown or nil
end

function panels.FindInputField(panel, fieldName)
    return panel:Find("content/" .. fieldName):GetComponent(engine.InputField)
end

local function LoadPanel(panelName, onLoaded)
    return game.GameEntry.Lua:StartRoutine(game.BundleManager.LoadUI(panelName, function(_, template)
        local panel = engine.Scene.Copy(template.root, engine.Scene.Find("Menus"))
        panel:Find("content/Back"):GetComponent(engine.Button).onClick:AddListener(function() panels.Show(panel, false) end)
        panel:GetComponent(engine.Menu).onBack:AddListener(function() panels.Show(panel, false) end)
        onLoaded(panel)
        panel:Find("content"):SetActive(false) -- in its first frame, a new panel is in the middle of the screen
        loadedPanels[panelName] = panel
    end))
end

--- Returns a panel without showing it. If the panel isn't loaded yet, this function waits until it is, and calls
-- `onLoaded` with the new panel. It can therefore only be called in a routine.
function panels.GetOrLoad(panelName, onLoaded)
    if not loadedPanels[panelName] or engine.Object.IsNull(loadedPanels[panelName]) then
        wait(LoadPanel(panelName, onLoaded))
    end
    return loadedPanels[panelName]
end

local openingRoutine

--- Closes all panels, including a panel that is still loading.
function panels.CloseAll()
    if openingRoutine then openingRoutine:Stop() end
    for panel in pairs(isOpen) do
        if engine.Object.IsNull(panel) then isOpen[panel] = nil else panels.Show(panel, false) end
    end
end

--- Shows a panel, and loads it first if necessary. `onLoaded` is called with a newly loaded panel, and `onOpen` each
-- time before the panel is shown. `field` is the optional name of an input field that is selected, so that the player
-- can type immediately.
function panels.Open(panelName, onLoaded, onOpen, field)
    panels.CloseAll() -- otherwise two panels could overlap
    openingRoutine = startRoutine(function()
        local panel = panels.GetOrLoad(panelName, onLoaded)
        if engine.Object.IsNull(panel) then return end -- the scene has changed in the meantime
        onOpen(panel)
        waitFrame() -- in its first frame, a new panel moves below the screen
        if engine.Object.IsNull(panel) then return end
        panels.Show(panel, true)
        if not field then return end
        field = panels.FindInputField(panel, field)
        field:Select()
        field:SelectAll()
    end)
end

return panels
