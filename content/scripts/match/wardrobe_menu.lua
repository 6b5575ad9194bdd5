-- Shows the wardrobe menu, in which players change the clothes and the color of their fighter. Every change is visible
-- immediately.

local hud = require "match/hud"
local players = require "match/players"
local wardrobe = require "match/wardrobe"
local Scene, Button, Text = engine.Scene, engine.Button, engine.Text
local wardrobeMenu = {}

local fighter, panel
local cameraRoutine -- the routine that moves the camera

local function FindMenuElement(path) return panel:Find("content/rows/" .. path) end

local function SetRowLabel(rowName, text) FindMenuElement(rowName .. "/item/label"):GetComponent(Text).text = text end

local function UpdateLabels()
    for _, row in ipairs(wardrobe.rows) do
        local worn = wardrobe.GetWornItem(fighter, row)
        SetRowLabel(row.name, worn and worn.name or "None")
    end
    SetRowLabel("Color", (wardrobe.GetColor(fighter):gsub("^%l", string.upper)))
end

--- Returns the fraction of the screen width that is free to the left of the menu, from 0 to 1.
local function GetFreeScreenWidthFraction()
    local content = panel:Find("content"):GetComponent(engine.Rectangle)
    local left = content:ScreenToLocal(engine.Vector2(0, 0)).x
    local right = content:ScreenToLocal(engine.Vector2(engine.Window.width, 0)).x
    return (-content.width / 2 - left) / (right - left)
end

--- Returns the position of the camera and the size of its view. If only one person plays on this device, the camera
-- shows the fighter from close up. Otherwise it shows the whole home scene, because the other players continue to play.
local function ChooseCameraView(camera)
    if not fighter then return engine.Vector3(0, 0, 0), 10 end
    local center, width = engine.Vector3(0, 0, 0), 29
    if players.GetLocalPlayer().isYou then center, width = fighter.Torso.position + engine.Vector3(0, 0.3, 0), 8 end
    local visibleWidth = math.min(width / GetFreeScreenWidthFraction(), 56) -- the background isn't wider
    local aspect = math.max(camera.pixelWidth / camera.pixelHeight, camera.minAspectRatio)
    return center - engine.Vector3(0, 0, (visibleWidth - width) / 2), visibleWidth / aspect / 2
end

--- Shrinks the title of the home scene while the camera is close. Otherwise, the edge of the screen would cut the title
-- off.
local function ScaleHomeSceneTitle(cameraViewSize)
    local title = Scene.Find "Match/Map/title"
    if title then title.localScale = engine.Vector3(1, 1, 1) * math.max(0.001, math.min((cameraViewSize - 6) / 4, 1)) end
end

--- Moves the camera to the fighter while the menu is open, and back when the menu is closed. Also closes the menu when
-- the game is paused, because the menu would cover the pause menu, and when a mod has destroyed the fighter.
local function AdjustCameraToMenu()
    local rig, camera = Scene.Find("View/CameraRig"), engine.Camera.main
    local overview = rig:GetComponent "DynamicCam"
    overview.enabled = false
    repeat
        if game.PauseManager.isPaused or fighter and engine.Object.IsNull(fighter) then wardrobeMenu.Close() end
        local position, size = ChooseCameraView(camera)
        local fraction = math.min(engine.Time.unscaledDeltaTime * 5, 1)
        local distance = position - rig.localPosition
        rig.localPosition = rig.localPosition + engine.Vector3(0, distance.y, distance.z) * fraction
        camera.orthographicSize = camera.orthographicSize + (size - camera.orthographicSize) * fraction
        ScaleHomeSceneTitle(camera.orthographicSize)
        hud.LimitBannerWidth(fighter and math.min(GetFreeScreenWidthFraction(), 1) or 1)
        waitFrame()
        if engine.Object.IsNull(rig) then return end
    until not fighter and math.abs(camera.orthographicSize - 10) < 0.2
    ScaleHomeSceneTitle(10)
    hud.LimitBannerWidth(1)
    overview.enabled = true
end

--- Opens or closes the menu. Only the player who changes clothes can control it, so that the others can continue to
-- play.
local function OpenOrClosePanel(isOpen)
    local _, player = players.FindByFighter(fighter)
    panel:GetComponent(engine.Menu).owner = player and player.actions
    panel:GetComponent(game.SlidingPanel):Show(isOpen)
