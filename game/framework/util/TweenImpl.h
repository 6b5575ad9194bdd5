#pragma once
#include "engine/scene/Tween.h"
#include "game/Engine.h"

namespace brawl {

/// What scripts tell a tween that has begun.
class SCRIPT TweenImpl : public Component {
public:
    SCRIPT static void SetEase(Ref<engine::Tween> t, engine::Ease ease);
    SCRIPT static void SetAs(Ref<engine::Tween> t, const engine::TweenParams& param);
};

}  // namespace brawl
