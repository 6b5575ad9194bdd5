-- Opens the debugger during a fight, types commands, and closes it again.

local Scene, Input, Vector2 = engine.Scene, engine.Input, engine.Vector2
local debugger = Scene.FindAll(game.GameRuntime.DebuggerComponent)[1]
local eventSystem = Scene.Find("EventSystem"):GetComponent(engine.EventSystem)

local function ClickScreenPosition(x, y)  -- x and y begin at the upper left corner
    Input.SendMousePosition(Vector2(x, engine.Window.height - y))
    wait(0.1)
    Input.SendMouseButton(0, true)
    wait(0.1)
    Input.SendMouseButton(0, false)
    wait(0.1)
end

--- `keyPressSeconds` is how long Return is held. With 0, it is released in the same frame.
local function EnterCommand(command, keyPressSeconds)
    Input.SendText(command)
    wait(0.1)
    Input.SendKey(engine.Key.Return, true)
    if keyPressSeconds ~= 0 then wait(keyPressSeconds or 0.1) end
    Input.SendKey(engine.Key.Return, false)
    wait(0.1)
end

require("test").WaitForFight()
assert(debugger.ActiveWindow and not debugger.show_full_window_ and eventSystem.enabled)

ClickScreenPosition(1200, 60)
assert(debugger.show_full_window_, "the button opens the debugger")
assert(not eventSystem.enabled, "the game's user interface is disabled while the debugger is open")

local received = {}
local originalFunction = GMConsole.OnReceiveMsg
function GMConsole:OnReceiveMsg(command) received[#received + 1] = command end
local actions = game.CharacterActions.CreateWithKeyBoardMouseBindings()
Input.SendKey(engine.Key.A, true)
wait(0.1)
assert(Input.IsHeld(engine.Key.A) and actions.Movement.X == 0, "typing doesn't move the fighter")
Input.SendKey(engine.Key.A, false)
EnterCommand("  one  ")
EnterCommand("two", 0)
assert(received[1] == "one" and received[2] == "two" and #received == 2, table.concat(received, "|"))

GMConsole.OnReceiveMsg = originalFunction
EnterCommand("speed 0.5")
assert(game.GameEntry.Base.GameSpeed == 0.5)
EnterCommand("speed")
EnterCommand("traffic 1")
EnterCommand("no such thing")
EnterCommand("return ('long '):rep(9000)")
EnterCommand("spawn")
assert(#Scene.FindAll(game.Controller) == 4)
Scene.CopyAt(engine.Assets.Load("props/snake").root, engine.Vector3(0, 9, 0))
EnterCommand("heal all 50")
for _, player in ipairs(require("match/players").all) do assert(player.fighter.HeaderHandler.health <= 50, "the command changes the health of all players, although there is a snake") end

local weapons = require "match/weapons"
local originalFindNumber = weapons.FindNumber
function weapons.FindNumber(name) return originalFindNumber(name == "long bow" and "bow" or name) end
EnterCommand("take long bow")
assert(you().fighting.WeaponId == originalFindNumber("bow"), "names of weapons can contain spaces")
weapons.FindNumber = originalFindNumber

local connection, hasAnswer = require "online/connection", false
local originalJoin = connection.Join
function connection.Join()
    waitFrame()
    hasAnswer = true
end
EnterCommand("join")
assert(hasAnswer, "the command can wait for the answer of the server")
connection.Join = originalJoin

assert(debugger:SelectDebuggerWindow("Memory"))
assert(debugger:SelectDebuggerWindow("Memory/Texture"))
assert(not debugger:SelectDebuggerWindow("Memory/Nothing"))
wait(0.1)

ClickScreenPosition(320, 58)
assert(not debugger.show_full_window_ and eventSystem.enabled, "the Close button closes the debugger")
quit(0)
