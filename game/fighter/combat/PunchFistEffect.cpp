/*
 * Plays the fist animation and replaces the object shown under it, using the nodes that Start
 * looks up.
 */
#include "game/fighter/combat/PunchFistEffect.h"

#include "engine/canvas/Animator.h"

namespace brawl {

void PunchFistEffect::Start() {
    if (Ref<SceneObject> tween = get_object()->Find("tween")) m_ani = tween->GetComponent<engine::Animator>();
    m_effect_root = get_object()->Find("tween/fist");
}

void PunchFistEffect::PlayEffect() {
    if (m_ani) m_ani->Play("fight_fist_beat");
}

// Detaches the previous children first. The new copy is inactive until something activates it.
void PunchFistEffect::SetEffectRes(Ref<SceneObject> res_obj) {
    while (m_effect_root->get_childCount() > 0) m_effect_root->GetChild(0)->SetParent(nullptr);
    Scene::CopyAndPrepare(res_obj, m_effect_root, [](SceneObject& copy) { copy.SetActive(false); });
}

}  // namespace brawl
