#pragma once
#include <string>
#include <vector>

#include "engine/script/LuaValue.h"
#include "engine/types/Type.h"

namespace brawl::HotPatch {

/// Finds the program's classes and their members by name. The type table does the work.
class TypeBuffer {
public:
    /// A member, and the class that declares it: the asked one or one of its bases.
    template <class T>
    struct Member {
        const engine::Type* declaring = nullptr;
        const T* member = nullptr;
        explicit operator bool() const { return member; }
    };

    /// Null, with an error in the log, unless a class has exactly that full name.
    static const engine::Type* GetTypeByFullName(const std::string& fullName);
    static Member<engine::Field> GetField(const engine::Type& type, const std::string& name);
    /// Of several overloads the one declared first.
    static Member<engine::Method> GetMethod(const engine::Type& type, const std::string& name);
    /// What a template can fill.
    static std::vector<const engine::Field*> GetSerializeField(const engine::Type& type);
    /// A new object of a plain class; nil, with an error in the log, when it has no constructor without parameters.
    static engine::LuaValue CreateTypeInstance(engine::LuaMachine& machine, const engine::Type& type);
};

}  // namespace brawl::HotPatch
