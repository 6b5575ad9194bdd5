#pragma once
#include "game/Engine.h"

namespace brawl {

/// Lets the loading screen's animation tell the scripts' table "PathLoading" how far it is.
class SplashAnimationCallback : public Component {
public:
    void AnimationTrigger(const std::string& param);
};

}  // namespace brawl
