#pragma once
#include "game/Engine.h"

namespace brawl {

/// A picture that fades away after a while.
class SCRIPT ToHide : public Component {
public:
    SCRIPT float timeToHide = 3;
    SCRIPT float speed = 0.5f;  ///< of the fading, per second

    void Created() override;
    void Update() override;
    SCRIPT void Reset(bool beShow, float time);

private:
    float t = 0;
    Ref<engine::Image> img;
};

}  // namespace brawl
