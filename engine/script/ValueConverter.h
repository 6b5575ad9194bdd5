#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "engine/script/ObjectHandle.h"

namespace brawl::engine {

/// Converts values of one C++ type to Lua values and back. There is one object of this class for each C++ type.
struct ValueConverter {
    enum Conversion : uint8_t {
        Nothing,
        Bool,
        Int32,         ///< separate from `OtherInteger`, because most integers have this type
        OtherInteger,  ///< integers of all other types
        Float,
        Double,
        Enum,
        Text,
        StructAsTable,   ///< struct whose fields are all public; scripts get a table
        StructAsHandle,  ///< any other struct; scripts get a handle to the object or to a copy
        EngineObject,    ///< scene object, component or asset that a function takes or returns as a C++ reference
        Reference,       ///< engine::Ref
        Shared,          ///< std::shared_ptr
        Pointer,         ///< pointer to an object of another library, or null
        List,
        Function,
        Listeners,
        LuaReference,  ///< LuaValue and derived classes; values of another Lua environment are passed as handles
        Class,         ///< engine::Type; scripts use the class's table or its name
        ClassOrNone,   ///< pointer to an engine::Type, which may be null
        Any            ///< std::any; any value of a script can be stored in it as a LuaValue
    };
    struct FieldConverter {
        std::string_view name;
        const ValueConverter* converter;
        uint32_t offset;
    };

    const Type* type;
    Conversion conversion;
    bool isTrivial = false;  ///< can be created and destroyed without a constructor and a destructor
    bool isVirtual = false;  ///< the class has virtual functions, so an object may belong to a derived class
    /// Type of the elements of a list, or of the object that a reference or pointer points to.
    const Type* elementType = nullptr;
    std::vector<FieldConverter> fields;

    static const ValueConverter& Of(const Type& type);

    /// Pushes the value at `source` as a Lua value. If it is a list or another object that scripts can change, they get
    /// the object itself if an `owner` is given, and otherwise a copy.
    void Push(lua_State* state, const void* source, const ObjectHandle* owner = nullptr) const;
    /// Converts the Lua value at `index` and assigns it to the C++ value at `target`. Returns false if it has the wrong
    /// type.
    bool Read(lua_State* state, int index, void* target) const;
    /// Works like `Read`, but leaves the C++ value unchanged if only a part of the Lua value can be converted.
    bool ReadAllOrNothing(lua_State* state, int index, void* target) const;
    /// Copies the fields of a struct into the Lua table at `index`.
    void CopyFieldsToTable(lua_State* state, int index, const void* source) const;
    /// Returns whether a parameter receives the script's own object instead of a copy.
    bool IsPassedWithoutCopy(const Parameter& parameter) const;
    /// Rates how well the Lua value at `index` fits this type, from 0 (not at all) to 3 (exactly). This decides which
    /// overload of a function is called.
    int RateValueMatch(lua_State* state, int index) const;
    /// Returns a description of the expected value for error messages, such as "a number".
    std::string DescribeExpectedValue() const;

private:
    void PushStructAsTable(lua_State* state, const void* source) const;
    bool ReadTableAsNewObject(lua_State* state, int index, void* target) const;
    bool ReadStructFromTable(lua_State* state, int index, void* target) const;
    bool ReadEnum(lua_State* state, int index, void* target) const;
    bool ReadObjectFromHandle(lua_State* state, int index, void* target) const;
    bool ReadList(lua_State* state, int index, void* target) const;
    bool ReadFunction(lua_State* state, int index, void* target) const;
    bool ReadAsLuaValue(lua_State* state, int index, void* target) const;
};

}  // namespace brawl::engine
