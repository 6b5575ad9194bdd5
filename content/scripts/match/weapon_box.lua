-- The box at home, where one can try out weapons: whoever bumps into it, or shoots at it, gets what its window shows.

local weapons = require "match/weapons"
local players = require "match/players"
local Scene, Time, Vector3 = engine.Scene, engine.Time, engine.Vector3
local box = {}

local shelf -- the box of the home that is open
local mostLying = 5

local function Shown() return weapons.all[shelf.CurrentIndex % #weapons.all + 1][1] end

local function Show()
    local window = shelf.m_UI
    for i = 0, window.childCount - 1 do Scene.Destroy(window:GetChild(i)) end
    local look = Scene.Copy(engine.Assets.Load(Shown()).root:Find("hold/look"), window)
    look.localPosition, look.localScale = Vector3(0, 0, 0), Vector3(0.8, 0.8, 0.8)
end

--- What is handed out belongs to home, and goes with it.
local function Give()
    local number, manager = weapons.Find(Shown():match("[^/]+$")), game.GameManager.Instance
    local drop = Scene.FindAll(game.WeaponSelectionHandler)[1]:GetWeaponById(number)
    manager:DropOneWeapon(shelf.object.position + Vector3(0, 1.1, 0), number, drop)
    local lying = manager.SpawnedWeapons
    local weapon = lying[#lying]
    weapon.object.parent = manager.currentMapInfo.object
    weapon.velocity = Vector3(0, 5, engine.Random.Range(1, 3))
    shelf.CurrentIndex = shelf.CurrentIndex + 1
    Show()
end

--- Only people are served: the computer's fighters would go armed for whoever still looks for the keys.
local function IsPersonNear()
    for _, player in ipairs(players.all) do
        local way = player.actions and player.fighter and player.fighter.Torso.position - shelf.object.position
        if way and way.magnitude < 2.8 then return true end
    end
end

local last = 0

local function Bump()
    local isOften = Time.time - last < 0.3 and Time.time > last
    if isOften or players.isOnline or #shelf.object.parent:GetComponentsInChildren(game.WeaponPickUp) >= mostLying then return end
    last = Time.time
    shelf.object:Find("stars"):GetComponent(engine.ParticleSystem):Play()
    Give()
end

--- For the home that was just opened.
function box.Open()
    shelf = Scene.FindAll(game.SelectableGunUI)[1]
    if not shelf then return end -- home-made homes have none
    shelf:GetComponent(game.CollisionEvent).collisionEvent:AddListener(function()
        if IsPersonNear() then Bump() end
    end)
    Show()
end

CSCallback = CSCallback or {}

--- A shot or a blast struck something that tells of it.
function CSCallback.OnProjectileTrigger(object, position, normal, shooter)
    local isBox = shelf and not engine.Object.IsNull(shelf) and object == shelf.object
    if isBox and shooter and shooter.PlayerActions then Bump() end
end

return box
