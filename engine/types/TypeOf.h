#pragma once
#include <array>
#include <cstring>
#include <new>
#include <string>

#include "engine/types/Callback.h"
#include "engine/types/Type.h"

// How the records of basic types, lists, references, functions and the like are made. Included by Type.h.

namespace brawl::engine {

namespace typing {

template <class T>
struct Tag {};

/// The type as the compiler spells it.
template <class T>
constexpr std::string_view Spelled() {
    std::string_view function = __PRETTY_FUNCTION__;  // "… [with T = brawl::engine::Vector3; std::string_view = …]"
    size_t from = function.find("T = ") + 4;
    return function.substr(from, function.find_first_of(";]", from) - from);
}

/// A class or enum of our own headers, which the generator describes.
template <class T>
constexpr bool kOwn = (std::is_class_v<T> || std::is_enum_v<T>)&&Spelled<T>().starts_with("brawl::") &&
                      !Spelled<T>().ends_with('>');

/// Whether copying compiles: containers claim it also when their items can't be copied.
template <class T>
constexpr bool kCopies = std::is_copy_assignable_v<T>;
template <template <class...> class Container, class... Items>
constexpr bool kCopies<Container<Items...>> = std::is_copy_assignable_v<Container<Items...>> &&
                                              ((std::is_void_v<Items> || kCopies<Items>)&&...);
template <class T>
constexpr bool kCopies<Ref<T>> = true;
template <class T>
constexpr bool kCopies<std::shared_ptr<T>> = true;
template <class F>
constexpr bool kCopies<std::function<F>> = true;
template <class... Args>
constexpr bool kCopies<Callback<Args...>> = true;
template <class... Args>
constexpr bool kCopies<CallbackList<Args...>> = true;

// Functions for values that are only bytes, shared by all types of a size
template <size_t size>
void Clear(void* at) {
    std::memset(at, 0, size);
}
template <size_t size>
void CopyBytes(void* to, const void* from) {
    std::memmove(to, from, size);
}
inline void Leave(void*) {}

/// `type` with everything that C++ itself knows about T.
template <class T, bool copies = kCopies<T>>
constexpr Type Stored(Type type) {
    type.size = sizeof(T);
    type.align = alignof(T);
    if constexpr (std::is_scalar_v<T> && !std::is_member_pointer_v<T>)
        type.construct = &Clear<sizeof(T)>;
    else if constexpr (std::is_default_constructible_v<T>)
        type.construct = [](void* at) { new (at) T(); };
    if constexpr (std::is_trivially_destructible_v<T>)
        type.destruct = &Leave;
    else if constexpr (std::is_destructible_v<T>)
        type.destruct = [](void* at) { static_cast<T*>(at)->~T(); };
    if constexpr (std::is_trivially_copy_assignable_v<T>)
        type.assign = &CopyBytes<sizeof(T)>;
    else if constexpr (copies)
        type.assign = [](void* to, const void* from) { *static_cast<T*>(to) = *static_cast<const T*>(from); };
    return type;
}

/// References to all classes are laid out alike, and so are shared handles, pointers, and lists of them. One set of
/// functions handles them all.
template <class T>
struct Alike {
    using type = T;
};
template <class T>
struct Alike<Ref<T>> {
    using type = Ref<Object>;
};
template <class T>
struct Alike<std::shared_ptr<T>> {
    using type = std::shared_ptr<void>;
};
template <class T>
struct Alike<T*> {
    using type = void*;
};
template <>
struct Alike<const char*> {
    using type = const char*;
};
template <class T>
struct Alike<std::vector<T>> {
    using type = std::vector<typename Alike<T>::type>;
};

/// Stands for classes that are none of ours in parameters by reference.
struct Foreign;

template <class T>
constexpr bool kKnown = !std::is_class_v<T> && !std::is_union_v<T>;
template <>
inline constexpr bool kKnown<std::string> = true;
template <>
inline constexpr bool kKnown<std::string_view> = true;
template <class T>
constexpr bool kKnown<std::vector<T>> = true;
template <class T, size_t N>
constexpr bool kKnown<std::array<T, N>> = true;
template <class T>
constexpr bool kKnown<Ref<T>> = true;
template <class T>
constexpr bool kKnown<std::shared_ptr<T>> = true;
template <class F>
constexpr bool kKnown<std::function<F>> = true;
template <class... Args>
constexpr bool kKnown<Callback<Args...>> = true;
template <class... Args>
constexpr bool kKnown<CallbackList<Args...>> = true;

/// The record of a parameter or result `A`, without const and reference.
template <class A>
constexpr TypeLink Link() {
    using T = std::remove_cvref_t<A>;
    if constexpr (std::is_reference_v<A> && !kOwn<T> && !kKnown<T>)
        return &TypeOf<Foreign>;
    else
        return &TypeOf<T>;
}

template <class A>
constexpr Parameter Passed(std::string_view name = {}, bool isOut = false, void (*makeDefault)(void*) = nullptr) {
    bool changes = std::is_lvalue_reference_v<A> && !std::is_const_v<std::remove_reference_t<A>>;
    return {name, Link<A>(), isOut, changes && !isOut, makeDefault};
}

template <class... Args>
inline constexpr std::array<Parameter, sizeof...(Args)> kParameters{Passed<Args>()...};

/// The argument behind a pointer, as a parameter of type A takes it.
template <class A>
A Take(void* argument) {
    return static_cast<A&&>(*static_cast<std::remove_reference_t<A>*>(argument));
}

/// Calls a function of unknown kind as one with these parameters.
template <class R, class... Args>
R CallAny(const AnyFunction& function, Args&&... args) {
    void* arguments[] = {const_cast<void*>(static_cast<const volatile void*>(&args))..., nullptr};
    if constexpr (std::is_void_v<R>) {
        function(arguments, nullptr);
    } else if constexpr (std::is_reference_v<R>) {
        void* result = nullptr;
        function(arguments, &result);
        return static_cast<R>(*static_cast<std::remove_reference_t<R>*>(result));
    } else {
        alignas(R) std::byte storage[sizeof(R)];
        function(arguments, storage);
        struct Made {
            R* value;
            ~Made() { value->~R(); }
        } made{std::launder(reinterpret_cast<R*>(storage))};
        return std::move(*made.value);
    }
}

template <class F, class R, class... Args>
constexpr Type MakeFunction() {
    Type type{.kind = Kind::Function, .result = Link<R>(), .parameters = kParameters<Args...>};
    type.setFunction = [](void* at, AnyFunction to) {
        *static_cast<F*>(at) = F(
            [to = std::move(to)](Args... args) -> R { return CallAny<R, Args...>(to, static_cast<Args&&>(args)...); });
    };
    if constexpr (std::is_constructible_v<F, const Object*, const char*, std::function<R(Args...)>>)
        type.setOwnedFunction = [](void* at, const Object* owner, const char* key, AnyFunction to) {
            *static_cast<F*>(at) = F(owner, key, [to = std::move(to)](Args... args) -> R {
                return CallAny<R, Args...>(to, static_cast<Args&&>(args)...);
            });
        };
    type.isSet = [](const void* at) { return bool(*static_cast<const F*>(at)); };
    type.callFunction = [](const void* at, void* const* arguments, void* result) {
        [&]<size_t... I>(std::index_sequence<I...>) {
            const F& function = *static_cast<const F*>(at);
            if constexpr (std::is_void_v<R>)
                function(Take<Args>(arguments[I])...);
            else if constexpr (std::is_reference_v<R>)
                *static_cast<const void**>(result) = &function(Take<Args>(arguments[I])...);
            else
                new (result) R(function(Take<Args>(arguments[I])...));
        }
        (std::index_sequence_for<Args...>());
    };
    return Stored<F>(type);
}

template <class List>
constexpr Type MakeList(TypeLink element) {
    using Item = typename List::value_type;
    Type type{.kind = Kind::List, .element = element};
    type.count = [](const void* list) { return static_cast<const List*>(list)->size(); };
    if constexpr (!std::is_same_v<List, std::vector<bool>>)
        type.at = [](void* list, size_t index) -> void* { return &static_cast<List*>(list)->at(index); };
    if constexpr (requires(List list) { list.reserve(1); } && std::is_default_constructible_v<Item>)
        type.resize = [](void* list, size_t count) { static_cast<List*>(list)->resize(count); };
    if constexpr (kCopies<Item>) {
        type.getItem = [](const void* list, size_t index, void* to) {
            *static_cast<Item*>(to) = static_cast<const List*>(list)->at(index);
        };
        type.setItem = [](void* list, size_t index, const void* from) {
            static_cast<List*>(list)->at(index) = *static_cast<const Item*>(from);
        };
    }
    return Stored<List>(type);
}

template <class T>
constexpr Type MakeText() {
    Type type{.name = "System.String", .kind = Kind::Text};
    type.getText = [](const void* at) {
        const T& text = *static_cast<const T*>(at);
        if constexpr (std::is_pointer_v<T>)
            return text ? std::string_view(text) : std::string_view();
        else
            return std::string_view(text);
    };
    type.setText = [](void* at, std::string_view text) {
        if constexpr (std::is_pointer_v<T>)
            *static_cast<T*>(at) = text.data();
        else
            *static_cast<T*>(at) = text;
    };
    return Stored<T>(type);
}

constexpr std::string_view WholeName(size_t size, bool isSigned) {
    switch (size) {
        case 1: return isSigned ? "System.SByte" : "System.Byte";
        case 2: return isSigned ? "System.Int16" : "System.UInt16";
        case 4: return isSigned ? "System.Int32" : "System.UInt32";
        default: return isSigned ? "System.Int64" : "System.UInt64";
    }
}

template <class T>
constexpr Type Make(Tag<T>) {
    Type type;
    if constexpr (std::is_same_v<T, bool>)
        type = {.name = "System.Boolean", .kind = Kind::Bool};
    else if constexpr (std::is_integral_v<T>)
        type = {
            .name = WholeName(sizeof(T), std::is_signed_v<T>), .kind = Kind::Whole, .isSigned = std::is_signed_v<T>};
    else if constexpr (std::is_floating_point_v<T>)
        type = {.name = sizeof(T) == 4 ? "System.Single" : "System.Double", .kind = Kind::Real};
    return Stored<T>(type);
}
constexpr Type Make(Tag<void>) { return {.name = "System.Void", .kind = Kind::Void}; }
constexpr Type Make(Tag<Foreign>) { return {}; }
constexpr Type Make(Tag<std::string>) { return MakeText<std::string>(); }
constexpr Type Make(Tag<std::string_view>) { return MakeText<std::string_view>(); }
constexpr Type Make(Tag<const char*>) { return MakeText<const char*>(); }
template <class T>
constexpr Type Make(Tag<std::vector<T>>) {
    return MakeList<typename Alike<std::vector<T>>::type>(&TypeOf<T>);
}
template <class T, size_t N>
constexpr Type Make(Tag<std::array<T, N>>) {
    return MakeList<std::array<T, N>>(&TypeOf<T>);
}
template <class T, size_t N>
constexpr Type Make(Tag<T[N]>) {
    return MakeList<std::array<T, N>>(&TypeOf<T>);  // laid out alike as well
}
template <class T>
constexpr Type Make(Tag<Ref<T>>) {
    Type type{.kind = Kind::Reference, .element = Link<T&>()};
    type.getReference = [](const void* ref) { return static_cast<const Ref<Object>*>(ref)->get_target(); };
    type.setReferenceUnchecked = [](void* ref, void* part, Object* object) {
        *static_cast<Ref<Object>*>(ref) = {static_cast<Object*>(part), object ? object->Block() : nullptr};
    };
    return Stored<Ref<Object>>(type);
}
template <class T>
constexpr Type Make(Tag<std::shared_ptr<T>>) {
    using Handle = std::shared_ptr<void>;
    Type type{.kind = Kind::Shared, .element = Link<std::add_lvalue_reference_t<T>>()};
    type.getShared = [](const void* handle) { return *static_cast<const Handle*>(handle); };
    type.setShared = [](void* handle, Handle to) { *static_cast<Handle*>(handle) = std::move(to); };
    return Stored<Handle>(type);
}
template <class R, class... Args>
constexpr Type Make(Tag<std::function<R(Args...)>>) {
    return MakeFunction<std::function<R(Args...)>, R, Args...>();
}
template <class... Args>
constexpr Type Make(Tag<Callback<Args...>>) {
    return MakeFunction<Callback<Args...>, void, Args...>();
}
template <class... Args>
constexpr Type Make(Tag<CallbackList<Args...>>) {
    using List = CallbackList<Args...>;
    using Item = Callback<Args...>;
    Type type{.kind = Kind::Listeners, .element = &TypeOf<Item>};
    type.listen = [](void* list, const void* item) { static_cast<List*>(list)->Add(*static_cast<const Item*>(item)); };
    type.unlisten = [](void* list, const void* item) {
        static_cast<List*>(list)->Remove(*static_cast<const Item*>(item));
    };
    return Stored<List>(type);
}

template <class T>
constexpr Type Named() {
    Type type = Make(Tag<T>());
    if (type.name.empty()) type.name = Spelled<T>();
    if constexpr (!std::is_same_v<T, Foreign>) type.info = &typeid(T);
    return type;
}

/// The generated record of "brawl::engine::Vector3".
const Type& Generated(std::string_view spelled);

}  // namespace typing

template <class T>
const Type& TypeOf() {
    if constexpr (typing::kOwn<T>) {
        static const Type& type = typing::Generated(typing::Spelled<T>());
        return type;
    } else {
        static constexpr Type type = typing::Named<T>();
        return type;
    }
}

}  // namespace brawl::engine
