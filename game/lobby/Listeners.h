#pragma once

#include <algorithm>
#include <functional>
#include <memory>
#include <utility>
#include <vector>

namespace brawl {

/// Listeners without results, called in the order they were added; one that was added twice runs twice.
/// Listeners added while an event runs hear the next one.
template <class... Arguments>
class Listeners {
public:
    using Listener = std::function<void(Arguments...)>;

    /// A listener that may go before this list does names itself as the owner, to be removed by that.
    void Add(Listener listener, const void* owner = nullptr) {
        if (listener) listeners.push_back(std::make_shared<Entry>(Entry{std::move(listener), owner}));
    }

    /// Removes all listeners of this owner; they hear nothing more, not even of an event that is running.
    void Remove(const void* owner) {
        std::erase_if(listeners, [owner](const std::shared_ptr<Entry>& entry) {
            return entry->isRemoved = entry->owner == owner;
        });
    }

    bool get_empty() const { return listeners.empty(); }

    void Fire(Arguments... arguments) const {
        const std::vector<std::shared_ptr<Entry>> called = listeners;
        for (const std::shared_ptr<Entry>& entry : called)
            if (!entry->isRemoved) entry->call(arguments...);
    }

private:
    struct Entry {
        Listener call;
        const void* owner;
        bool isRemoved = false;
    };
    std::vector<std::shared_ptr<Entry>> listeners;
};

}  // namespace brawl
