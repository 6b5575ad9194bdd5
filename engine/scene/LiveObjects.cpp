/*
 * Keeps a set of all objects that exist and answers queries of debugging tools about it. `Object`
 * adds itself in its constructor and removes itself when its references are invalidated. Memory
 * usage is estimated by walking the fields through the type description.
 */
#include "engine/scene/LiveObjects.h"

#include <algorithm>
#include <unordered_set>

#include "engine/scene/Object.h"
#include "engine/types/Type.h"

namespace brawl::engine {

/// Returns all existing objects. The set is never destroyed, because some objects exist until the program has exited.
static std::unordered_set<Object*>& GetAllObjects() {
    static auto& objects = *new std::unordered_set<Object*>;
    return objects;
}

void LiveObjects::Add(Object& object) { GetAllObjects().insert(&object); }
void LiveObjects::Remove(Object& object) { GetAllObjects().erase(&object); }

std::vector<Object*> LiveObjects::Find(const Type& type) {
    std::vector<Object*> found;
    for (Object* object : GetAllObjects())
        if (object->get_type().IsA(type)) found.push_back(object);
    // The set has no useful order. Ids increase with each new object, so sorting by id puts the
    // oldest first.
    std::sort(found.begin(), found.end(),
              [](const Object* a, const Object* b) { return a->get_instanceId() < b->get_instanceId(); });
    return found;
}

/// Returns how much memory a value has allocated in addition to its own size.
static size_t GetHeapBytes(const Type& type, void* value) {
    size_t bytes = 0;
    if (type.kind == Kind::String) {
        size_t length = type.getString(value).size();
        // Short strings are stored inside the string object and need no extra memory. If an empty
        // string has a capacity of 15, a text of 20 characters counts 21 bytes, including the
        // final zero.
        if (length > std::string().capacity()) bytes = length + 1;
    } else if (type.kind == Kind::List && type.at) {
        size_t count = type.count(value);
        // A list without `resize` adds nothing for the elements themselves, only for what they
        // have allocated.
        if (type.resize) bytes = count * type.element().size;
        for (size_t i = 0; i < count; ++i) bytes += GetHeapBytes(type.element(), type.at(value, i));
    } else if (type.kind == Kind::Struct || type.kind == Kind::Object) {
        type.ForEachField(value, [&](const Field& field, void* storage) {
            if (!field.address) bytes += GetHeapBytes(field.type(), storage);
        });
    }
    return bytes;
}

size_t LiveObjects::GetMemoryUsage(Object& object) {
    const Type& type = object.get_type();
    auto* asset = dynamic_cast<const Asset*>(&object);
    if (asset && asset->get_bytes()) return type.size + asset->get_bytes();
    return type.size + GetHeapBytes(type, dynamic_cast<void*>(&object));
}

}  // namespace brawl::engine
