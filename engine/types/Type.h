#pragma once
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <typeinfo>
#include <vector>

#include "engine/types/Script.h"

namespace brawl::engine {

class Object;

/// What kind of value a type describes, and with it which of the parts below are set.
enum class Kind : uint8_t {
    Void,
    Bool,
    Whole,      ///< signed or unsigned, `size` bytes
    Real,       ///< float or double
    Text,       ///< std::string, or a view or constant character pointer in parameters
    Enum,       ///< `values`
    Record,     ///< a small value with fields: vector, colour, settings
    Object,     ///< scene objects, components, assets: only ever seen through references
    Reference,  ///< Ref<element>
    Shared,     ///< std::shared_ptr<element>
    List,       ///< std::vector<element>
    Function,   ///< Callback<…> or std::function<…>
    Other       ///< can be stored and copied, but not looked into
};

struct Type;
using TypeLink = const Type& (*)();  ///< types may refer to each other in circles

struct Field {
    std::string_view name;
    TypeLink type;
    uint32_t offset;    ///< from the start of the class that declares it; for static fields see `address`
    void* address;      ///< of a static field
    bool script;        ///< scripts see it
    bool fromTemplate;  ///< public and not static: templates fill it, copies keep it
};

struct Parameter {
    std::string_view name;
    TypeLink type;
    bool isOut;        ///< written only: out<T>
    bool isReference;  ///< read and written: T&
    bool hasDefault;
};

struct Method;

struct EnumValue {
    std::string_view name;
    int64_t value;
};

/// One C++ type as templates, scripts and patches see it. Values travel as pointers to storage of exactly that type.
/// The records are made by tools/typegen from the headers; nobody writes one by hand.
struct Type {
    std::string_view
        name;  ///< the full name without "brawl": "Controller", "LevelEditor.LevelManager", "engine.Vector3"
    Kind kind = Kind::Other;
    uint32_t size = 0;
    uint32_t align = 1;
    const std::type_info* info = nullptr;
    TypeLink element = nullptr;                     ///< of references, shared handles and lists
    std::vector<const Type*> (*bases)() = nullptr;  ///< direct bases, the first one at the same address
    std::span<const Field> fields;                  ///< declared here, in order; those of bases not included
    std::span<const Method> methods;
    std::span<const EnumValue> values;
    bool script = false;  ///< scripts may name the class

    // A value in raw storage
    void (*construct)(void* at) = nullptr;
    void (*destruct)(void* at) = nullptr;
    void (*assign)(void* to, const void* from) = nullptr;

    // Objects: null for abstract classes
    Object* (*create)() = nullptr;
    int order = 0;           ///< of execution, for components
    uint32_t callbacks = 0;  ///< which callbacks of Component the class overrides, see Loop

    // References
    Object* (*getReference)(const void* ref) = nullptr;
    void (*setReference)(void* ref, Object* to) = nullptr;  ///< throws when `to` is no such class

    // Lists
    size_t (*count)(const void* list) = nullptr;
    void* (*at)(void* list, size_t index) = nullptr;
    void (*resize)(void* list, size_t count) = nullptr;

    bool IsA(const Type& base) const;
    /// Own fields and those of all bases, bases first; `visit` gets the field and its storage inside `object`.
    template <class Visit>
    void ForEachField(void* object, const Visit& visit) const;

    /// The record of a class; throws when the generator never saw it.
    static const Type& Of(const std::type_info& info);
    /// By full or short name; null when there is none.
    static const Type* Find(std::string_view name);
    static std::span<const Type* const> All();
};

/// The record of any type that a header of ours mentions.
template <class T>
const Type& TypeOf();

}  // namespace brawl::engine
