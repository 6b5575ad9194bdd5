#include "game/arena/weapons/Blink.h"

#include "engine/physics/Rigidbody.h"
#include "engine/render/Material.h"
#include "engine/render/Visual.h"
#include "game/fighter/body/BodyMarkers.h"
#include "game/fighter/combat/GrabHandler.h"
#include "game/fighter/core/Controller.h"
#include "game/framework/util/SceneMarkers.h"

namespace brawl {

using engine::Visual;

static void Shift(const SceneObject& all, Vector3 by) {
    if (Ref<GrabHandler> hands = all.GetComponent<GrabHandler>()) hands->DetachFromEverything();
    for (const Ref<Rigidbody>& body : all.GetComponentsInChildren<Rigidbody>())
        body->MovePosition(body->get_object()->get_position() + by);
}

void Blink::DoBlink() {
    Ref<SceneObject> root = get_object()->get_root();
    Shift(*root, FindPart<AimTarget>(root)->get_forward() * 3);
    LeaveTrail(get_object());
}

void Blink::Go(Ref<Controller> controller) {
    Vector3 here = get_object()->get_position();
    if (std::abs(here.z) > 18 || std::abs(here.y) > 10) return;
    LeaveTrail(controller->get_object());
    Vector3 way = here - controller->get_Torso()->get_position() + Vector3::up;
    Shift(*controller->get_object(), {0, way.y, way.z});
}

void Blink::LeaveTrail(Ref<SceneObject> owner) {
    Ref<SceneObject> figure = FindPart<Renderers>(owner->get_root());
    if (!figure) return;
    Ref<SceneObject> trail = Scene::CopyAndPrepare(figure, nullptr, [&](SceneObject& copy) {
        copy.set_pose(figure->get_pose());
        for (const Ref<Component>& part : copy.GetComponentsInChildren<Component>(true))
            if (!engine::As<Visual>(part.get())) part->set_enabled(false);
    });
    for (const Ref<Visual>& part : trail->GetComponentsInChildren<Visual>())
        part->get_object()->AddComponent<FadeSprite>();
    trail->AddComponent<RemoveOnLevelChange>();
    trail->AddComponent<RemoveAfterSeconds>()->time = 1;
}

void FadeSprite::Update() {
    if (visuals.empty())
        for (Component* part : get_object()->get_components())
            if (auto* visual = engine::As<Visual>(part)) visuals.push_back(visual);
    for (const Ref<Visual>& visual : visuals) {
        Ref<Material> own = visual->get_material();  // creates a copy, because other objects use the shared material
        Color color = own->get_color();
        color.a -= 2 * Time::get_deltaTime();
        own->set_color({color.r, color.g, color.b, std::max(color.a, 0.0f)});
        if (color.a < 0) get_object()->SetActive(false);
    }
}

void BlinkObject::Update() {
    counter += Time::get_deltaTime();
    if (counter <= (isOn ? timeOn : timeOff)) return;
    counter = 0;
    isOn = !isOn;
    if (obj) obj->SetActive(isOn);
}

}  // namespace brawl
