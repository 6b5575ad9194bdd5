#pragma once
#include <string>
#include <string_view>
#include <utility>

#include "engine/types/Ref.h"
#include "engine/types/Script.h"

namespace brawl::engine {

struct Type;

/// Everything that references can point to: scene objects, components and assets.
class SCRIPT Object {
public:
    Object(const Object&) = delete;
    Object& operator=(const Object&) = delete;
    virtual ~Object();

    SCRIPT virtual std::string get_name() const { return name; }
    SCRIPT virtual void set_name(std::string to) { name = std::move(to); }
    /// A number that no other object gets while the program runs.
    SCRIPT int get_instanceId() const { return instanceId; }
    /// Whether there is none, or it was destroyed: what scripts ask before they use an object.
    SCRIPT static bool IsNull(Ref<Object> object);
    /// The class it was made as.
    const Type& get_type() const;

    /// How many references point here; an asset that nobody refers to may be unloaded.
    uint32_t get_holders() const { return block ? block->holders : 0; }
    RefBlock* Block() const;

protected:
    Object();

private:
    friend class Scene;
    /// From now on all references read as empty; the memory may go a little later.
    void Vanish();

    std::string name;
    int instanceId;
    mutable RefBlock* block = nullptr;
    mutable const Type* type = nullptr;
};

/// Something loaded from the content: a texture, a sound, a template.
class SCRIPT Asset : public Object {
public:
    /// Fills the asset from its file; throws with the reason when it can't. Called again, on the living asset, when the
    /// file changed while the game runs.
    virtual void Read(std::string_view bytes) = 0;
    /// Memory it takes, roughly.
    virtual size_t get_bytes() const { return 0; }
};

template <class T>
Ref<T>& Ref<T>::operator=(T* to) {
    RefBlock* next = nullptr;
    if (to) {
        if constexpr (std::is_base_of_v<Object, T>)
            next = static_cast<const Object*>(to)->Block();
        else
            next = dynamic_cast<const Object&>(*to).Block();
        ++next->holders;
    }
    Release();
    object = to;
    block = next;
    return *this;
}

}  // namespace brawl::engine
