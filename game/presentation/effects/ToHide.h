#pragma once
#include "game/Engine.h"

namespace brawl {

/// Fades out an image after "timeToHide" seconds.
class SCRIPT ToHide : public Component {
public:
    SCRIPT float timeToHide = 3;
    SCRIPT float speed = 0.5f;  ///< change of the opacity per second

    void Created() override;
    void Update() override;
    SCRIPT void Reset(bool beShow, float time);

private:
    float t = 0;
    Ref<engine::Image> img;
};

}  // namespace brawl
