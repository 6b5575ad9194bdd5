#pragma once
#include "game/Engine.h"

namespace brawl {

class AudioManager;

namespace Umbo::Ventrel {
class UmboComponent;
}

namespace GameRuntime {
class BaseComponent;
class DownloadComponent;
class EventComponent;
class LuaComponent;
class ObjectPoolComponent;
class ProcedureComponent;
class ResourceComponent;
}  // namespace GameRuntime

/// Global access to the components of the framework. The references are empty in scenes without the framework.
class SCRIPT GameEntry : public Component {
public:
    static constexpr int kOrder = -100;  // starts before other components, because they use these references

    SCRIPT static Ref<GameRuntime::BaseComponent> Base;
    SCRIPT static Ref<GameRuntime::DownloadComponent> Download;
    SCRIPT static Ref<GameRuntime::EventComponent> Event;
    SCRIPT static Ref<GameRuntime::LuaComponent> Lua;
    SCRIPT static Ref<GameRuntime::ObjectPoolComponent> ObjectPool;
    SCRIPT static Ref<GameRuntime::ResourceComponent> Resource;
    SCRIPT static Ref<GameRuntime::ProcedureComponent> Procedure;
    SCRIPT static Ref<brawl::Umbo::Ventrel::UmboComponent> Umbo;
    SCRIPT static Ref<AudioManager> audioManager;

    void Start() override;
};

}  // namespace brawl
