#pragma once
#include <functional>

#include "engine/types/Type.h"

namespace brawl::engine {

/// A function that runs instead of a method. `arguments` and `result` are the same as for `Method::Call`. Parameters of
/// type `out<T>` have been reset to their default values.
using Replacement = std::function<void(void* self, void** arguments, void* result)>;

/// Replaces methods while the program runs, no matter where they are called from. This works for all methods with a
/// slot (see `Method::slot`) and needs no code in their classes. docs/replacing-methods.md explains how it works. Use
/// it only on the main thread.
class Replacements {
public:
    /// Runs `function` instead of the method's body from the next call on. An empty function restores the body. A
    /// replaced constructor runs its own body first, then `function` with the original arguments. Throws
    /// std::invalid_argument if the method has no slot.
    static void Set(const Method& method, Replacement function);
    /// Returns the current replacement, or an empty function if the method isn't replaced.
    static Replacement Get(const Method& method);
    /// Runs the method's own body, even if the method is replaced. Methods that the body calls may still run their
    /// replacements.
    static void CallOriginal(const Method& method, void* self, void* const* arguments, void* result);
    /// Returns a pointer to the function's address, for methods that are described at run time. The address changes
    /// when the function is replaced.
    static const void* const* GetFunctionPointer(const std::string& symbol);
};

}  // namespace brawl::engine
