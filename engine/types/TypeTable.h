#pragma once
#include <algorithm>

#include "engine/types/Type.h"

// What the files written by tools/typegen are made of. Nothing else includes this.

namespace brawl::engine {

/// Makes the types of one generated file known to the program.
struct TypeTable {
    explicit TypeTable(std::span<const Type> types);
};

namespace typing {

// --- Calls. Only how a value travels in registers matters, so that many signatures share one function: references are
// addresses, and so are values with a copy constructor or destructor of their own.

struct Address {};

/// Hands the call that was just entered to its replacement; in Replacement.cpp.
void RunReplacement(void* self, void** arguments, void* result);

template <class T>
constexpr bool kTrivial = !std::is_class_v<T> && !std::is_union_v<T>;
template <class T>
requires(std::is_class_v<T> ||
         std::is_union_v<T>) constexpr bool kTrivial<T> = (std::is_trivially_copy_constructible_v<T> ||
                                                           std::is_trivially_move_constructible_v<T>)&&  //
    std::is_trivially_destructible_v<T>;

template <class T>
auto WireOf() {
    if constexpr (std::is_reference_v<T>)
        return std::type_identity<Address>();
    else if constexpr (std::is_pointer_v<T>)
        return std::type_identity<void*>();
    else if constexpr (std::is_enum_v<T>)
        return std::type_identity<std::underlying_type_t<T>>();
    else if constexpr (!std::is_void_v<T> && !kTrivial<T>)
        return std::type_identity<Address>();
    else
        return std::type_identity<T>();
}
template <class T>
using Wire = typename decltype(WireOf<T>())::type;

/// A result that the called function makes in storage of its caller. Whatever its real type is, both sides only need to
/// agree that it can't travel in registers; the constructor lets a replacement make it.
struct Made {
    Made(void* self, void** arguments) { RunReplacement(self, arguments, this); }
    Made(const Made&) = delete;
    ~Made();
};

template <class T>
using WireResult = std::conditional_t<std::is_reference_v<T>, void*,
                                      std::conditional_t<std::is_same_v<Wire<T>, Address>, Made, Wire<T>>>;
template <class W>
using Argument = std::conditional_t<std::is_same_v<W, Address>, void*, W>;

template <class W>
Argument<W> Give(void* argument) {
    if constexpr (std::is_same_v<W, Address>)
        return argument;
    else
        return *static_cast<W*>(argument);
}
template <class W>
void* Receive(Argument<W>& argument) {
    if constexpr (std::is_same_v<W, Address>)
        return argument;
    else
        return &argument;
}

template <bool instance, class R, class... W>
struct Calls {
    static void Call(const void* code, void* self, void* const* arguments, void* result) {
        [&]<size_t... I>(std::index_sequence<I...>) {
            auto run = [&](auto... first) {
                auto function = reinterpret_cast<R (*)(decltype(first)..., Argument<W>...)>(const_cast<void*>(code));
                if constexpr (std::is_void_v<R>)
                    function(first..., Give<W>(arguments[I])...);
                else
                    new (result) R(function(first..., Give<W>(arguments[I])...));
            };
            if constexpr (instance)
                run(self);
            else
                run();
        }
        (std::index_sequence_for<W...>());
    }

    static R Replaced(void* self, Argument<W>&... values) {
        void* arguments[] = {Receive<W>(values)..., nullptr};
        if constexpr (std::is_void_v<R>) {
            RunReplacement(self, arguments, nullptr);
        } else if constexpr (std::is_same_v<R, Made>) {
            return Made(self, arguments);
        } else {
            alignas(R) std::byte result[sizeof(R)];
            RunReplacement(self, arguments, result);
            return *std::launder(reinterpret_cast<R*>(result));
        }
    }
    static R ReplacedMember(void* self, Argument<W>... values) { return Replaced(self, values...); }
    static R ReplacedStatic(Argument<W>... values) { return Replaced(nullptr, values...); }
    static const void* Forwarder() {
        if constexpr (instance)
            return reinterpret_cast<const void*>(&ReplacedMember);
        else
            return reinterpret_cast<const void*>(&ReplacedStatic);
    }

    template <bool patchable>
    static constexpr Shape shape{&Call, patchable ? &Forwarder : nullptr};
};

/// A parameter as the header tells it.
struct Declared {
    std::string_view name;
    bool isOut = false;
    void (*makeDefault)(void* at) = nullptr;
};

template <class R, class... Args>
struct Signature {
    /// Only patchable methods need a function that takes a diverted call.
    template <bool instance, bool patchable>
    static constexpr Method Complete(Method method) {
        method.shape = &Calls<instance, WireResult<R>, Wire<Args>...>::template shape<patchable>;
        method.result = Link<R>();
        method.resultIsReference = std::is_reference_v<R>;
        return method;
    }

    static constexpr std::array<Parameter, sizeof...(Args)> Parameters(
        const std::array<Declared, sizeof...(Args)>& declared) {
        return [&]<size_t... I>(std::index_sequence<I...>) {
            return std::array<Parameter, sizeof...(Args)>{
                Passed<Args>(declared[I].name, declared[I].isOut, declared[I].makeDefault)...};
        }
        (std::index_sequence_for<Args...>());
    }
};
template <class C, class R, class... Args>
Signature<R, Args...> SignatureOf(R (C::*)(Args...));
template <class C, class R, class... Args>
Signature<R, Args...> SignatureOf(R (C::*)(Args...) const);
template <class R, class... Args>
Signature<R, Args...> SignatureOf(R (*)(Args...));

// --- Records of classes and enums

constexpr uint32_t Bit(Moment moment) { return 1u << static_cast<int>(moment); }

template <class T>
constexpr void* Place(T* field) {
    return const_cast<std::remove_cv_t<T>*>(field);
}

template <class T>
Object* Create() {
    return new T();
}

/// Completes what the generator read with what only the compiler knows.
template <class T, bool copies>
constexpr Type Class(Type type) {
    type.info = &typeid(T);
    if (type.kind == Kind::Object) {
        type.size = sizeof(T);
        type.align = alignof(T);
        if constexpr (std::is_base_of_v<Object, T> && std::is_default_constructible_v<T> && !std::is_abstract_v<T>)
            type.create = &Create<T>;
        return type;
    }
    return Stored < T, copies && kCopies < T >> (type);
}

template <class T>
constexpr Type Enum(std::string_view name, std::span<const EnumValue> values, bool script) {
    bool isSigned = std::is_signed_v<std::underlying_type_t<T>>;
    return Stored<T>({.name = name,
                      .kind = Kind::Enum,
                      .isSigned = isSigned,
                      .script = script,
                      .info = &typeid(T),
                      .values = values});
}

/// Makes an object of a class whose constructor stands in its header.
template <class T, class... Args>
void Construct(T* at, Args... args) {
    new (at) T(static_cast<Args&&>(args)...);
}

template <class Derived, class To>
constexpr uint32_t BaseOffset() {
    return static_cast<uint32_t>(reinterpret_cast<uintptr_t>(static_cast<To*>(reinterpret_cast<Derived*>(4096))) -
                                 4096);
}

}  // namespace typing
}  // namespace brawl::engine
