-- Panels that no scene holds: they lie in "ui/", each in a bundle of its own, and come when somebody wants them.
--   require("match/panels").Open("friends", function(newPanel) … end, function(panel) … end)

UIPathData = {
    online = {path = "ui/online.dat", destroy_type = 2}, -- 2: stays when others are released
    friends = {path = "ui/friends.dat", destroy_type = 2}
}

OpenedPanels = OpenedPanels or {made = {}, cameFromPause = {}} -- stays when this script is saved and runs again
local panels, made, cameFromPause = {}, OpenedPanels.made, OpenedPanels.cameFromPause -- by name, and by panel

--- What a hidden one holds sleeps.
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

--- Slides it in, or out again. In a pause it takes the place of that menu, which comes back afterwards.
function panels.Show(panel, isShown)
    local pause = engine.Scene.FindAll(game.PauseManager)[1]
    if isShown and game.PauseManager.isPaused then
        pause:LeavePause() -- whatever part of it is open by now
        pause:PauseGame()
        panels.Slide(pause.pauseMenu, false)
        cameFromPause[panel] = true
    end
    panels.Slide(panel, isShown)
    if isShown or not cameFromPause[panel] then return end
    cameFromPause[panel] = nil
    pause:BackToPause()
end

function panels.Field(panel, name) return panel:Find("content/" .. name):GetComponent(engine.InputField) end

local function Make(name, prepare)
    return game.GameEntry.Lua:StartRoutine(game.BundleManager.LoadUI(name, function(_, template)
        local panel = engine.Scene.Copy(template.root, engine.Scene.Find("Menus"))
        panel:Find("content/Back"):GetComponent(engine.Button).onClick:AddListener(function() panels.Show(panel, false) end)
        panel:GetComponent(engine.Menu).onBack:AddListener(function() panels.Show(panel, false) end)
        prepare(panel)
        made[name] = panel
    end))
end

--- For a routine: the panel, not shown yet. `prepare` gets it when it is new to the scene.
function panels.Get(name, prepare)
    if not made[name] or engine.Object.IsNull(made[name]) then wait(Make(name, prepare)) end
    return made[name]
end

local opening -- a routine

--- Opens the panel over whatever is played, once `fill` has written into it what holds now. What one types at once goes into
-- the field of that name.
function panels.Open(name, prepare, fill, field)
    opening = startRoutine(function()
        local panel = panels.Get(name, prepare)
        fill(panel)
        waitFrame() -- a new one finds its place below the screen
        panels.Show(panel, true)
        if not field then return end
        field = panels.Field(panel, field)
        field:Select()
        field:MarkAll()
    end)
end

--- Also one that is about to open. For who doesn't need them after all: a match begins.
function panels.CloseAll()
    if opening then opening:Stop() end
    for _, panel in pairs(made) do
        local isOpen = not engine.Object.IsNull(panel) and panel:GetComponent(engine.Menu).enabled
        if isOpen then panels.Show(panel, false) end
    end
end

return panels
