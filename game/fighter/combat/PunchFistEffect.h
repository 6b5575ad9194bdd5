#pragma once
#include "game/Engine.h"

namespace brawl::engine {
class Animator;
}

namespace brawl {

/// An animation at the fighter's fist. Scripts can play it, and replace what it shows.
class SCRIPT PunchFistEffect : public Component {
public:
    void Start() override;

    // --- Only for external scripts and patches
    SCRIPT void PlayEffect();
    SCRIPT void SetEffectRes(Ref<SceneObject> res_obj);

private:
    Ref<engine::Animator> m_ani;
    Ref<SceneObject> m_effect_root;
};

}  // namespace brawl
