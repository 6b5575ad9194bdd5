#pragma once
#include "engine/input/Controls.h"
#include "engine/scene/Component.h"

namespace brawl::engine {

/// Lets the text beside it say what is printed on a key of the player's own keyboard.
class KeyLabel : public Component {
public:
    Key key = Key::None;

    void Enabled() override;
};

}  // namespace brawl::engine
