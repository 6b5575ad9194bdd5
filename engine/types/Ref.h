#pragma once
#include <cstddef>
#include <cstdint>
#include <stdexcept>
#include <type_traits>
#include <typeinfo>

namespace brawl::engine {

class Object;

/// Thrown when code uses a reference that is null or whose object was destroyed.
class NullReference : public std::runtime_error {
public:
    using runtime_error::runtime_error;
    [[noreturn]] static void Throw(const std::type_info& missing);
};

/// The data that an object shares with all references to it. It is freed when the object has been destroyed and no
/// references are left.
struct RefControlBlock {
    Object* object;
    uint32_t refCount;

    static void Free(RefControlBlock* block);
};

/// A weak reference to a scene object, component or asset. It doesn't keep the object alive, and becomes null when the
/// object is destroyed. `T` may also be an interface that components implement. References aren't thread-safe, so use
/// them only on the main thread.
template <class T>
class Ref {
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    Ref(T* object) { *this = object; }
    /// Creates a reference to an object whose class is known only at run time. `block` must belong to the same object.
    Ref(T* object, RefControlBlock* block) : object(object), block(block) { Retain(); }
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
    /// Returns the object as its base class `Object`, even if `T` is an interface or an incomplete type.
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
        if (block && --block->refCount == 0 && !block->object) RefControlBlock::Free(block);
        block = nullptr;
    }

    T* object = nullptr;
    RefControlBlock* block = nullptr;
};

}  // namespace brawl::engine
