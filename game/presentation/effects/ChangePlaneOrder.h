#pragma once
#include "game/Engine.h"

namespace brawl {

/// Changes the sorting layer and order of its object when "run" is set to true.
class ChangePlaneOrder : public Component {
public:
    bool run = false;
    std::string orderName = "Default";
    int orderLayer = 0;
    void Update() override;
};

}  // namespace brawl
