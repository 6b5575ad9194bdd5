#pragma once

/// Marks a member that scripts may call, or a class that scripts may name. Empty for the compiler; the type table's
/// generator reads it as an annotation.
#ifdef BRAWL_TYPEGEN
#define SCRIPT __attribute__((annotate("script")))
#else
#define SCRIPT
#endif

namespace brawl {

/// A parameter that the function only writes. Scripts receive it as a further result.
template <class T>
using out = T&;

}  // namespace brawl
