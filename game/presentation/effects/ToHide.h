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
    /// Shows the image for "time" seconds before it fades out. If "beShow" is false, hides it immediately.
    SCRIPT void Reset(bool beShow, float time);

private:
    float t = 0;  // progress of the fading, from 0 to 1
    Ref<engine::Image> img;
};

}  // namespace brawl
