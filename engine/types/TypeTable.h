#pragma once
#include <algorithm>

#include "engine/types/Type.h"

// Helpers for the source files that tools/typegen generates.

namespace brawl::engine {

/// Registers the types of a generated file. Each generated file has one global variable of this class.
struct TypeTable {
    explicit TypeTable(std::span<const Type> types);
};

namespace typing {

/// Adds the description of a class of another library. `cppName` is the full name of the class, for example
/// "google::protobuf::Message". The name and the description must stay in memory.
void AddForeignType(std::string_view cppName, const Type& type);

// --- Calls

/// Represents all arguments that are passed as an address: references, and values with their own copy constructor or
/// destructor. Functions whose arguments are passed in the same way share the code for their calls.
struct Address {};

/// Runs the replacement of the method that was just called. Defined in Replacement.cpp.
void RunReplacement(void* self, void** arguments, void* result);

template <class T>
constexpr bool kTrivial = !std::is_class_v<T> && !std::is_union_v<T>;
template <class T>
requires(std::is_class_v<T> ||
         std::is_union_v<T>) constexpr bool kTrivial<T> = (std::is_trivially_copy_constructible_v<T> ||
                                                           std::is_trivially_move_constructible_v<T>)&&  //
    std::is_trivially_destructible_v<T>;

/// Returns the type as which an argument or result is passed. It is the same for all types that are passed in the same
/// way, for example for all pointers.
template <class T>
auto RegisterTypeOf() {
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
using RegisterType = typename decltype(RegisterTypeOf<T>())::type;

/// A result that is too complex for a register, such as a std::string. The caller provides memory for the result, and
/// the called function constructs it there. This constructor lets the replacement construct the result.
struct ResultInMemory {
    ResultInMemory(void* self, void** arguments) { RunReplacement(self, arguments, this); }
    ResultInMemory(const ResultInMemory&) = delete;
    ~ResultInMemory();
};

template <class T>
using ResultType =
    std::conditional_t<std::is_reference_v<T>, void*,
                       std::conditional_t<std::is_same_v<RegisterType<T>, Address>, ResultInMemory, RegisterType<T>>>;
template <class W>
using Argument = std::conditional_t<std::is_same_v<W, Address>, void*, W>;

template <class W>
Argument<W> ToRegister(void* argument) {
    if constexpr (std::is_same_v<W, Address>)
        return argument;
    else
        return *static_cast<W*>(argument);
}
template <class W>
void* FromRegister(Argument<W>& argument) {
    if constexpr (std::is_same_v<W, Address>)
        return argument;
    else
        return &argument;
}

template <bool hasSelf, class R, class... W>
struct CallAdapter {
    static void Call(const void* code, void* self, void* const* arguments, void* result) {
        [&]<size_t... I>(std::index_sequence<I...>) {
            auto run = [&](auto... first) {
                auto function = reinterpret_cast<R (*)(decltype(first)..., Argument<W>...)>(const_cast<void*>(code));
                if constexpr (std::is_void_v<R>)
                    function(first..., ToRegister<W>(arguments[I])...);
                else
                    new (result) R(function(first..., ToRegister<W>(arguments[I])...));
            };
            if constexpr (hasSelf)
                run(self);
            else
                run();
        }
        (std::index_sequence_for<W...>());
    }

    static R PackArgumentsAndRunReplacement(void* self, Argument<W>&... values) {
        void* arguments[] = {FromRegister<W>(values)..., nullptr};
        if constexpr (std::is_void_v<R>) {
            RunReplacement(self, arguments, nullptr);
        } else if constexpr (std::is_same_v<R, ResultInMemory>) {
            return ResultInMemory(self, arguments);
        } else {
            alignas(R) std::byte result[sizeof(R)];
            RunReplacement(self, arguments, result);
            return *std::launder(reinterpret_cast<R*>(result));
        }
    }
    static R CallMethodReplacement(void* self, Argument<W>... values) {
        return PackArgumentsAndRunReplacement(self, values...);
    }
    static R CallStaticMethodReplacement(Argument<W>... values) {
        return PackArgumentsAndRunReplacement(nullptr, values...);
    }
    static const void* GetForwarder() {
        if constexpr (hasSelf)
            return reinterpret_cast<const void*>(&CallMethodReplacement);
        else
            return reinterpret_cast<const void*>(&CallStaticMethodReplacement);
    }

    template <bool isPatchable>
    static constexpr CallingConvention kCallingConvention{&Call, isPatchable ? &GetForwarder : nullptr};
};

/// A parameter as it is declared in the header.
struct DeclaredParameter {
    std::string_view name;
    bool isOut = false;
    void (*makeDefault)(void* at) = nullptr;
};

template <class R, class... Args>
struct Signature {
    /// Completes the description of a method with its result type and the functions that call it. Only methods that can
    /// be replaced need a forwarder.
    template <bool hasSelf, bool isPatchable>
    static constexpr Method AddSignature(Method method) {
        method.callingConvention =
            &CallAdapter<hasSelf, ResultType<R>, RegisterType<Args>...>::template kCallingConvention<isPatchable>;
        method.result = TypeGetterFor<R>();
        method.resultIsReference = std::is_reference_v<R>;
        return method;
    }

    static constexpr std::array<Parameter, sizeof...(Args)> Parameters(
        const std::array<DeclaredParameter, sizeof...(Args)>& declared) {
        return [&]<size_t... I>(std::index_sequence<I...>) {
            return std::array<Parameter, sizeof...(Args)>{
                MakeParameter<Args>(declared[I].name, declared[I].isOut, declared[I].makeDefault)...};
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

// --- Descriptions of classes and enums

constexpr uint32_t CallbackBit(ComponentCallback callback) { return 1u << static_cast<int>(callback); }

template <class T>
constexpr void* AddressOf(T* field) {
    return const_cast<std::remove_cv_t<T>*>(field);
}

template <class T>
Object* Create() {
    return new T();
}

/// Completes a generated description with facts that only the compiler knows, such as the size and the constructor.
template <class T, bool copies>
constexpr Type CompleteClass(Type type) {
    type.info = &typeid(T);
    if (type.kind == Kind::Object) {
        type.size = sizeof(T);
        type.align = alignof(T);
        if constexpr (std::is_base_of_v<Object, T> && std::is_default_constructible_v<T> && !std::is_abstract_v<T>)
            type.create = &Create<T>;
        return type;
    }
    return AddValueFunctions < T, copies && kIsCopyable < T >> (type);
}

template <class T>
constexpr Type MakeEnum(std::string_view name, std::span<const EnumValue> values, bool script) {
    bool isSigned = std::is_signed_v<std::underlying_type_t<T>>;
    return AddValueFunctions<T>({.name = name,
                                 .kind = Kind::Enum,
                                 .isSigned = isSigned,
                                 .script = script,
                                 .info = &typeid(T),
                                 .values = values});
}

/// Runs a constructor. Generated files use this function for constructors that are defined in a header.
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
