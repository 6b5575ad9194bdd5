#include "game/hotpatch/module/ModulePrelude.h"

namespace brawl::HotPatch {

const char* const kModulePrelude = R"lua(
local native = ...
local classes = {}  -- the classes that the module declares, in the order of their declaration

-- Defines a function that creates an annotation, for example `ReplaceType(game.Controller)`. Its arguments are texts or
-- classes of the game.
local function DefineAnnotation(name)
    local fullName = "HotPatch." .. name
    _G[name] = function(...)
        local annotation = {FullName = fullName, arguments = {}}
        for i = 1, select("#", ...) do
            local value = select(i, ...)
            annotation.arguments[i] = value == nil and "" or type(value) == "string" and value or native.NameOf(value)
        end
        return annotation
    end
end
DefineAnnotation "ReplaceType"
DefineAnnotation "ReplaceFunction"
DefineAnnotation "PlatformAttribute"
DefineAnnotation "AutoCallMethod"

-- Returns a list of the arguments. They must be annotations.
local function CheckAnnotations(...)
    for i = 1, select("#", ...) do
        local annotation = select(i, ...)
        if type(annotation) ~= "table" or not annotation.FullName then
            error("only annotations with parentheses are allowed here, for example ReplaceFunction()", 3)
        end
    end
    return {...}
end

-- Declares a class of the patch. Functions in the returned table are its methods. `table:method(...)` sets the
-- annotations of the next function. `table:holder(slot)` declares a field that receives the original method.
function class(name, ...)
    local info = {FullName = name, table = {}, annotations = CheckAnnotations(...), methods = {}, holders = {}}
    local nextAnnotations = {}
    -- The members aren't stored in `info.table`, because Lua calls `__newindex` only for names that the table doesn't
    -- contain. Several functions may have the same name, for example if they replace overloads.
    local members = {}
    local function CheckColon(self, functionName)
        if self ~= info.table then error(("write a colon before %q"):format(functionName), 3) end
    end
    function members.method(self, ...)
        CheckColon(self, "method")
        nextAnnotations = CheckAnnotations(...)
    end
    function members.holder(self, slot)
        CheckColon(self, "holder")
        info.holders[#info.holders + 1] = slot
    end
    classes[#classes + 1] = info
    return setmetatable(info.table, {
        __index = members,
        __newindex = function(_, key, value)
            members[key] = value
            local body = type(value) == "function" and value or nil
            if not body and #nextAnnotations == 0 then return end
            info.methods[#info.methods + 1] = {name = key, body = body, annotations = nextAnnotations}
            nextAnnotations = {}
        end
    })
end

-- `EngineLog` writes to the engine's log. The messages contain the call stack of the patch.
local function ToTexts(...)
    local texts = {...}
    for i = 1, select("#", ...) do texts[i] = tostring(texts[i]) end
    return texts
end
local function ReplacePlaceholders(format, ...)
    local values = ToTexts(...)
    return (format:gsub("{(%d+)}", function(number) return values[number + 1] end))
end
local function WriteLog(level, format, ...)
    local text = select("#", ...) > 0 and ReplacePlaceholders(format, ...) or tostring(format)
    native.Log(level, "[HotPatch]" .. text .. "\nStackTrance:" .. debug.traceback("", 2))
end
local function IsObject(value) return type(value) == "userdata" end

EngineLog = {}
local function DefineLogFunction(name, level, withContext)
    EngineLog[name] = function(message, context)
        if context == nil then return WriteLog(level, tostring(message)) end
        WriteLog(level, withContext, message, context)
    end
end
local function DefineFormatFunction(name, level, withContext)
    EngineLog[name] = function(first, ...)
        if not IsObject(first) then return WriteLog(level, first, ...) end
        WriteLog(level, withContext, first, ReplacePlaceholders(...))
    end
end
DefineLogFunction("Log", "Info", "Message:{0}/nContext:{1}")
DefineLogFunction("LogError", "Error", "Message:{0}/nContext:{1}")
DefineLogFunction("LogWarning", "Warning", "Message:{0}/nContext:{1}")
DefineLogFunction("LogException", "Error", "Exception:{0}/nContext:{1}")
DefineLogFunction("LogAssertion", "Assert", "Message:{0}/nContext:{1}")
DefineFormatFunction("LogFormat", "Info", "Context:{0}/nMessage:{1}")
DefineFormatFunction("LogErrorFormat", "Error", "Content:{0}/nMessage:{1}")
DefineFormatFunction("LogWarningFormat", "Warning", "Content:{0}/nMessage:{1}")
DefineFormatFunction("LogAssertionFormat", "Assert", "Context:{0}/nMessage:{1}")
function EngineLog.Assert(condition, message, context)
    local result = condition and "True" or "False"
    if message == nil then return WriteLog("Assert", result) end
    if context ~= nil then return WriteLog("Assert", "Condition:{0}/nMessage:{1}/nContext:{2}", result, message, context) end
    WriteLog("Assert", IsObject(message) and "Condition:{0}/nContext:{1}" or "Condition:{0}/nMessage:{1}", result, message)
end
function EngineLog.AssertFormat(condition, first, ...)
    local result = condition and "True" or "False"
    if not IsObject(first) then return WriteLog("Assert", "Condition:{0}/nMessage:{1}", result, ReplacePlaceholders(first, ...)) end
    WriteLog("Assert", "Condition:{0}/nContext:{1}/nMessage:{2}", result, first, ReplacePlaceholders(...))
end

DLog, Util, HotfixRunner = native.DLog, native.Util, {ReleaseAll = native.ReleaseAll}
for _, name in ipairs {"Log", "LogError", "LogException"} do
    local log = DLog[name]
    DLog[name] = function(value) log(tostring(value)) end
end
for _, name in ipairs {"LogFormat", "LogWarningFormat", "LogErrorFormat"} do
    local log = DLog[name]
    DLog[name] = function(format, ...) log(format, ToTexts(...)) end
end
-- The following functions take a class of the game, for example `game.Controller`, or its full name as text.

--- Gives access to all fields and methods of an object or class, including private ones.
function RefType(objectOrClass, ...)
    if select("#", ...) > 0 then error("RefType takes only one argument, an object or a class", 2) end
    return native.RefType(objectOrClass)
end
--- Replaces a method by a Lua function. Without a function, the original method is restored.
function HotfixRunner.ReplaceField(type, field, func) return native.ReplaceField(tostring(type), field, func) end
HotfixRunner.ReplaceFunc = HotfixRunner.ReplaceField
--- Replaces a method, and returns an object for calling the original method. For example,
--- HotfixFieldObject("HealthHandler", "Die", Patch) replaces the method Die by Patch.Die. The second argument can also be
--- a slot such as "__Hotfix_Die". Then the fourth argument is the name of the function in `patch`.
function HotfixFieldObject(type, slot, patch, name)
    name = name or slot
    if not slot:find "^__Hotfix_" then slot = "__Hotfix_" .. slot end
    for _, info in ipairs(classes) do
        if info.table == patch then
            return native.Bind(tostring(type), slot, info.FullName:match "[^.]*$" .. "." .. name, patch[name])
        end
    end
    return native.Bind(tostring(type), slot, name, patch[name])
end
--- Creates the result for a replaced coroutine. `body` may call functions that wait.
function Routine(body) return native.Routine(startRoutine, body) end
function print(...)
    EngineLog.Log(table.concat(ToTexts(...), "\t"))
end

return classes
)lua";

}  // namespace brawl::HotPatch
