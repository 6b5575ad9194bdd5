#pragma once

#include <functional>
#include <utility>
#include <vector>

namespace brawl {

/// Listeners without results, called in the order they were added; one that was added twice runs twice.
/// Listeners added while an event runs hear the next one.
template <class... Arguments>
class EventList {
public:
    using Listener = std::function<void(Arguments...)>;

    void Add(Listener listener) {
        if (listener) listeners.push_back(std::move(listener));
    }

    void Fire(Arguments... arguments) const {
        const std::vector<Listener> called = listeners;
        for (const Listener& listener : called) listener(arguments...);
    }

private:
    std::vector<Listener> listeners;
};

}  // namespace brawl
