-- Panels are menus that don't belong to a scene. Each one has a file in "ui/", which is loaded when it is needed:
--   require("match/panels").Open("friends", function(newPanel) … end, function(panel) … end)

UIPathData = {
    online = {path = "ui/online.dat", destroy_type = 2}, -- 2: stays loaded when other panels are released
    friends = {path = "ui/friends.dat", destroy_type = 2}
}

-- Global, so that it keeps its content when this script runs again.
OpenedPanels = OpenedPanels or {byName = {}, cameFromPause = {}}
local loadedPanels = OpenedPanels.byName
local cameFromPause = OpenedPanels.cameFromPause -- for each panel: whether it replaced the pause menu
local panels = {}

--- Slides a panel in or out. The content of a hidden panel is deactivated.
function panels.Slide(panel, isShown)
    local motion, content = panel:GetComponent(game.CodeStateAnimation), panel:Find("content")
    motion.state1 = not isShown
    if isShown then content:SetActive(true) end
    panel:GetComponent(engine.Menu).enabled = isShown
    if isShown then return end
    startRoutine(function()
        while not (engine.Object.IsNull(panel) or motion.hasArrived) do waitFrame() end
        if not engine.Object.IsNull(panel) and motion.state1 then content:SetActive(false) end
    end)
end

--- Shows or hides a panel. During a pause, it replaces the pause menu, which comes back when the panel is closed.
function panels.Show(panel, isShown)
    local pauseManager = engine.Scene.FindAll(game.PauseManager)[1]
    if isShown and game.PauseManager.isPaused then
        pauseManager:LeavePause() -- closes the pause menu with all its submenus
        pauseManager:PauseGame()
        panels.Slide(pauseManager.pauseMenu, false)
        cameFromPause[panel] = true
    end
    panels.Slide(panel, isShown)
    if isShown or not cameFromPause[panel] then return end
    cameFromPause[panel] = nil
    pauseManager:BackToPause()
end

function panels.FindField(panel, name) return panel:Find("content/" .. name):GetComponent(engine.InputField) end

local function LoadPanel(name, prepare)
    return game.GameEntry.Lua:StartRoutine(game.BundleManager.LoadUI(name, function(_, template)
        local panel = engine.Scene.Copy(template.root, engine.Scene.Find("Menus"))
        panel:Find("content/Back"):GetComponent(engine.Button).onClick:AddListener(function() panels.Show(panel, false) end)
        panel:GetComponent(engine.Menu).onBack:AddListener(function() panels.Show(panel, false) end)
        prepare(panel)
        loadedPanels[name] = panel
    end))
end

--- Returns a panel that isn't visible yet, and loads it if necessary. It has to be called in a routine, because it
-- waits. `prepare` is called with a newly loaded panel.
function panels.GetOrLoad(name, prepare)
    if not loadedPanels[name] or engine.Object.IsNull(loadedPanels[name]) then wait(LoadPanel(name, prepare)) end
    return loadedPanels[name]
end

local openingRoutine

--- Loads a panel if necessary and shows it. `prepare` is called with a newly loaded panel, and `fill` each time before
-- the panel is shown. `field` is the name of the input field in which players can type at once.
function panels.Open(name, prepare, fill, field)
    openingRoutine = startRoutine(function()
        local panel = panels.GetOrLoad(name, prepare)
        fill(panel)
        waitFrame() -- in its first frame, a new panel moves below the screen
        panels.Show(panel, true)
        if not field then return end
        field = panels.FindField(panel, field)
        field:Select()
        field:SelectAll()
    end)
end

--- Closes all panels when a match begins. That includes a panel that is still loading.
function panels.CloseAll()
    if openingRoutine then openingRoutine:Stop() end
    for _, panel in pairs(loadedPanels) do
        local isOpen = not engine.Object.IsNull(panel) and panel:GetComponent(engine.Menu).enabled
        if isOpen then panels.Show(panel, false) end
    end
end

return panels
