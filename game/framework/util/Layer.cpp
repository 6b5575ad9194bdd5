#include "game/framework/util/Layer.h"

#include "engine/physics/Physics.h"

namespace brawl {
namespace {

bool IsFighter(Layer layer) { return layer >= Layer::Player1 && layer <= Layer::Horde; }

bool Meet(Layer a, Layer b) {
    if (a == Layer::Untouchable || b == Layer::Untouchable) return false;
    if (IsFighter(a) && a == b) return false;  // one fighter's parts, and the horde among itself
    if (a == Layer::OffScreen && IsFighter(b)) return false;
    return true;
}

/// Before any scene stands, in every program that has the game in it.
const bool told = [] {
    for (int a = 0; a < 32; ++a)
        for (int b = 0; b < 32; ++b)
            if (!Meet(Layer{a}, Layer{b})) engine::Physics::SetLayersMeet(a, b, false);
    return true;
}();

}  // namespace
}  // namespace brawl
