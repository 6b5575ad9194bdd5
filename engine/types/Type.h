#pragma once
#include <cstddef>
#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <string_view>
#include <typeinfo>
#include <vector>

#include "engine/types/Script.h"

namespace brawl::engine {

class Object;
struct Type;
struct Method;
using TypeGetter = const Type& (*)();  ///< a function, so that types may refer to each other in cycles

// Run-time type information about the program's own classes. Templates, scripts and patches use it to read fields and
// call methods by name. tools/typegen generates it from the headers, so that no class has to register itself.
//
// Values are passed as pointers to storage of exactly their type. For example, to call `Vector3 Lerp(Vector3 a, float
// t)`, pass `void* arguments[] = {&a, &t}`, where `a` is a `Vector3` and `t` is a `float`, and storage for a `Vector3`
// as the result.

/// The kind of a type. It determines which fields of `Type` are set.
enum class Kind : uint8_t {
    Void,
    Bool,
    Integer,       ///< integers of `size` bytes; see `isSigned`
    Float,         ///< float or double
    String,        ///< std::string; in parameters also std::string_view and const char*
    Enum,          ///< stored as an integer of `size` bytes; see `values`
    Struct,        ///< any other class with fields, such as vectors, settings, and classes behind a std::shared_ptr
    Object,        ///< scene objects, components and assets, which are only used through references
    Reference,     ///< Ref<element>
    SharedPtr,     ///< std::shared_ptr<element>
    List,          ///< std::vector<element>, or an array, which has a fixed length and therefore no `resize`
    Function,      ///< Callback<…> or std::function<…>
    CallbackList,  ///< CallbackList<…>; `element` is its Callback type
    Other          ///< can be stored and copied, but has no known contents
};

/// The callbacks that a component can override, in the order in which `Component` declares them.
enum class ComponentCallback : uint8_t {
    Created,
    Enabled,
    Start,
    FixedStep,
    ContactBegin,
    ContactStay,
    ContactEnd,
    TriggerEnter,
    TriggerStay,
    TriggerExit,
    Update,
    LateUpdate,
    Gui,
    Disabled,
    Destroyed,
    ApplicationPaused,
    ApplicationFocused,
    ApplicationQuitting,
    BeforeRender,
    AfterRender,
    BeforeDrawn
};

struct Field {
    std::string_view name;
    TypeGetter type;
    uint32_t offset;  ///< in bytes, from the start of the class that declares the field
    void* address;    ///< the address of a static field; null for other fields
    bool script;      ///< scripts can use the field
    /// Templates can set the field, and copies of the object keep its value. True for public non-static fields.
    bool fromTemplate;
    bool isConstant;  ///< the value must not be changed, for example because it is in read-only memory

    /// Returns the address of the field's value. `object` must point to the part of the object whose class declares the
    /// field.
    void* GetAddress(void* object) const { return address ? address : static_cast<char*>(object) + offset; }
};

struct Parameter {
    std::string_view name;
    TypeGetter type;   ///< without const and reference, e.g. std::string for `const std::string&`
    bool isOut;        ///< the function only writes the value: out<T>
    bool isReference;  ///< the function reads and may change the value: T&
    /// Constructs the default value in uninitialized storage. Null if the parameter has no default value.
    void (*makeDefault)(void* at);
};

/// Functions that call a method with an array of argument pointers, and the other way round. Methods with similar
/// signatures share them.
struct Shape {
    void (*call)(const void* code, void* self, void* const* arguments, void* result);
    const void* (*forwarder)();  ///< returns a function with this signature that passes its calls to the replacement
};

struct Method {
    std::string_view name;  ///< as declared, e.g. "Test" or "get_health"; constructors are named like their class
    /// For example "System.Void(System.Int32,System.String)"; also determines the order of overloads.
    std::string_view signature;
    /// The C++ member pointer. It changes when the method is replaced, because the dynamic linker fills it in.
    const void* member;
    /// The name that patches use for the method, e.g. "__Hotfix_TestX_1"; empty if the method can't be replaced.
    std::string_view slot;
    /// The linker symbol of a method with a slot; for constructors two symbols, separated by a space.
    const char* symbol = "";
    std::span<const Parameter> parameters;
    /// The index among the overloads of this name, ordered by the number of parameters, then by signature.
    uint16_t overload = 0;
    bool script = false;  ///< scripts can call the method
    bool isStatic = false;
    bool isVirtual = false;
    bool isConstructor = false;
    bool resultIsReference = false;  ///< `result` receives the address of the returned value instead of a copy
    TypeGetter result = nullptr;
    const Shape* shape = nullptr;

