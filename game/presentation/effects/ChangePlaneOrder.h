#pragma once
#include "game/Engine.h"

namespace brawl {

/// Sorts what is drawn on its object anew, each time `run` is set.
class ChangePlaneOrder : public Component {
public:
    bool run = false;
    std::string orderName = "Default";
    int orderLayer = 0;
    void Update() override;
};

}  // namespace brawl
