#include "engine/script/Prelude.h"

namespace brawl::engine {

// Lua code that runs once in each new Lua environment, with a table of C++ functions as its argument. It contains what
// must be fast and doesn't need C++: caching of members, calculations with vectors, and waiting.
const char* const kPreludeScript = R"lua(
local native = ...
local type, error, tostring, select, rawget, rawset, setmetatable = type, error, tostring, select, rawget, rawset, setmetatable
local prelude = {constructors = {}}

-- Let LuaJIT compile only code that doesn't call C++ functions. Code with such calls would be compiled in short pieces,
-- and changing between the pieces takes longer than running the code in the interpreter.
jit.opt.start("minstitch=10000")

-- Remove all functions that access files, processes or native code, because scripts may come from a server.
local load, traceback = load, debug.traceback
function _G.load(chunk, name, _, environment)
    if environment then return load(chunk, name, "t", environment) end
    return load(chunk, name, "t")
end
function loadstring(text, name) return load(text, name, "t") end
dofile, loadfile, newproxy, jit, io = nil, nil, nil, nil, nil
string.dump = nil
os = {time = os.time, clock = os.clock, date = os.date, difftime = os.difftime}
debug = {traceback = traceback}
package.loadlib, package.searchpath, package.searchers, package.cpath, package.path = nil, nil, nil, "", ""
package.loaders = {package.loaders[1], native.findModule}
for name in pairs(package.preload) do package.preload[name] = nil end
for name in pairs(package.loaded) do package.loaded[name] = _G[name] end

function print(...)
    local texts = {...}
    for i = 1, select("#", ...) do texts[i] = tostring(texts[i]) end
    native.log(table.concat(texts, "\t"))
end

-- Tell C++ which coroutine is running, because C++ calls scripts on its stack.
local resume, enter, leave = coroutine.resume, native.enter, native.leave
local function resumeCoroutine(thread, ...)
    enter(thread)
    return leave(resume(thread, ...))
end
coroutine.resume = resumeCoroutine
local function raiseErrorOrReturn(hasSucceeded, ...)
    if not hasSucceeded then error(..., 0) end
    return ...
end
function coroutine.wrap(work)
    local thread = coroutine.create(work)
    return function(...) return raiseErrorOrReturn(resumeCoroutine(thread, ...)) end
end

-- Let ipairs and pairs also accept C++ lists.
local ipairs, pairs = ipairs, pairs
local function nextElement(list, i)
    i = i + 1
    if i <= #list then return i, list[i] end
end
function _G.ipairs(list)
    if type(list) == "userdata" then return nextElement, list, 0 end
    return ipairs(list)
end
function _G.pairs(list)
    if type(list) == "userdata" then return nextElement, list, 0 end
    return pairs(list)
end

-- Lets scripts use the members of a C++ class, by adding functions to its metatable. The C++ functions `find` and
-- `findSetter` look up a member by its name. Their results are cached here, because that is faster. `find` returns
-- either a method, or nil and a function that reads a property.
function prelude.members(meta, find, findSetter)
    local methods, getters, setters = {}, {}, {}
    function meta.__index(object, key)
        local method = methods[key]
        if method then return method end
        local getter = getters[key]
        if not getter then
            method, getter = find(key)
            if method then
                methods[key] = method
                return method
            end
            getters[key] = getter
        end
        return getter(object)
    end
    function meta.__newindex(object, key, value)
        local setter = setters[key]
        if not setter then
            setter = findSetter(key)
            setters[key] = setter
        end
        setter(object, value)
    end
    meta.__metatable = false
    return meta
end

local operators = {}

-- Adds functions to the metatable of a C++ struct that compare two values and convert a value to text.
function prelude.value(meta, name, fields)
    function meta.__eq(a, b)
        for i = 1, #fields do
            if a[fields[i]] ~= b[fields[i]] then return false end
        end
        return true
    end
    function meta.__tostring(value)
        local texts = {}
        for i = 1, #fields do texts[i] = tostring(value[fields[i]]) end
        return name .. "(" .. table.concat(texts, ", ") .. ")"
    end
    if operators[name] then
        local new = operators[name](meta)
        prelude.constructors[name] = function(_, ...) return new(...) end
    end
end

operators["engine.Vector2"] = function(meta)
    local function new(x, y) return setmetatable({x = x or 0, y = y or 0}, meta) end
    function meta.__add(a, b) return new(a.x + b.x, a.y + b.y) end
    function meta.__sub(a, b) return new(a.x - b.x, a.y - b.y) end
    function meta.__unm(a) return new(-a.x, -a.y) end
    function meta.__div(a, f) return new(a.x / f, a.y / f) end
    function meta.__mul(a, b)
        if type(a) == "number" then a, b = b, a end
        return new(a.x * b, a.y * b)
    end
    return new
end

local newVector3
operators["engine.Vector3"] = function(meta)
    local function new(x, y, z) return setmetatable({x = x or 0, y = y or 0, z = z or 0}, meta) end
    function meta.__add(a, b) return new(a.x + b.x, a.y + b.y, a.z + b.z) end
    function meta.__sub(a, b) return new(a.x - b.x, a.y - b.y, a.z - b.z) end
    function meta.__unm(a) return new(-a.x, -a.y, -a.z) end
    function meta.__div(a, f) return new(a.x / f, a.y / f, a.z / f) end
    function meta.__mul(a, b)
        if type(a) == "number" then a, b = b, a end
        return new(a.x * b, a.y * b, a.z * b)
    end
    newVector3 = new
    return new
end

operators["engine.Color"] = function(meta)
    local function new(r, g, b, a) return setmetatable({r = r or 1, g = g or 1, b = b or 1, a = a or 1}, meta) end
    function meta.__mul(a, b)
        if type(a) == "number" then a, b = b, a end
        if type(b) == "number" then return new(a.r * b, a.g * b, a.b * b, a.a * b) end
        return new(a.r * b.r, a.g * b.g, a.b * b.b, a.a * b.a)
    end
    return new
end

operators["engine.Quaternion"] = function(meta)
    local function new(x, y, z, w) return setmetatable({x = x or 0, y = y or 0, z = z or 0, w = w or 1}, meta) end
    function meta.__mul(a, b)  -- combines two rotations, or rotates a direction
        if rawget(b, "w") then
            return new(a.w * b.x + a.x * b.w + a.y * b.z - a.z * b.y, a.w * b.y - a.x * b.z + a.y * b.w + a.z * b.x,
                       a.w * b.z + a.x * b.y - a.y * b.x + a.z * b.w, a.w * b.w - a.x * b.x - a.y * b.y - a.z * b.z)
        end
        local x, y, z = 2 * (a.y * b.z - a.z * b.y), 2 * (a.z * b.x - a.x * b.z), 2 * (a.x * b.y - a.y * b.x)
        return newVector3(b.x + x * a.w + a.y * z - a.z * y, b.y + y * a.w + a.z * x - a.x * z,
                                  b.z + z * a.w + a.x * y - a.y * x)
    end
    return new
end

-- Routines are functions that can wait. Each one stores its condition, which is checked once per frame.
local resume, yield, status, running = coroutine.resume, coroutine.yield, coroutine.status, coroutine.running
local isYieldable = coroutine.isyieldable
local pcall = pcall
local clock = native.clock  -- game time, real time, number of the frame
local routines = {}
local Routine = {}
Routine.__index = Routine
function Routine:Stop() self.done = true end

local ready = {
    game = function(due) return clock() >= due - 0.001 end,
    real = function(due) return select(2, clock()) >= due - 0.001 end,
    frame = function(due) return select(3, clock()) >= due end,
    routine = function(other) return other.done end,
    never = function() return false end
}

local isCondition = {}
for _, condition in pairs(ready) do isCondition[condition] = true end

local function step(routine, ...)
    local hasSucceeded, errorOrCondition, due = resume(routine.thread, ...)
    if not hasSucceeded then
        routine.done, routine.hasFailed = true, true
        native.report(errorOrCondition, traceback(routine.thread), routine.isProgram)
    elseif status(routine.thread) == "dead" then
        routine.done = true
    else
        local waits = isCondition[errorOrCondition]  -- false if the script has called coroutine.yield itself
        routine.ready, routine.due = waits and errorOrCondition or ready.frame, waits and due or 0
    end
end

local function start(routine, ...)
    routines[#routines + 1] = setmetatable(routine, Routine)
    local hasStarted, problem = pcall(step, routine, ...)
    if not hasStarted then  -- too many routines start each other
        routine.done = true
        error(problem, 0)
    end
    return routine
end

function startRoutine(work, ...)
    if type(work) ~= "function" then error("startRoutine needs a function", 2) end
    return start({thread = coroutine.create(work), done = false}, ...)
end

function prelude.run(work)
    start({thread = coroutine.create(function() work() native.finish() end), done = false, isProgram = true})
end

function prelude.tick()
    local current, remaining = routines, {}
    routines = remaining  -- routines that start now continue in the next frame
    for i = 1, #current do
        local routine = current[i]
        if not routine.done and routine.ready(routine.due) then step(routine) end
        if not routine.done then remaining[#remaining + 1] = routine end
    end
end

local function pause(kind, due)
    if not isYieldable() then error("only a routine can wait: startRoutine(function() ... end)", 3) end
    yield(ready[kind], due)
end
function wait(what)
    if type(what) == "number" then
        pause("game", clock() + what)
        return  -- with a tail call, errors wouldn't name the line that waits
    end
    local isObject = type(what) == "table" or type(what) == "userdata"
    if not isObject or what.done == nil then error("wait needs seconds or a routine", 2) end
    if not what.done and what.hasStarted == false then  -- a C++ coroutine, which would never end
        error("this routine hasn't started: use component:StartRoutine(routine), while the component is active", 2)
    end
    pause("routine", what)
end
function waitReal(seconds) pause("real", select(2, clock()) + seconds) end
function waitFrame() pause("frame", select(3, clock()) + 1) end

-- Creates a table for the globals of one script. The script can read the common globals, but changes only its own.
function prelude.environment(owner)
    return setmetatable({}, {__index = _G, owner = owner})
end

function prelude.quit(code)
    native.quit(code or 0)
    if running() then yield(ready.never) end
end

return prelude
)lua";

}  // namespace brawl::engine
