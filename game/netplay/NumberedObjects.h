#pragma once
#include <map>
#include <set>

#include "game/Engine.h"

namespace brawl {

/// The position of an object when the arena was loaded. It is the same on all devices, so it can identify the object in
/// messages. Positions are compared exactly.
struct StartPosition {
    float y, z;
    StartPosition(Vector2 position) : y(position.x + 0.0f), z(position.y + 0.0f) {}  // changes -0 to 0
    auto operator<=>(const StartPosition&) const = default;
};

/// Stores objects by the number that identifies them on all devices of a match. A device reserves a number when it
/// announces a new object. The object is added when the announcement comes back from the relay.
template <class T>
class NumberedObjects {
public:
    bool Has(int number) const { return reservedNumbers.contains(number) || objects.contains(number); }
    void ReserveNumber(int number) { reservedNumbers.insert(number); }
    Ref<T> Find(int number) const {
        auto found = objects.find(number);
        return found == objects.end() ? nullptr : found->second;
    }
    void Add(int number, Ref<T> object) {
        reservedNumbers.erase(number);
        objects[number] = object;
    }
    void Remove(int number) {
        reservedNumbers.erase(number);
        objects.erase(number);
    }
    void Clear() {
        reservedNumbers.clear();
        objects.clear();
    }
    int get_count() const { return static_cast<int>(reservedNumbers.size() + objects.size()); }
    void RemoveDestroyedObjects() {
        std::erase_if(objects, [](const auto& entry) { return !entry.second; });
    }
    const std::map<int, Ref<T>>& get_objects() const { return objects; }

private:
    std::set<int> reservedNumbers;
    std::map<int, Ref<T>> objects;
};

}  // namespace brawl
