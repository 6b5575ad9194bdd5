#pragma once
#include "engine/canvas/EventSystem.h"
#include "game/Engine.h"

namespace brawl {

/// An event system that returns the state of each pointer, such as the fingers on a touch screen.
class ExtendedInputModule : public engine::EventSystem {
public:
    static engine::PointerEventRef GetPointerEventData(int pointerId);
    void Created() override;
};

}  // namespace brawl
