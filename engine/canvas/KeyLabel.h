#pragma once
#include "engine/input/Controls.h"
#include "engine/scene/Component.h"

namespace brawl::engine {

/// Sets the text on the same object to the name of a key, as it is printed on the player's keyboard.
class KeyLabel : public Component {
public:
    Key key = Key::None;

    void Enabled() override;
};

}  // namespace brawl::engine
