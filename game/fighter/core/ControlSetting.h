#pragma once
#include "game/Engine.h"

namespace brawl::engine {
class Image;
}

namespace brawl {

/// Gives the touch stick its zones. Stands in the scene that shows the touch controls.
class ControlSetting : public Component {
public:
    bool use_new_Input = false;  ///< ducking asks the zones
    Ref<engine::Image> control_image;
    Ref<engine::Image> control_image2;

    void Start() override;
};

}  // namespace brawl
