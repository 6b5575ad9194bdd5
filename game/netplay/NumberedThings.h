#pragma once
#include <map>
#include <set>

#include "game/Engine.h"

namespace brawl {

/// The position of an object when the arena was loaded. It is the same on all devices, so it can identify the object in
/// messages. Positions are compared exactly.
struct StartPlace {
    float y, z;
    StartPlace(Vector2 position) : y(position.x + 0.0f), z(position.y + 0.0f) {}  // changes -0 to 0
    auto operator<=>(const StartPlace&) const = default;
};

/// Stores objects by the number that identifies them on all devices of a match. A device reserves a number when it
/// announces a new object. The object is added when the announcement comes back from the relay.
template <class T>
class NumberedThings {
public:
    bool Has(int number) const { return reserved.contains(number) || things.contains(number); }
    void Reserve(int number) { reserved.insert(number); }
    Ref<T> Find(int number) const {
        auto found = things.find(number);
        return found == things.end() ? nullptr : found->second;
    }
    void File(int number, Ref<T> object) {
        reserved.erase(number);
        things[number] = object;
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
