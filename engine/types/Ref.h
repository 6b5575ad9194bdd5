#pragma once
#include <cstddef>
#include <cstdint>
#include <stdexcept>
#include <type_traits>
#include <typeinfo>

namespace brawl::engine {

class Object;

/// What a reference says when somebody uses it although its object is gone.
class NullReference : public std::runtime_error {
public:
    using runtime_error::runtime_error;
    [[noreturn]] static void Throw(const std::type_info& missing);
};

/// Stands between an object and those who refer to it. It outlives the object until nobody refers to it any more.
struct RefBlock {
    Object* object;
    uint32_t holders;

    static void Free(RefBlock* block);
};

/// Refers to a scene object, component or asset without keeping it alive, and reads as empty once it was destroyed.
/// `T` may be a class that only some components derive from. Main thread only.
template <class T>
class Ref {
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    Ref(T* object) { *this = object; }
    /// For those who know the class at run time only: `object` is the part of the block's object that is a `T`.
    Ref(T* object, RefBlock* block) : object(object), block(block) { Hold(); }
    Ref(const Ref& other) : object(other.object), block(other.block) { Hold(); }
    Ref(Ref&& other) noexcept : object(other.object), block(other.block) { other.block = nullptr; }
    template <class U>
    requires(!std::is_same_v<T, U> && std::is_convertible_v<U*, T*>) Ref(const Ref<U>& other) : Ref(other.get()) {}
    ~Ref() { Release(); }

    Ref& operator=(const Ref& other) {
        if (block != other.block) {
            Release();
            block = other.block;
            Hold();
        }
        object = other.object;
        return *this;
    }
    Ref& operator=(Ref&& other) noexcept {
        if (this != &other) {
            Release();
            object = other.object;
            block = other.block;
            other.block = nullptr;
        }
        return *this;
    }
    Ref& operator=(T* to);  // in Object.h

    T* get() const { return block && block->object ? object : nullptr; }
    /// The whole object, also when `T` is only known by name.
    Object* get_target() const { return block ? block->object : nullptr; }
    explicit operator bool() const { return block && block->object; }
    T* operator->() const {
        if (!*this) NullReference::Throw(typeid(T));
        return object;
    }
    T& operator*() const { return *operator->(); }

    template <class U>
    bool operator==(const Ref<U>& other) const {
        return static_cast<const volatile void*>(get()) == static_cast<const volatile void*>(other.get());
    }
    bool operator==(const T* other) const { return get() == other; }
    bool operator==(std::nullptr_t) const { return !*this; }

private:
    void Hold() const {
        if (block) ++block->holders;
    }
    void Release() {
        if (block && --block->holders == 0 && !block->object) RefBlock::Free(block);
        block = nullptr;
    }

    T* object = nullptr;
    RefBlock* block = nullptr;
};

}  // namespace brawl::engine
