-- The wardrobe menu, in which players change the clothes and the colour of their fighter. Every change is visible at
-- once.

local hud = require "match/hud"
local panels = require "match/panels"
local players = require "match/players"
local wardrobe = require "match/wardrobe"
local Scene, Button, Text = engine.Scene, engine.Button, engine.Text
local wardrobeMenu = {}

local fighter, panel
local cameraRoutine -- the routine that moves the camera

local function FindRow(path) return panel:Find("content/rows/" .. path) end

local function SetLabel(row, name) FindRow(row .. "/thing/label"):GetComponent(Text).text = name end

local function UpdateLabels()
    for _, row in ipairs(wardrobe.rows) do
        local worn = wardrobe.GetWornItem(fighter, row)
        SetLabel(row.name, worn and worn.name or "Nothing")
    end
    SetLabel("Colour", (wardrobe.GetColor(fighter):gsub("^%l", string.upper)))
end

--- Returns the share of the screen width that is free to the left of the menu.
local function GetFreeWidth()
    local content = panel:Find("content"):GetComponent(engine.Rectangle)
    local left = content:ScreenToLocal(engine.Vector2(0, 0)).x
    local right = content:ScreenToLocal(engine.Vector2(engine.Window.width, 0)).x
    return (-content.width / 2 - left) / (right - left)
end

--- Returns the position of the camera and the size of its view. A player who is alone sees the fighter from close up.
-- With several players, the whole home scene stays visible, because the others keep playing.
local function GetCameraView(camera)
    if not fighter then return engine.Vector3(0, 0, 0), 10 end
    local center, width = engine.Vector3(0, 0, 0), 29
    if players.GetLocalPlayer().isYou then center, width = fighter.Torso.position + engine.Vector3(0, 0.3, 0), 8 end
    local visibleWidth = math.min(width / GetFreeWidth(), 56) -- the background isn't wider
    local aspect = math.max(camera.pixelWidth / camera.pixelHeight, camera.leastAspect)
    return center - engine.Vector3(0, 0, (visibleWidth - width) / 2), visibleWidth / aspect / 2
end

--- Shrinks the title of the home scene while the camera is close. Otherwise the edge of the screen would cut it off.
local function ScaleTitle(size)
    local title = Scene.Find "Match/Map/title"
    if title then title.localScale = engine.Vector3(1, 1, 1) * math.max(0.001, math.min((size - 6) / 4, 1)) end
end

--- Moves the camera until the menu is closed and the normal view is back. If the game is paused, it closes the menu,
-- which would cover the pause menu.
local function MoveCamera()
    local rig, camera = Scene.Find("View/CameraRig"), engine.Camera.main
    local overview = rig:GetComponent "DynamicCam"
    overview.enabled = false
    repeat
        if game.PauseManager.isPaused then wardrobeMenu.Close() end
        local position, size = GetCameraView(camera)
        local share = math.min(engine.Time.unscaledDeltaTime * 5, 1)
        local distance = position - rig.localPosition
        rig.localPosition = rig.localPosition + engine.Vector3(0, distance.y, distance.z) * share
        camera.orthographicSize = camera.orthographicSize + (size - camera.orthographicSize) * share
        ScaleTitle(camera.orthographicSize)
        hud.LimitBannerWidth(fighter and math.min(GetFreeWidth(), 1) or 1)
        waitFrame()
        if engine.Object.IsNull(rig) then return end
    until not fighter and math.abs(camera.orthographicSize - 10) < 0.2
    ScaleTitle(10)
    overview.enabled = true
end

--- Opens or closes the menu. Only the player who changes clothes controls it, so that the others can keep playing.
local function ShowPanel(isOpen)
    local _, player = players.FindByFighter(fighter)
    panel:GetComponent(engine.Menu).owner = player and player.actions
    panels.Slide(panel, isOpen)
end

local function OnClick(path, action)
    FindRow(path):GetComponent(Button).onClick:AddListener(function()
        if not fighter then return end
        action()
        if fighter then UpdateLabels() end
    end)
end

--- Returns the element after `current`. After the last one it returns nil, which stands for no clothes, and after nil
-- the first one.
local function GetNext(list, current)
    for i, element in ipairs(list) do
        if element == current then return list[i + 1] end
    end
    return list[1]
end

--- Connects the buttons of the menu. Each match scene has a new menu.
local function ConnectPanel()
    local found = Scene.Find("Match"):Find("Menus/wardrobe")
    if found == panel then return end
    panel = found
    for _, row in ipairs(wardrobe.rows) do
        OnClick(row.name .. "/thing", function()
            wardrobe.Wear(fighter, row, GetNext(row.items, wardrobe.GetWornItem(fighter, row)))
        end)
    end
    OnClick("Colour/thing", function()
        wardrobe.SetColor(fighter, GetNext(wardrobe.colors, wardrobe.GetColor(fighter)) or wardrobe.colors[1])
    end)
    OnClick("Before", function() wardrobe.UndoTryingOn(fighter) end)
    OnClick("Done", function() wardrobeMenu.Close() end)
    panel:GetComponent(engine.Menu).onBack:AddListener(function() wardrobeMenu.Close() end)
end

--- Opens the menu for a fighter. Returns false if somebody else is using it.
function wardrobeMenu.Open(newFighter)
    if fighter then return false end
    ConnectPanel()
    fighter = newFighter
    wardrobe.BeginTryingOn(fighter)
    UpdateLabels()
    ShowPanel(true)
    if not cameraRoutine or cameraRoutine.done then cameraRoutine = startRoutine(MoveCamera) end
    return true
end

--- Closes the menu and saves the clothes.
function wardrobeMenu.Close()
    if not fighter then return end
    wardrobe.Save(fighter)
    fighter = nil
    ShowPanel(false)
end

players.OnLeave(function(player)
    if fighter and player.fighter == fighter then wardrobeMenu.Close() end
end)

return wardrobeMenu
