/*
 * Defines the empty constructor of ConstProp, whose constants need no object.
 */
#include "game/sdk/records/ConstProp.h"

namespace brawl::Tovakit::Ventrel3d {

ConstProp::ConstProp() {}

}  // namespace brawl::Tovakit::Ventrel3d
