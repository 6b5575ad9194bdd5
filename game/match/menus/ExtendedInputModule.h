#pragma once
#include "engine/canvas/EventSystem.h"
#include "game/Engine.h"

namespace brawl {

/// An event system that is found by its class and tells what its pointers do.
class ExtendedInputModule : public engine::EventSystem {
public:
    static engine::PointerEventRef GetPointerEventData(int pointerId);
    void Created() override;
};

}  // namespace brawl
