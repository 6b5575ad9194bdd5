#pragma once
#include "engine/scene/Component.h"

namespace brawl::engine {

/// Dulls the sounds of the audio source on the same object.
class SCRIPT LowPassFilter : public Component {
public:
    SCRIPT float cutoffFrequency = 5000;  ///< hertz; 22000 takes nothing away
};

}  // namespace brawl::engine