end

--- Returns the color that the fighter had when the menu was opened.
local function GetOldColor() return fighter:GetComponent(game.SkinManager).color_material_name_pre end

--- Calls a function that changes the clothes, and then updates the labels. Saves the clothes immediately, because the
-- player may quit the game without closing the menu.
local function ChangeClothes(change, ...)
    if not fighter then return end
    change(...)
    if not fighter then return end
    UpdateLabels()
    wardrobe.Save(fighter)
end

--- Connects a button of the menu. A click calls `onClick`, and then updates the labels.
local function ConnectButton(path, onClick)
    FindMenuElement(path):GetComponent(Button).onClick:AddListener(function() ChangeClothes(onClick) end)
end

--- Connects the button of a row, which switches between the items of the row. Calls `onStep(1)` when the player clicks
-- it or presses right, and `onStep(-1)` when the player presses left. Then updates the labels.
local function ConnectRowButton(rowName, onStep)
    local button = FindMenuElement(rowName .. "/item"):GetComponent(Button)
    button.onClick:AddListener(function() ChangeClothes(onStep, 1) end)
    button.onValueStep:Add(function(step) ChangeClothes(onStep, step) end)
end

--- Returns the element that follows `current` in a list, or the previous one if `step` is -1. Between the last element
-- and the first one is nil, which stands for no clothes.
local function GetNeighborElement(list, current, step)
    local number = 0
    for i, element in ipairs(list) do
        if element == current then number = i end
    end
    return list[(number + step) % (#list + 1)]
end

--- Sets up the buttons of the menu. Each match scene has its own copy of the menu.
local function SetUpPanel()
    local found = Scene.Find("Match"):Find("Menus/wardrobe")
    if found == panel then return end
    panel = found
    for _, row in ipairs(wardrobe.rows) do
        ConnectRowButton(row.name, function(step)
            wardrobe.Wear(fighter, row, GetNeighborElement(row.items, wardrobe.GetWornItem(fighter, row), step))
        end)
    end
    ConnectRowButton("Color", function(step)
        local colors = wardrobe.colors
        local color = GetNeighborElement(colors, wardrobe.GetColor(fighter), step)
        -- Restore the old color first. If the fighter has swapped colors with another one, both get their old color back.
        wardrobe.SetColor(fighter, GetOldColor())
        wardrobe.SetColor(fighter, color or GetNeighborElement(colors, nil, step)) -- a fighter always has a color
    end)
    ConnectButton("Undo", function() wardrobe.RestoreClothes(fighter) end)
    ConnectButton("Done", function() wardrobeMenu.Close() end)
    panel:GetComponent(engine.Menu).onBack:AddListener(function() wardrobeMenu.Close() end)
end

--- Opens the menu for a fighter. Returns false if another player is using the menu.
function wardrobeMenu.Open(newFighter)
    if fighter then return false end
    SetUpPanel()
    fighter = newFighter
    wardrobe.BackUpClothes(fighter)
    UpdateLabels()
    -- In online matches, players can't choose their color, because it depends on their slot.
    FindMenuElement("Color"):SetActive(not players.isOnline)
    OpenOrClosePanel(true)
    if not cameraRoutine or cameraRoutine.done then cameraRoutine = startRoutine(AdjustCameraToMenu) end
    return true
end

--- Saves the clothes again, because effects load in the background and may be missing in the last save. If another
-- player has the old color now, the two have swapped colors, so this also saves the other player's color. The remaining
-- players may wear a substitute for their favorite color, which must not be saved.
local function SaveFinalClothes()
    wardrobe.Save(fighter)
    for _, player in players.EachPlayerWithFighter() do
        if player.actions and wardrobe.GetColor(player.fighter) == GetOldColor() then wardrobe.Save(player.fighter) end
    end
end

function wardrobeMenu.Close()
    if not fighter then return end
    if not engine.Object.IsNull(fighter) then SaveFinalClothes() end
    fighter = nil
    OpenOrClosePanel(false)
end

players.AddLeaveListener(function(player)
    if fighter and player.fighter == fighter then wardrobeMenu.Close() end
end)

return wardrobeMenu
