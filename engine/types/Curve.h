#pragma once
#include <vector>

#include "engine/types/Script.h"

namespace brawl::engine {

/// A value that changes over time. It is defined by keys, and interpolated between them. Before the first key, the
/// curve has the first key's value. After the last key, it has the last key's value.
class SCRIPT Curve {
public:
    struct Key {
        float time, value;
        float inSlope = 0, outSlope = 0;
        bool operator==(const Key&) const = default;
    };

    Curve() = default;
    /// Creates a curve that connects the keys with straight lines.
    explicit Curve(std::vector<Key> curveKeys);
    /// Creates a smooth curve through the keys. Between two keys, the value always stays between their values. If the
    /// curve ends with its first value, it can be repeated without a sudden change of speed.
    static Curve CreateSmooth(std::vector<Key> curveKeys);

    SCRIPT float Evaluate(float time) const;
    SCRIPT float get_duration() const { return keys.empty() ? 0 : keys.back().time; }
    const std::vector<Key>& get_keys() const { return keys; }
    bool operator==(const Curve&) const = default;

private:
    std::vector<Key> keys;
};

}  // namespace brawl::engine
