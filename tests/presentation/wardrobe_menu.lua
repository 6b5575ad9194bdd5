-- A player with a gamepad walks to the wardrobe in the home scene and changes clothes. They have to be saved.
local fighters, players, wardrobe = require "match/fighters", require "match/players", require "match/wardrobe"
local body = wardrobe.rows[2]

wait(3)
for i = 2, #players.all do -- the others wait behind
    fighters.StopAndDisarm(players.all[i].fighter)
    fighters.PlaceOnGround(players.all[i].fighter, engine.Vector3(0, -3.4, -2 - 2 * i))
end
local pad = engine.VirtualGamepad()
waitFrame()
local me = players.all[1].fighter

local function Push(x, y, seconds)
    pad:SetLeftStick(engine.Vector2(x, y))
    wait(seconds)
    pad:SetLeftStick(engine.Vector2(0, 0))
    wait(0.1)
end
local function Tap(button)
    pad:Push(button, 1)
    wait(0.08)
    pad:Push(button, 0)
    wait(0.08)
end

local editorButton = engine.Scene.Find("workshop/Build")
assert(editorButton.activeSelf, "the button that opens the editor is visible at home")

--- To the left end of home, however long that takes.
for _ = 1, 40 do
    if engine.Menu.current then break end
    Push(-1, 0, 0.3)
end
local menu = engine.Menu.current
assert(menu and menu.object.name == "wardrobe", "the wardrobe opens when somebody comes to it")
local place = me.Torso.position
for _ = 1, 3 do Push(0, -1, 0.08) end
Push(0, 1, 0.08)
for _ = 1, 9 do
    if wardrobe.GetWornItem(me, body) then break end
    Tap "BottomFace"
    Push(0, 1, 0.08)
end
local worn = wardrobe.GetWornItem(me, body)
assert(worn, "something to wear was reached")
menu.object:Find("content/rows/Body/thing"):GetComponent(engine.Button):Select()
Push(-1, 0, 0.08)
assert(wardrobe.GetWornItem(me, body) ~= worn, "pressing left chooses the previous item")
Push(1, 0, 0.08)
assert(wardrobe.GetWornItem(me, body) == worn, "pressing right chooses the next item")
assert(not editorButton.activeSelf, "the wardrobe hides the button that opens the editor")
local seen = engine.Camera.main:WorldToScreenPoint(me.Torso.position)
local panel = menu.object:Find("content"):GetComponent(engine.Rectangle)
assert(not panel:Contains(engine.Vector2(seen.x, seen.y)), "who dresses stands behind the panel")
assert((me.Torso.position - place).magnitude < 0.5, "nobody walks while dressing")
for _, button in ipairs {"RightFace", "Menu"} do
    Tap(button)
    wait(0.4)
    assert(not engine.Menu.current and not game.PauseManager.isPaused, button .. " leads back")
    require("match/wardrobe_menu").Open(me)
    wait(0.4)
end
engine.Scene.FindAll(game.PauseManager)[1]:PauseGame() -- somebody else wants it
waitReal(0.4)
assert(engine.Menu.current.name == "pause", "a pause takes the wardrobe's place")
engine.Scene.FindAll(game.PauseManager)[1]:ClosePauseMenu()

require("match/rounds").Stop()
waitFrame()
local again = fighters.Create(0, engine.Vector3(0, -3.4, 0), players.all[1].actions)
wait(0.2)
assert(wardrobe.GetWornItem(again, body) == worn, "it is still on the next time")
quit(0)
