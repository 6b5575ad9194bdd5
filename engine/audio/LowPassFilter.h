#pragma once
#include "engine/scene/Component.h"

namespace brawl::engine {

/// Makes the sounds of the audio source on the same object muffled.
class SCRIPT LowPassFilter : public Component {
public:
    SCRIPT float cutoffFrequency = 5000;  ///< in hertz; 22000: no effect
};

}  // namespace brawl::engine
