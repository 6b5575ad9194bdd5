/*
 * Matches callbacks by key, value type and kind of event, and empties the values and the callbacks
 * independently of each other.
 */
#include "game/framework/util/MemoryBucket.h"

namespace brawl {

MemoryBucket::MemoryBucket() = default;

void MemoryBucket::ClearMemory() { memory.clear(); }
void MemoryBucket::ClearEventBindings() { bindings.clear(); }
void MemoryBucket::Log() {}

std::vector<MemoryBucket::Binding> MemoryBucket::FindEventBindings(const std::string& key,
                                                                   const std::type_info& valueType,
                                                                   bool isForRemoval) const {
    // Returns copies, so a callback may register or clear callbacks while `Put` or `Take` is still
    // looping.
    std::vector<Binding> matching;
    for (const Binding& binding : bindings)
        if (binding.key == key && *binding.type == valueType && binding.isRemoval == isForRemoval)
            matching.push_back(binding);
    return matching;
}

}  // namespace brawl
