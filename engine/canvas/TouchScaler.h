#pragma once
#include "engine/scene/Component.h"

namespace brawl::engine {

class Rectangle;

/// Enlarges a panel if the player opened it with a finger, because buttons for fingers must be larger than buttons for
/// a mouse. The panel grows until it fills the canvas or has 1.8 times its normal size. A panel with a scroll list
/// shows fewer rows, so that it can grow more.
class TouchScaler : public Component {
public:
    float maxWidthShare = 1;  ///< the fraction of the canvas width that the panel may fill

    void Created() override;
    void Enabled() override;
    void Start() override;
    void Update() override;

private:
    Ref<Rectangle> panel;
    Vector2 templatePosition, templateSizeDelta;  // the values from the template
    bool hasList = false;
};

}  // namespace brawl::engine
