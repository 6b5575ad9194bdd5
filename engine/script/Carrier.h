#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "engine/script/Handle.h"

namespace brawl::engine {

/// How the values of one type travel between C++ and scripts. Worked out once per type.
struct Carrier {
    enum Way : uint8_t {
        Nothing,
        Bool,
        Int32,
        Whole,
        Float,
        Double,
        Enum,
        Text,
        Fields,     ///< a record whose fields are all public: a table in scripts
        Part,       ///< any other record: a handle to it or to a copy
        Itself,     ///< a scene object, component or asset that a function returns by reference
        Reference,  ///< Ref
        Shared,     ///< std::shared_ptr
        List,
        Function,
        Listeners,
        Held,         ///< LuaValue and what derives from it; those of another environment are handles
        Class,        ///< a class: its table or its name
        ClassOrNone,  ///< the same by pointer
        Any           ///< std::any, which holds a script's value for it; others are handles
    };
    struct FieldWay {
        std::string_view name;
        const Carrier* carrier;
        uint32_t offset;
    };

    const Type* type;
    Way way;
    bool plain = false;             ///< needs no constructor and no destructor
    bool isVirtual = false;         ///< an object may be of a derived class
    const Type* element = nullptr;  ///< of references, shared handles and lists
    std::vector<FieldWay> fields;

    static const Carrier& Of(const Type& type);

    /// What scripts can change in place stays where it is when it belongs to `owner`; otherwise they get a copy.
    void Push(lua_State* state, const void* from, const Handle* owner = nullptr) const;
    /// Assigns to the value at `to`; false when the script's value is of another kind.
    bool Read(lua_State* state, int index, void* to) const;
    /// The same, but a value that is only partly right changes nothing.
    bool Replace(lua_State* state, int index, void* to) const;
    /// Writes the fields of a record into the table at `index`.
    void WriteFields(lua_State* state, int index, const void* from) const;
    /// Whether a method gets the very object that a script names, not a copy.
    bool IsInPlace(const Parameter& parameter) const;
    /// How well a script's value fits, to choose among overloads: 0 not at all, 3 exactly.
    int Fit(lua_State* state, int index) const;
    /// "a number", for errors.
    std::string Describe() const;

private:
    void PushFields(lua_State* state, const void* from) const;
    bool ReadNew(lua_State* state, int index, void* to) const;
    bool ReadFields(lua_State* state, int index, void* to) const;
    bool ReadEnum(lua_State* state, int index, void* to) const;
    bool ReadHandle(lua_State* state, int index, void* to) const;
    bool ReadList(lua_State* state, int index, void* to) const;
    bool ReadFunction(lua_State* state, int index, void* to) const;
    bool ReadHeld(lua_State* state, int index, void* to) const;
};

}  // namespace brawl::engine
