-- Tests the wardrobe: a player with a gamepad walks to it in the home scene and changes clothes, and they are saved.
local fighters, players, wardrobe = require "match/fighters", require "match/players", require "match/wardrobe"
local bodyRow = wardrobe.rows[2]

wait(3)
for i = 2, #players.all do -- move the other fighters out of the way
    fighters.StopAndDisarm(players.all[i].fighter)
    fighters.PlaceOnGround(players.all[i].fighter, engine.Vector3(0, -3.4, -2 - 2 * i))
end
local gamepad = engine.VirtualGamepad()
waitFrame()
local fighter = players.all[1].fighter

local function PushStick(directionX, directionY, seconds)
    gamepad:SetLeftStick(engine.Vector2(directionX, directionY))
    wait(seconds)
    gamepad:SetLeftStick(engine.Vector2(0, 0))
    wait(0.1)
end
local function PressGamepadButton(buttonName)
    gamepad:Push(buttonName, 1)
    wait(0.08)
    gamepad:Push(buttonName, 0)
    wait(0.08)
end

local editorButton = engine.Scene.Find("workshop/Build")
assert(editorButton.activeSelf, "the button that opens the editor must be visible in the home scene")

-- Walk to the wardrobe, which is at the left end of the home scene.
for _ = 1, 40 do
    if engine.Menu.current then break end
    PushStick(-1, 0, 0.3)
end
local menu = engine.Menu.current
assert(menu and menu.object.name == "wardrobe", "the wardrobe must open when the fighter reaches it")
assert(engine.EventSystem.current.selected, "a button must be selected, because the player doesn't use a mouse")
local position = fighter.Torso.position

-- Select an item of clothing with the stick.
for _ = 1, 3 do PushStick(0, -1, 0.08) end
PushStick(0, 1, 0.08)
for _ = 1, 9 do
    if wardrobe.GetWornItem(fighter, bodyRow) then break end
    PressGamepadButton "BottomFace"
    PushStick(0, 1, 0.08)
end
local wornItem = wardrobe.GetWornItem(fighter, bodyRow)
assert(wornItem, "the player must be able to select an item")
assert(engine.Settings.GetString "Wear1":find("_" .. wornItem.id .. "_"), "the item must be saved immediately")
menu.object:Find("content/rows/Body/item"):GetComponent(engine.Button):Select()
PushStick(-1, 0, 0.08)
assert(wardrobe.GetWornItem(fighter, bodyRow) ~= wornItem, "pressing left must select the previous item")
PushStick(1, 0, 0.08)
assert(wardrobe.GetWornItem(fighter, bodyRow) == wornItem, "pressing right must select the next item")
for _, arrow in ipairs {{name = "left", isNext = false}, {name = "right", isNext = true}} do
    local arrowPosition = menu.object:Find("content/selected_arrows/" .. arrow.name).position
    engine.Input.SendMousePosition(engine.Vector2(arrowPosition.x, arrowPosition.y))
    for _, isDown in ipairs {true, false} do
        engine.Input.SendMouseButton(0, isDown)
        wait(0.08)
    end
    assert((wardrobe.GetWornItem(fighter, bodyRow) == wornItem) == arrow.isNext,
           "clicking the " .. arrow.name .. " arrow must change the selected item")
end
assert(not editorButton.activeSelf, "the wardrobe must hide the button that opens the editor")
local screenPosition = engine.Camera.main:WorldToScreenPoint(fighter.Torso.position)
local panel = menu.object:Find("content"):GetComponent(engine.Rectangle)
assert(not panel:Contains(engine.Vector2(screenPosition.x, screenPosition.y)), "the panel must not cover the fighter")
assert((fighter.Torso.position - position).magnitude < 0.5, "the fighter must not move while the wardrobe is open")

for _, button in ipairs {"RightFace", "Menu"} do
    PressGamepadButton(button)
    wait(0.4)
    assert(not engine.Menu.current and not game.PauseManager.isPaused, "the button " .. button .. " must close the wardrobe")
    require("match/wardrobe_menu").Open(fighter)
    wait(0.4)
end
engine.Scene.FindAll(game.PauseManager)[1]:PauseGame() -- as if another player had paused the game
waitReal(0.4)
assert(engine.Menu.current.name == "pause", "the pause menu must replace the wardrobe")
engine.Scene.FindAll(game.PauseManager)[1]:ClosePauseMenu()

require("match/rounds").StopMatch()
waitFrame()
local newFighter = fighters.Create(0, engine.Vector3(0, -3.4, 0), players.all[1].actions)
wait(0.2)
assert(wardrobe.GetWornItem(newFighter, bodyRow) == wornItem, "a new fighter of the same player must wear the saved item")
quit(0)
