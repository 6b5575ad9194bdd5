/*
 * Gives each object its id, its entry in `LiveObjects` and, on demand, the control block through
 * which references notice its end.
 */
#include "engine/scene/Object.h"

#include "engine/scene/LiveObjects.h"
#include "engine/types/Type.h"

namespace brawl::engine {

void RefControlBlock::Free(RefControlBlock* block) { delete block; }

void NullReference::Throw(const std::type_info& missing) {
    std::string name = "object";
    for (const Type* type : Type::All())
        if (*type->info == missing) name = type->name;
    throw NullReference("the " + name + " was destroyed or never set");
}

Object::Object() {
    static int lastId = 0;
    instanceId = ++lastId;
    LiveObjects::Add(*this);
}

Object::~Object() { InvalidateReferencesToThis(); }

void Object::InvalidateReferencesToThis() {
    LiveObjects::Remove(*this);
    if (!block) return;
    block->object = nullptr;
    // References that still exist need the block to see that the object is gone. Without any,
    // nobody else would free it.
    if (block->refCount == 0) RefControlBlock::Free(block);
    block = nullptr;
}

RefControlBlock* Object::GetControlBlock() const {
    if (!block) block = new RefControlBlock{const_cast<Object*>(this), 0};
    return block;
}

bool Object::IsNull(Ref<Object> object) { return !object; }

const Type& Object::get_type() const {
    // While a constructor runs, `typeid` gives the class of that constructor. A call at that time
    // would store the wrong type for good.
    if (!type) type = &Type::Of(typeid(*this));
    return *type;
}

}  // namespace brawl::engine
