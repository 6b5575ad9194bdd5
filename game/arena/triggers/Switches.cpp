/*
 * Small independent components that switch objects or other components on and off from lifecycle
 * callbacks, coroutines, timers or event lists. EnableObjectsPerPlayer has the longest path: the
 * host picks in Start, GetData hands out the selection, SetData takes it in on the other devices,
 * and RecieveMapInfo applies it on both sides. DisableIfPlayed keeps its state in a static flag
 * that outlives the scene.
 */
#include "game/arena/triggers/Switches.h"

#include "engine/console/Log.h"
#include "game/framework/lua/ISceneManager.h"
#include "game/netplay/MatchmakingHandler.h"
#include "game/netplay/MultiplayerManager.h"
#include "game/presentation/sound/MusicHandler.h"

namespace brawl {

void EnableAfterFrame::Start() { StartRoutine(WaitAndShowObject()); }

Routine EnableAfterFrame::WaitAndShowObject() {
    co_await EndOfFrame{};
    if (obj) obj->SetActive(true);
}

void EnableAll::Created() {
    for (const Ref<EnableOnAwake>& marked : GetComponentsInChildren<EnableOnAwake>(true))
        marked->get_object()->SetActive(true);
}

void EnableObjectsOnAwake::Created() {
    for (const Ref<SceneObject>& object : objects)
        if (object) object->SetActive(true);
}

void EnableComponent::Enable() {
    if (component) component->set_enabled(true);
}
void EnableComponent::Disable() {
    if (component) component->set_enabled(false);
}

void EnableObjectEvent::Enable() {
    if (obj) obj->SetActive(true);
}
void EnableObjectEvent::Disable() {
    if (obj) obj->SetActive(false);
}

void DisableIfNetwork::Enabled() { Check(); }
void DisableIfNetwork::Check() {
    bool isShownOnHost = mDisableIfClientOnly && MapInfoSyncableBase::get_m_NetworkControl();
    // Offline, the object is shown; online, it stays visible only if mDisableIfClientOnly is set
    // and this device has network control.
    get_object()->SetActive(!MatchmakingHandler::get_IsNetworkMatch() || isShownOnHost);
}

void SetRandomEnabledObjects::Update() {
    counter -= Time::get_deltaTime();
    if (counter < 0) ChangeMode();
}

void SetRandomEnabledObjects::ChangeMode() {
    counter = static_cast<float>(Random::RangeInt(10, 20));
    for (const Ref<SceneObject>& child : get_object()->get_children()) child->SetActive(false);
    // Each child is drawn independently with a chance of 10%, so with ten children there may be
    // none or several.
    for (const Ref<SceneObject>& child : get_object()->get_children())
        if (Random::Range(0, 1) > 0.9f) child->SetActive(true);
}

void EnableObjectsPerPlayer::Created() {
    MapInfoSyncableBase::Created();
    if (MatchmakingHandler::get_IsNetworkMatch()) get_object()->AddComponent<MapInfoOnlineTag>();
}

void EnableObjectsPerPlayer::Start() {
    for (const Ref<SceneObject>& candidate : objects) candidate->SetActive(false);
    if (MultiplayerManager::IsHostOrOffline() && !objects.empty()) {
        // The first byte is the name length, so names must stay below 256 characters to match. The
        // indexes are drawn independently and can repeat: {6, 2, 2, 0} shows only objects 2 and 0.
        shown = {static_cast<uint8_t>(get_object()->get_name().size())};
        while (shown.size() < 4)
            shown.push_back(static_cast<uint8_t>(Random::RangeInt(0, static_cast<int>(objects.size()))));
    }
    // On a client, the selection is empty here unless SetData ran before Start. RecieveMapInfo
    // ignores an empty list, and a selection that came early is shown again after the loop above
    // has hidden it.
    RecieveMapInfo(shown);
}

std::vector<uint8_t> EnableObjectsPerPlayer::GetData() { return shown; }

/// Applies the host's selection. The host sends it repeatedly, so this function ignores a selection that is already
/// known. Otherwise, objects that were hidden in the meantime would appear again.
void EnableObjectsPerPlayer::SetData(const std::vector<uint8_t>& data) {
    if (get_m_NetworkControl() || data == shown) return;
    shown = data;
    RecieveMapInfo(data);
}

void EnableObjectsPerPlayer::RecieveMapInfo(const std::vector<uint8_t>& data) {
    if (data.size() != 4) return;
    size_t length = get_object()->get_name().size();
    if (data[0] != length)
        return engine::Log::Error("The Name Length Does Not Match On This Mapinfo object, got: {} Excpecting: {}",
                                  data[0], length);
    // Indexes outside the list are skipped. Nothing is hidden here; Start does that.
    for (size_t i = 1; i < data.size(); ++i)
        if (data[i] < objects.size() && objects[data[i]]) objects[data[i]]->SetActive(true);
}

void EnableObject::Start() {
    if (createPlayer) StartRoutine(CreatePlayer());
    // Both routines wait at the same time, so delay doesn't add to delayTime.
    StartRoutine(EnableObj());
}

Routine EnableObject::CreatePlayer() {
    co_await RealSeconds{delayTime};
    Corvale::ISceneManager::Get().CreateMainPlayer();
}

Routine EnableObject::EnableObj() {
    co_await RealSeconds{delay};
    if (go) go->SetActive(true);
}

bool DisableIfPlayed::hasPlayed = false;

void DisableIfPlayed::Start() {
    if (!hasPlayed) return;
    get_object()->SetActive(false);
    if (auto music = Scene::FindFirst<MusicHandler>()) music->StartMusic();
}

// Set when the intro object is switched off, so that Start finds it on the next load.
void DisableIfPlayed::Disabled() { hasPlayed = true; }

}  // namespace brawl
