#pragma once
#include "game/Engine.h"

namespace brawl {

/// Makes a button call a method of a component on the scene's root object, for example "Resume". The template of a
/// panel is a separate file, so its buttons can't refer to the root object directly.
class MenuCommand : public Component {
public:
    std::string call;
    std::string argument;

    void Start() override;
};

}  // namespace brawl
