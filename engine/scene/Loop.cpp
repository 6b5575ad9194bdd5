/*
 * Drives the callbacks of all components. An enabled component first waits in `pending`.
 * `StartNewComponents` calls its `Start` and sorts it into one list for each callback that its
 * class overrides, and `CallAll` runs through such a list. Disabling only clears `running` and
 * sets `someDisabled`, so the lists stay unchanged until `RemoveDisabledFromCallLists` cleans them
 * up. New components are therefore added only between two passes, never during one.
 */
#include "engine/scene/Loop.h"

#include <algorithm>

#include "engine/console/Log.h"
#include "engine/input/Input.h"
#include "engine/physics/Physics.h"
#include "engine/render/Visual.h"
#include "engine/scene/Message.h"
#include "engine/scene/Routines.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Time.h"
#include "engine/types/Type.h"
#include "engine/web/WebClient.h"

namespace brawl::engine {
namespace {

/// All components that override a certain callback, sorted by execution order. Components with the same order run in
/// the order in which they were enabled. The list doesn't change while the callbacks run.
struct CallList {
    ComponentCallback callback;
    const char* name;
    std::vector<Component*> members = {};
};

CallList fixedSteps{ComponentCallback::FixedStep, "FixedStep"};
CallList updates{ComponentCallback::Update, "Update"};
CallList lateUpdates{ComponentCallback::LateUpdate, "LateUpdate"};
CallList guis{ComponentCallback::DrawGui, "DrawGui"};
CallList paused{ComponentCallback::ApplicationPaused, "ApplicationPaused"};
CallList focused{ComponentCallback::ApplicationFocused, "ApplicationFocused"};
CallList quitting{ComponentCallback::ApplicationQuitting, "ApplicationQuitting"};
CallList beforeRender{ComponentCallback::BeforeRender, "BeforeRender"};
CallList afterRender{ComponentCallback::AfterRender, "AfterRender"};
CallList beforeDrawn{ComponentCallback::BeforeDrawn, "BeforeDrawn"};
// Components are added and removed through this array, so a list that is missing here would stay
// empty.
CallList* const allLists[] = {&fixedSteps, &updates,  &lateUpdates,  &guis,        &paused,
                              &focused,    &quitting, &beforeRender, &afterRender, &beforeDrawn};

std::vector<Component*> pending;  // enabled components that `StartNewComponents` will add to the lists
// True if the lists may contain disabled components. Only then do the loops have to check each component.
bool someDisabled = false;

bool Overrides(const Component& component, ComponentCallback callback) {
    return component.get_type().Overrides(callback);
}

// The `try` encloses the whole inner loop, so it is entered again only after an exception. The
// pass then continues behind the component that failed. The pointers are read once at the start,
// so `call` must not lead to a change of `members`.
template <class Call>
void CallAll(CallList& list, const Call& call) {
    Component* const* next = list.members.data();
    Component* const* const end = next + list.members.size();
    while (next != end) {
        try {
            for (; next != end; ++next)
                if (!someDisabled || (*next)->get_isActiveAndEnabled()) call(**next);
        } catch (...) {
            // `next` must move on here, because the exception skipped the increment of the loop.
            // Otherwise the same component would be called again and again.
            Loop::LogException(*next++, list.name);
        }
    }
}

/// Logs the exception that is currently being handled. `addContext` gets its message and returns the text to log.
template <class AddContext>
void LogCurrentException(const AddContext& addContext) {
    try {
        // Throws the current exception again to find out its type. This works only while a `catch`
        // block is running; elsewhere it would end the program.
        throw;
    } catch (const std::exception& error) {
        // The first line of a script error is the message. The other lines are the call stack.
        std::string_view text = error.what(), message = text.substr(0, text.find('\n'));
        // The call stack begins after the line break. For the one-line text "bad", the position is
        // min(4, 3) = 3, which gives an empty stack. Position 4 would make `substr` throw.
        Log::Write(LogLevel::Exception, addContext(message),
                   std::string(text.substr(std::min(message.size() + 1, text.size()))));
    } catch (...) {
        Log::Write(LogLevel::Exception, addContext("unknown error"));
    }
}

}  // namespace

void Loop::RunFrame() {
    Time::AdvanceOneFrame();
    Message::SendQueuedMessagesToObjects();
    // Runs before the first callbacks of the frame, so that components which were enabled since
    // the last frame get `Start` before any `FixedStep` or `Update`.
    StartNewComponents();
    try {
        WebClient::Shared().Update();
    } catch (...) {
        LogException(nullptr, "a callback for a web request");
    }
    // May run several times in a frame or not at all. New components are started before the
    // physics step and again after it, because both `FixedStep` callbacks and resumed routines can
    // enable components.
    while (Time::TryBeginFixedStep()) {
        CallAll(fixedSteps, [](Component& c) { c.FixedStep(); });
        StartNewComponents();
        Physics::Step();
        Routines::Resume(Wait::Fixed);
        Time::EndFixedStep();
        StartNewComponents();
    }
    Input::ReadEvents();  // after the fixed steps, because it replaces the values that scripts have set for them
    CallAll(updates, [](Component& c) { c.Update(); });
    Routines::Resume(Wait::Frame);
    // Components that were enabled during `Update` or by a routine get `Start` now and
    // `LateUpdate` still in this frame. Their first `Update` follows in the next frame.
    StartNewComponents();
    CallAll(lateUpdates, [](Component& c) { c.LateUpdate(); });
    Routines::Resume(Wait::Last);
    Scene::ExecuteDestroyAndLoadRequests();
}

void Loop::RunGuiCallbacks() {
    CallAll(guis, [](Component& c) { c.DrawGui(); });
}

void Loop::RunPauseCallbacks(bool isPaused) {
    CallAll(paused, [&](Component& c) { c.ApplicationPaused(isPaused); });
}

void Loop::RunFocusCallbacks(bool hasFocus) {
    CallAll(focused, [&](Component& c) { c.ApplicationFocused(hasFocus); });
}

void Loop::RunQuitCallbacks() {
    CallAll(quitting, [](Component& c) { c.ApplicationQuitting(); });
}

void Loop::RunBeforeRenderCallbacks(const SceneObject& camera, int cullingMask) {
    CallAll(beforeRender, [&](Component& c) {
        if (c.get_object() == &camera) c.BeforeRender();
    });
    CallAll(beforeDrawn, [&](Component& c) {
        // Bit n of the mask stands for layer n. An object in layer 5 gets the callback if the bit
        // with the value 32 is set. `& 31` keeps the shift within the 32 bits of the mask.
        if (cullingMask >> (c.get_object()->get_layer() & 31) & 1 && c.GetComponent<Visual>()) c.BeforeDrawn();
    });
}

void Loop::RunAfterRenderCallbacks(const SceneObject& camera) {
    CallAll(afterRender, [&](Component& c) {
        if (c.get_object() == &camera) c.AfterRender();
    });
}

// Takes the list by value, so callbacks can add or remove components without disturbing the loop.
void Loop::EnableComponents(std::vector<Component*> components) {
    std::stable_sort(components.begin(), components.end(),
                     [](Component* a, Component* b) { return a->get_type().order < b->get_type().order; });
    for (Component* c : components) {
        // Checked again after `Created`, because that callback may have deactivated or destroyed
        // the object.
        auto active = [&] { return !c->destroying && c->object && c->object->get_activeInHierarchy(); };
        if (!active()) continue;
        // `Created` runs once, even for a component that is disabled itself, as long as its object
        // is active.
        if (!c->created) {
            c->created = true;
            if (Overrides(*c, ComponentCallback::Created)) CallAndLogErrors(*c, "Created", [&] { c->Created(); });
        }
        if (!c->enabled || c->running || !active()) continue;
        // Set before the callback, so that a nested call doesn't run `Enabled` twice, and
        // `Enabled` can disable its own component again.
        c->running = true;
        if (Overrides(*c, ComponentCallback::Enabled)) CallAndLogErrors(*c, "Enabled", [&] { c->Enabled(); });
        // A component that was disabled and enabled again may still be in the lists. It keeps its
        // place there, and `listed` prevents a second entry, which would run its callbacks twice.
        if (!c->listed) {
            c->listed = true;
            pending.push_back(c);
        }
    }
}

void Loop::DisableComponent(Component& component) {
    if (!component.running) return;
    component.running = false;
    // The component stays in the lists for now, because a pass may be running through them. From
    // here on `CallAll` checks each component before the call.
    someDisabled = true;
    if (Overrides(component, ComponentCallback::Disabled))
        CallAndLogErrors(component, "Disabled", [&] { component.Disabled(); });
}

void Loop::StartNewComponents() {
    for (size_t i = 0; i < pending.size(); ++i) {  // a `Start` callback may create further components
        Component* c = pending[i];
        if (!c->running) {  // if it is enabled later, it is added again
            c->listed = false;
            continue;
        }
        // `Start` runs once in the life of a component, but the insertion below is repeated
        // whenever it comes back after a cleanup.
        if (!c->started) {
            c->started = true;
            if (Overrides(*c, ComponentCallback::Start)) CallAndLogErrors(*c, "Start", [&] { c->Start(); });
        }
        auto runsEarlier = [](const Component* a, const Component* b) {
            return a->get_type().order < b->get_type().order;
        };
        // `upper_bound` finds the place behind all components with the same order. In a list with
        // the orders 0, 0, 5, a new component with order 0 is inserted at index 2.
        for (CallList* list : allLists)
            if (Overrides(*c, list->callback))
                list->members.insert(std::upper_bound(list->members.begin(), list->members.end(), c, runsEarlier), c);
    }
    pending.clear();
}

void Loop::RemoveDisabledFromCallLists() {
    if (!someDisabled) return;
    someDisabled = false;
    // Also clears `listed`, so that `EnableComponents` adds the component again when it is enabled
    // later.
    auto isDisabled = [](Component* c) {
        if (!c->running) c->listed = false;
        return !c->running;
    };
    for (CallList* list : allLists) std::erase_if(list->members, isDisabled);
    std::erase_if(pending, isDisabled);
}

void Loop::LogException(const Object* object, std::string_view action) {
    std::string context = object ? fmt::format("{} of {} '{}'", action, object->get_type().name, object->get_name())
                                 : std::string(action);
    LogCurrentException([&](std::string_view message) { return fmt::format("{} (in {})", message, context); });
}

void Loop::LogExceptionWithPrefix(std::string_view prefix) {
    LogCurrentException([&](std::string_view message) { return fmt::format("{}: {}", prefix, message); });
}

}  // namespace brawl::engine