    /// Calls the method like a normal C++ call, including overrides and replacements.
    /// - `self` points to an object of the class that declares the method, or is null for static methods. A constructor
    ///   creates its object in the uninitialized storage at `self`.
    /// - `arguments[i]` points to the value. A reference parameter refers to this value itself. For other parameters
    ///   the value may be moved from, but the caller still has to destroy it. For a pointer parameter, `arguments[i]`
    ///   points to the pointer.
    /// - `result` is uninitialized storage in which the result is constructed. The caller has to destroy the result. It
    ///   isn't used for void methods.
    void Call(void* self, void* const* arguments, void* result) const {
        shape->call(GetFunctionAddress(self), self, arguments, result);
    }
    /// Returns the address of the function that a call would run now. Null if the method is declared but not defined.
    const void* GetFunctionAddress(const void* self) const;
};

struct EnumValue {
    std::string_view name;
    int64_t value;
};

struct Base {
    TypeGetter type;
    uint32_t offset;  ///< in bytes, from the start of the derived object to its base class part
};

/// A function whose parameter types are known only at run time. `arguments` and `result` are the same as for
/// `Method::Call`.
using AnyFunction = std::function<void(void* const* arguments, void* result)>;

/// Describes a C++ type for templates, scripts and patches. Each type has exactly one description, so that their
/// addresses can be compared.
struct SCRIPT Type {
    /// The full name without "brawl", such as "Controller", "LevelEditor.LevelManager", "engine.Vector3" or
    /// "Options.Shot". Basic types have the names that patches use, such as "System.Int32" or "System.String".
    std::string_view name;
    Kind kind = Kind::Other;
    bool isSigned = false;
    bool script = false;  ///< scripts can refer to the class by name
    uint32_t size = 0;
    uint32_t align = 1;
    const std::type_info* info = nullptr;

    std::span<const Base> bases;  ///< only direct base classes
    /// In order of declaration, without those of base classes. Private fields are included for classes in game/.
    std::span<const Field> fields;
    std::span<const Method> methods;  ///< in order of declaration, without those of base classes, but with constructors
    std::span<const EnumValue> values;

    // Functions for a value of this type. `at` of `construct` is uninitialized storage. Null if C++ doesn't allow the
    // operation.
    void (*construct)(void* at) = nullptr;
    void (*destruct)(void* at) = nullptr;
    void (*assign)(void* to, const void* from) = nullptr;

    // Only for objects
    Object* (*create)() = nullptr;  ///< null for abstract classes and classes without a default constructor
    int order = 0;                  ///< the execution order of a component, see `Component::Order`
    /// The callbacks of Component that the class or its bases override, as bits 1 << ComponentCallback.
    uint32_t callbacks = 0;

    /// The type of the elements or the target, for references, shared pointers, lists and callback lists.
    TypeGetter element = nullptr;

    // Only for strings. The text passed to `setString` must be zero-terminated, and must live longer than a
    // std::string_view or const char* that is set to it.
    std::string_view (*getString)(const void* at) = nullptr;
    void (*setString)(void* at, std::string_view text) = nullptr;

    // Only for references. Use `SetReference` to change them.
    Object* (*getReference)(const void* ref) = nullptr;
    void (*setReferenceUnchecked)(void* ref, void* part, Object* object) = nullptr;

