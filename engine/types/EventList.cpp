#include "engine/types/EventList.h"

#include <nlohmann/json.hpp>

#include "engine/scene/Copier.h"
#include "engine/scene/Loop.h"
#include "engine/scene/TemplateReader.h"
#include "engine/store/Json.h"

namespace brawl::engine {
namespace {

struct Answer {
    void* self = nullptr;  ///< the part of the object that declares the method
    const Method* method = nullptr;
};

/// The method of that name with a fitting number of parameters, in the class or its bases.
Answer Find(const Type& type, void* self, const EventList::Call& call) {
    size_t parameters = call.argument.empty() ? 0 : 1;
    for (const Method& method : type.methods)
        if (method.name == call.call && method.parameters.size() == parameters) return {self, &method};
    for (const Base& base : type.bases)
        if (Answer found = Find(base.type(), static_cast<char*>(self) + base.offset, call); found.method) return found;
    return {};
}

Answer Find(Object& target, const EventList::Call& call) {
    if (Answer found = Find(target.get_type(), dynamic_cast<void*>(&target), call); found.method) return found;
    if (auto* object = dynamic_cast<SceneObject*>(&target))
        for (Component* component : object->get_components())
            if (Answer found = Find(*component, call); found.method) return found;
    return {};
}

void Make(const EventList::Call& call) {
    auto [self, method] = Find(*call.target, call);
    if (!method) throw std::invalid_argument("nothing answers \"" + call.call + "\"");
    std::shared_ptr<void> argument;
    if (!method->parameters.empty()) {
        const Type& type = method->parameters[0].type();
        argument = Copier::New(type);
        if (type.kind == Kind::Text)
            type.setText(argument.get(), call.argument);
        else
            TemplateReader::ReadValue(type, argument.get(), ReadJson(call.argument));
    }
    void* arguments[] = {argument.get()};
    const Type& returns = method->result();
    std::vector<std::max_align_t> room(returns.size / sizeof(std::max_align_t) + 1);
    method->Call(self, arguments, room.data());
    if (returns.destruct && !method->resultIsReference) returns.destruct(room.data());
}

}  // namespace

void EventList::Clear() {
    calls.clear();
    listeners.Clear();
}

void EventList::Invoke() const {
    for (const Call& call : std::vector<Call>(calls))
        if (call.target) Loop::Guard(*call.target, call.call, [&] { Make(call); });
    listeners();
}

}  // namespace brawl::engine
