#pragma once
#include <algorithm>
#include <functional>
#include <memory>
#include <utility>
#include <vector>

#include "engine/scene/Object.h"

namespace brawl::engine {

/// A function that is called later. If the callback has an owner, calling it does nothing after the owner was
/// destroyed. Two callbacks are equal if they have the same owner and key, so that a list can remove a callback by
/// comparing it with a newly created one.
///
///     Callback<int> onHit(this, "OnHit", [this](int damage) { OnHit(damage); });
template <class... Args>
class Callback {
public:
    using Function = std::function<void(Args...)>;

    Callback() = default;
    Callback(std::nullptr_t) {}
    /// Creates a callback without an owner. It is equal only to its own copies.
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

/// Calls its callbacks in the order in which they were added. Callbacks may add and remove callbacks while the list is
/// being called; the change takes effect with the next call.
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
