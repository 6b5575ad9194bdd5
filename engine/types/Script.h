#pragma once

/// Marks a class or member that scripts can use. The compiler ignores it; tools/typegen reads it as an annotation.
#ifdef BRAWL_TYPEGEN
#define SCRIPT __attribute__((annotate("script")))
#else
#define SCRIPT
#endif

namespace brawl {

/// The type of a parameter that the function only writes to. Scripts get its value as an additional return value.
template <class T>
using out = T&;

}  // namespace brawl
