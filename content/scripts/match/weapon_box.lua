-- Controls the box in the home scene where players can try out weapons. The window of the box shows a weapon. Players
-- who bump into the box or shoot at it get this weapon.

local players = require "match/players"
local weapons = require "match/weapons"
local Scene, Time, Vector3 = engine.Scene, engine.Time, engine.Vector3
local weaponBox = {}

local box -- the box in the current home scene
local maxLooseWeapons = 5

local function GetShownWeapon() return weapons.all[box.CurrentIndex % #weapons.all + 1][1] end

local function UpdateWeaponPicture()
    local window = box.m_UI
    for i = 0, window.childCount - 1 do Scene.Destroy(window:GetChild(i)) end
    local picture = Scene.Copy(engine.Assets.Load(GetShownWeapon()).root:Find("hold/look"), window)
    picture.localPosition, picture.localScale = Vector3(0, 0, 0), Vector3(0.8, 0.8, 0.8)
end

--- Drops the weapon that the window of the box shows, and shows the next one. Dropped weapons are destroyed together
-- with the home scene.
local function DropWeapon()
    local number, manager = weapons.FindNumber(GetShownWeapon():match("[^/]+$")), game.GameManager.Instance
    local drop = Scene.FindAll(game.WeaponSelectionHandler)[1]:GetWeaponById(number)
    manager:DropOneWeapon(box.object.position + Vector3(0, 0, 1.2), number, drop)
    local looseWeapons = manager.SpawnedWeapons
    local weapon = looseWeapons[#looseWeapons]
    weapon.object.parent = manager.currentMapInfo.object
    weapon.velocity = Vector3(0, -3, 1) -- falls to the player's feet; if it flew up, a bot could catch it
    box.CurrentIndex = box.CurrentIndex + 1
    UpdateWeaponPicture()
end

--- Returns whether a person's fighter is near the box. Bots get no weapons, because they would attack players who are
-- still learning the controls.
local function IsPlayerNearBox()
    for _, player in ipairs(players.all) do
        local distance = player.actions and player.fighter and player.fighter.Torso.position - box.object.position
        if distance and distance.magnitude < 2.8 then return true end
    end
end

local lastDropTime = 0

--- Drops a weapon after a hit on the box. Does nothing if the last weapon was dropped less than 0.3 seconds ago, if too
-- many weapons lie around, and in online matches.
local function DropWeaponAfterBoxHit()
    local isTooSoon = Time.time < lastDropTime + 0.3
    local looseWeapons = box.object.parent:GetComponentsInChildren(game.WeaponPickUp)
    if isTooSoon or players.isOnline or #looseWeapons >= maxLooseWeapons then return end
    lastDropTime = Time.time
    box.object:Find("stars"):GetComponent(engine.ParticleSystem):Play()
    DropWeapon()
end

--- Sets up the box of a home scene that was just loaded. If a mod has removed all weapons, the box stays empty.
function weaponBox.SetUp()
    box = #weapons.all > 0 and Scene.FindAll(game.SelectableGunUI)[1] or nil
    if not box then return end -- home scenes that players built have no box
    box:GetComponent(game.CollisionEvent).collisionEvent:AddListener(function()
        if IsPlayerNearBox() then DropWeaponAfterBoxHit() end
    end)
    startRoutine(UpdateWeaponPicture) -- so that the home scene also opens if the file of this weapon was deleted
end

CSCallback = CSCallback or {}

--- Called by the game when a shot or an explosion hits an object with the component `ProjectileTrigger`.
function CSCallback.OnProjectileTrigger(object, position, normal, shooter)
    local isBox = box and not engine.Object.IsNull(box) and object == box.object
    if isBox and shooter and shooter.PlayerActions then DropWeaponAfterBoxHit() end
end

return weaponBox
