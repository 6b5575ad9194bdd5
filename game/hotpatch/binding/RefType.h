#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/script/LuaValue.h"
#include "game/hotpatch/binding/TypeBuffer.h"

namespace brawl::HotPatch {

using engine::LuaValue;

/// Gives patches access to all fields, properties and methods of an object or class by name, including private ones:
///
///     RefType(fighter):SetField("health", 3)
///
/// If an access fails, an error is logged and the result is nil. The functions that begin with `Try` don't log an error
/// if the member doesn't exist.
class RefType {
public:
    /// Takes an object or the full name of a class. For a class, a new object is created if possible.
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
    /// Calls a method and returns its result. If there are several overloads, the first declared one is called.
    /// `InvokeMethodReturn` does the same.
    SCRIPT LuaValue InvokeMethod(const std::string& name, LuaValue p1 = {}, LuaValue p2 = {}, LuaValue p3 = {},
                                 LuaValue p4 = {}, LuaValue p5 = {}, LuaValue p6 = {}, LuaValue p7 = {},
                                 LuaValue p8 = {}, LuaValue p9 = {}, LuaValue p10 = {}, LuaValue p11 = {},
                                 LuaValue p12 = {}) const;
    SCRIPT LuaValue InvokeMethodReturn(const std::string& name, LuaValue p1 = {}, LuaValue p2 = {}, LuaValue p3 = {},
                                       LuaValue p4 = {}, LuaValue p5 = {}, LuaValue p6 = {}, LuaValue p7 = {},
                                       LuaValue p8 = {}, LuaValue p9 = {}, LuaValue p10 = {}, LuaValue p11 = {},
                                       LuaValue p12 = {}) const;
    SCRIPT LuaValue TryInvokeMethod(const std::string& name, LuaValue p1 = {}, LuaValue p2 = {}, LuaValue p3 = {},
                                    LuaValue p4 = {}, LuaValue p5 = {}, LuaValue p6 = {}, LuaValue p7 = {},
                                    LuaValue p8 = {}, LuaValue p9 = {}, LuaValue p10 = {}, LuaValue p11 = {},
                                    LuaValue p12 = {}) const;
    SCRIPT LuaValue TryInvokeMethodReturn(const std::string& name, LuaValue p1 = {}, LuaValue p2 = {}, LuaValue p3 = {},
                                          LuaValue p4 = {}, LuaValue p5 = {}, LuaValue p6 = {}, LuaValue p7 = {},
                                          LuaValue p8 = {}, LuaValue p9 = {}, LuaValue p10 = {}, LuaValue p11 = {},
                                          LuaValue p12 = {}) const;

private:
    TypeBuffer::Member<engine::Field> FindField(const std::string& name, const char* notFoundMessage) const;
    LuaValue ReadField(const char* operationForLog, const std::string& name, const char* notFoundMessage) const;
    void WriteField(const char* operationForLog, const std::string& name, const LuaValue& value,
                    const char* notFoundMessage) const;
    LuaValue CallMethod(const std::string& operationForLog, const std::string& name,
                        const std::vector<LuaValue>& parameters, const char* notFoundMessage) const;

    const engine::Type* type = nullptr;
    std::string _typeFullName;
    LuaValue _instance;
    engine::LuaMachine* machine = nullptr;
};

/// Information about the platform, for patch modules.
class Util {
public:
    static constexpr const char* HotfixDllFileName = "HotfixDll.dll";
    static constexpr const char* HotfixDllPDBName = "HotfixDll.pdb";
    static constexpr const char* HotfixDllMDBName = "HotfixDll.mdb";

    /// Returns the name of the current platform, as used in the annotation `PlatformAttribute`.
    static std::string GetRuntimePlatform();
    /// Returns whether the list contains the current platform. An empty list means all platforms.
    static bool IsContainsCurrentPlatform(const std::vector<std::string>& platforms);
};

}  // namespace brawl::HotPatch
