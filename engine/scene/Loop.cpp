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

/// The started components that override one callback, by order of execution, then by age. Members come and go only
/// between the passes over a list, so a pass needs no care for changes.
struct CallList {
    Moment callback;
    const char* name;
    std::vector<Component*> members = {};
};

CallList fixedSteps{Moment::FixedStep, "FixedStep"};
CallList updates{Moment::Update, "Update"};
CallList lateUpdates{Moment::LateUpdate, "LateUpdate"};
CallList guis{Moment::Gui, "Gui"};
CallList paused{Moment::ApplicationPaused, "ApplicationPaused"};
CallList focused{Moment::ApplicationFocused, "ApplicationFocused"};
CallList quitting{Moment::ApplicationQuitting, "ApplicationQuitting"};
CallList beforeRender{Moment::BeforeRender, "BeforeRender"};
CallList afterRender{Moment::AfterRender, "AfterRender"};
CallList beforeDrawn{Moment::BeforeDrawn, "BeforeDrawn"};
CallList* const allLists[] = {&fixedSteps, &updates,  &lateUpdates,  &guis,        &paused,
                              &focused,    &quitting, &beforeRender, &afterRender, &beforeDrawn};

std::vector<Component*> pending;  // running, but not started yet
bool someHalted = false;          // since the lists were cleaned; until then all their members run

bool Overrides(const Component& component, Moment callback) { return component.get_type().Has(callback); }

template <class Call>
void CallAll(CallList& list, const Call& call) {
    Component* const* next = list.members.data();
    Component* const* const end = next + list.members.size();
    while (next != end) {
        try {
            for (; next != end; ++next)
                if (!someHalted || (*next)->get_isActiveAndEnabled()) call(**next);
        } catch (...) {
            Loop::Report(*next++, list.name);
        }
    }
}

}  // namespace

void Loop::RunFrame() {
    Time::BeginFrame();
    Message::Deliver();
    StartPending();
    try {
        WebClient::Shared().Update();
    } catch (...) {
        Report(nullptr, "web answer");
    }
    while (Time::BeginFixedStep()) {
        CallAll(fixedSteps, [](Component& c) { c.FixedStep(); });
        StartPending();
        Physics::Step();
        Routines::Resume(Wait::Fixed);
        Time::EndFixedStep();
        StartPending();
    }
    Input::BeginFrame();  // what code wrote into a player's stick has held through the fixed steps
    CallAll(updates, [](Component& c) { c.Update(); });
    Routines::Resume(Wait::Frame);
    StartPending();
    CallAll(lateUpdates, [](Component& c) { c.LateUpdate(); });
    Routines::Resume(Wait::Last);
    Scene::EndFrame();
}

void Loop::Gui() {
    CallAll(guis, [](Component& c) { c.Gui(); });
}

void Loop::TellPaused(bool to) {
    CallAll(paused, [&](Component& c) { c.ApplicationPaused(to); });
}

void Loop::TellFocused(bool to) {
    CallAll(focused, [&](Component& c) { c.ApplicationFocused(to); });
}

void Loop::TellQuitting() {
    CallAll(quitting, [](Component& c) { c.ApplicationQuitting(); });
}

void Loop::TellBeforeRender(const SceneObject& camera, int cullingMask) {
    CallAll(beforeRender, [&](Component& c) {
        if (c.get_object() == &camera) c.BeforeRender();
    });
    CallAll(beforeDrawn, [&](Component& c) {
        if (cullingMask >> (c.get_object()->get_layer() & 31) & 1 && c.GetComponent<Visual>()) c.BeforeDrawn();
    });
}

void Loop::TellAfterRender(const SceneObject& camera) {
    CallAll(afterRender, [&](Component& c) {
        if (c.get_object() == &camera) c.AfterRender();
    });
}

void Loop::Run(std::vector<Component*> components) {
    std::stable_sort(components.begin(), components.end(),
                     [](Component* a, Component* b) { return a->get_type().order < b->get_type().order; });
    for (Component* c : components) {
        auto active = [&] { return !c->destroying && c->object && c->object->get_activeInHierarchy(); };
        if (!active()) continue;
        if (!c->created) {
            c->created = true;
            if (Overrides(*c, Moment::Created)) Guard(*c, "Created", [&] { c->Created(); });
        }
        if (!c->enabled || c->running || !active()) continue;
        c->running = true;
        if (Overrides(*c, Moment::Enabled)) Guard(*c, "Enabled", [&] { c->Enabled(); });
        if (!c->listed) {
            c->listed = true;
            pending.push_back(c);
        }
    }
}

void Loop::Halt(Component& c) {
    if (!c.running) return;
    c.running = false;
    someHalted = true;
    if (Overrides(c, Moment::Disabled)) Guard(c, "Disabled", [&] { c.Disabled(); });
}

void Loop::StartPending() {
    for (size_t i = 0; i < pending.size(); ++i) {  // a start may make further components
        Component* c = pending[i];
        if (!c->running) {  // comes back when it is switched on
            c->listed = false;
            continue;
        }
        if (!c->started) {
            c->started = true;
            if (Overrides(*c, Moment::Start)) Guard(*c, "Start", [&] { c->Start(); });
        }
        auto later = [](const Component* a, const Component* b) { return a->get_type().order < b->get_type().order; };
        for (CallList* list : allLists)
            if (Overrides(*c, list->callback))
                list->members.insert(std::upper_bound(list->members.begin(), list->members.end(), c, later), c);
    }
    pending.clear();
}

void Loop::DropHalted() {
    if (!someHalted) return;
    someHalted = false;
    auto halted = [](Component* c) {
        if (!c->running) c->listed = false;
        return !c->running;
    };
    for (CallList* list : allLists) std::erase_if(list->members, halted);
    std::erase_if(pending, halted);
}

void Loop::Report(const Object* who, std::string_view doing) {
    std::string place =
        who ? fmt::format("{} '{}' {}", who->get_type().name, who->get_name(), doing) : std::string(doing);
    try {
        throw;
    } catch (const std::exception& error) {
        // Errors of scripts have more lines: the calls that led there
        std::string_view text = error.what(), first = text.substr(0, text.find('\n'));
        Log::Write(LogLevel::Exception, fmt::format("{}: {}", place, first),
                   std::string(text.substr(std::min(first.size() + 1, text.size()))));
    } catch (...) {
        Log::Write(LogLevel::Exception, fmt::format("{}: unknown error", place));
    }
}

}  // namespace brawl::engine
