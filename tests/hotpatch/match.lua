-- Plays a fight between bots with the patch module in content/hotfix. All replaced methods must be called. An error in
-- the patch must not stop the fight. After the patch is removed, the original methods must run again.

local Settings = engine.Settings
local methodKinds = {"private method", "overload", "property", "coroutine", "coroutine's end", "constructor"}
local function GetCallCounts()
    local counts = {}
    for i, kind in ipairs(methodKinds) do counts[i] = Settings.GetInt(kind) end
    return counts
end
local function CheckCondition(condition, expectation)
    if condition then return end
    print("expected: " .. expectation .. "; counted calls: " .. table.concat(GetCallCounts(), " "))
    quit(1)
end

CheckCondition(Settings.GetInt "Init" == 1, "Init of the patch was called once")
game.CharacterActions.CreateWithKeyBoardMouseBindings()
-- Damages all fighters, because the patch replaces the punch of the bots with one that does no damage.
local function DamageAllFighters()
    for _, fighter in ipairs(engine.Scene.FindAll(game.Controller)) do
        if not fighter.info.isDead then fighter.HeaderHandler:TakeDamage(1, fighter, 0, false, engine.Vector3(), engine.Vector3()) end
    end
end
for second = 1, 40 do
    wait(1)
    pcall(DamageAllFighters)
    local counts, all = GetCallCounts(), true
    for _, count in ipairs(counts) do all = all and count > 0 end
    if all and counts[2] > 3 then break end
    CheckCondition(second < 40, "all replaced methods were called")
end

engine.Scene.Destroy(engine.Scene.Find("Patches(Clone)"))
waitFrame()
waitFrame()
CheckCondition(Settings.GetInt "Release" == 1, "Release of the patch was called once")
local before = GetCallCounts()
local frames = engine.Time.frameCount
wait(5)
for i, count in ipairs(GetCallCounts()) do CheckCondition(count == before[i], methodKinds[i] .. " runs the original code again") end
CheckCondition(engine.Time.frameCount >= frames + 250 and #engine.Scene.FindAll(game.Controller) > 0, "the fight continues")
quit(0)
