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
using TypeLink = const Type& (*)();  ///< types may refer to each other in circles

// What the program knows about its own classes: one table for templates, scripts, reflection and replaced methods.
// tools/typegen writes it from the headers; nobody registers anything by hand.
//
// Values travel as pointers to storage of exactly their type. To call `Vector3 Lerp(Vector3 a, float t)` one passes
// `void* arguments[] = {&a, &t}` with a `Vector3` and a `float` behind them, and room for a `Vector3` as result.

/// What kind of value a type describes, and with it which of the parts below are set.
enum class Kind : uint8_t {
    Void,
    Bool,
    Whole,      ///< `size` bytes, `isSigned` or not
    Real,       ///< float or double
    Text,       ///< std::string, and in signatures std::string_view and const char*
    Enum,       ///< stored like a whole number of that size; `values`
    Record,     ///< anything else with fields: vectors, settings, and plain classes that live behind shared handles
    Object,     ///< scene objects, components, assets: only ever seen through references
    Reference,  ///< Ref<element>
    Shared,     ///< std::shared_ptr<element>
    List,       ///< std::vector<element>; arrays as well, whose length is fixed (no `resize`)
    Function,   ///< Callback<…> or std::function<…>
    Listeners,  ///< CallbackList<…>; `element` is the fitting Callback
    Other       ///< can be stored and copied, but not looked into
};

/// The moments at which a component is called, in the order in which `Component` declares its callbacks.
enum class Moment : uint8_t {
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
    TypeLink type;
    uint32_t offset;    ///< from the start of the class that declares it
    void* address;      ///< of a static field; null for the others
    bool script;        ///< scripts see it
    bool fromTemplate;  ///< public and not static: templates fill it, copies keep it
    bool isConstant;    ///< for nobody to change: some lie in read-only memory, and others say where scripts may write

    /// Its storage in an object of the class that declares it.
    void* In(void* object) const { return address ? address : static_cast<char*>(object) + offset; }
};

struct Parameter {
    std::string_view name;
    TypeLink type;     ///< without const and reference: std::string for `const std::string&`
    bool isOut;        ///< written only: out<T>
    bool isReference;  ///< read and written: T&
    /// Makes the default value in raw storage; null when the argument must be given.
    void (*makeDefault)(void* at);
};

/// How values go in and come out of methods with one list of parameter types. Methods of like signatures share it.
struct Shape {
    void (*call)(const void* code, void* self, void* const* arguments, void* result);
    const void* (*forwarder)();  ///< the function that takes such a call and hands it to a replacement
};

struct Method {
    std::string_view name;       ///< as declared: "Test", "get_health"; a constructor has its class's
    std::string_view signature;  ///< "System.Void(System.Int32,System.String)", which also orders overloads
    const void* member;          ///< the C++ member pointer. The linker's tables fill it, so it follows a replacement
    std::string_view slot;       ///< by which patches find it, "__Hotfix_TestX_1"; empty when it can't be replaced
    const char* symbol = "";     ///< of a method with a slot, for the linker; a constructor has two, parted by a blank
    std::span<const Parameter> parameters;
    uint16_t overload = 0;  ///< number among the class's methods of this name, by parameter count, then signature
    bool script = false;    ///< scripts may call it
    bool isStatic = false;
    bool isVirtual = false;
    bool isConstructor = false;
    bool resultIsReference = false;  ///< the result's storage receives the address of the value, not a copy
    TypeLink result = nullptr;
    const Shape* shape = nullptr;

    /// Runs it as a call in C++ would, overrides and replacements included.
    /// - `self` points to an object of the class that declares the method; null for static ones. A constructor makes
    ///   its object in the raw storage `self`.
    /// - `arguments[i]` points to the value. A parameter by reference, also `const T&`, gets that very value. One by
    ///   value may be moved from; destroying it stays with the caller. A pointer parameter gets the pointer behind it.
    /// - `result` is raw storage where the result is made; the caller destroys it. Untouched by void methods.
    void Call(void* self, void* const* arguments, void* result) const {
        shape->call(Code(self), self, arguments, result);
    }
    /// Where a call of it would go now; null when it was declared but never defined.
    const void* Code(const void* self) const;
};

struct EnumValue {
    std::string_view name;
    int64_t value;
};

struct Base {
    TypeLink type;
    uint32_t offset;  ///< of its part inside the derived object
};

/// A function whose parameters are known at run time only; same rules as `Method::Call`.
using AnyFunction = std::function<void(void* const* arguments, void* result)>;

/// One C++ type as templates, scripts and patches see it. There is one record per type, so addresses can be compared.
struct SCRIPT Type {
    /// The full name without "brawl": "Controller", "LevelEditor.LevelManager", "engine.Vector3", "Options.Shot".
    /// Basic types have those of patches: "System.Int32", "System.String".
    std::string_view name;
    Kind kind = Kind::Other;
    bool isSigned = false;
    bool script = false;  ///< scripts may name the class
    uint32_t size = 0;
    uint32_t align = 1;
    const std::type_info* info = nullptr;

