#pragma once
#include "game/Engine.h"

namespace brawl {

/// What the button on its object asks of the match: an operation of any component on the root object, "Resume" for
/// example. Panels stand in files of their own, which can't name that object.
class MenuCommand : public Component {
public:
    std::string call;
    std::string argument;

    void Start() override;
};

}  // namespace brawl
