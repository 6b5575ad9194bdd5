#include "game/framework/util/Layer.h"

#include "engine/physics/Physics.h"

namespace brawl {
namespace {

bool IsFighter(Layer layer) { return layer >= Layer::Player1 && layer <= Layer::Horde; }

bool DoLayersCollide(Layer a, Layer b) {
    if (a == Layer::Untouchable || b == Layer::Untouchable) return false;
    // The parts of a fighter don't collide with each other, and neither do the enemies of the horde.
    if (IsFighter(a) && a == b) return false;
    if (a == Layer::OffScreen && IsFighter(b)) return false;
    return true;
}

/// Sets the collision rules when the library is loaded, so that they apply to all scenes and to all programs that use
/// the game library.
const bool areRulesSet = [] {
    for (int a = 0; a < 32; ++a)
        for (int b = 0; b < 32; ++b)
            if (!DoLayersCollide(Layer{a}, Layer{b})) engine::Physics::SetLayersCollide(a, b, false);
    return true;
}();

}  // namespace
}  // namespace brawl
