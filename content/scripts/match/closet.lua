-- The panel of the wardrobe. Whoever opened it sees each thing on the fighter at once.

local hud = require "match/hud"
local panels = require "match/panels"
local players = require "match/players"
local wardrobe = require "match/wardrobe"
local Scene, Button, Text = engine.Scene, engine.Button, engine.Text
local closet = {}

local fighter, panel
local looking -- the routine that moves the view

local function Row(path) return panel:Find("content/rows/" .. path) end

local function ShowThing(row, name) Row(row .. "/thing/label"):GetComponent(Text).text = name end

local function Show()
    for _, row in ipairs(wardrobe.rows) do
        local worn = wardrobe.Worn(fighter, row)
        ShowThing(row.name, worn and worn.name or "Nothing")
    end
    ShowThing("Colour", (wardrobe.Color(fighter):gsub("^%l", string.upper)))
end

--- How much of the screen's width is free to the left of the panel.
local function FreeShare()
    local content = panel:Find("content"):GetComponent(engine.Rectangle)
    local left = content:ScreenToLocal(engine.Vector2(0, 0)).x
    local right = content:ScreenToLocal(engine.Vector2(engine.Window.width, 0)).x
    return (-content.width / 2 - left) / (right - left)
end

--- Where the view stands, and how much it shows. Beside the panel, who plays alone sees from near what suits them; in company
-- all of home stands there, where the others play on.
local function View(camera)
    if not fighter then return engine.Vector3(0, 0, 0), 10 end
    local middle, width = engine.Vector3(0, 0, 0), 29
    if players.Me().isYou then middle, width = fighter.Torso.position + engine.Vector3(0, 0.3, 0), 8 end
    local shown = math.min(width / FreeShare(), 56) -- beyond that the hills end
    local aspect = math.max(camera.pixelWidth / camera.pixelHeight, camera.leastAspect)
    return middle - engine.Vector3(0, 0, (shown - width) / 2), shown / aspect / 2
end

--- The title shrinks away before the view is so near that the picture would cut it.
local function FitTitle(size)
    local title = Scene.Find "Match/Map/title"
    if title then title.localScale = engine.Vector3(1, 1, 1) * math.max(0.001, math.min((size - 6) / 4, 1)) end
end

--- Until the panel has closed and the view is back. A pause, which others may want meanwhile, closes it: it would lie over it.
local function MoveView()
    local rig, camera = Scene.Find("View/CameraRig"), engine.Camera.main
    local overview = rig:GetComponent "DynamicCam"
    overview.enabled = false
    repeat
        if game.PauseManager.isPaused then closet.Close() end
        local place, size = View(camera)
        local share = math.min(engine.Time.unscaledDeltaTime * 5, 1)
        local way = place - rig.localPosition
        rig.localPosition = rig.localPosition + engine.Vector3(0, way.y, way.z) * share
        camera.orthographicSize = camera.orthographicSize + (size - camera.orthographicSize) * share
        FitTitle(camera.orthographicSize)
        hud.LeaveRoom(fighter and math.min(FreeShare(), 1) or 1)
        waitFrame()
        if engine.Object.IsNull(rig) then return end
    until not fighter and math.abs(camera.orthographicSize - 10) < 0.2
    FitTitle(10)
    overview.enabled = true
end

--- Others go on playing meanwhile.
local function Slide(isOpen)
    local _, player = players.Find(fighter)
    panel:GetComponent(engine.Menu).owner = player and player.actions
    panels.Slide(panel, isOpen)
end

local function Hear(path, action)
    Row(path):GetComponent(Button).onClick:AddListener(function()
        if not fighter then return end
        action()
        if fighter then Show() end
    end)
end

--- After the last one comes the first, or nothing where nothing can be worn.
local function Next(list, now)
    for i, one in ipairs(list) do
        if one == now then return list[i + 1] end
    end
    return list[1]
end

--- The match's menus may have been made anew since the last time.
local function TakePanel()
    local found = Scene.Find("Match"):Find("Menus/wardrobe")
    if found == panel then return end
    panel = found
    for _, row in ipairs(wardrobe.rows) do
        Hear(row.name .. "/thing", function() wardrobe.Wear(fighter, row, Next(row.things, wardrobe.Worn(fighter, row))) end)
    end
    Hear("Colour/thing", function()
        wardrobe.Paint(fighter, Next(wardrobe.colors, wardrobe.Color(fighter)) or wardrobe.colors[1])
    end)
    Hear("Before", function() wardrobe.Restore(fighter) end)
    Hear("Done", function() closet.Close() end)
    panel:GetComponent(engine.Menu).onBack:AddListener(function() closet.Close() end)
end

--- Returns whether nobody else was dressing.
function closet.Open(who)
    if fighter then return false end
    TakePanel()
    fighter = who
    wardrobe.Remember(fighter)
    Show()
    Slide(true)
    if not looking or looking.done then looking = startRoutine(MoveView) end
    return true
end

--- What is worn now, stays.
function closet.Close()
    if not fighter then return end
    wardrobe.Save(fighter)
    fighter = nil
    Slide(false)
end

players.WhenGone(function(player)
    if fighter and player.fighter == fighter then closet.Close() end
end)

return closet
