-- Takes the pictures by which players choose maps, and keeps them in the player's own folder:
--   build/release/bin/brawlweave --content content --headless --fast --run tools/pictures/maps.lua
-- They belong into content/menus/maps.
require("match/rounds").Stop()
waitFrame()
local Scene, camera = engine.Scene, engine.Camera.main
for number = 0, Scene.sceneCount - 1 do
    local name = Scene.GetSceneName(number)
    local short = name:match("^arenas/(.+)")
    if short and short ~= "home" then
        Scene.LoadAdditive(name)
        wait(2) -- ropes hang, the camera comes to rest
        camera:Render(256, 144):Save(short .. ".png")
        Scene.Unload(name)
        waitFrame()
    end
end
quit(0)
