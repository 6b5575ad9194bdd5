/*
 * Calls methods by name with an argument whose type is checked at run time. Both `Send` functions
 * describe which parameter types fit and how the argument is written, and `CallMethods` does the
 * rest for each component. `Post` only stores a message under the lock. `Loop` delivers the stored
 * messages at the start of a frame, so the methods run on the thread of the loop.
 */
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

struct PostedMessage {
    std::string objectName, methodName, argument;
};

std::mutex lock;  // guards `posted`
std::vector<PostedMessage> posted;

/// Returns whether the argument can be passed to a parameter of this type.
using ParameterFilter = std::function<bool(const Type& parameter)>;

struct FoundMethod {
    void* self = nullptr;  ///< the `this` pointer for the method
    const Method* method = nullptr;
};

/// Finds a method in the class itself or in its base classes.
FoundMethod FindMethod(const Type& type, void* self, std::string_view name, const ParameterFilter& fits) {
    // The first method that fits wins. Overloads with another number of parameters or an
    // unsuitable type are passed over, and methods of the class are preferred to those of its
    // bases.
    for (const Method& method : type.methods)
        if (method.name == name && method.parameters.size() == 1 && fits(method.parameters[0].type()))
            return {self, &method};
    // A base class may begin somewhere inside the object. If it has the offset 16, its methods
    // need a `this` pointer that is 16 bytes higher.
    for (const Base& base : type.bases)
        if (FoundMethod found = FindMethod(base.type(), static_cast<char*>(self) + base.offset, name, fits);
            found.method)
            return found;
    return {};
}

bool CallMethods(const SceneObject& to, std::string_view name, const ParameterFilter& fits,
                 const std::function<void(const Type& parameter, void* argument)>& writeArgument) {
    bool wasReceived = false;
    // Loops over a copy of the list, because a called method may add or remove components.
    for (Component* component : std::vector(to.get_components())) {
        auto [self, method] = FindMethod(component->get_type(), dynamic_cast<void*>(component), name, fits);
        if (!method) continue;
        // Set before the call, so a message counts as received even if the method throws.
        wasReceived = true;
        Loop::CallAndLogErrors(*component, name, [&, self = self, method = method] {
            const Type& parameter = method->parameters[0].type();
            std::shared_ptr<void> argument = Copier::CreateValue(parameter);
            writeArgument(parameter, argument.get());
            void* arguments[] = {argument.get()};
            const Type& returns = method->result();
            // Room for the result, aligned for ordinary types. The division rounds down, so one
            // unit is added: with units of 16 bytes, a result of 40 bytes gets 40 / 16 + 1 = 3
            // units. A result of size 0 still gets one.
            std::vector<std::max_align_t> storage(returns.size / sizeof(std::max_align_t) + 1);
            method->Call(self, arguments, storage.data());
            // A returned value was created in `storage` and must be destroyed here. A returned
            // reference belongs to someone else.
            if (returns.destruct && !method->resultIsReference) returns.destruct(storage.data());
        });
    }
    return wasReceived;
}

}  // namespace

bool Message::Send(const SceneObject& receiver, std::string_view methodName, const Ref<Object>& argument) {
    auto fits = [&](const Type& type) {
        // A null argument has no class to compare, so it fits any reference parameter.
        return type.kind == Kind::Reference && (!argument || argument->get_type().IsA(type.element()));
    };
    return CallMethods(receiver, methodName, fits,
                       [&](const Type& type, void* at) { type.SetReference(at, argument.get()); });
}

bool Message::Send(Ref<SceneObject> receiver, std::string_view methodName, const std::string& argument) {
    auto fits = [](const Type& type) { return type.kind == Kind::String; };
    return CallMethods(*receiver, methodName, fits, [&](const Type& type, void* at) { type.setString(at, argument); });
}

void Message::Post(std::string objectName, std::string methodName, std::string argument) {
    std::lock_guard guard(lock);
    posted.push_back({std::move(objectName), std::move(methodName), std::move(argument)});
}

void Message::SendQueuedMessagesToObjects() {
    std::vector<PostedMessage> messages;
    {
        std::lock_guard guard(lock);
        // Takes all messages out at once and releases the lock before any method runs. A method
        // can thus call `Post` without blocking itself, and its message is sent in the next frame.
        messages.swap(posted);
    }
    for (const PostedMessage& message : messages) {
        Ref<SceneObject> to = Scene::Find(message.objectName);
        if (!to || !Send(to, message.methodName, message.argument))
            Log::Warning(
                "The message \"{}\" wasn't received, because there is no active object \"{}\" with such a method",
                message.methodName, message.objectName);
    }
}

}  // namespace brawl::engine
