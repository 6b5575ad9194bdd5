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
using TypeGetter = const Type& (*)();  ///< a function, because types can refer to each other

// Run-time type information about the program's own classes. Templates, scripts and patches use it to read fields and
// call methods by name. tools/typegen generates it from the headers.
//
// Arguments and results are passed as untyped pointers to values of exactly the declared type. For example, to call
// `Vector3 Lerp(Vector3 a, float t)`, pass `void* arguments[] = {&a, &t}` and a pointer to memory for the resulting
// `Vector3`.

/// The kind of a type. It determines which fields of `Type` are used.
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
    Pointer,       ///< const element*, only for classes of other libraries
    List,          ///< std::vector<element>, or an array, which has a fixed length and therefore no `resize`
    Function,      ///< Callback<…> or std::function<…>
    CallbackList,  ///< CallbackList<…>; `element` is its Callback type
    Other          ///< values can be copied, but their contents aren't known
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
    DrawGui,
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
    /// True if the field is public and not static. Templates can set such a field, and copies of an object get its
    /// value.
    bool fromTemplate;
    bool isConstant;  ///< the value must not be changed, for example because it is in read-only memory

    /// Returns the address of the field in an object. `object` must point to the part of the object whose class
    /// declares the field, see `Type::CastToBase`.
    void* GetAddress(void* object) const { return address ? address : static_cast<char*>(object) + offset; }
};

struct Parameter {
    std::string_view name;
    TypeGetter type;   ///< without const and reference, e.g. std::string for `const std::string&`
    bool isOut;        ///< the function only writes the value: out<T>
    bool isReference;  ///< the function reads and may change the value: T&
    /// Creates the default value in uninitialized memory. Null if the parameter has no default value.
    void (*makeDefault)(void* at);
};

/// Functions that convert between normal C++ calls and calls with an array of argument pointers. Methods with similar
/// signatures share these functions.
struct CallingConvention {
    void (*call)(const void* code, void* self, void* const* arguments, void* result);
    const void* (*forwarder)();  ///< returns a function with this signature that runs the replacement
};

struct Method {
    std::string_view name;  ///< as declared, e.g. "Test" or "get_health"; constructors are named like their class
    /// The types of the result and the parameters, for example "System.Void(System.Int32,System.String)".
    std::string_view signature;
    /// The address of the method's member function pointer. Replacing the method changes this pointer, or the entry of
    /// the virtual table to which it refers, so that `Call` runs the replacement.
    const void* member;
    /// The name that patches use for the method, for example "__Hotfix_TestX_1". Empty if the method can't be replaced.
    std::string_view slot;
    /// The linker symbol of a method that can be replaced. A constructor has two symbols, separated by a space.
    const char* symbol = "";
    std::span<const Parameter> parameters;
    /// The index among the overloads with this name. They are sorted by the number of parameters, and then by
    /// signature.
    uint16_t overload = 0;
    bool script = false;  ///< scripts can call the method
    bool isStatic = false;
    bool isVirtual = false;
    bool isConstructor = false;
    bool resultIsReference = false;  ///< `result` receives the address of the returned value instead of a copy
    TypeGetter result = nullptr;
    const CallingConvention* callingConvention = nullptr;

    /// Calls the method like a normal C++ call. This includes overrides and replacements.
    /// - `self` points to an object of the class that declares the method, or is null for static methods. For a
    ///   constructor, it points to uninitialized memory for the new object.
    /// - `arguments[i]` points to the value of an argument. A reference parameter refers to this value itself. Other
    ///   parameters may move from the value, but the caller still has to destroy it.
    /// - `result` points to uninitialized memory for the result, which the caller has to destroy. Void methods ignore
    ///   it.
    void Call(void* self, void* const* arguments, void* result) const {
        callingConvention->call(GetFunctionAddress(self), self, arguments, result);
    }
    /// Returns the address of the function that a call currently runs. Null if the method is declared, but not defined.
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

/// Describes a C++ type for templates, scripts and patches. Each type has exactly one description. Two types are equal
/// if their descriptions have the same address.
struct SCRIPT Type {
    /// The full name without the namespace "brawl", such as "Controller", "engine.Vector3" or "Options.Shot". Basic
    /// types have the names that patches use, such as "System.Int32" or "System.String".
    std::string_view name;
    Kind kind = Kind::Other;
    bool isSigned = false;
    bool script = false;  ///< scripts can refer to the class by name
    uint32_t size = 0;
    uint32_t align = 1;
    const std::type_info* info = nullptr;

    std::span<const Base> bases;  ///< only direct base classes
    /// The class's own fields in the order of their declaration. For classes in game/, this includes private fields.
    std::span<const Field> fields;
    /// The class's own methods and constructors, in the order of their declaration. For classes outside of game/, these
    /// are only the ones that scripts can call.
    std::span<const Method> methods;
    std::span<const EnumValue> values;

    // Functions that construct, destroy and copy a value of this type. `construct` needs uninitialized memory.
    // Functions that the type doesn't support are null.
    void (*construct)(void* at) = nullptr;
    void (*destruct)(void* at) = nullptr;
    void (*assign)(void* to, const void* from) = nullptr;
    /// C++ functions return a reference to this object if they have nothing else to return. Scripts get nil instead, so
    /// that they can't change the object. Null if the type has no such object.
    const void* nullObject = nullptr;

