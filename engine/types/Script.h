#pragma once

/// Marks a class or member that scripts can use. tools/typegen reads this annotation. It has no effect on the program
/// itself.
#ifdef BRAWL_TYPEGEN
#define SCRIPT __attribute__((annotate("script")))
#else
#define SCRIPT
#endif

namespace brawl {

/// An output parameter: the function only writes to it. Scripts get its value as an additional return value.
template <class T>
using out = T&;

}  // namespace brawl
