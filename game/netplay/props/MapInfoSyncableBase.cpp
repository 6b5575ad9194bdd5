/*
 * Registers an arena object with the multiplayer manager under its start position in an online
 * match, then hands it to that manager at a fixed interval while this device is the host.
 */
#include "game/netplay/props/MapInfoSyncableBase.h"

#include "game/netplay/MatchmakingHandler.h"
#include "game/netplay/MultiplayerManager.h"

namespace brawl {

Ref<MultiplayerManager> MapInfoSyncableBase::m_NetworkManager;

bool MapInfoSyncableBase::get_m_NetworkControl() {
    return MatchmakingHandler::get_IsNetworkMatch() && MultiplayerManager::get_IsServer();
}

void MapInfoSyncableBase::Created() {
    Vector3 position = get_object()->get_position();
    m_StartPos = Vector2(position.y, position.z);
    if (!MatchmakingHandler::get_IsNetworkMatch()) return;
    // Seconds between two sends: 5 per second give 0.2. Later changes of the rate have no effect.
    m_SendRate = 1 / m_SendRatePerSecond;
    m_NetworkManager = MultiplayerManager::get_Instance();
    m_NetworkManager->AddMapDataObject(m_StartPos, this);
}

void MapInfoSyncableBase::Update() {
    if (!get_m_NetworkControl()) return;
    m_CurrentSendTickCount += Time::get_unscaledDeltaTime();
    if (!Time::Reached(m_CurrentSendTickCount, m_SendRate)) return;
    SendNewStatePackage();
    // Drops the overshoot, so a long frame causes one send, not several.
    m_CurrentSendTickCount = 0;
}

Vector2 MapInfoSyncableBase::GetStartPos() { return m_StartPos; }
void MapInfoSyncableBase::SendNewStatePackage() {
    if (m_NetworkManager) m_NetworkManager->SyncMapData(this);
}

}  // namespace brawl
