-- Tests clothes on fighters: putting them on and off, saving them, and their position during a fight.
local wardrobe, fighters = require "match/wardrobe", require "match/fighters"
local rounds, bots = require "match/rounds", require "match/bots"
local Scene, Vector3 = engine.Scene, engine.Vector3
local Bone, Slot = game.SkinPartType, game.SkinBigPartType

wait(3)
rounds.StopMatch()
for _, controller in ipairs(Scene.FindAll(game.Controller)) do Scene.Destroy(controller.object) end
waitFrame()

engine.Settings.DeleteAll()
engine.Settings.SetString("Wear1", "purple") -- a color that the player has chosen in a mod
local actions = game.CharacterActions.CreateWithAnyBindings()
local fighter = fighters.Create(0, Vector3(0, -3.4, 3), actions)
assert(wardrobe.GetColor(fighter) == "yellow", "a color that no longer exists must be replaced")
local manager = fighter:GetComponent(game.SkinManager)
local headRow, backRow, handsRow, trailRow = unpack(wardrobe.rows)
local function AreNearlyEqual(a, b) return math.abs(a - b) < 0.001 end
local function IsSameRotation(rotation, x, y, z, w)
    local product = rotation.x * x + rotation.y * y + rotation.z * z + rotation.w * w
    return AreNearlyEqual(math.abs(product), 1) -- a quaternion and its negative are the same rotation
end

wait(0.1)

-- Clothes are attached to a skeleton, which follows the fighter's body.
for _, row in ipairs {{true, 0, 0.7071068, 0.7071068, 0}, {false, -0.7071068, 0, 0, 0.7071068}} do
    fighter:SetLookDirection(row[1])
    waitFrame()
    assert(IsSameRotation(manager.skeleton_bone_dict_[Bone.kHead].rotation, row[2], row[3], row[4], row[5]),
        "clothes must turn with the fighter")
end
for bone = 1, #manager.skeleton_bone_dict_ do
    local bodyPosition = manager.physics_bone_dict_[bone].position
    waitFrame() -- because the skeleton moves after the scripts have run
    local clothesPosition = manager.skeleton_bone_dict_[bone].position
    assert(AreNearlyEqual(clothesPosition.x, -0.5) and AreNearlyEqual(clothesPosition.y, bodyPosition.y) and
        AreNearlyEqual(clothesPosition.z, bodyPosition.z), "clothes must be in front of body part " .. bone)
end

