#include "game/arena/props/SceneSetup.h"

#include "engine/console/Log.h"
#include "engine/physics/Rigidbody.h"
#include "game/arena/movers/Motions.h"
#include "game/framework/util/ObjectExtensions.h"
#include "game/match/flow/GameManager.h"
#include "game/match/maps/MapInfo.h"
#include "game/netplay/MatchmakingHandler.h"
#include "game/netplay/MultiplayerManager.h"

namespace brawl {

void SetRigidbodySettings::Start() {
    if (Ref<Rigidbody> rig = GetComponent<Rigidbody>()) rig->maxAngularVelocity = maxAngular;
}

void SetChildrenFree::Start() {
    if (!get_object()->get_parent() || allowForParent) SetFree();
}

void SetChildrenFree::SetFree() {
    for (int i = get_object()->get_childCount() - 1; i >= 0; --i) get_object()->GetChild(i)->set_parent(nullptr);
    Scene::Destroy(get_object());
}

void ShrinkOverTime::Start() { localScale = get_object()->get_localScale(); }

void ShrinkOverTime::Update() {
    counter -= Time::get_deltaTime() / secondsToShrink;
    get_object()->set_localScale(localScale * std::max(counter, 0.0f));
    if (counter < 0) Scene::Destroy(get_object());
}

void ScaleRandomGameObjects::Start() {
    gameman = GameManager::get_Instance();
    bool online = MatchmakingHandler::get_IsNetworkMatch();
    chance = online ? static_cast<uint64_t>(MultiplayerManager::get_CurBattleCount()) : Random::get_state();
}

void ScaleRandomGameObjects::Update() {
    counter += Time::get_deltaTime();
    if (!gameman || gameman->matchTime < 2) counter = 0;
    if (counter <= 0.3f || !gameman->currentMapInfo) return;
    counter = 0;
    uint64_t others = Random::get_state();
    Random::set_state(chance);
    PickOne();
    chance = Random::get_state();
    Random::set_state(others);
}

void ScaleRandomGameObjects::PickOne() {
    std::vector<Ref<SceneObject>> parts{gameman->currentMapInfo->get_object()};
    for (size_t i = 0; i < parts.size(); ++i)
        for (const Ref<SceneObject>& child : parts[i]->get_children())
            if (child->get_activeSelf()) parts.push_back(child);
    Ref<SceneObject> part = parts[Random::Whole(0, static_cast<int>(parts.size()))];
    part->AddComponent<Spin>()->spinVector.x = static_cast<float>(Random::Whole(-10, 10));
    part->AddComponent<Scaler>()->speed = Random::Range(-0.3f, 0.3f);
}

// --- Candidates

void EnableObjectsPerPlayer::Created() {
    MapInfoSyncableBase::Created();
    if (MatchmakingHandler::get_IsNetworkMatch()) get_object()->AddComponent<MapInfoOnlineTag>();
}

void EnableObjectsPerPlayer::Start() {
    for (const Ref<SceneObject>& candidate : objects) candidate->SetActive(false);
    if (objects.empty() || (MatchmakingHandler::get_IsNetworkMatch() && !get_m_NetworkControl())) return;
    shown = {static_cast<uint8_t>(get_object()->get_name().size())};
    while (shown.size() < 4) shown.push_back(static_cast<uint8_t>(Random::Whole(0, static_cast<int>(objects.size()))));
    RecieveMapInfo(shown);
}

std::vector<uint8_t> EnableObjectsPerPlayer::GetData() { return shown; }

void EnableObjectsPerPlayer::SetData(const std::vector<uint8_t>& data) {
    if (!get_m_NetworkControl()) RecieveMapInfo(data);
}

void EnableObjectsPerPlayer::RecieveMapInfo(const std::vector<uint8_t>& data) {
    if (data.size() != 4) return;
    size_t length = get_object()->get_name().size();
    if (data[0] != length)
        return engine::Log::Error("The Name Length Does Not Match On This Mapinfo object, got: {} Excpecting: {}",
                                  data[0], length);
    for (size_t i = 1; i < data.size(); ++i)
        if (data[i] < objects.size()) objects[data[i]]->SetActive(true);
}

}  // namespace brawl
