#pragma once
#include <string>
#include <vector>

#include "engine/types/Callback.h"

namespace brawl::engine {

/// A list of calls that are configured in a template, followed by listeners that C++ code or scripts add at run time.
/// `Invoke` runs them in this order.
///
///     "onHit": [{"target": "door", "call": "Open"}, {"target": "sign", "call": "set_text", "argument": "Open"}]
class SCRIPT EventList {
public:
    struct Call {
        /// The component or scene object that has the method. If a scene object doesn't have it, the object's first
        /// component with such a method is called.
        Ref<Object> target;
        std::string call;
        /// Converted to the type of the method's parameter; empty for a method without parameters.
        std::string argument;
    };
    std::vector<Call> calls;

    EventList() = default;
    /// Copies the configured calls, but not the listeners.
    EventList(const EventList& other) : calls(other.calls) {}
    EventList& operator=(const EventList& other) {
        calls = other.calls;
        return *this;
    }

    SCRIPT void AddListener(Callback<> listener) { listeners.Add(std::move(listener)); }
    SCRIPT void RemoveListener(const Callback<>& listener) { listeners.Remove(listener); }
    SCRIPT void Clear();
    bool get_empty() const { return calls.empty() && listeners.get_empty(); }
    /// Runs all calls and listeners. An exception in a configured call is logged and doesn't stop the others.
    SCRIPT void Invoke() const;

private:
    CallbackList<> listeners;
};

}  // namespace brawl::engine