    // Only for shared pointers
    std::shared_ptr<void> (*getShared)(const void* handle) = nullptr;
    void (*setShared)(void* handle, std::shared_ptr<void> to) = nullptr;

    // Only for lists. `at` is null for std::vector<bool>, because its items have no address; use `EditItem` instead.
    size_t (*count)(const void* list) = nullptr;
    void* (*at)(void* list, size_t index) = nullptr;
    void (*resize)(void* list, size_t count) = nullptr;
    /// Copies the item to the existing value `to`.
    void (*getItem)(const void* list, size_t index, void* to) = nullptr;
    /// Copies the value `from` to the existing item.
    void (*setItem)(void* list, size_t index, const void* from) = nullptr;

    // Only for functions
    TypeGetter result = nullptr;
    std::span<const Parameter> parameters;
    void (*setFunction)(void* at, AnyFunction to) = nullptr;
    void (*callFunction)(const void* at, void* const* arguments, void* result) = nullptr;
    bool (*isSet)(const void* at) = nullptr;
    /// Sets a Callback that has an owner and a key, see `Callback`. Null for std::function.
    void (*setOwnedFunction)(void* at, const Object* owner, const char* key, AnyFunction to) = nullptr;

    // Only for callback lists
    void (*addCallback)(void* list, const void* callback) = nullptr;
    void (*removeCallback)(void* list, const void* callback) = nullptr;

    bool Overrides(ComponentCallback callback) const { return callbacks >> static_cast<int>(callback) & 1; }
    bool IsA(const Type& base) const { return this == &base || FindBasePart(nullptr, base).second; }
    /// Returns the part of `object` that is a `base`, or null if this type isn't derived from `base`.
    void* CastToBase(void* object, const Type& base) const { return FindBasePart(object, base).first; }

    /// Sets a Ref<element> to an object or to null. Throws std::invalid_argument if the object has the wrong class.
    void SetReference(void* ref, Object* to) const;
    /// Calls `edit` with a pointer to an item, and stores the changed item. This works for all lists, including
    /// std::vector<bool>.
    void EditItem(void* list, size_t index, const std::function<void(void* item)>& edit) const;

    /// Finds a member of this class or of its base classes by name. Returns null if no such member exists.
    const Field* FindField(std::string_view name) const;
    const Method* FindMethod(std::string_view name) const;  ///< the first one declared, if there are several overloads
    /// Finds the method with this slot. Doesn't search base classes.
    const Method* FindSlot(std::string_view slot) const;
    /// Calls `visit(const Field&, void* value)` for all fields of `object`, beginning with those of its base classes.
    /// If `object` is null, so is `value`, except for static fields.
    template <class Visit>
    void ForEachField(void* object, const Visit& visit) const {
        for (const Base& base : bases)
            base.type().ForEachField(object ? static_cast<char*>(object) + base.offset : nullptr, visit);
        for (const Field& field : fields) visit(field, object || field.address ? field.GetAddress(object) : nullptr);
    }

    /// Returns the description of a class. Throws std::invalid_argument if none of our headers declares it.
    static const Type& Of(const std::type_info& info);
    /// Finds a type by its full name, or by its short name if only one type has it. Returns null if there is none.
    static const Type* Find(std::string_view name);
    /// Finds a type among those derived from `base`. Throws std::invalid_argument with their full names if several have
    /// this short name.
    static const Type* Find(std::string_view name, const Type& base);
    /// Returns all classes and enums that our headers declare.
    static std::span<const Type* const> All();

private:
    std::pair<void*, bool> FindBasePart(void* object, const Type& base) const;
};

/// Returns the description of any type: classes and enums of our headers, basic types, and lists, references and so on
/// of them. `T` may be an incomplete class, because its description is looked up by name.
template <class T>
const Type& TypeOf();

}  // namespace brawl::engine

#include "engine/types/TypeOf.h"
