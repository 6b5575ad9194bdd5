/*
 * Turns a C++ type into a `Type` through templates. `TypeOf` is the entry point: it looks up our
 * own classes in the registry at run time, and builds other descriptions as constants. For those,
 * `MakeNamedType` picks a `MakeType` overload by means of a `Tag`, and `AddValueFunctions` adds
 * the size and the functions for values. Element, parameter and result types are stored as getter
 * functions, which run only when somebody asks, so descriptions can refer to each other. The
 * functions take untyped pointers and don't check them, so callers must pass values of exactly the
 * described type.
 */
#pragma once
#include <array>
#include <cstring>
#include <new>
#include <string>

#include "engine/types/Callback.h"
#include "engine/types/Type.h"

// Creates the descriptions of basic types, lists, references, functions and so on at compile time. Included by Type.h.

namespace brawl::engine {

namespace typing {

// Selects a `MakeType` overload without needing a value of `T`. This also works for void and
// arrays, which can't be passed by value.
template <class T>
struct Tag {};

/// Returns the type's name as the compiler writes it, e.g. "brawl::engine::Vector3".
template <class T>
constexpr std::string_view CppNameOf() {
    // The text looks like "… [with T = brawl::engine::Vector3; std::string_view = …]".
    std::string_view function = __PRETTY_FUNCTION__;
    // Skips the four characters of "T = ". The name then ends at the first semicolon or bracket,
    // whichever the compiler writes. The result points into a string constant, so it stays valid.
    size_t from = function.find("T = ") + 4;
    return function.substr(from, function.find_first_of(";]", from) - from);
}

/// True for classes and enums that our own headers declare. tools/typegen generates their descriptions.
template <class T>
constexpr bool kIsGenerated = (std::is_class_v<T> || std::is_enum_v<T>)&&CppNameOf<T>().starts_with("brawl::") &&
                              !CppNameOf<T>().ends_with('>');

/// True if values of type `T` can be copied. Unlike std::is_copy_assignable, this is false for containers whose items
/// can't be copied.
template <class T>
constexpr bool kIsCopyable = std::is_copy_assignable_v<T>;
// std::vector claims to be copy-assignable even if its items aren't, and using the assignment
// would then fail to compile. Therefore all type arguments are checked too, recursively. A
// std::vector<std::unique_ptr<int>> gives false.
template <template <class...> class Container, class... Items>
constexpr bool kIsCopyable<Container<Items...>> = std::is_copy_assignable_v<Container<Items...>> &&
                                                  ((std::is_void_v<Items> || kIsCopyable<Items>)&&...);
// Copying a reference doesn't copy its target, so `T` doesn't matter. Without this specialization,
// the one for containers would check `T`. The same applies to std::shared_ptr below.
template <class T>
constexpr bool kIsCopyable<Ref<T>> = true;
template <class T>
constexpr bool kIsCopyable<std::shared_ptr<T>> = true;
// The type argument is only a signature here, not something stored by value. The container rule
// would reject it, because a function type can't be assigned.
template <class F>
constexpr bool kIsCopyable<std::function<F>> = true;
template <class... Args>
constexpr bool kIsCopyable<Callback<Args...>> = true;
template <class... Args>
constexpr bool kIsCopyable<CallbackList<Args...>> = true;

// Functions for types without constructors and destructors. All types of the same size share these functions, so that
// the program stays small.
template <size_t size>
void ZeroBytes(void* at) {
    std::memset(at, 0, size);
}
template <size_t size>
void CopyBytes(void* to, const void* from) {
    // Unlike memcpy, memmove allows the two places to overlap, for example when a value is
    // assigned to itself.
    std::memmove(to, from, size);
}
// Stands for "nothing to do". A null pointer would mean that the type can't be destroyed.
inline void DoNothing(void*) {}

/// Completes the description of type `T` with its size, its alignment, and the functions that construct, destroy and
/// copy a value.
template <class T, bool copies = kIsCopyable<T>>
constexpr Type AddValueFunctions(Type type) {
    type.size = sizeof(T);
    type.align = alignof(T);
    // Zero bytes are a valid false, 0 or null pointer. Member pointers are left out because a null
    // pointer to a data member isn't stored as zero on common platforms; `T()` gives the right
    // value for them.
    if constexpr (std::is_scalar_v<T> && !std::is_member_pointer_v<T>)
        type.construct = &ZeroBytes<sizeof(T)>;
    else if constexpr (std::is_default_constructible_v<T>)
        type.construct = [](void* at) { new (at) T(); };
    if constexpr (std::is_trivially_destructible_v<T>)
        type.destruct = &DoNothing;
    else if constexpr (std::is_destructible_v<T>)
        type.destruct = [](void* at) { static_cast<T*>(at)->~T(); };
    // Trivial types share one function per size, so a float and an int32_t both use
    // `CopyBytes<4>`. If neither branch applies, `assign` stays null, and the assignment is never
    // compiled.
    if constexpr (std::is_trivially_copy_assignable_v<T>)
        type.assign = &CopyBytes<sizeof(T)>;
    else if constexpr (copies)
        type.assign = [](void* to, const void* from) { *static_cast<T*>(to) = *static_cast<const T*>(from); };
    return type;
}

/// Replaces `T` by a type with the same memory layout, so that both types share their functions. For example, all
/// references use the functions of `Ref<Object>`.
template <class T>
struct SharedLayout {
    using type = T;
};
// This requires that the size and layout of a `Ref` don't depend on `T`. A member that depends on
// `T` would break the shared functions.
template <class T>
struct SharedLayout<Ref<T>> {
    using type = Ref<Object>;
};
// The control block remembers how to delete the object, so destroying the handle as a
// std::shared_ptr<void> still runs the right destructor.
template <class T>
struct SharedLayout<std::shared_ptr<T>> {
    using type = std::shared_ptr<void>;
};
template <class T>
struct SharedLayout<T*> {
    using type = void*;
};
template <>
struct SharedLayout<const char*> {
    using type = const char*;
};
// Applies to nested lists too: std::vector<std::vector<Ref<T>>> becomes
// std::vector<std::vector<Ref<Object>>>. A std::vector<bool> stays as it is, so `MakeList` can
// still recognize it.
template <class T>
struct SharedLayout<std::vector<T>> {
    using type = std::vector<typename SharedLayout<T>::type>;
};

/// A placeholder for classes of other libraries. It describes parameters that are references to such classes.
struct ForeignClass;

/// Returns the description that `AddForeignType` has added for a class of another library, or that of `ForeignClass`.
const Type& FindForeignType(std::string_view cppName);
template <class T>
const Type& ForeignTypeOf() {
    // Needs only the name, so `T` may be incomplete. The result isn't cached, so a description
    // that is added later is found by the next call.
    return FindForeignType(CppNameOf<T>());
}

/// True for all types that `MakeType` can describe: basic types, and the classes below.
template <class T>
constexpr bool kIsDescribable = !std::is_class_v<T> && !std::is_union_v<T>;
// These specializations must match the `MakeType` overloads for classes below. A reference to a
// class that is missing here is treated as a reference to a class of another library.
template <>
inline constexpr bool kIsDescribable<std::string> = true;
template <>
inline constexpr bool kIsDescribable<std::string_view> = true;
template <class T>
constexpr bool kIsDescribable<std::vector<T>> = true;
template <class T, size_t N>
constexpr bool kIsDescribable<std::array<T, N>> = true;
template <class T>
constexpr bool kIsDescribable<Ref<T>> = true;
template <class T>
constexpr bool kIsDescribable<std::shared_ptr<T>> = true;
template <class F>
constexpr bool kIsDescribable<std::function<F>> = true;
template <class... Args>
constexpr bool kIsDescribable<Callback<Args...>> = true;
template <class... Args>
constexpr bool kIsDescribable<CallbackList<Args...>> = true;

/// Returns the function that describes the type of a parameter or result. `const` and references are ignored.
template <class A>
constexpr TypeGetter TypeGetterFor() {
    using T = std::remove_cvref_t<A>;
    // Only references take this path. For example, `const std::map<int, int>&` is looked up as a
    // foreign class, while the same map passed by value gets a description of kind `Other`.
    // `TypeOf` would need the size of the class, which may be incomplete behind a reference.
    if constexpr (std::is_reference_v<A> && !kIsGenerated<T> && !kIsDescribable<T>)
        return &ForeignTypeOf<T>;
    else
        return &TypeOf<T>;
}

// `out<T>` is the same C++ type as `T&`, so the caller has to pass `isOut`; it can't be derived
// from `A`. `T&` sets `isReference`, but `const T&`, `T&&` and `T` don't.
template <class A>
constexpr Parameter MakeParameter(std::string_view name = {}, bool isOut = false,
                                  void (*makeDefault)(void*) = nullptr) {
    bool changes = std::is_lvalue_reference_v<A> && !std::is_const_v<std::remove_reference_t<A>>;
    return {name, TypeGetterFor<A>(), isOut, changes && !isOut, makeDefault};
}

// One constant array per signature. It exists for the whole program, so the span in a `Type` can
// point to it. The entries have no names or default values, and an `out<T>` appears as an ordinary
// reference.
template <class... Args>
inline constexpr std::array<Parameter, sizeof...(Args)> kParameters{MakeParameter<Args>()...};

/// Converts a pointer to an argument into a parameter of type `A`.
template <class A>
A ToParameter(void* argument) {
    // If `A` is a reference, this refers to the caller's value itself. If `A` is a plain type such
    // as std::string, the cast gives an rvalue, so the parameter is moved out of the caller's
    // value.
    return static_cast<A&&>(*static_cast<std::remove_reference_t<A>*>(argument));
}

/// Calls an `AnyFunction` with these arguments and returns its result.
template <class R, class... Args>
R CallAnyFunction(const AnyFunction& function, Args&&... args) {
    // The casts remove const and volatile, because the array holds plain void pointers. The final
    // null keeps the array from having zero length if there are no arguments.
    void* arguments[] = {const_cast<void*>(static_cast<const volatile void*>(&args))..., nullptr};
    if constexpr (std::is_void_v<R>) {
        function(arguments, nullptr);
    } else if constexpr (std::is_reference_v<R>) {
        // For a reference, the function must store the address of the returned object here,
        // because it is dereferenced right afterwards.
        void* result = nullptr;
        function(arguments, &result);
        return static_cast<R>(*static_cast<std::remove_reference_t<R>*>(result));
    } else {
        // The function must construct an `R` in this raw memory. The guard is created only after
        // the call, so if the function throws, no unconstructed value is destroyed.
        alignas(R) std::byte storage[sizeof(R)];
        function(arguments, storage);
        struct ResultGuard {
            R* value;
            ~ResultGuard() { value->~R(); }
        } made{std::launder(reinterpret_cast<R*>(storage))};
        // Without std::move, this would copy, because `*made.value` isn't a local variable. The
        // guard destroys the moved-from value after the return value has been constructed.
        return std::move(*made.value);
    }
}

template <class F, class R, class... Args>
constexpr Type MakeFunction() {
    Type type{.kind = Kind::Function, .result = TypeGetterFor<R>(), .parameters = kParameters<Args...>};
    // Wraps the untyped function in a closure with the real signature. `Args` is passed on
    // explicitly so that references stay references: a change to an `int&` argument reaches the
    // original caller.
    type.setFunction = [](void* at, AnyFunction to) {
        *static_cast<F*>(at) = F([to = std::move(to)](Args... args) -> R {
            return CallAnyFunction<R, Args...>(to, static_cast<Args&&>(args)...);
        });
    };
    // Decided by the available constructor instead of the name of `F`. A std::function can't be
    // constructed from an owner and a key, so the pointer stays null for it.
    if constexpr (std::is_constructible_v<F, const Object*, const char*, std::function<R(Args...)>>)
        type.setOwnedFunction = [](void* at, const Object* owner, const char* key, AnyFunction to) {
            *static_cast<F*>(at) = F(owner, key, [to = std::move(to)](Args... args) -> R {
                return CallAnyFunction<R, Args...>(to, static_cast<Args&&>(args)...);
            });
        };
    type.isSet = [](const void* at) { return bool(*static_cast<const F*>(at)); };
    type.callFunction = [](const void* at, void* const* arguments, void* result) {
        // This lambda is called immediately. It only supplies the indices `I`, so that each type
        // in `Args` is paired with its entry in `arguments`. For two parameters, `I` is 0, 1.
        [&]<size_t... I>(std::index_sequence<I...>) {
            const F& function = *static_cast<const F*>(at);
            // The three cases mirror `CallAnyFunction`: void leaves `result` alone, a reference
            // stores an address, and a value is constructed in uninitialized memory, so `result`
            // must not already contain a live object.
            if constexpr (std::is_void_v<R>)
                function(ToParameter<Args>(arguments[I])...);
            else if constexpr (std::is_reference_v<R>)
                *static_cast<const void**>(result) = &function(ToParameter<Args>(arguments[I])...);
            else
                new (result) R(function(ToParameter<Args>(arguments[I])...));
        }
        (std::index_sequence_for<Args...>());
    };
    return AddValueFunctions<F>(type);
}

// `element` is passed separately because `List` may be the shared layout. For std::vector<Ref<T>>,
// the functions work on `Ref<Object>`, but the description still names `Ref<T>` as its element.
template <class List>
constexpr Type MakeList(TypeGetter element) {
    using Item = typename List::value_type;
    Type type{.kind = Kind::List, .element = element};
    type.count = [](const void* list) { return static_cast<const List*>(list)->size(); };
    // `at` checks the index and throws std::out_of_range if it is too large. `getItem` and
    // `setItem` below do the same.
    if constexpr (!std::is_same_v<List, std::vector<bool>>)
        type.at = [](void* list, size_t index) -> void* { return &static_cast<List*>(list)->at(index); };
    // `reserve` tells a std::vector from a std::array, which can't grow. New items are
    // default-constructed, so `Item` must allow this.
    if constexpr (requires(List list) { list.reserve(1); } && std::is_default_constructible_v<Item>)
        type.resize = [](void* list, size_t count) { static_cast<List*>(list)->resize(count); };
    if constexpr (kIsCopyable<Item>) {
        type.getItem = [](const void* list, size_t index, void* to) {
            *static_cast<Item*>(to) = static_cast<const List*>(list)->at(index);
        };
        type.setItem = [](void* list, size_t index, const void* from) {
            static_cast<List*>(list)->at(index) = *static_cast<const Item*>(from);
        };
    }
    return AddValueFunctions<List>(type);
}

template <class T>
constexpr Type MakeString() {
    // All three string types share this name but have separate descriptions. To recognize any
    // string, compare `kind`, not the address of the description.
    Type type{.name = "System.String", .kind = Kind::String};
    type.getString = [](const void* at) {
        const T& text = *static_cast<const T*>(at);
        // A std::string_view must not be constructed from a null pointer, so null is read as empty
        // text.
        if constexpr (std::is_pointer_v<T>)
            return text ? std::string_view(text) : std::string_view();
        else
            return std::string_view(text);
    };
    type.setString = [](void* at, std::string_view text) {
        if constexpr (std::is_pointer_v<T>)
            *static_cast<T*>(at) = text.data();
        else
            *static_cast<T*>(at) = text;
    };
    return AddValueFunctions<T>(type);
}

// The name depends only on size and sign. Two C++ types of 8 bytes, such as long and long long on
// many platforms, have the same name but different descriptions.
constexpr std::string_view IntegerName(size_t size, bool isSigned) {
    switch (size) {
        case 1: return isSigned ? "System.SByte" : "System.Byte";
        case 2: return isSigned ? "System.Int16" : "System.UInt16";
        case 4: return isSigned ? "System.Int32" : "System.UInt32";
        default: return isSigned ? "System.Int64" : "System.UInt64";
    }
}

template <class T>
constexpr Type MakeType(Tag<T>) {
    Type type;
    // bool must be tested first, because it also counts as an integral type. Types that match no
    // branch keep the kind `Other` and an empty name, which `MakeNamedType` fills in.
    if constexpr (std::is_same_v<T, bool>)
        type = {.name = "System.Boolean", .kind = Kind::Bool};
    else if constexpr (std::is_integral_v<T>)
        type = {.name = IntegerName(sizeof(T), std::is_signed_v<T>),
                .kind = Kind::Integer,
                .isSigned = std::is_signed_v<T>};
    else if constexpr (std::is_floating_point_v<T>)
        type = {.name = sizeof(T) == 4 ? "System.Single" : "System.Double", .kind = Kind::Float};
    return AddValueFunctions<T>(type);
}
// void has no size and no values, so `AddValueFunctions` is skipped and the function pointers stay
// null.
constexpr Type MakeType(Tag<void>) { return {.name = "System.Void", .kind = Kind::Void}; }
constexpr Type MakeType(Tag<ForeignClass>) { return {}; }
constexpr Type MakeType(Tag<std::string>) { return MakeString<std::string>(); }
constexpr Type MakeType(Tag<std::string_view>) { return MakeString<std::string_view>(); }
constexpr Type MakeType(Tag<const char*>) { return MakeString<const char*>(); }
template <class T>
constexpr Type MakeType(Tag<std::vector<T>>) {
    return MakeList<typename SharedLayout<std::vector<T>>::type>(&TypeOf<T>);
}
// Pointers to our own classes and to basic types don't meet this condition. They fall back to the
// general overload and get the kind `Other`.
template <class T>
requires(std::is_class_v<T> && !kIsGenerated<T>) constexpr Type MakeType(Tag<const T*>) {
    return AddValueFunctions<const T*>({.kind = Kind::Pointer, .element = &ForeignTypeOf<T>});
}
template <class T, size_t N>
constexpr Type MakeType(Tag<std::array<T, N>>) {
    return MakeList<std::array<T, N>>(&TypeOf<T>);
}
// Built-in arrays can't be assigned, but a std::array can, so treating the memory as a std::array
// also provides `assign`.
template <class T, size_t N>
constexpr Type MakeType(Tag<T[N]>) {
    return MakeList<std::array<T, N>>(&TypeOf<T>);  // an array has the same memory layout as a std::array
}
template <class T>
constexpr Type MakeType(Tag<Ref<T>>) {
    // The reference in `T&` makes `TypeGetterFor` choose the foreign lookup if `T` belongs to
    // another library.
    Type type{.kind = Kind::Reference, .element = TypeGetterFor<T&>()};
    type.getReference = [](const void* ref) { return static_cast<const Ref<Object>*>(ref)->get_target(); };
    // The cast from void* doesn't move the address, so `part` must already point to the `T` part
    // of the object. The control block comes from `object`, and is null for a null reference.
    type.setReferenceUnchecked = [](void* ref, void* part, Object* object) {
        *static_cast<Ref<Object>*>(ref) = {static_cast<Object*>(part), object ? object->GetControlBlock() : nullptr};
    };
    return AddValueFunctions<Ref<Object>>(type);
}
template <class T>
constexpr Type MakeType(Tag<std::shared_ptr<T>>) {
    using Handle = std::shared_ptr<void>;
    // std::add_lvalue_reference_t leaves void unchanged, whereas `void&` wouldn't compile. So this
    // also works for std::shared_ptr<void>.
    Type type{.kind = Kind::SharedPtr, .element = TypeGetterFor<std::add_lvalue_reference_t<T>>()};
    // Returns a copy, so the object stays alive as long as the caller holds the result.
    type.getShared = [](const void* handle) { return *static_cast<const Handle*>(handle); };
    // Nothing checks the class here. The pointer in `to` must be the address of a `T`, because it
    // is later used as one without adjustment.
    type.setShared = [](void* handle, Handle to) { *static_cast<Handle*>(handle) = std::move(to); };
    return AddValueFunctions<Handle>(type);
}
template <class R, class... Args>
constexpr Type MakeType(Tag<std::function<R(Args...)>>) {
    return MakeFunction<std::function<R(Args...)>, R, Args...>();
}
template <class... Args>
constexpr Type MakeType(Tag<Callback<Args...>>) {
    return MakeFunction<Callback<Args...>, void, Args...>();
}
template <class... Args>
constexpr Type MakeType(Tag<CallbackList<Args...>>) {
    using List = CallbackList<Args...>;
    using Item = Callback<Args...>;
    Type type{.kind = Kind::CallbackList, .element = &TypeOf<Item>};
    type.addCallback = [](void* list, const void* item) {
        static_cast<List*>(list)->Add(*static_cast<const Item*>(item));
    };
    type.removeCallback = [](void* list, const void* item) {
        static_cast<List*>(list)->Remove(*static_cast<const Item*>(item));
    };
    return AddValueFunctions<List>(type);
}

template <class T>
constexpr Type MakeNamedType() {
    Type type = MakeType(Tag<T>());
    // Lists, references and functions get their C++ name as the compiler spells it. It comes from
    // the real `T`, so types that share functions still have different names.
    if (type.name.empty()) type.name = CppNameOf<T>();
    if constexpr (!std::is_same_v<T, ForeignClass>) type.info = &typeid(T);
    return type;
}

/// Returns the generated description of a type. `cppName` is its C++ name, e.g. "brawl::engine::Vector3".
const Type& FindGeneratedType(std::string_view cppName);

}  // namespace typing

template <class T>
const Type& TypeOf() {
    if constexpr (typing::kIsGenerated<T>) {
        // The static variable caches the lookup, which runs once per type. If it throws because
        // the type table isn't registered yet, the variable stays uninitialized, and the next call
        // tries again.
        static const Type& type = typing::FindGeneratedType(typing::CppNameOf<T>());
        return type;
    } else {
        // A compile-time constant with one address per type. It is ready before any constructor
        // runs, which the registry needs when it enters the basic types.
        static constexpr Type kType = typing::MakeNamedType<T>();
        return kType;
    }
}

}  // namespace brawl::engine
