-- Tests custom maps in matches, including maps from other programs and damaged ones.

local test = require "test"
local editor = game.LevelEditor
local Levels, Vector3 = editor.WorkshopLevelManager, engine.Vector3
test.CreateEmptyArena()

--- Saves a level from the content folder as a map of the player, and loads it again.
local function SaveAndReloadLevel(levelName)
    local writer = engine.Scene.New("writer"):AddComponent(game.MapEditData)
    writer.bin = engine.Assets.Load(levelName)
    writer:SaveFiles("test", editor.Utility.TempMapsPath)
    engine.Scene.Destroy(writer.object)
    return editor.WorkshopMapsLoader.LoadLevelBinFile(editor.Utility.TempMapsPath .. "test")
end

local function CreateMapFromLevel(level)
    Levels.LastLoadedLevel = level
    test.True(Levels.InitCurrentLoadedLevel(true, 1), "the map was created")
    waitFrame()
    return Levels.current_map_parent
end

local function CreateObjectRecord(objectId, position, otherFields)
    local record = {ObjectID = objectId, PositionX = position.y, PositionY = position.z, ScaleX = 1, ScaleY = 1, ScaleZ = 1,
        PropsSeed = -2147483648, NetworkID = -1}
    for key, value in pairs(otherFields or {}) do record[key] = value end
    return record
end

