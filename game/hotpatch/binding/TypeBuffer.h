#pragma once
#include <string>
#include <vector>

#include "engine/script/LuaValue.h"
#include "engine/types/Type.h"

namespace brawl::HotPatch {

/// Finds classes of the game and their members by name, with the help of the type table.
class TypeBuffer {
public:
    /// A member of a class. `declaring` is the class that declares it, which can be a base class.
    template <class T>
    struct Member {
        const engine::Type* declaring = nullptr;
        const T* member = nullptr;
        explicit operator bool() const { return member; }
    };

    /// Finds a class by its full name. If there is no such class, an error is logged and the result is null.
    static const engine::Type* GetTypeByFullName(const std::string& fullName);
    /// Call this function if a class has no method with this slot. Logs the slots that the patch could mean: those of
    /// overloads with this name, and those of base classes, together with their parameters.
    static void LogPossibleSlots(const engine::Type& type, const std::string& missingSlot);
    static Member<engine::Field> GetField(const engine::Type& type, const std::string& name);
    /// Finds a method by name. If there are several overloads, the first declared one is returned.
    static Member<engine::Method> GetMethod(const engine::Type& type, const std::string& name);
    /// Returns the fields that templates can set.
    static std::vector<const engine::Field*> GetSerializeField(const engine::Type& type);
    /// Creates an object of a class. If the class has no constructor without parameters, or is a component or asset, an
    /// error is logged and the result is nil.
    static engine::LuaValue CreateTypeInstance(engine::LuaMachine& machine, const engine::Type& type);
};

}  // namespace brawl::HotPatch
