-- HotfixDll 1
-- This example patch replaces methods of the class HelloWorld while the program runs.

local Greetings = class("HotfixDll.Greetings", ReplaceType "HelloWorld")

-- Replaces the getter of the property PValueInt.
Greetings:method(ReplaceFunction())
function Greetings.get_PValueInt(self) return 42 end

-- Replaces a method whose arguments are passed by reference. Each argument is a table with the field `value`.
Greetings:method(ReplaceFunction())
function Greetings.TestRefParam(self, refValue, outValue)
    refValue.value, outValue.value = 7, 8
end

-- Replaces one of four overloads of TestX. The new method changes the argument and calls the original method.
Greetings:holder "__Hotfix_TestX_1"
Greetings:method(ReplaceFunction "__Hotfix_TestX_1")
function Greetings.TestX(self, name)
    Greetings.__Hotfix_TestX_1:Invoke(self, "patched " .. name)
end

-- Replaces the method Start. The new method sets a private field, and calls the method Test and the original method.
Greetings:holder "__Hotfix_Start"
Greetings:method(ReplaceFunction())
function Greetings.Start(self)
    RefType(self):SetField("valueString", "A patch says hello")
    RefType(self):InvokeMethod("Test")
    Greetings.__Hotfix_Start:Invoke(self)
end
