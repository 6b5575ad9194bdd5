-- HotfixDll 1
-- An example of a patch: replaces methods of the class HelloWorld while the program runs.

local Greetings = class("HotfixDll.Greetings", ReplaceType "HelloWorld")

-- Replaces the getter of a property
Greetings:method(ReplaceFunction())
function Greetings.get_PValueInt(self) return 42 end

-- Reference arguments are tables with the field `value`
Greetings:method(ReplaceFunction())
function Greetings.TestRefParam(self, refValue, outValue)
    refValue.value, outValue.value = 7, 8
end

-- Replaces one of four overloads. The new method calls the original one with another argument.
Greetings:holder "__Hotfix_TestX_1"
Greetings:method(ReplaceFunction "__Hotfix_TestX_1")
function Greetings.TestX(self, name)
    Greetings.__Hotfix_TestX_1:Invoke(self, "patched " .. name)
end

-- Uses a private field and a private method, and then calls the original method
Greetings:holder "__Hotfix_Start"
Greetings:method(ReplaceFunction())
function Greetings.Start(self)
    RefType(self):SetField("valueString", "A patch says hello")
    RefType(self):InvokeMethod("Test")
    Greetings.__Hotfix_Start:Invoke(self)
end
