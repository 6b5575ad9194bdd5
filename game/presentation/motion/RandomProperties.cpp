/*
 * Draws random numbers once for each object, in Created or Start, and stores them or applies them
 * to its transform.
 */
#include "game/presentation/motion/RandomProperties.h"

namespace brawl {

void RandomValue::Created() { value = Random::Range(min, max); }

void RandomScale::Created() {
    get_object()->set_localScale(get_object()->get_localScale() * curve.Evaluate(Random::Range(min, max)));
}

void RandomVariation::Start() {
    SceneObject& self = *get_object();
    // The factor is centred on 1: a scaleRange of 0.2 gives 0.8 to 1.2.
    self.set_localScale(self.get_localScale() * Random::Range(1 - scaleRange, 1 + scaleRange));
    self.Rotate({0, 0, Random::Range(-rotationRange, rotationRange)});
    float offsetY = Random::Range(-positionRange, positionRange),
          offsetZ = Random::Range(-positionRange, positionRange);
    self.set_position(self.get_position() + Vector3(0, offsetY, offsetZ));
}

}  // namespace brawl
