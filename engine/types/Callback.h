#pragma once
#include <algorithm>
#include <functional>
#include <memory>
#include <utility>
#include <vector>

#include "engine/scene/Object.h"

namespace brawl::engine {

/// A function to be called later. It knows its owner: when that is destroyed, the call does nothing. Two callbacks are
/// the same when they share owner and key, so that a callback built again can be removed from a list.
///
///     Callback<int> onHit(this, "OnHit", [this](int damage) { OnHit(damage); });
template <class... Args>
class Callback {
public:
    using Function = std::function<void(Args...)>;

    Callback() = default;
    Callback(std::nullptr_t) {}
    /// Without an owner: the same only as its own copies.
    template <class F>
    requires(std::is_invocable_v<F&, Args...> && !std::is_same_v<std::decay_t<F>, Callback>) Callback(F function)
        : function(std::make_shared<Function>(std::move(function))) {}
    Callback(const Object* owner, const char* key, Function function)
        : function(std::make_shared<Function>(std::move(function))), owner(const_cast<Object*>(owner)), key(key) {}

    void operator()(Args... args) const {
        if (!*this) return;
        auto running = function;  // the callback may be removed while it runs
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

/// Callbacks in the order they were added. They may add and remove callbacks while they run.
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
