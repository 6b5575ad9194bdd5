-- A patch module is at work from the start (content/hotfix). Everything it replaces is called while bots fight, its error
-- ends one blow and no more, and once it is taken back, the fight goes on by the old rules.

local Settings = engine.Settings
local kinds = {"private method", "overload", "property", "coroutine", "coroutine's end", "constructor"}
local function Counts()
    local counts = {}
    for i, kind in ipairs(kinds) do counts[i] = Settings.GetInt(kind) end
    return counts
end
local function Check(fine, what)
    if fine then return end
    print("failed: " .. what .. " " .. table.concat(Counts(), " "))
    quit(1)
end

Check(Settings.GetInt "Init" == 1, "its Init ran once")
game.CharacterActions.CreateWithKeyBoardMouseBindings()
-- Bots never hurt each other with the punch that the module stills, so somebody else does it
local function Hurt()
    for _, fighter in ipairs(engine.Scene.FindAll(game.Controller)) do
        if not fighter.info.isDead then fighter.HeaderHandler:TakeDamage(1, fighter, 0, false, engine.Vector3(), engine.Vector3()) end
    end
end
for second = 1, 40 do
    wait(1)
    pcall(Hurt)
    local counts, all = Counts(), true
    for _, count in ipairs(counts) do all = all and count > 0 end
    if all and counts[2] > 3 then break end
    Check(second < 40, "everything was called")
end

engine.Scene.Destroy(engine.Scene.Find("Patches(Clone)"))
waitFrame()
waitFrame()
Check(Settings.GetInt "Release" == 1, "its Release ran once")
local before = Counts()
local frames = engine.Time.frameCount
wait(5)
for i, count in ipairs(Counts()) do Check(count == before[i], kinds[i] .. " is as it was") end
Check(engine.Time.frameCount >= frames + 250 and #engine.Scene.FindAll(game.Controller) > 0, "the fight goes on")
quit(0)
