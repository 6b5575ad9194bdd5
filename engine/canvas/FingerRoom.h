#pragma once
#include "engine/scene/Component.h"

namespace brawl::engine {

class Rectangle;

/// Makes a panel larger when a finger has opened it: what a mouse can hit is too small for fingertips. It grows as far
/// as the canvas has room. One with a list becomes flatter, to grow more, and fills the height.
class FingerRoom : public Component {
public:
    float share = 1;  ///< of the canvas's width that it may take

    void Created() override;
    void Enabled() override;
    void Start() override;
    void Update() override;

private:
    Ref<Rectangle> own;
    Vector2 place, delta;  // as the template has them
    bool hasList = false;
};

}  // namespace brawl::engine
