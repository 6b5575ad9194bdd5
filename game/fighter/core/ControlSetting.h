#pragma once
#include "game/Engine.h"

namespace brawl::engine {
class Image;
}

namespace brawl {

/// Defines the zones of the touch stick by two images. This component belongs to the scene with the touch controls.
class ControlSetting : public Component {
public:
    bool use_new_Input = false;  ///< true: the fighter ducks only while the stick is in the zone for up and down
    Ref<engine::Image> control_image;
    Ref<engine::Image> control_image2;

    void Start() override;
};

}  // namespace brawl
