#pragma once
#include <map>
#include <set>

#include "game/Engine.h"

namespace brawl {

/// Where something stood when the arena came in: the same on all devices, so it serves as a name. Compared exactly.
struct StartPlace {
    float y, z;
    StartPlace(Vector2 place) : y(place.x + 0.0f), z(place.y + 0.0f) {}  // -0 is 0
    auto operator<=>(const StartPlace&) const = default;
};

/// Numbers that all devices of a match agree on. The device that announces something reserves its number; the thing
/// itself is filed once the announcement has come back.
template <class T>
class NumberedThings {
public:
    bool Has(int number) const { return reserved.contains(number) || things.contains(number); }
    void Reserve(int number) { reserved.insert(number); }
    Ref<T> Find(int number) const {
        auto found = things.find(number);
        return found == things.end() ? nullptr : found->second;
    }
    void File(int number, Ref<T> thing) {
        reserved.erase(number);
        things[number] = thing;
    }
    void Remove(int number) {
        reserved.erase(number);
        things.erase(number);
    }
    void Clear() {
        reserved.clear();
        things.clear();
    }
    int get_count() const { return static_cast<int>(reserved.size() + things.size()); }
    void ForgetDestroyed() {
        std::erase_if(things, [](const auto& entry) { return !entry.second; });
    }
    const std::map<int, Ref<T>>& get_things() const { return things; }

private:
    std::set<int> reserved;
    std::map<int, Ref<T>> things;
};

}  // namespace brawl
