-- HotfixDll 1
-- Replaces one method of each kind during a fight, and counts the calls in the settings, where the test can read them.

local function Count(kind) engine.Settings.SetInt(kind, engine.Settings.GetInt(kind) + 1) end

local Standing = class("HotfixDll.Standing", ReplaceType "Standing")
Standing:holder "__Hotfix_Stand"
Standing:method(ReplaceFunction())
function Standing.Stand(self)  -- a private method that is called in its own file
    Count "private method"
    Standing.__Hotfix_Stand:Invoke(self)
end

local Health = class("HotfixDll.Health", ReplaceType "HealthHandler")
Health:holder "__Hotfix_TakeDamage_1"
Health:method(ReplaceFunction "__Hotfix_TakeDamage_1")
function Health.TakeDamage(self, damage, ...)
    Count "overload"
    if engine.Settings.GetInt "overload" == 2 then error "on purpose" end
    return Health.__Hotfix_TakeDamage_1:Invoke(self, damage, ...)
end

local Controls = class("HotfixDll.Controls", ReplaceType "Controller")
Controls:holder "__Hotfix_get_HasControl"
Controls:method(ReplaceFunction())
function Controls.get_HasControl(self)
    Count "property"
    return Controls.__Hotfix_get_HasControl:Invoke(self)
end

local Punch = class("HotfixDll.Punch", ReplaceType "Fighting", AutoCallMethod())
Punch:method(ReplaceFunction "__Hotfix_DoPunch")
function Punch.DoPunch(self, ...)
    return Routine(function()
        Count "coroutine"
        wait(0.1)
        Count "coroutine's end"
    end)
end
function Punch.Init() Count "Init" end
function Punch.Release() Count "Release" end

local Actions = class("HotfixDll.Actions", ReplaceType "CharacterActions")
Actions:method(ReplaceFunction "_c__Hotfix_ctor")
function Actions.Make(self) Count "constructor" end
