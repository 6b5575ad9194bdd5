#pragma once

#include <algorithm>
#include <functional>
#include <memory>
#include <utility>
#include <vector>

namespace brawl {

/// A list of callbacks for one event. They are called in the order in which they were added, and a callback that was
/// added twice is called twice. A callback that is added while the event is running is called from the next event on.
template <class... Arguments>
class Listeners {
public:
    using Listener = std::function<void(Arguments...)>;

    /// Adds a callback. If it must be removed before this list is destroyed, pass an owner, and call Remove with the
    /// same owner later.
    void Add(Listener listener, const void* owner = nullptr) {
        if (listener) listeners.push_back(std::make_shared<Entry>(Entry{std::move(listener), owner}));
    }

    /// Removes all callbacks of this owner. If the event is running, they are no longer called for this event, either.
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
