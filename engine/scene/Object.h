#pragma once
#include <string>
#include <string_view>
#include <utility>

#include "engine/types/Ref.h"
#include "engine/types/Script.h"

namespace brawl::engine {

struct Type;

/// The base class of everything that a `Ref` can point to: scene objects, components and assets.
class SCRIPT Object {
public:
    Object(const Object&) = delete;
    Object& operator=(const Object&) = delete;
    virtual ~Object();

    SCRIPT virtual std::string get_name() const { return name; }
    SCRIPT virtual void set_name(std::string to) { name = std::move(to); }
    /// Returns a number that no other object has while the program runs.
    SCRIPT int get_instanceId() const { return instanceId; }
    /// Returns whether the reference is empty or its object was destroyed. Scripts check this before they use an
    /// object.
    SCRIPT static bool IsNull(Ref<Object> object);
    /// Returns the object's actual class.
    const Type& get_type() const;

    /// Returns the number of references to this object. An asset without references may be unloaded.
    uint32_t get_refCount() const { return block ? block->refCount : 0; }
    RefBlock* GetRefBlock() const;

protected:
    Object();

private:
    friend class Scene;
    /// Makes all references to this object null. Its memory may be freed a little later.
    void InvalidateReferences();

    std::string name;
    int instanceId;
    mutable RefBlock* block = nullptr;
    mutable const Type* type = nullptr;
};

/// The base class of everything that is loaded from a content file, such as textures, sounds and templates.
class SCRIPT Asset : public Object {
public:
    /// Loads the asset from the bytes of its file. Throws an exception that describes the error if the file is invalid.
    /// Called again for the same asset when its file changes while the game runs.
    virtual void Read(std::string_view bytes) = 0;
    /// Returns the approximate memory usage in bytes, or 0 if it isn't known.
    virtual size_t get_bytes() const { return 0; }
};

template <class T>
Ref<T>& Ref<T>::operator=(T* to) {
    RefBlock* next = nullptr;
    if (to) {
        if constexpr (std::is_base_of_v<Object, T>)
            next = static_cast<const Object*>(to)->GetRefBlock();
        else
            next = dynamic_cast<const Object&>(*to).GetRefBlock();
        ++next->refCount;
    }
    Release();
    object = to;
    block = next;
    return *this;
}

}  // namespace brawl::engine
