-- Panels that no scene holds: they lie in "ui/", each in a bundle of its own, and come when somebody wants them.
--   require("match/panels").Open("friends", function(panel) … end)

UIPathData = {
    online = {path = "ui/online.dat", destroy_type = 2}, -- 2: stays when others are released
    friends = {path = "ui/friends.dat", destroy_type = 2}
}

local panels, made = {}, {}

--- Slides it in, or out again.
function panels.Show(panel, isShown)
    panel:GetComponent(game.CodeStateAnimation).state1 = not isShown
    panel:GetComponent(engine.Menu).enabled = isShown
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

--- Opens the panel over whatever is played; `prepare` gets it when it is new to the scene. What one types at once goes
--- into the field of that name.
function panels.Open(name, prepare, field)
    startRoutine(function()
        local pause = engine.Scene.FindAll(game.PauseManager)[1]
        if pause then pause:Resume() end
        if not made[name] or engine.Object.IsNull(made[name]) then wait(Make(name, prepare)) end
        waitFrame() -- a new one finds its place below the screen
        panels.Show(made[name], true)
        if not field then return end
        field = panels.Field(made[name], field)
        field:Select()
        field:MarkAll()
    end)
end

return panels
