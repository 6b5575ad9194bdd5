#pragma once
#include <map>
#include <memory>
#include <mutex>

#include "game/Engine.h"
#include "game/framework/boot/GameModuleManager.h"
#include "game/framework/util/TemplateReplacement.h"

namespace brawl {

/// The data of an event. The id identifies the type of the event.
class SCRIPT BaseEventArgs {
public:
    virtual ~BaseEventArgs();
    SCRIPT virtual int get_ID() const = 0;
    /// Resets the data before the object is reused for another event.
    SCRIPT virtual void Clear() = 0;
};

class SCRIPT GameEventArgs : public BaseEventArgs {};

using EventArguments = std::shared_ptr<GameEventArgs>;
/// Called with the sender and the arguments of an event. The arguments object is reused for a later event as soon as no
/// code refers to it.
using EventHandler = Callback<Ref<Object>, EventArguments>;

/// Provides reusable objects. An object is reused as soon as no other code refers to it.
class ReferencePool {
public:
    template <class T>
    static std::shared_ptr<T> Acquire() {
        if (HotPatch::TemplateReplacement patch{"ReferencePool", "__Hotfix_Acquire"})
            return patch.Run<std::shared_ptr<T>>();
        static std::vector<std::shared_ptr<T>> all;
        for (const std::shared_ptr<T>& one : all)
            if (one.use_count() == 1) {
                one->Clear();
                return one;
            }
        all.push_back(std::make_shared<T>());
        return all.back();
    }
};

class IEventManager {
public:
    virtual ~IEventManager();
    virtual int get_Count() = 0;
    virtual bool Check(int id, const EventHandler& handler) = 0;
    virtual void Subscribe(int id, const EventHandler& handler) = 0;
    virtual void Unsubscribe(int id, const EventHandler& handler) = 0;
    virtual void SetDefaultHandler(const EventHandler& handler) = 0;
    virtual void Fire(Ref<Object> sender, EventArguments arguments) = 0;
    virtual void FireNow(Ref<Object> sender, EventArguments arguments) = 0;
};

/// Queues events until the next update, then calls their handlers in the order in which the events were fired.
class EventManager : public GameModule, public IEventManager {
public:
    EventManager();
    int get_Count() override;
    bool Check(int id, const EventHandler& handler) override;
    void Subscribe(int id, const EventHandler& handler) override;
    void Unsubscribe(int id, const EventHandler& handler) override;
    void SetDefaultHandler(const EventHandler& handler) override;
    /// Queues an event. Can be called from any thread, but only the main thread may pass a sender.
    void Fire(Ref<Object> sender, EventArguments arguments) override;
    void FireNow(Ref<Object> sender, EventArguments arguments) override;
    void Update(float scaledSeconds, float unscaledSeconds) override;

private:
    struct Event {
        Ref<Object> sender;
        EventArguments arguments;
    };
    void Dispatch(const Event& event);

    std::map<int, std::vector<EventHandler>> handlers;
    EventHandler defaultHandler;  // receives the events that have no other handler
    std::mutex lock;              // protects `waiting`
    std::vector<Event> waiting;
};

}  // namespace brawl
