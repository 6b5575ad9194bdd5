/*
 * Runs the method calls that a template lists for an event, and then the listeners. Each call is
 * matched to a method by name and parameter count, its text argument is converted to the
 * parameter's type, and the method runs through the type table.
 */
#include "engine/types/EventList.h"

#include <nlohmann/json.hpp>

#include "engine/scene/Copier.h"
#include "engine/scene/Loop.h"
#include "engine/scene/TemplateReader.h"
#include "engine/store/Json.h"

namespace brawl::engine {
namespace {

struct FoundMethod {
    void* self = nullptr;  ///< the `this` pointer for the method
    const Method* method = nullptr;
};

/// Finds the method for a call in a class or its base classes. The name and the number of parameters must match.
FoundMethod FindMethod(const Type& type, void* self, const EventList::Call& call) {
    // An empty argument selects only methods without parameters, even if an overload with one text
    // parameter exists.
    size_t parameters = call.argument.empty() ? 0 : 1;
    for (const Method& method : type.methods)
        if (method.name == call.call && method.parameters.size() == parameters) return {self, &method};
    // `self` must move by the base's offset, because an inherited method expects the address of
    // its own base class part.
    for (const Base& base : type.bases)
        if (FoundMethod found = FindMethod(base.type(), static_cast<char*>(self) + base.offset, call); found.method)
            return found;
    return {};
}

FoundMethod FindMethod(Object& target, const EventList::Call& call) {
    // The cast to `void*` gives the start of the complete object, from which the base offsets are
    // counted.
    if (FoundMethod found = FindMethod(target.get_type(), dynamic_cast<void*>(&target), call); found.method)
        return found;
    if (auto* object = dynamic_cast<SceneObject*>(&target))
        for (Component* component : object->get_components())
            if (FoundMethod found = FindMethod(*component, call); found.method) return found;
    return {};
}

void RunCall(const EventList::Call& call) {
    auto [self, method] = FindMethod(*call.target, call);
    if (!method)
        throw std::invalid_argument("the object \"" + call.target->get_name() + "\" has no method \"" + call.call +
                                    (call.argument.empty() ? "\" without parameters" : "\" with one parameter"));
    std::shared_ptr<void> argument;
    if (!method->parameters.empty()) {
        const Type& type = method->parameters[0].type();
        argument = Copier::CreateValue(type);
        if (type.kind == Kind::String)
            type.setString(argument.get(), call.argument);
        else
            TemplateReader::ReadValue(type, argument.get(), ReadJson(call.argument));
    }
    void* arguments[] = {argument.get()};
    const Type& returns = method->result();
    // The extra element rounds up and keeps the buffer non-empty for a size of 0. With 16-byte
    // elements, a 24-byte result gets 24 / 16 + 1 = 2.
    std::vector<std::max_align_t> storage(returns.size / sizeof(std::max_align_t) + 1);
    method->Call(self, arguments, storage.data());
    if (returns.destruct && !method->resultIsReference) returns.destruct(storage.data());
}

}  // namespace

void EventList::Clear() {
    calls.clear();
    listeners.Clear();
}

void EventList::Invoke() const {
    // Iterates over a copy, so a called method may change or clear `calls` meanwhile.
    for (const Call& call : std::vector<Call>(calls))
        if (call.target) Loop::CallAndLogErrors(*call.target, call.call, [&] { RunCall(call); });
    listeners();
}

}  // namespace brawl::engine