test.RunCase("a map from another program has spawn points and ground", function()
    local map = CreateMapFromLevel(SaveAndReloadLevel("arena"))
    test.Equal(#map:GetComponent(game.MapInfo).spawnPoints, 4, "number of spawn points")
    for _, z in ipairs {7, -7} do
        test.True(#engine.Physics.RaycastAll(Vector3(0, 8, z), Vector3(0, -1, 0), 8) > 0, "there is ground at z = " .. z)
    end
    Levels.DestoryMap()
end)

test.RunCase("a damaged map can't be loaded", function()
    engine.Log.ExpectError "The file ends too early"
    test.Equal(SaveAndReloadLevel("damaged"), nil, "loaded level")
end)

test.RunCase("a layer of grass is half a unit thick and ends at the top of its block", function()
    local level = editor.CustomLevel()
    level.PlacedObjects = {
        CreateObjectRecord("GROUND", Vector3(0, 20, 0), {ScaleZ = 2, PropsSeed = 17}),
        CreateObjectRecord("NO SUCH THING", Vector3()),
        CreateObjectRecord("Crate", Vector3(0, 23, 0)),
    }
    local map = CreateMapFromLevel(level)
    test.True(map:Find("CRATE(Clone)") ~= nil, "the crate exists, although its name has other capital letters")
    local block = map:Find("GROUND(Clone)")
    local grass = block:Find("Ground")
    test.Near((grass.localScale - Vector3(1.05, 0.25, 1)).magnitude, 0, 1e-4, "difference from the expected size of the grass")
    test.Near((grass.localPosition - Vector3(0, 0.375, 0)).magnitude, 0, 1e-4, "difference from the expected position of the grass")
    Levels.DestoryMap()
end)

test.RunCase("an object whose size isn't in the map file has its normal size", function()
    local level = editor.CustomLevel()
    level.PlacedObjects = {{ObjectID = "CRATE", PositionX = 20}}
    local template = editor.ResourcesManager.Instance:GetObjectByName("CRATE", false)
    for _, size in ipairs {2, 1} do
        template.localScale = Vector3(size, size, size)
        test.Equal(CreateMapFromLevel(level):Find("CRATE(Clone)").localScale, template.localScale, "scale of the crate")
        Levels.DestoryMap()
    end
end)

test.RunCase("a block of ground is in front of blocks with a higher top", function()
    local level = editor.CustomLevel()
    level.PlacedObjects = {
        CreateObjectRecord("GROUND", Vector3(0, 20, 0), {ScaleZ = 4}), CreateObjectRecord("GROUND", Vector3(0, 21, 0), {ScaleZ = 4}),
    }
    local map = CreateMapFromLevel(level)
    waitFrame()
    local lowerBlock, higherBlock = map:GetChild(1), map:GetChild(2) -- the first child is the landscape
    test.True(lowerBlock.position.x < higherBlock.position.x, "the lower block is nearer to the camera")
    Levels.DestoryMap()
end)

test.RunCase("the landscape is in the right place after the map has moved into the picture", function()
    Levels.LastLoadedLevel = editor.CustomLevel()
    Levels.InitCurrentLoadedLevel(false, 1)
    waitFrame()
    Levels.current_map_parent.position = Vector3()
    waitFrame()
    local sky = Levels.current_map_parent:GetComponentInChildren(engine.Parallax).object
    test.Near(sky.position.z, engine.Camera.main.object.position.z, 1e-3, "position of the sky")
    Levels.DestoryMap()
end)

test.RunCase("a platform moves as the map says, together with a crate on it", function()
    local level = editor.CustomLevel()
    local movement = {moveHDistance = 3, moveHSpeed = 2, moveHWaitStart = 1, moveHEndType = 5}
    level.PlacedObjects = {
        CreateObjectRecord("PLATFORM", Vector3(0, 20, 0), {extendInfo = movement}),
        CreateObjectRecord("CRATE", Vector3(0, 20.8, 0)),
    }
    local map = CreateMapFromLevel(level)
    local platform, crate = map:Find("PLATFORM(Clone)"), map:Find("CRATE(Clone)")
    wait(0.8)
    test.Near(platform.position.z, 0, 1e-3, "position of the platform while it waits")
    wait(2.5)
    test.Near(platform.position.z, 3, 0.1, "position of the platform after its movement")
    test.Near(crate.position.z, 3, 0.3, "position of the crate after the movement")
    Levels.DestoryMap()
end)

test.RunCase("a platform that starts again at its first position doesn't carry a crate back", function()
    local level = editor.CustomLevel()
    level.PlacedObjects = {
        CreateObjectRecord("PLATFORM", Vector3(0, 20, 0), {extendInfo = {moveHDistance = 0.9, moveHSpeed = 1, moveHEndType = 1}}),
        CreateObjectRecord("CRATE", Vector3(0, 20.8, 0)),
    }
    local crate = CreateMapFromLevel(level):Find("CRATE(Clone)")
    wait(1.2) -- the platform starts again after 0.9 seconds
    test.True(crate.position.z > 0.7, "the crate stays where it was")
    Levels.DestoryMap()
end)

--- Simulates a message in which the host says how long the fight has been running. It contains a 32-bit floating-point
-- number, whose bytes are written as hexadecimal digits, the last digit first.
local function SimulateClockMessage(seconds)
    local fraction, exponent = math.frexp(seconds)
    local bits, text = math.floor((exponent + 125 + fraction * 2) * 2 ^ 23), ""
    for _ = 1, 4 do
        text, bits = text .. ("%02X"):format(bits % 256):reverse(), math.floor(bits / 256)
    end
    game.MultiplayerManager.Instance:OnMapDataRecieved(0, 0, text)
end

test.RunCase("platforms follow those of the host evenly, even if the fight began earlier there", function()
    local manager, level = game.MultiplayerManager.Instance, editor.CustomLevel()
    manager:SetNetWorkMatch(true)
    game.GameManager.stillInMenu, game.GameManager.Instance.matchTime = false, 0
    level.PlacedObjects = {CreateObjectRecord("PLATFORM", Vector3(0, 20, 0), {extendInfo = {moveHDistance = 30, moveHSpeed = 1}})}
    local platform = CreateMapFromLevel(level):Find("PLATFORM(Clone)")
    SimulateClockMessage(3) -- on the host, the fight began three seconds ago
    wait(4)
    test.Near(platform.position.z, 7, 0.2, "position of the platform")

    -- From now on, the host's computer is 10 % faster. Of five messages, two are delayed until the next one arrives.
    local maxSpeed, minSpeed, hostSeconds = 0, math.huge, 7
    for i = 1, 50 do
        local start = platform.position.z
        wait(0.2)
        local speed = (platform.position.z - start) / 0.2
        maxSpeed, minSpeed, hostSeconds = math.max(maxSpeed, speed), math.min(minSpeed, speed), hostSeconds + 0.22
        if i % 5 > 1 then SimulateClockMessage(hostSeconds) end
    end
    manager:SetNetWorkMatch(false)
    test.Near(platform.position.z, hostSeconds, 0.3, "position of the platform after ten seconds")
    test.True(minSpeed > 0.9 and maxSpeed < 1.3, ("the platform moves evenly, not at speeds from %g to %g"):format(minSpeed, maxSpeed))
    Levels.DestoryMap()
end)

test.RunCase("platforms are at the right positions after many movements", function()
    local level, records = editor.CustomLevel(), {}
    for endType = 0, 3 do
        local movement = {moveHDistance = 4, moveHSpeed = 2, moveHWaitEnd = 0.5, moveHEndType = endType}
        records[endType + 1] = CreateObjectRecord("PLATFORM", Vector3(0, 20 + endType, 0), {extendInfo = movement})
    end
    level.PlacedObjects = records
    local map, positions = CreateMapFromLevel(level), {}
    wait(43) -- 17 movements of 2.5 seconds, and half a second of the next one
    for _, platform in ipairs(map:GetComponentsInChildren(editor.EditObjectManager)) do
        local position = platform.object.position
        positions[math.floor(position.y + 0.5) - 20] = position.z
    end
    test.Equal(positions[0], nil, "position of the platform that disappears after its movement")
    test.Near(positions[1], 1, 0.1, "position of the platform that starts again at its first position")
    test.Near(positions[2], 3, 0.1, "position of the platform that moves back")
    test.Near(positions[3], 4, 0.01, "position of the platform that stops")
    Levels.DestoryMap()
end)

test.RunCase("a platform stays on its path if scripts change its speed, stop it or reverse it", function()
    local level = editor.CustomLevel()
    level.PlacedObjects = {CreateObjectRecord("PLATFORM", Vector3(0, 20, 0), {extendInfo = {moveHDistance = 4, moveHSpeed = 2, moveHEndType = 2}})}
    local platform, lowest, highest = CreateMapFromLevel(level):Find("PLATFORM(Clone)"), math.huge, -math.huge
    local behaviours = platform:GetComponent(editor.EditObjectManager)
    local settings = behaviours:GetInfo()
    for _, speed in ipairs {2, 0.5, 0, -3} do
        settings.moveHSpeed = speed
        behaviours:SetInfo(settings)
        for _ = 1, 150 do
            waitFrame()
            lowest, highest = math.min(lowest, platform.position.z), math.max(highest, platform.position.z)
        end
    end
    test.Near(lowest, 0, 0.01, "lowest position")
    test.Near(highest, 4, 0.01, "highest position")
    Levels.DestoryMap()
end)

test.RunCase("a hidden block reappears at the right time if a script changes the interval", function()
    local level = editor.CustomLevel()
    level.PlacedObjects = {CreateObjectRecord("BLINK", Vector3(0, 20, 0), {extendInfo = {hideClampTime = 1}})}
    local start, block = engine.Time.time, CreateMapFromLevel(level):Find("BLINK(Clone)")
    wait(1.2) -- it disappears after one second
    block:GetComponent(editor.EditObjectManager):SetInfo({hideClampTime = 3})
    for _, step in ipairs {{1.8, false}, {2.2, true}, {4.8, true}, {5.2, false}} do
        local seconds, isVisible = unpack(step)
        wait(seconds - (engine.Time.time - start))
        test.Equal(block:GetComponent(engine.Collider).enabled, isVisible, "whether the block is visible after " .. seconds .. " seconds")
    end
    Levels.DestoryMap()
end)

test.RunCase("objects have the same numbers in online matches if a mod is missing on this device", function()
    local level, records = editor.CustomLevel(), {}
    for i = 1, 12 do records[i] = CreateObjectRecord("NO SUCH THING", Vector3(0, 20, 0), {NetworkID = i - 1}) end
    records[13] = CreateObjectRecord("CRATE", Vector3(0, 23, 0), {NetworkID = 12})
    level.PlacedObjects = records
    local map = CreateMapFromLevel(level)
    game.MultiplayerManager.Instance:AssignObjectNumbers(map)
    -- The first 10 numbers belong to the missing objects. A map can't contain more movable objects in one place.
    test.Equal(map:Find("CRATE(Clone)"):GetComponent(game.NetworkSyncableObject).m_Index, 10, "number of the crate")
    Levels.DestoryMap()
end)

test.RunCase("a weapon stays on the map until a fighter takes it", function()
    local level = editor.CustomLevel()
    level.PlacedWeapons = {{weapon_name = "weapons/pistol", PositionX = -3, PositionY = 0}}
    local map = CreateMapFromLevel(level)
    wait(30)
    test.True(map:GetComponentInChildren(game.WeaponPickUp), "the pistol still exists")
    Levels.DestoryMap()
end)

test.RunCase("a long object without height doesn't crash the game", function()
    local level = editor.CustomLevel()
    level.PlacedObjects = {CreateObjectRecord("MUSHROOM", Vector3(0, 3, 7), {ScaleY = 100, ScaleZ = 0, RotationX = 30})}
    CreateMapFromLevel(level)
    Levels.DestoryMap()
end)

test.RunCase("a map with many saws doesn't silence other sounds", function()
    local level, objects = editor.CustomLevel(), {}
    for i = 1, 80 do objects[i] = CreateObjectRecord("BLADE", Vector3(0, i % 4 * 3, i)) end
    level.PlacedObjects = objects
    local map, speaker = CreateMapFromLevel(level), engine.Scene.New("speaker"):AddComponent(engine.AudioSource)
    speaker.clip = engine.Assets.Load "sounds/win"
    speaker:Play()
    test.True(speaker.isPlaying, "another sound is playing")
    local function CountAudibleSaws()
        local count = 0
        for _, source in ipairs(map:GetComponentsInChildren(engine.AudioSource)) do count = count + (source.isPlaying and 1 or 0) end
        return count
    end
    local count = CountAudibleSaws()
    for i = 1, 40 do engine.Scene.Destroy(map:GetChild(i)) end -- the first child is the landscape
    wait(0.5)
    test.Equal(CountAudibleSaws(), count, "number of audible saws after others were destroyed")
    engine.Scene.Destroy(speaker.object)
    Levels.DestoryMap()
end)

test.RunCase("a map can't contain too many objects in one place, or too many large movable ones", function()
    local level, npcs, objects = editor.CustomLevel(), {}, {}
    for i = 1, 500 do npcs[i] = {name = "CRATE", PositionX = 0, PositionY = 3} end
    for i = 1, 20 do objects[i] = CreateObjectRecord("CRATE", Vector3(0, 3, i * 15), {ScaleY = 15, ScaleZ = 15}) end
    level.NpcObjects, level.PlacedObjects = npcs, objects
    local map, small, large = CreateMapFromLevel(level), 0, 0
    for _, crate in ipairs(map:GetComponentsInChildren(game.DestructiblePiece)) do
        if crate.object.localScale.z > 1 then large = large + 1 else small = small + 1 end
    end
    test.Equal(small, 10, "number of NPCs in the same place")
    test.Equal(large, 2, "number of crates with a size of 15 m")
    Levels.DestoryMap()
end)

test.RunCase("a downloaded map can't contain more than the editor allows", function()
    local level = editor.CustomLevel()
    level.SpawnPoints = {{X = 3e38, Y = 0}, {X = 6, Y = 2}}
    local objects = {
        CreateObjectRecord("menus/loading", Vector3()), CreateObjectRecord("themes/nobody", Vector3()),
        CreateObjectRecord("CRATE", Vector3(0, 1e6, 0)),
    }
    for i = 1, 100 do objects[#objects + 1] = CreateObjectRecord("PLANK", Vector3(0, 2, 3)) end
    for i = 1, 2100 do objects[#objects + 1] = CreateObjectRecord("SPIKE", Vector3(0, i / 5, 0)) end
    level.PlacedObjects = objects
    Levels.SetNewLoadedLevel(level, game.MapWrapper())
    test.True(Levels.InitCurrentLoadedLevel(true, 1), "the map was created")
    local map, planks, spikes = Levels.current_map_parent, 0, 0
    for i = 0, map.childCount - 1 do
        local name = map:GetChild(i).name
        if name:find "PLANK" then planks = planks + 1 end
        if name:find "SPIKE" then spikes = spikes + 1 end
        test.True(not name:find "loading" and not name:find "CRATE", name .. " is an allowed object")
    end
    test.Equal(planks, 10, "number of planks in the same place")
    test.Equal(spikes, Levels.MaxObjectCount - 102, "number of spikes")
    for _, spawnPoint in ipairs(map:GetComponent(game.MapInfo).spawnPoints) do test.Equal(spawnPoint.position.z, 6, "z position of a spawn point") end
    Levels.DestoryMap()
end)

quit(test.GetExitCode())
