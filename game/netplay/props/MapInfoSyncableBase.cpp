#include "game/netplay/props/MapInfoSyncableBase.h"

namespace brawl {

Ref<MultiplayerManager> MapInfoSyncableBase::m_NetworkManager;

bool MapInfoSyncableBase::get_m_NetworkControl() { return false; }

void MapInfoSyncableBase::Created() {
    Vector3 position = get_object()->get_position();
    m_StartPos = Vector2(position.y, position.z);
}

void MapInfoSyncableBase::Update() {}
Vector2 MapInfoSyncableBase::GetStartPos() { return m_StartPos; }
void MapInfoSyncableBase::SendNewStatePackage() {}

}  // namespace brawl
