-- Panels that no scene holds: they lie in "ui/", each in a bundle of its own, and come when somebody wants them.
--   game.GameEntry.Lua:StartRoutine(game.BundleManager.LoadUI("online", function(_, template) … end))

UIPathData = {
    online = {path = "ui/online.dat", destroy_type = 2}, -- 2: stays when others are released
}
