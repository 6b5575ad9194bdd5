/*
 * Prepares the masses and drags of the bodies at the start, and lets the drag follow the state of
 * the fighter. RigidbodySettings adds a DragHandler to the bodies that no tag exempts, and
 * notifies the handlers once when the fighter falls or gets up. Each handler then blends its drag
 * towards the new value in its own Update.
 */
#include "game/fighter/body/RigidbodySettings.h"

#include "engine/physics/Rigidbody.h"
#include "game/fighter/core/CharacterInformation.h"
#include "game/framework/util/TimeHandler.h"

namespace brawl {

bool HasIgnoreRigidbodyTag(const Rigidbody& rig) {
    Ref<SceneObject> parent = rig.get_object()->get_parent();
    return parent && parent->get_tag() == "IgnoreRigidbody";
}

// --- DragHandler

void DragHandler::Start() { rig = GetComponent<Rigidbody>(); }

void DragHandler::Update() {
    if (!rig) return;
    float blendFactor = TimeHandler::get_playedDeltaTime() * 5;
    rig->drag = Lerp(rig->drag, isFallen ? 0 : startDrag + extraDrag, blendFactor);
    rig->angularDrag = Lerp(rig->angularDrag, isFallen ? 0 : startAngularDrag + extraDrag, blendFactor);
    extraDrag = extraDrag > 0 ? extraDrag - 25 * Time::get_deltaTime() : 0;
}

void DragHandler::SetDrag() {}
void DragHandler::SetFallenDrag() { isFallen = true; }
void DragHandler::SetStandingDrag() { isFallen = false; }
// isFallen stays as it is, so Update raises the drag again unless SetFallenDrag was called too.
void DragHandler::SetFallenDragNow() { setDragNow(0); }

void DragHandler::setDragNow(float drag) {
    if (rig) rig->drag = rig->angularDrag = drag;
}

// --- RigidbodySettings

void RigidbodySettings::Start() {
    info = GetComponent<CharacterInformation>();
    for (const Ref<Rigidbody>& rig : GetComponentsInChildren<Rigidbody>()) {
        const Ref<SceneObject>& part = rig->get_object();
        if (HasIgnoreRigidbodyTag(*rig)) continue;
        bool hasOwnDrag = part->get_tag() == "IgnoreDrag";
        if (rig->drag == 0 && !hasOwnDrag) rig->drag = drag;
        rig->mass *= weightMultiplier;
        rig->maxAngularVelocity = maxAngularVelocity;
        // Bodies with the tag "IgnoreDrag" get the new mass, but no handler from here, so their
        // own drag is kept.
        if (hasOwnDrag) continue;
        Ref<DragHandler> handler = part->AddComponent<DragHandler>();
        // Stored after the default drag was filled in, so that the handler returns to that value
        // when the fighter gets up.
        handler->startDrag = rig->drag;
        handler->startAngularDrag = rig->angularDrag;
    }
    dragHandlers = GetComponentsInChildren<DragHandler>();
}

void RigidbodySettings::Update() {
    if (info->sinceFallen < 0 && !fallen) Fall();
    // If sinceFallen is exactly 0, neither condition holds and the current state is kept.
    if (info->sinceFallen > 0 && fallen) GetUp();
}

void RigidbodySettings::Fall() {
    fallen = true;
    for (const Ref<DragHandler>& handler : dragHandlers)
        if (handler) handler->SetFallenDrag();
}

void RigidbodySettings::GetUp() {
    fallen = false;
    for (const Ref<DragHandler>& handler : dragHandlers)
        if (handler) handler->SetStandingDrag();
}

}  // namespace brawl
