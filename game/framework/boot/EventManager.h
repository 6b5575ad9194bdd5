#pragma once
#include <map>
#include <memory>
#include <mutex>

#include "game/Engine.h"
#include "game/framework/boot/GameModuleManager.h"
#include "game/hotpatch/binding/Session.h"

namespace brawl {

/// What an event says. Its number tells the kind of event.
class SCRIPT BaseEventArgs {
public:
    virtual ~BaseEventArgs();
    SCRIPT virtual int get_ID() const = 0;
    /// Forgets what it says, before it is used again.
    SCRIPT virtual void Clear() = 0;
};

class SCRIPT GameEventArgs : public BaseEventArgs {};

using EventArguments = std::shared_ptr<GameEventArgs>;
/// Sender and arguments. A handler doesn't keep the arguments; they are used again once nobody holds them.
using EventHandler = Callback<Ref<Object>, EventArguments>;

/// Objects that are made once and used again and again.
class ReferencePool {
public:
    template <class T>
    static std::shared_ptr<T> Acquire() {
        if (HotPatch::Session patch{"ReferencePool", "__Hotfix_Acquire"}) return patch.Run<std::shared_ptr<T>>();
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

/// Keeps events until its turn in the frame comes, then hands them out in the order in which they were fired.
class EventManager : public GameModule, public IEventManager {
public:
    EventManager();
    int get_Count() override;
    bool Check(int id, const EventHandler& handler) override;
    void Subscribe(int id, const EventHandler& handler) override;
    void Unsubscribe(int id, const EventHandler& handler) override;
    void SetDefaultHandler(const EventHandler& handler) override;
    /// From any thread; other threads than the main one have no sender to give.
    void Fire(Ref<Object> sender, EventArguments arguments) override;
    void FireNow(Ref<Object> sender, EventArguments arguments) override;
    void Update(float scaled, float unscaled) override;

private:
    struct Event {
        Ref<Object> sender;
        EventArguments arguments;
    };
    void Dispatch(const Event& event);

    std::map<int, std::vector<EventHandler>> handlers;
    EventHandler defaultHandler;
    std::mutex lock;  // guards `waiting`
    std::vector<Event> waiting;
};

}  // namespace brawl
