-- HotfixDll 1
-- Gives HelloWorld other manners while the program runs.

local Greetings = class("HotfixDll.Greetings", ReplaceType "HelloWorld")

-- A property
Greetings:method(ReplaceFunction())
function Greetings.get_PValueInt(self) return 42 end

-- Arguments by reference come in a table
Greetings:method(ReplaceFunction())
function Greetings.TestRefParam(self, refValue, outValue)
    refValue.value, outValue.value = 7, 8
end

-- One of four overloads, which still does what it did, to other words
Greetings:holder "__Hotfix_TestX_1"
Greetings:method(ReplaceFunction "__Hotfix_TestX_1")
function Greetings.TestX(self, name)
    Greetings.__Hotfix_TestX_1:Invoke(self, "patched " .. name)
end

-- Private fields and methods, and then the method as it was
Greetings:holder "__Hotfix_Start"
Greetings:method(ReplaceFunction())
function Greetings.Start(self)
    RefType(self):SetField("valueString", "A patch says hello")
    RefType(self):InvokeMethod("Test")
    Greetings.__Hotfix_Start:Invoke(self)
end
