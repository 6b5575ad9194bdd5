#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/script/LuaValue.h"
#include "game/hotpatch/binding/TypeBuffer.h"

namespace brawl::HotPatch {

using engine::LuaValue;

/// Reaches all fields, properties and methods of an object or a class by name, private ones too. Mistakes are written
/// to the log and give nil; the `Try` forms say nothing of a member that doesn't exist.
///
///     RefType(fighter):SetField("health", 3)
class RefType {
public:
    /// An object, or the full name of a class, of which one is made if it can be.
    explicit RefType(const LuaValue& typeOrInstance);

    SCRIPT LuaValue get_Instance() const;
    SCRIPT const engine::Type* get_type() const;
    SCRIPT LuaValue GetField(const std::string& name) const;
    SCRIPT LuaValue TryGetField(const std::string& name) const;
    SCRIPT void SetField(const std::string& name, LuaValue value) const;
    SCRIPT void TrySetField(const std::string& name, LuaValue value) const;
    SCRIPT LuaValue GetProperty(const std::string& name) const;
    SCRIPT LuaValue TryGetProperty(const std::string& name) const;
    SCRIPT void SetProperty(const std::string& name, LuaValue value) const;
    SCRIPT void TrySetProperty(const std::string& name, LuaValue value) const;
    /// Of several overloads the one declared first. With and without `Return`, they give what the method gives.
    SCRIPT LuaValue InvokeMethod(const std::string& name, LuaValue p1 = {}, LuaValue p2 = {}, LuaValue p3 = {},
                                 LuaValue p4 = {}, LuaValue p5 = {}, LuaValue p6 = {}, LuaValue p7 = {},
                                 LuaValue p8 = {}, LuaValue p9 = {}, LuaValue p10 = {}) const;
    SCRIPT LuaValue InvokeMethodReturn(const std::string& name, LuaValue p1 = {}, LuaValue p2 = {}, LuaValue p3 = {},
                                       LuaValue p4 = {}, LuaValue p5 = {}, LuaValue p6 = {}, LuaValue p7 = {},
                                       LuaValue p8 = {}, LuaValue p9 = {}, LuaValue p10 = {}) const;
    SCRIPT LuaValue TryInvokeMethod(const std::string& name, LuaValue p1 = {}, LuaValue p2 = {}, LuaValue p3 = {},
                                    LuaValue p4 = {}, LuaValue p5 = {}, LuaValue p6 = {}, LuaValue p7 = {},
                                    LuaValue p8 = {}, LuaValue p9 = {}, LuaValue p10 = {}) const;
    SCRIPT LuaValue TryInvokeMethodReturn(const std::string& name, LuaValue p1 = {}, LuaValue p2 = {}, LuaValue p3 = {},
                                          LuaValue p4 = {}, LuaValue p5 = {}, LuaValue p6 = {}, LuaValue p7 = {},
                                          LuaValue p8 = {}, LuaValue p9 = {}, LuaValue p10 = {}) const;

private:
    TypeBuffer::Member<engine::Field> FindField(const std::string& name, const char* missing) const;
    LuaValue Read(const char* operation, const std::string& name, const char* missing) const;
    void Write(const char* operation, const std::string& name, const LuaValue& value, const char* missing) const;
    LuaValue Call(const std::string& operation, const std::string& name, const std::vector<LuaValue>& parameters,
                  const char* missing) const;

    const engine::Type* type = nullptr;
    std::string _typeFullName;
    LuaValue _instance;
    engine::LuaMachine* machine = nullptr;
};

/// Small questions of patch modules.
class Util {
public:
    static constexpr const char* HotfixDllFileName = "HotfixDll.dll";
    static constexpr const char* HotfixDllPDBName = "HotfixDll.pdb";
    static constexpr const char* HotfixDllMDBName = "HotfixDll.mdb";

    /// The platform that the program runs on, as `PlatformAttribute` names it.
    static std::string GetRuntimePlatform();
    /// Whether something meant for these platforms is meant for this one; for none means for all.
    static bool IsContainsCurrentPlatform(const std::vector<std::string>& platforms);
};

}  // namespace brawl::HotPatch