    std::span<const Base> bases;      ///< direct ones
    std::span<const Field> fields;    ///< declared here, in order; of the game's classes private ones too
    std::span<const Method> methods;  ///< declared here, in order; constructors too
    std::span<const EnumValue> values;

    // A value in raw storage; null where C++ can't do it
    void (*construct)(void* at) = nullptr;
    void (*destruct)(void* at) = nullptr;
    void (*assign)(void* to, const void* from) = nullptr;

    // Objects
    Object* (*create)() = nullptr;  ///< null for abstract classes and without a plain constructor
    int order = 0;                  ///< of execution, for components
    uint32_t callbacks = 0;         ///< which ones of Component the class or its bases override: bits 1 << Moment

    TypeLink element = nullptr;  ///< of references, shared handles, lists and listeners

    // Texts. What `setText` gets must end in a zero and outlive a view.
    std::string_view (*getText)(const void* at) = nullptr;
    void (*setText)(void* at, std::string_view text) = nullptr;

    // References; see also `SetReference`
    Object* (*getReference)(const void* ref) = nullptr;
    void (*setReferenceUnchecked)(void* ref, void* part, Object* object) = nullptr;

    // Shared handles
    std::shared_ptr<void> (*getShared)(const void* handle) = nullptr;
    void (*setShared)(void* handle, std::shared_ptr<void> to) = nullptr;

    // Lists. `at` is null for std::vector<bool>, whose items have no address: see `EditItem`
    size_t (*count)(const void* list) = nullptr;
    void* (*at)(void* list, size_t index) = nullptr;
    void (*resize)(void* list, size_t count) = nullptr;
    void (*getItem)(const void* list, size_t index, void* to) = nullptr;    ///< assigns
    void (*setItem)(void* list, size_t index, const void* from) = nullptr;  ///< assigns

    // Functions
    TypeLink result = nullptr;
    std::span<const Parameter> parameters;
    void (*setFunction)(void* at, AnyFunction to) = nullptr;
    void (*callFunction)(const void* at, void* const* arguments, void* result) = nullptr;
    bool (*isSet)(const void* at) = nullptr;
    /// Callbacks only: it ends with its owner, and is the same as others with that owner and key.
    void (*setOwnedFunction)(void* at, const Object* owner, const char* key, AnyFunction to) = nullptr;

    // Listeners
    void (*listen)(void* list, const void* callback) = nullptr;
    void (*unlisten)(void* list, const void* callback) = nullptr;

    bool Has(Moment moment) const { return callbacks >> static_cast<int>(moment) & 1; }
    bool IsA(const Type& base) const { return this == &base || PartOf(nullptr, base).second; }
    /// The part of an object of this type that is a `base`; null when it has none.
    void* Part(void* object, const Type& base) const { return PartOf(object, base).first; }

    /// Lets a Ref<element> point to an object or to nothing; throws std::invalid_argument when it is no such class.
    void SetReference(void* ref, Object* to) const;
    /// Lets `edit` change an item in place, whatever the list.
    void EditItem(void* list, size_t index, const std::function<void(void* item)>& edit) const;

    /// Own members first, then those of the bases; null when there is none.
    const Field* FindField(std::string_view name) const;
    const Method* FindMethod(std::string_view name) const;  ///< of several the one declared first
    /// Of this class only; such a name belongs to one method.
    const Method* FindSlot(std::string_view slot) const;
    /// Calls `visit(const Field&, void* storage)` for all fields of an object of this type, those of the bases first.
    /// With null instead of an object the storages are null too.
    template <class Visit>
    void ForEachField(void* object, const Visit& visit) const {
        for (const Base& base : bases)
            base.type().ForEachField(object ? static_cast<char*>(object) + base.offset : nullptr, visit);
        for (const Field& field : fields) visit(field, object || field.address ? field.In(object) : nullptr);
    }

    /// The record of a class; throws std::invalid_argument when no header declares it.
    static const Type& Of(const std::type_info& info);
    /// By full name, or by short name when only one class has it; null when there is none.
    static const Type* Find(std::string_view name);
    /// The same among the classes that are a `base`, whatever others are called; throws with the full names when
    /// several have that short name.
    static const Type* Find(std::string_view name, const Type& base);
    /// All classes and enums of the headers.
    static std::span<const Type* const> All();

private:
    std::pair<void*, bool> PartOf(void* object, const Type& base) const;
};

/// The record of any type: classes and enums of our headers, basic types, and lists, references … of them. Classes are
/// looked up by name at the first call, so that they may be incomplete here.
template <class T>
const Type& TypeOf();

}  // namespace brawl::engine

#include "engine/types/TypeOf.h"
