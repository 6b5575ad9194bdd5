#pragma once
#include "game/Engine.h"

namespace brawl {

/// Lets a button call a method of any component on the scene's root object, such as "Resume". The template of a panel
/// can't refer to that object directly, because it is a separate file.
class MenuCommand : public Component {
public:
    std::string call;
    std::string argument;

    void Start() override;
};

}  // namespace brawl
