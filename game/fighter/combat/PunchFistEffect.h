#pragma once
#include "game/Engine.h"

namespace brawl::engine {
class Animator;
}

namespace brawl {

/// A picture at the fist that scripts can play and exchange.
class SCRIPT PunchFistEffect : public Component {
public:
    void Start() override;
    SCRIPT void PlayEffect();
    SCRIPT void SetEffectRes(Ref<SceneObject> res_obj);

private:
    Ref<engine::Animator> m_ani;
    Ref<SceneObject> m_effect_root;
};

}  // namespace brawl
