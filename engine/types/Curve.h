#pragma once
#include <vector>

#include "engine/types/Script.h"

namespace brawl::engine {

/// A value over time, given by keys. Before the first key and after the last it stays level.
class SCRIPT Curve {
public:
    struct Key {
        float time, value;
        float inSlope = 0, outSlope = 0;
        bool operator==(const Key&) const = default;
    };

    Curve() = default;
    /// Straight from key to key.
    explicit Curve(std::vector<Key> keys);
    /// Round at the keys, and never beyond them.
    static Curve Smooth(std::vector<Key> keys);

    SCRIPT float Evaluate(float time) const;
    SCRIPT float get_duration() const { return keys.empty() ? 0 : keys.back().time; }
    const std::vector<Key>& get_keys() const { return keys; }
    bool operator==(const Curve&) const = default;

private:
    std::vector<Key> keys;
};

}  // namespace brawl::engine
