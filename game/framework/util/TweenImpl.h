#pragma once
#include "engine/scene/Tween.h"
#include "game/Engine.h"

namespace brawl {

/// Functions for scripts that change the settings of a running tween.
class SCRIPT TweenImpl : public Component {
public:
    SCRIPT static void SetEase(Ref<engine::Tween> tween, engine::Ease ease);
    SCRIPT static void SetAs(Ref<engine::Tween> tween, const engine::TweenParams& settings);
};

}  // namespace brawl