    // Only set if the type is an object
    Object* (*create)() = nullptr;  ///< null for abstract classes and classes without a default constructor
    int order = 0;                  ///< the execution order of a component, see `Component::kOrder`
    /// One bit for each component callback that the class or its base classes override, see `Overrides`.
    uint32_t callbacks = 0;

    /// For lists, the type of the elements. For references and pointers, the type of the object that they point to.
    TypeGetter element = nullptr;

    // Only set if the type is a string. The text for `setString` must be zero-terminated. A std::string_view or const
    // char* doesn't copy the text, so the text must stay in memory.
    std::string_view (*getString)(const void* at) = nullptr;
    void (*setString)(void* at, std::string_view text) = nullptr;

    // Only set if the type is a reference. To change a reference, use `SetReference`, which also checks the object's
    // class.
    Object* (*getReference)(const void* ref) = nullptr;
    void (*setReferenceUnchecked)(void* ref, void* part, Object* object) = nullptr;

    // Only set if the type is a shared pointer
    std::shared_ptr<void> (*getShared)(const void* handle) = nullptr;
    void (*setShared)(void* handle, std::shared_ptr<void> to) = nullptr;

    // Only set if the type is a list. `at` is null for std::vector<bool>, because its items have no address. Use
    // `EditItem` for such a list.
    size_t (*count)(const void* list) = nullptr;
    void* (*at)(void* list, size_t index) = nullptr;
    void (*resize)(void* list, size_t count) = nullptr;
    /// Copies the item to the existing value `to`.
    void (*getItem)(const void* list, size_t index, void* to) = nullptr;
    /// Copies the value `from` to the existing item.
    void (*setItem)(void* list, size_t index, const void* from) = nullptr;

    // Only set if the type is a function
    TypeGetter result = nullptr;
    std::span<const Parameter> parameters;
    void (*setFunction)(void* at, AnyFunction to) = nullptr;
    void (*callFunction)(const void* at, void* const* arguments, void* result) = nullptr;
    bool (*isSet)(const void* at) = nullptr;
    /// Sets a `Callback` with an owner and a key. Null for std::function, which has neither.
    void (*setOwnedFunction)(void* at, const Object* owner, const char* key, AnyFunction to) = nullptr;

    // Only set if the type is a callback list
    void (*addCallback)(void* list, const void* callback) = nullptr;
    void (*removeCallback)(void* list, const void* callback) = nullptr;

    bool Overrides(ComponentCallback callback) const { return callbacks >> static_cast<int>(callback) & 1; }
    bool IsA(const Type& base) const { return this == &base || TryCastToBase(nullptr, base).second; }
    /// Converts a pointer to an object of this type to a pointer to its base class. Returns null if `base` isn't a base
    /// class.
    void* CastToBase(void* object, const Type& base) const { return TryCastToBase(object, base).first; }

    /// Sets a reference to an object or to null. Throws std::invalid_argument if the object has the wrong class.
    void SetReference(void* reference, Object* target) const;
    /// Changes an item of a list. `edit` gets a pointer to the item. This also works for std::vector<bool>.
    void EditItem(void* list, size_t index, const std::function<void(void* item)>& edit) const;

    /// Finds a member of this class or of its base classes by name. Returns null if no such member exists.
    const Field* FindField(std::string_view name) const;
    const Method* FindMethod(std::string_view name) const;  ///< the first one declared, if there are several overloads
    /// Finds a method by the name that patches use for it, for example "__Hotfix_TestX_1". Doesn't search the base
    /// classes.
    const Method* FindMethodByPatchName(std::string_view patchName) const;
    /// Calls `visit(const Field&, void* value)` for all fields of `object`, starting with the fields of its base
    /// classes. If `object` is null, `value` is null for all fields that aren't static.
    template <class Visit>
    void ForEachField(void* object, const Visit& visit) const {
        for (const Base& base : bases)
            base.type().ForEachField(object ? static_cast<char*>(object) + base.offset : nullptr, visit);
        for (const Field& field : fields) visit(field, object || field.address ? field.GetAddress(object) : nullptr);
    }

    /// Returns the description of a class. Throws std::invalid_argument if no type table contains this class.
    static const Type& Of(const std::type_info& info);
    /// Finds a type by its full name, or by its short name if only one type has this short name. Returns null if no
    /// type is found.
    static const Type* Find(std::string_view name);
    /// Finds a class by its full or short name. Only considers `base` and the classes derived from it. Throws
    /// std::invalid_argument if several of them have this short name.
    static const Type* Find(std::string_view name, const Type& base);
    /// Returns all classes and enums in the type tables. For engine/, these are only the ones that scripts or templates
    /// can use, and the types of their members.
    static std::span<const Type* const> All();

private:
    std::pair<void*, bool> TryCastToBase(void* object, const Type& base) const;
};

/// Returns the description of type `T`. `T` can be one of our classes and enums, a basic type, or a list, reference or
/// function with such types. It may be an incomplete class.
template <class T>
const Type& TypeOf();

}  // namespace brawl::engine

#include "engine/types/TypeOf.h"
