#pragma once
#include "game/Engine.h"

namespace brawl::engine {
class Image;
}

namespace brawl {

/// Contains the two images that define the zones of the touch stick, see TouchStick.
class ControlSetting : public Component {
public:
    bool use_new_Input = false;  ///< true: the fighter ducks only while the stick is in the zone for up and down
    Ref<engine::Image> control_image;
    Ref<engine::Image> control_image2;

    void Start() override;
};

}  // namespace brawl
