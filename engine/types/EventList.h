#pragma once
#include <string>
#include <vector>

#include "engine/types/Callback.h"

namespace brawl::engine {

/// Calls set up in a template, in order, and listeners that code or scripts add.
///
///     "onHit": [{"target": "door", "call": "Open"}, {"target": "sign", "call": "set_text", "argument": "Open"}]
class SCRIPT EventList {
public:
    struct Call {
        Ref<Object> target;  ///< a component, or an object whose first component with such an operation answers
        std::string call;
        std::string argument;  ///< turned into what the operation takes; empty: none
    };
    std::vector<Call> calls;

    EventList() = default;
    /// A copy makes the same calls, but has no listeners yet.
    EventList(const EventList& other) : calls(other.calls) {}
    EventList& operator=(const EventList& other) {
        calls = other.calls;
        return *this;
    }

    SCRIPT void AddListener(Callback<> listener) { listeners.Add(std::move(listener)); }
    SCRIPT void RemoveListener(const Callback<>& listener) { listeners.Remove(listener); }
    SCRIPT void Clear();
    bool get_empty() const { return calls.empty() && listeners.get_empty(); }
    /// An error of one call does not keep the others from being made.
    SCRIPT void Invoke() const;

private:
    CallbackList<> listeners;
};

}  // namespace brawl::engine
