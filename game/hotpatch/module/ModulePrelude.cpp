#include "game/hotpatch/module/ModulePrelude.h"

namespace brawl::HotPatch {

const char* const kModulePrelude = R"lua(
local native = ...
local classes = {}  -- of the module, in the order of their declaration

-- Annotations say what a class or a function is for. Classes of the program are given by themselves or by full name.
local function Annotation(name)
    local full = "HotPatch." .. name
    _G[name] = function(...)
        local note = {FullName = full, arguments = {}}
        for i = 1, select("#", ...) do
            local value = select(i, ...)
            note.arguments[i] = value == nil and "" or type(value) == "string" and value or native.NameOf(value)
        end
        return note
    end
end
Annotation "ReplaceType"
Annotation "ReplaceFunction"
Annotation "PlatformAttribute"
Annotation "AutoCallMethod"

-- What stands in a class's table is a member of it; functions remember the annotations given just before them.
function class(name, ...)
    local info = {FullName = name, table = {}, annotations = {...}, methods = {}, holders = {}}
    local pending = {}
    local declare = {}
    function declare:method(...) pending = {...} end
    function declare:holder(slot) info.holders[#info.holders + 1] = slot end
    classes[#classes + 1] = info
    return setmetatable(info.table, {
        __index = declare,
        __newindex = function(members, key, value)
            rawset(members, key, value)
            if type(value) ~= "function" and #pending == 0 then return end
            info.methods[#info.methods + 1] = {name = key, body = type(value) == "function" and value or nil, annotations = pending}
            pending = {}
        end
    })
end

-- The engine's log. Every line tells which line of the module wrote it.
local function Texts(...)
    local texts = {...}
    for i = 1, select("#", ...) do texts[i] = tostring(texts[i]) end
    return texts
end
local function Fill(format, ...)
    local values = Texts(...)
    return (format:gsub("{(%d+)}", function(number) return values[number + 1] end))
end
local function Write(level, format, ...)
    local text = select("#", ...) > 0 and Fill(format, ...) or tostring(format)
    native.Log(level, "[HotPatch]" .. text .. "\nStackTrance:" .. debug.traceback("", 2))
end
local function IsObject(value) return type(value) == "userdata" end

EngineLog = {}
local function Plain(name, level, withContext)
    EngineLog[name] = function(message, context)
        if context == nil then return Write(level, tostring(message)) end
        Write(level, withContext, message, context)
    end
end
local function Formatted(name, level, withContext)
    EngineLog[name] = function(first, ...)
        if not IsObject(first) then return Write(level, first, ...) end
        Write(level, withContext, first, Fill(...))
    end
end
Plain("Log", "Info", "Message:{0}/nContext:{1}")
Plain("LogError", "Error", "Message:{0}/nContext:{1}")
Plain("LogWarning", "Warning", "Message:{0}/nContext:{1}")
Plain("LogException", "Error", "Exception:{0}/nContext:{1}")
Plain("LogAssertion", "Assert", "Message:{0}/nContext:{1}")
Formatted("LogFormat", "Info", "Context:{0}/nMessage:{1}")
Formatted("LogErrorFormat", "Error", "Content:{0}/nMessage:{1}")
Formatted("LogWarningFormat", "Warning", "Content:{0}/nMessage:{1}")
Formatted("LogAssertionFormat", "Assert", "Context:{0}/nMessage:{1}")
function EngineLog.Assert(condition, message, context)
    local truth = condition and "True" or "False"
    if message == nil then return Write("Assert", truth) end
    if context ~= nil then return Write("Assert", "Condition:{0}/nMessage:{1}/nContext:{2}", truth, message, context) end
    Write("Assert", IsObject(message) and "Condition:{0}/nContext:{1}" or "Condition:{0}/nMessage:{1}", truth, message)
end
function EngineLog.AssertFormat(condition, first, ...)
    local truth = condition and "True" or "False"
    if not IsObject(first) then return Write("Assert", "Condition:{0}/nMessage:{1}", truth, Fill(first, ...)) end
    Write("Assert", "Condition:{0}/nContext:{1}/nMessage:{2}", truth, first, Fill(...))
end

DLog, Util, HotfixRunner = native.DLog, native.Util, {ReleaseAll = native.ReleaseAll}
for _, name in ipairs {"LogFormat", "LogWarningFormat", "LogErrorFormat"} do
    local log = DLog[name]
    DLog[name] = function(format, ...) log(format, Texts(...)) end
end
-- Classes of the program are given by themselves or by full name here, too.

--- Any field and method of an object or a class.
function RefType(what, ...)
    if select("#", ...) > 0 then error("RefType takes nothing beside the object or class", 2) end
    return native.RefType(what)
end
--- Binds a slot by hand; without a function, the method runs as written again.
function HotfixRunner.ReplaceField(type, field, func) return native.ReplaceField(tostring(type), field, func) end
HotfixRunner.ReplaceFunc = HotfixRunner.ReplaceField
--- The same, and gives the method as it was: HotfixFieldObject("HealthHandler", "Die", Patch) puts Patch.Die in its place.
--- The slot may be named as well, and then the function.
function HotfixFieldObject(type, slot, patch, name)
    name = name or slot
    if not slot:find "^__Hotfix_" then slot = "__Hotfix_" .. slot end
    for _, info in ipairs(classes) do
        if info.table == patch then
            return native.Bind(tostring(type), slot, info.FullName:match "[^.]*$" .. "." .. name, rawget(patch, name))
        end
    end
    return native.Bind(tostring(type), slot, name, rawget(patch, name))
end
--- What stands in for a method that takes its time: a function that may wait.
function Routine(body) return native.Routine(startRoutine, body) end
function print(...)
    EngineLog.Log(table.concat(Texts(...), "\t"))
end

return classes
)lua";

}  // namespace brawl::HotPatch
