#pragma once
#include "game/Engine.h"

namespace brawl {

/// Forwards events of the splash screen's animation to the Lua table "PathLoading".
class SplashAnimationCallback : public Component {
public:
    void AnimationTrigger(const std::string& param);
};

}  // namespace brawl
