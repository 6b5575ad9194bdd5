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
    /// Returns an id that is unique while the program runs.
    SCRIPT int get_instanceId() const { return instanceId; }
    /// Returns whether a reference is null or its object was destroyed. Scripts check this before they use an object.
    SCRIPT static bool IsNull(Ref<Object> object);
    /// Returns the description of the object's class.
    const Type& get_type() const;

    /// Returns the number of references to this object. An asset without references may be unloaded.
    uint32_t get_refCount() const { return block ? block->refCount : 0; }
    RefControlBlock* GetControlBlock() const;

protected:
    Object();

private:
    friend class Scene;
    /// Makes all references to this object null. The object's memory may be freed later.
    void InvalidateReferencesToThis();

    std::string name;
    int instanceId;
    mutable RefControlBlock* block = nullptr;
    mutable const Type* type = nullptr;
};

/// The base class of everything that is loaded from a content file, such as textures, sounds and templates.
class SCRIPT Asset : public Object {
public:
    /// Loads the asset from the content of its file. Throws an exception if the file is invalid. Also called when the
    /// file changes while the game runs.
    virtual void Read(std::string_view bytes) = 0;
    /// Returns the approximate memory usage in bytes, or 0 if it isn't known.
    virtual size_t get_bytes() const { return 0; }
};

template <class T>
Ref<T>& Ref<T>::operator=(T* to) {
    RefControlBlock* next = nullptr;
    if (to) {
        if constexpr (std::is_base_of_v<Object, T>)
            next = static_cast<const Object*>(to)->GetControlBlock();
        else
            next = dynamic_cast<const Object&>(*to).GetControlBlock();
        ++next->refCount;
    }
    Release();
    object = to;
    block = next;
    return *this;
}

}  // namespace brawl::engine
