#pragma once
#include <string>
#include <vector>

#include "engine/types/Callback.h"

namespace brawl::engine {

/// An event with two kinds of receivers: method calls that are listed in a template, and listeners that code adds while
/// the game runs. `Invoke` runs the method calls first.
///
///     "onHit": [{"target": "door", "call": "Open"}, {"target": "sign", "call": "set_text", "argument": "Open"}]
class SCRIPT EventList {
public:
    struct Call {
        /// The component or scene object whose method is called. For a scene object, the method may also belong to one
        /// of its components.
        Ref<Object> target;
        std::string call;
        /// The argument. If the method's parameter isn't a text, the argument is read as JSON, for example "true" or
        /// "[0, 1, 0]". Empty if the method has no parameter.
        std::string argument;
    };
    std::vector<Call> calls;

    EventList() = default;
    /// Copies the method calls, but not the listeners.
    EventList(const EventList& other) : calls(other.calls) {}
    EventList& operator=(const EventList& other) {
        calls = other.calls;
        return *this;
    }

    SCRIPT void AddListener(Callback<> listener) { listeners.Add(std::move(listener)); }
    SCRIPT void RemoveListener(const Callback<>& listener) { listeners.Remove(listener); }
    SCRIPT void Clear();
    bool get_empty() const { return calls.empty() && listeners.get_empty(); }
    /// Runs all method calls, and then all listeners. If a method call throws an exception, it is logged, and the
    /// others still run.
    SCRIPT void Invoke() const;

private:
    CallbackList<> listeners;
};

}  // namespace brawl::engine
