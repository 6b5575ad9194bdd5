#pragma once
#include <cstddef>
#include <cstdint>
#include <stdexcept>
#include <type_traits>
#include <typeinfo>

namespace brawl::engine {

class Object;

/// Thrown when code uses a reference whose object doesn't exist or was destroyed.
class NullReference : public std::runtime_error {
public:
    using runtime_error::runtime_error;
    [[noreturn]] static void Throw(const std::type_info& missing);
};

/// Connects an object with the references to it. The block is freed when the object was destroyed and no references are
/// left.
struct RefBlock {
    Object* object;
    uint32_t refCount;

    static void Free(RefBlock* block);
};

/// A weak reference to a scene object, component or asset. It doesn't keep the object alive, and becomes null when the
/// object is destroyed. `T` may also be an interface that only some components implement. Use it only on the main
/// thread.
template <class T>
class Ref {
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    Ref(T* object) { *this = object; }
    /// For classes that are known only at run time. `object` is the `T` part of the object that `block` belongs to.
    Ref(T* object, RefBlock* block) : object(object), block(block) { Retain(); }
    Ref(const Ref& other) : object(other.object), block(other.block) { Retain(); }
    Ref(Ref&& other) noexcept : object(other.object), block(other.block) { other.block = nullptr; }
    template <class U>
    requires(!std::is_same_v<T, U> && std::is_convertible_v<U*, T*>) Ref(const Ref<U>& other) : Ref(other.get()) {}
    ~Ref() { Release(); }

    Ref& operator=(const Ref& other) {
        if (block != other.block) {
            Release();
            block = other.block;
            Retain();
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
    Ref& operator=(T* to);  // defined in Object.h

    T* get() const { return block && block->object ? object : nullptr; }
    /// Returns the referenced object itself. Unlike `get`, this also works where `T` is an incomplete type.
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
    void Retain() const {
        if (block) ++block->refCount;
    }
    void Release() {
        if (block && --block->refCount == 0 && !block->object) RefBlock::Free(block);
        block = nullptr;
    }

    T* object = nullptr;
    RefBlock* block = nullptr;
};

}  // namespace brawl::engine
