-- HotfixDll 1
-- Replaces one method of each kind during a fight, and counts the calls in the settings, where the test can read them.

local function CountCall(methodKind) engine.Settings.SetInt(methodKind, engine.Settings.GetInt(methodKind) + 1) end

local Standing = class("HotfixDll.Standing", ReplaceType "Standing")
Standing:holder "__Hotfix_Stand"
Standing:method(ReplaceFunction())
function Standing.Stand(self)  -- a private method that is called in its own file
    CountCall "private method"
    Standing.__Hotfix_Stand:Invoke(self)
end

local Health = class("HotfixDll.Health", ReplaceType "HealthHandler")
Health:holder "__Hotfix_TakeDamage_1"
Health:method(ReplaceFunction "__Hotfix_TakeDamage_1")
function Health.TakeDamage(self, damage, ...)
    CountCall "overload"
    if engine.Settings.GetInt "overload" == 2 then error "on purpose" end
    return Health.__Hotfix_TakeDamage_1:Invoke(self, damage, ...)
end

local Controls = class("HotfixDll.Controls", ReplaceType "Controller")
Controls:holder "__Hotfix_get_HasControl"
Controls:method(ReplaceFunction())
function Controls.get_HasControl(self)
    CountCall "property"
    return Controls.__Hotfix_get_HasControl:Invoke(self)
end

local Punch = class("HotfixDll.Punch", ReplaceType "Fighting", AutoCallMethod())
Punch:method(ReplaceFunction "__Hotfix_DoPunch")
function Punch.DoPunch(self, ...)
    return Routine(function()
        CountCall "coroutine"
        wait(0.1)
        CountCall "coroutine's end"
    end)
end
function Punch.Init() CountCall "Init" end
function Punch.Release() CountCall "Release" end

local Actions = class("HotfixDll.Actions", ReplaceType "CharacterActions")
Actions:method(ReplaceFunction "_c__Hotfix_ctor")
function Actions.Construct(self) CountCall "constructor" end
