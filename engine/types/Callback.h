#pragma once
#include <algorithm>
#include <functional>
#include <memory>
#include <utility>
#include <vector>

#include "engine/scene/Object.h"

namespace brawl::engine {

/// A function to be called later. A callback can have an owner and a key:
/// - After the owner has been destroyed, the callback does nothing.
/// - Callbacks with the same owner and key are equal. To remove a callback from a list, pass a callback that is equal
///   to it.
///
///     Callback<int> onHit(this, "OnHit", [this](int damage) { OnHit(damage); });
template <class... Args>
class Callback {
public:
    using Function = std::function<void(Args...)>;

    Callback() = default;
    Callback(std::nullptr_t) {}
    /// Creates a callback without an owner. Only copies of this callback are equal to it.
    template <class F>
    requires(std::is_invocable_v<F&, Args...> && !std::is_same_v<std::decay_t<F>, Callback>) Callback(F function)
        : function(std::make_shared<Function>(std::move(function))) {}
    Callback(const Object* owner, const char* key, Function function)
        : function(std::make_shared<Function>(std::move(function))), owner(const_cast<Object*>(owner)), key(key) {}

    void operator()(Args... args) const {
        if (!*this) return;
        auto running = function;  // keeps the function alive if the callback is removed while it runs
        (*running)(std::forward<Args>(args)...);
    }
    explicit operator bool() const { return function && (key.empty() || owner); }
    bool operator==(const Callback& other) const {
        return key.empty() || other.key.empty() ? function == other.function : owner == other.owner && key == other.key;
    }

private:
    std::shared_ptr<Function> function;
    Ref<Object> owner;
    std::string key;
};

/// A list of callbacks that are called in the order in which they were added. A callback may change the list while it
/// runs. The change takes effect with the next call.
template <class... Args>
class CallbackList {
public:
    void Add(Callback<Args...> callback) { callbacks.push_back(std::move(callback)); }
    void Remove(const Callback<Args...>& callback) {
        auto found = std::find(callbacks.rbegin(), callbacks.rend(), callback);
        if (found != callbacks.rend()) callbacks.erase(std::next(found).base());
    }
    void Clear() { callbacks.clear(); }
    bool get_empty() const { return callbacks.empty(); }
    void operator()(Args... args) const {
        auto now = callbacks;
        for (const auto& callback : now) callback(args...);
    }

private:
    std::vector<Callback<Args...>> callbacks;
};

}  // namespace brawl::engine
