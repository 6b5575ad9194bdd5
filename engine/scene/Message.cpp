#include "engine/scene/Message.h"

#include <functional>
#include <mutex>
#include <vector>

#include "engine/console/Log.h"
#include "engine/scene/Copier.h"
#include "engine/scene/Loop.h"
#include "engine/scene/Scene.h"

namespace brawl::engine {
namespace {

struct Letter {
    std::string object, operation, text;
};

std::mutex lock;  // guards `posted`
std::vector<Letter> posted;

/// Whether a parameter of this type takes the argument.
using Fits = std::function<bool(const Type& parameter)>;

struct Answer {
    void* self = nullptr;  ///< the part of the object that declares the method
    const Method* method = nullptr;
};

/// The class's own method before those of its bases.
Answer Find(const Type& type, void* self, std::string_view name, const Fits& fits) {
    for (const Method& method : type.methods)
        if (method.name == name && method.parameters.size() == 1 && fits(method.parameters[0].type()))
            return {self, &method};
    for (const Base& base : type.bases)
        if (Answer found = Find(base.type(), static_cast<char*>(self) + base.offset, name, fits); found.method)
            return found;
    return {};
}

bool Tell(const SceneObject& to, std::string_view name, const Fits& fits,
          const std::function<void(const Type& parameter, void* argument)>& fill) {
    bool answered = false;
    for (Component* component : std::vector(to.get_components())) {
        auto [self, method] = Find(component->get_type(), dynamic_cast<void*>(component), name, fits);
        if (!method) continue;
        answered = true;
        Loop::Guard(*component, name, [&, self = self, method = method] {
            const Type& parameter = method->parameters[0].type();
            std::shared_ptr<void> argument = Copier::New(parameter);
            fill(parameter, argument.get());
            void* arguments[] = {argument.get()};
            const Type& returns = method->result();
            std::vector<std::max_align_t> room(returns.size / sizeof(std::max_align_t) + 1);
            method->Call(self, arguments, room.data());
            if (returns.destruct && !method->resultIsReference) returns.destruct(room.data());
        });
    }
    return answered;
}

}  // namespace

bool Message::Send(const SceneObject& to, std::string_view operation, const Ref<Object>& argument) {
    auto fits = [&](const Type& type) {
        return type.kind == Kind::Reference && (!argument || argument->get_type().IsA(type.element()));
    };
    return Tell(to, operation, fits, [&](const Type& type, void* at) { type.SetReference(at, argument.get()); });
}

bool Message::Send(Ref<SceneObject> to, std::string_view operation, const std::string& text) {
    auto fits = [](const Type& type) { return type.kind == Kind::Text; };
    return Tell(*to, operation, fits, [&](const Type& type, void* at) { type.setText(at, text); });
}

void Message::Post(std::string object, std::string operation, std::string text) {
    std::lock_guard guard(lock);
    posted.push_back({std::move(object), std::move(operation), std::move(text)});
}

void Message::Deliver() {
    std::vector<Letter> letters;
    {
        std::lock_guard guard(lock);
        letters.swap(posted);
    }
    for (const Letter& letter : letters) {
        Ref<SceneObject> to = Scene::Find(letter.object);
        if (!to || !Send(to, letter.operation, letter.text))
            Log::Warning("Nobody takes the message \"{}\" to \"{}\"", letter.operation, letter.object);
    }
}

}  // namespace brawl::engine
