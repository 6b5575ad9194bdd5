/*
 * Moves a whole fighter at once, leaves a fading copy of the body behind, and switches objects on
 * and off in a fixed rhythm. Both ways to teleport end in MoveFighter, which shifts the bodies of
 * the fighter by one common offset. LeaveTrail builds the copy from the visible part of the
 * fighter and gives its drawn objects a FadeSprite, which lowers their opacity until they are
 * hidden.
 */
#include "game/arena/weapons/Blink.h"

#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"
#include "engine/render/Material.h"
#include "engine/render/Visual.h"
#include "game/fighter/body/BodyMarkers.h"
#include "game/fighter/combat/GrabHandler.h"
#include "game/fighter/core/Controller.h"
#include "game/framework/util/Layer.h"
#include "game/framework/util/SceneMarkers.h"

namespace brawl {

using engine::Visual;

// Lets go of everything before the move, so that no grip ties the fighter to the old place. The
// same offset for each body keeps the pose.
static void MoveFighter(const SceneObject& fighter, Vector3 offset) {
    if (Ref<GrabHandler> grabHandler = fighter.GetComponent<GrabHandler>()) grabHandler->DetachFromEverything();
    for (const Ref<Rigidbody>& body : fighter.GetComponentsInChildren<Rigidbody>())
        body->MoveTo(body->get_object()->get_position() + offset);
}

void Blink::DoBlink() {
    Ref<SceneObject> root = get_object()->get_root();
    MoveFighter(*root, FindPart<AimTarget>(root)->get_forward() * 3);
    LeaveTrail(get_object());
}

/// Returns how high the torso is above the position to which a fighter is teleported. This is usually 1 unit. Below a
/// ceiling, it is less or negative, because a ceiling between the parts of the body would hold the fighter forever.
static float FindTorsoHeight(Vector3 position) {
    constexpr float kTorsoHeight = 1, kBodyHeight = 2;
    constexpr float kTorsoToTop = 0.9f;  // from the middle of the torso to the top of the head
    constexpr int kGround =
        AllLayersExcept({Layer::Player1, Layer::Player2, Layer::Player3, Layer::Player4, Layer::Horde,
                         Layer::Attachment, Layer::HeldWeapons, Layer::LooseWeapons, Layer::Debris, Layer::Scraps});
    engine::Hit ceiling, floor;
    // Looks 1.9 units up, which is the usual torso height plus the distance to the top of the
    // head. If nothing is in the way, the usual height fits.
    if (!engine::Physics::Raycast(position, Vector3::up, ceiling, kTorsoHeight + kTorsoToTop, kGround))
        return kTorsoHeight;
    // The space between ceiling and floor must be 2 units high for the body to fit. With a ceiling
    // 1.5 above the position, 0.5 must be free below, and the result is 0.6, so that the head just
    // reaches the ceiling. With a ceiling at 0.5, 1.5 must be free and the result is -0.4. If
    // there is less room, the usual height is used.
    bool hasRoomBelow =
        !engine::Physics::Raycast(position, Vector3::down, floor, kBodyHeight - ceiling.distance, kGround);
    return hasRoomBelow ? ceiling.distance - kTorsoToTop : kTorsoHeight;
}

void Blink::Go(Ref<Controller> controller) {
    Vector3 position = get_object()->get_position();
    if (std::abs(position.z) > 18 || std::abs(position.y) > 10) return;
    LeaveTrail(controller->get_object());
    Vector3 offset = position - controller->get_Torso()->get_position() + Vector3::up * FindTorsoHeight(position);
    // Only y and z change, so the fighter stays in the plane of the fight. If this object is at y
    // = 2 and the torso at 0.5, the offset is 2.5 and the torso ends at 3, one unit above the
    // object.
    MoveFighter(*controller->get_object(), {0, offset.y, offset.z});
}

void Blink::LeaveTrail(Ref<SceneObject> owner) {
    Ref<SceneObject> visibleBody = FindPart<Renderers>(owner->get_root());
    if (!visibleBody) return;
    // Everything in the copy that isn't drawn is disabled, so that the image doesn't act like a
    // second fighter.
    Ref<SceneObject> trail = Scene::CopyAndPrepare(visibleBody, nullptr, [&](SceneObject& copy) {
        copy.set_pose(visibleBody->get_pose());
        for (const Ref<Component>& component : copy.GetComponentsInChildren<Component>(true))
            if (!engine::As<Visual>(component.get())) component->set_enabled(false);
    });
    for (const Ref<Visual>& visual : trail->GetComponentsInChildren<Visual>())
        visual->get_object()->AddComponent<FadeSprite>();
    trail->AddComponent<RemoveOnLevelChange>();
    trail->AddComponent<RemoveAfterSeconds>()->time = 1;
}

void FadeSprite::Update() {
    // The list is filled in the first update and then reused, so visuals added later don't fade.
    if (visuals.empty())
        for (Component* component : get_object()->get_components())
            if (auto* visual = engine::As<Visual>(component)) visuals.push_back(visual);
    for (const Ref<Visual>& visual : visuals) {
        Ref<Material> ownMaterial =
            visual->get_material();  // creates a copy, because other objects use the shared material
        Color color = ownMaterial->get_color();
        // An opaque visual takes half a second to fade. The stored opacity stops at 0, while the
        // unclamped value decides below when to hide the object.
        color.a -= 2 * Time::get_deltaTime();
        ownMaterial->set_color({color.r, color.g, color.b, std::max(color.a, 0.0f)});
        if (color.a < 0) get_object()->SetActive(false);
    }
}

// Starts with the off phase, but leaves the object as it is until that phase ends. With timeOff 2
// and timeOn 1, it appears after 2 seconds and disappears one second later.
void BlinkObject::Update() {
    counter += Time::get_deltaTime();
    if (counter <= (isOn ? timeOn : timeOff)) return;
    counter = 0;
    isOn = !isOn;
    if (obj) obj->SetActive(isOn);
}

}  // namespace brawl
