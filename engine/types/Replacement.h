#pragma once
#include <functional>

#include "engine/types/Type.h"

namespace brawl::engine {

/// What runs instead of a method; arguments and result travel as in `Method::Call`. Out parameters arrive reset.
using Replacement = std::function<void(void* self, void** arguments, void* result)>;

/// Methods with a slot can be replaced while the program runs, wherever they are called from. They carry no line of
/// code for it: docs/replacing-methods.md explains how. Main thread only.
class Replacements {
public:
    /// From the next call on, `function` runs instead of the method's body; an empty one brings the body back. For a
    /// constructor it runs after the body, with the arguments as the caller gave them. Throws std::invalid_argument
    /// when the method has no slot.
    static void Set(const Method& method, Replacement function);
    /// Empty when the method runs as written.
    static Replacement Get(const Method& method);
    /// Runs the method's own body, replaced or not. Calls that the body makes are calls like any other.
    static void CallOriginal(const Method& method, void* self, void* const* arguments, void* result);
    /// For methods described at run time: where the address of a function stands, and follows its replacements.
    static const void* const* PlaceOf(const std::string& symbol);
};

}  // namespace brawl::engine
