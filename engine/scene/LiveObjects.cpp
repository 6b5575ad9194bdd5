#include "engine/scene/LiveObjects.h"

#include <algorithm>
#include <unordered_set>

#include "engine/scene/Object.h"
#include "engine/types/Type.h"

namespace brawl::engine {

/// Never destroyed: some objects live until the program has ended.
static std::unordered_set<Object*>& Living() {
    static auto& living = *new std::unordered_set<Object*>;
    return living;
}

void LiveObjects::Add(Object& object) { Living().insert(&object); }
void LiveObjects::Remove(Object& object) { Living().erase(&object); }

std::vector<Object*> LiveObjects::Find(const Type& type) {
    std::vector<Object*> found;
    for (Object* object : Living())
        if (object->get_type().IsA(type)) found.push_back(object);
    std::sort(found.begin(), found.end(),
              [](const Object* a, const Object* b) { return a->get_instanceId() < b->get_instanceId(); });
    return found;
}

/// What a value keeps outside its own storage.
static size_t BytesBehind(const Type& type, void* value) {
    size_t bytes = 0;
    if (type.kind == Kind::Text) {
        size_t length = type.getText(value).size();
        if (length > std::string().capacity()) bytes = length + 1;
    } else if (type.kind == Kind::List && type.at) {
        size_t count = type.count(value);
        if (type.resize) bytes = count * type.element().size;
        for (size_t i = 0; i < count; ++i) bytes += BytesBehind(type.element(), type.at(value, i));
    } else if (type.kind == Kind::Record || type.kind == Kind::Object) {
        type.ForEachField(value, [&](const Field& field, void* storage) {
            if (!field.address) bytes += BytesBehind(field.type(), storage);
        });
    }
    return bytes;
}

size_t LiveObjects::GetBytes(Object& object) {
    const Type& type = object.get_type();
    auto* asset = dynamic_cast<const Asset*>(&object);
    if (asset && asset->get_bytes()) return type.size + asset->get_bytes();
    return type.size + BytesBehind(type, dynamic_cast<void*>(&object));
}

}  // namespace brawl::engine
