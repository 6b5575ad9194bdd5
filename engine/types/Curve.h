#pragma once
#include <vector>

#include "engine/types/Script.h"

namespace brawl::engine {

/// A value that changes over time, interpolated between keys. Before the first key it has the first key's value, and
/// after the last key the last one's.
class SCRIPT Curve {
public:
    struct Key {
        float time, value;
        float inSlope = 0, outSlope = 0;
        bool operator==(const Key&) const = default;
    };

    Curve() = default;
    /// Connects the keys with straight lines.
    explicit Curve(std::vector<Key> keys);
    /// Connects the keys with a smooth curve that never leaves the range between two neighbouring keys.
    static Curve Smooth(std::vector<Key> keys);

    SCRIPT float Evaluate(float time) const;
    SCRIPT float get_duration() const { return keys.empty() ? 0 : keys.back().time; }
    const std::vector<Key>& get_keys() const { return keys; }
    bool operator==(const Curve&) const = default;

private:
    std::vector<Key> keys;
};

}  // namespace brawl::engine
