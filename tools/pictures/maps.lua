-- Creates the pictures from which players choose a map, for all arenas that have none yet:
--   build/release/bin/brawlweave --content content --headless --fast --run tools/pictures/maps.lua
-- Saves them in the player's folder. Move them to content/menus/maps afterwards.
require("match/rounds").StopMatch()
waitFrame()
local Scene, camera = engine.Scene, engine.Camera.main
for index = 0, Scene.sceneCount - 1 do
    local sceneName = Scene.GetSceneName(index)
    local arenaName = sceneName:match("^arenas/(.+)")
    if arenaName and arenaName ~= "home" and not engine.Assets.Has("menus/maps/" .. arenaName) then
        Scene.LoadAdditionalScene(sceneName)
        Scene.activeScene = sceneName -- so that objects that are created now are removed together with the arena
        wait(2) -- until ropes and loose objects have come to rest
        camera.orthographicSize = 8
        camera:Render(256, 144):Save(arenaName .. ".png")
        print("Saved " .. engine.Application.persistentPath .. "/" .. arenaName .. ".png")
        Scene.activeScene = "match"
        Scene.Unload(sceneName)
        waitFrame()
    end
end
quit(0)
