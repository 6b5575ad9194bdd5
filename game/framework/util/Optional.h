#pragma once

namespace brawl {

/// A value that may not be set, for example because it wasn't found.
template <class T>
class Optional {
public:
    Optional() = default;
    Optional(T value) : mIsSet(true), mValue(value) {}

    bool IsSet() const { return mIsSet; }
    T GetValue(T fallback) const { return mIsSet ? mValue : fallback; }
    void SetValue(T newValue) {
        mValue = newValue;
        mIsSet = true;
    }

private:
    bool mIsSet = false;
    T mValue{};
};

}  // namespace brawl
