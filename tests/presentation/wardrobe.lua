-- Clothes on real fighters: they go on and off, are remembered, and stay on whatever happens in a fight.
local wardrobe, fighters = require "match/wardrobe", require "match/fighters"
local rounds, bots = require "match/rounds", require "match/bots"
local Scene, Vector3 = engine.Scene, engine.Vector3
local Bone, Place = game.SkinPartType, game.SkinBigPartType

wait(3)
rounds.Stop()
for _, old in ipairs(Scene.FindAll(game.Controller)) do Scene.Destroy(old.object) end
waitFrame()

engine.Settings.DeleteAll()
local actions = game.CharacterActions.CreateWithAnyBindings()
local fighter = fighters.Create(0, Vector3(0, -3.4, 3), actions)
local manager = fighter:GetComponent(game.SkinManager)
local head, back, hands, trail = unpack(wardrobe.rows)
local function Near(a, b) return math.abs(a - b) < 0.001 end
local function Is(rotation, x, y, z, w) -- both signs mean the same turn
    local same = rotation.x * x + rotation.y * y + rotation.z * z + rotation.w * w
    return Near(math.abs(same), 1)
end

wait(0.1)

-- The skeleton follows the body, nearer to the camera, and turns with the fighter
for _, look in ipairs {{true, 0, 0.7071068, 0.7071068, 0}, {false, -0.7071068, 0, 0, 0.7071068}} do
    fighter:SetLookDirection(look[1])
    waitFrame()
    assert(Is(manager.skeleton_bone_dict_[Bone.kHead].rotation, look[2], look[3], look[4], look[5]))
end
for bone = 1, #manager.skeleton_bone_dict_ do
    local body = manager.physics_bone_dict_[bone].position
    waitFrame() -- scripts run before the clothes have moved
    local own = manager.skeleton_bone_dict_[bone].position
    assert(Near(own.x, -0.5) and Near(own.y, body.y) and Near(own.z, body.z))
end

-- One thing in each place; the same again changes nothing
local things = #Scene.GetRoots(Scene.activeScene)
for _, row in ipairs(wardrobe.rows) do wardrobe.Wear(fighter, row, row.items[1]) end
assert(wardrobe.GetWornItemIds(fighter) == "101 201 301 401", "others hear of an effect that is still on its way")
wait(0.2)
assert(#Scene.GetRoots(Scene.activeScene) == things, "something of the clothes lies around")
local hat = manager.skin_part_dict_[Place.kHead].go_
assert(hat.name == "head_skin" and hat.parent == manager.skeleton_bone_dict_[Bone.kHead])
assert(manager:AddSkinPart("kHead", "skins/propeller_cap", 101, "kHead") and manager.skin_part_dict_[Place.kHead].go_ == hat)
assert(manager.skin_part_dict_[Place.kBack].go_.parent.name == "skin_manager", "a cape is bound to the bones")
assert(#manager:GetSaveSkinPartType() == 4 and manager:GetSaveSkinPartType()[1] == "1_101_1")
assert(manager:GetSaveFXAssetName()[1] == "skins/effects/sparks")

-- What doesn't exist blocks nothing; what was made ready keeps its own place
engine.Log.Expect "skins/nothing"
assert(manager:AddSkinPart("kHead", "skins/nothing", 1, "kHead") and manager:AddSkinPart("kHead", "skins/nothing", 1, "kHead"))
manager:PreAddSkinPart("kTorso", "skins/hot_dog", 202, "kBack")
wait(0.5)
local function CountPoints(line) return manager.object:Find("line_renderers/" .. line):GetComponent(engine.LineRenderer).positionCount end
local spine, arm = CountPoints "spine", CountPoints "hand_left"
manager:AddSkinPart("kTorso", "skins/hot_dog", 202, "kHead")
assert(CountPoints "spine" < spine and CountPoints "hand_left" == arm, "a costume hides the spine, and no arm")
assert(wardrobe.GetWornItem(fighter, back).name == "Hot dog" and wardrobe.GetWornItem(fighter, head).name == "Propeller cap")
manager:ClearPreCache()

-- Trying on
manager:SaveWear()
assert(manager:IsCurrentUsing(1, "kBack", 202, "") and not manager:IsCurrentUsing(3, "kBack", 202, ""))
wardrobe.Wear(fighter, back, back.items[1])
wardrobe.SetColor(fighter, "green")
manager:RestoreWear()
wait(0.2)
assert(wardrobe.GetWornItem(fighter, back) == back.items[2] and wardrobe.GetColor(fighter) == "yellow")

-- The next time, people find their things again, and no two have one colour
wardrobe.SetColor(fighter, "red")
wardrobe.Save(fighter)
Scene.DestroyNow(fighter.object)
local opponent = fighters.Create(1, Vector3(0, -3.4, -3))
fighter = fighters.Create(0, Vector3(0, -3.4, 3), actions)
wait(0.2)
for _, row in ipairs(wardrobe.rows) do assert(wardrobe.GetWornItem(fighter, row), row.name) end
assert(wardrobe.GetColor(fighter) == "red" and wardrobe.GetColor(opponent) == "blue")
wardrobe.SetColor(fighter, "blue")
assert(wardrobe.GetColor(opponent) == "red")

-- Nothing tears off or lags behind, however they tumble
manager = fighter:GetComponent(game.SkinManager)
bots.Activate(fighter)
bots.Activate(opponent)
local farthest, before = 0
for _ = 1, 1000 do
    if fighter.info.isDead then break end
    local dome = manager.skin_part_dict_[Place.kHead].go_:Find("cap/dome").position
    local head = manager.physics_bone_dict_[Bone.kHead].position
    if before then farthest = math.max(farthest, (Vector3(0, dome.y, dome.z) - before).magnitude) end
    before = Vector3(0, head.y, head.z)
    waitFrame()
end
assert(farthest < 0.01, "the hat was " .. farthest .. " away from the head")

-- What is taken off is gone
hat = manager.skin_part_dict_[Place.kHead].go_
for _, row in ipairs {head, hands, trail} do wardrobe.Wear(fighter, row, nil) end
waitFrame()
assert(engine.Object.IsNull(hat), "the hat is still on the head")
assert(not manager:HasSkinPart("kLeftHand") and not manager.fx_part_dict_[Place.kFxBack])
quit(0)
