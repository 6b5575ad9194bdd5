-- Takes the pictures by which players choose maps, those that are missing, and keeps them in the player's own folder:
--   build/release/bin/brawlweave --content content --headless --fast --run tools/pictures/maps.lua
-- They belong into content/menus/maps.
require("match/rounds").Stop()
waitFrame()
local Scene, camera = engine.Scene, engine.Camera.main
for number = 0, Scene.sceneCount - 1 do
    local name = Scene.GetSceneName(number)
    local short = name:match("^arenas/(.+)")
    if short and short ~= "home" and not engine.Assets.Has("menus/maps/" .. short) then
        Scene.LoadAdditive(name)
        Scene.activeScene = name -- what falls or flies there goes with it
        wait(2) -- ropes hang
        camera.orthographicSize = 8
        camera:Render(256, 144):Save(short .. ".png")
        print("The picture is " .. engine.Application.persistentPath .. "/" .. short .. ".png")
        Scene.activeScene = "match"
        Scene.Unload(name)
        waitFrame()
    end
end
quit(0)