-- A fighter can wear one item in each slot.
local objectCount = #Scene.GetRoots(Scene.activeScene)
for _, row in ipairs(wardrobe.rows) do wardrobe.Wear(fighter, row, row.items[1]) end
assert(wardrobe.GetWornItemIds(fighter) == "101 201 301 401", "the list of items must contain an effect that is still loading")
wait(0.2)
assert(#Scene.GetRoots(Scene.activeScene) == objectCount, "putting on clothes must not leave objects in the scene")
local hat = manager.skin_part_dict_[Slot.kHead].go_
assert(hat.name == "head_skin" and hat.parent == manager.skeleton_bone_dict_[Bone.kHead], "the hat must be attached to the head")
assert(manager:AddSkinPart("kHead", "skins/propeller_cap", 101, "kHead") and manager.skin_part_dict_[Slot.kHead].go_ == hat,
    "putting on the same hat again must change nothing")
for _, looksRight in ipairs {true, false} do
    fighter:SetLookDirection(looksRight)
    waitFrame() waitFrame()
    assert((hat.forward.z < 0) == looksRight, "the front of the hat must point to where the fighter looks")
end
assert(manager.skin_part_dict_[Slot.kBack].go_.parent.name == "skin_manager", "the cape must use several bones")
assert(#manager:GetSaveSkinPartType() == 4 and manager:GetSaveSkinPartType()[1] == "1_101_1", "all clothes must be saved")
assert(manager:GetSaveFXAssetName()[1] == "skins/effects/sparks", "the effect must be saved")

-- A missing item must not block its slot. An item that was loaded in advance must still be put on in the right slot.
engine.Log.ExpectError "skins/nothing"
for _ = 1, 2 do
    assert(manager:AddSkinPart("kHead", "skins/nothing", 1, "kHead"), "a missing item must not block the slot")
end
manager:PreAddSkinPart("kTorso", "skins/hot_dog", 202, "kBack")
wait(0.5)
local function CountLinePoints(lineName)
    return manager.object:Find("line_renderers/" .. lineName):GetComponent(engine.LineRenderer).positionCount
end
local spinePoints, armPoints = CountLinePoints "spine", CountLinePoints "hand_left"
manager:DelSkinPart("kHead")
manager:AddSkinPart("kTorso", "skins/propeller_cap", 101, "kHead")
assert(CountLinePoints "spine" == spinePoints, "an item on the torso that isn't a costume must not hide the spine")
manager:DelSkinPart("kHead")
manager:AddSkinPart("kHead", "skins/propeller_cap", 101, "kHead")
manager:AddSkinPart("kTorso", "skins/hot_dog", 202, "kHead")
assert(CountLinePoints "spine" < spinePoints and CountLinePoints "hand_left" == armPoints,
    "the costume must hide the spine, but not the arms")
assert(wardrobe.GetWornItem(fighter, backRow).name == "Hot dog" and wardrobe.GetWornItem(fighter, headRow).name == "Propeller cap",
    "an item that was loaded in advance must use the slot from that call")
manager:ClearPreCache()

-- After trying on other clothes, a fighter can get the saved clothes back.
manager:SaveWear()
assert(manager:IsCurrentUsing(1, "kBack", 202, "") and not manager:IsCurrentUsing(3, "kBack", 202, ""),
    "the snapshot must contain the costume as an item of clothing, not as an effect")
wardrobe.Wear(fighter, backRow, backRow.items[1])
wardrobe.SetColor(fighter, "green")
manager:RestoreWear()
wait(0.2)
assert(wardrobe.GetWornItem(fighter, backRow) == backRow.items[2] and wardrobe.GetColor(fighter) == "yellow",
    "the snapshot must restore costume and color")

-- Clothes are saved for the next start of the game. Two fighters never have the same color.
wardrobe.SetColor(fighter, "red")
wardrobe.Save(fighter)
Scene.DestroyNow(fighter.object)
local opponent = fighters.Create(1, Vector3(0, -3.4, -3))
fighter = fighters.Create(0, Vector3(0, -3.4, 3), actions)
wait(0.2)
for _, row in ipairs(wardrobe.rows) do
    assert(wardrobe.GetWornItem(fighter, row), "a new fighter must wear the saved item in row " .. row.name)
end
assert(wardrobe.GetColor(fighter) == "red" and wardrobe.GetColor(opponent) == "blue",
    "the opponent must get another color than the saved one")
wardrobe.SetColor(fighter, "blue")
assert(wardrobe.GetColor(opponent) == "red", "the fighters must swap their colors")
Scene.DestroyNow(fighter.object)
fighter = fighters.Create(0, Vector3(0, -3.4, 3), actions)
assert(wardrobe.GetColor(fighter) == "red" and wardrobe.GetColor(opponent) == "yellow",
    "a player must get the saved color, even if a bot has it")

-- Clothes stay on the body during a fight.
manager = fighter:GetComponent(game.SkinManager)
bots.Activate(fighter)
bots.Activate(opponent)
local maxDistance, lastHeadPosition = 0, nil
for _ = 1, 1000 do
    if fighter.info.isDead then break end
    local hatPosition = manager.skin_part_dict_[Slot.kHead].go_:Find("cap/dome").position
    local headPosition = manager.physics_bone_dict_[Bone.kHead].position
    if lastHeadPosition then
        maxDistance = math.max(maxDistance, (Vector3(0, hatPosition.y, hatPosition.z) - lastHeadPosition).magnitude)
    end
    lastHeadPosition = Vector3(0, headPosition.y, headPosition.z)
    waitFrame()
end
assert(maxDistance < 0.01, "the hat must stay on the head, but was " .. maxDistance .. " units away")

-- A fighter can take off clothes.
hat = manager.skin_part_dict_[Slot.kHead].go_
for _, row in ipairs {headRow, handsRow, trailRow} do wardrobe.Wear(fighter, row, nil) end
waitFrame()
assert(engine.Object.IsNull(hat), "the hat must be destroyed when it is taken off")
assert(not manager:HasSkinPart("kLeftHand") and not manager.fx_part_dict_[Slot.kFxBack],
    "the slots of gloves and trail must be empty after taking them off")
quit(0)
