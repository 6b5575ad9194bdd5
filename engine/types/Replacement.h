#pragma once
#include <functional>

#include "engine/types/Type.h"

namespace brawl::engine {

/// A function that runs instead of a method. `arguments` and `result` are the same as for `Method::Call`. Parameters of
/// type `out<T>` are reset to their default values before the call.
using Replacement = std::function<void(void* self, void** arguments, void* result)>;

/// Replaces methods while the program runs. All callers on the main thread then run the replacement, and other threads
/// still run the original method. This works for all methods with a slot, see `Method::slot`. Use this class only on
/// the main thread. docs/replacing-methods.md explains how it works.
class Replacements {
public:
    /// Replaces a method by `function`. An empty function restores the original method. A replaced constructor runs its
    /// original code first, and then `function`. Throws std::invalid_argument if the method has no slot.
    static void Set(const Method& method, Replacement function);
    /// Returns the current replacement, or an empty function if the method isn't replaced.
    static Replacement Get(const Method& method);
    /// Runs the original code of a method, even if the method is replaced.
    static void CallOriginal(const Method& method, void* self, void* const* arguments, void* result);
    /// Returns a pointer to the address of a function. This address changes when the function is replaced. Used for
    /// methods that are described at run time.
    static const void* const* GetPointerToFunctionAddress(const std::string& linkerSymbol);
};

}  // namespace brawl::engine
