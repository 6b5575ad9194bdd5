// Creates, picks up and drops weapons in an online match. One device sends a message. All devices, including the
// sender, apply the change when the relay forwards this message.
#include "engine/physics/ConstantForce.h"
#include "engine/physics/Rigidbody.h"
#include "game/arena/weapons/Weapon.h"
#include "game/arena/weapons/WeaponPickUp.h"
#include "game/arena/weapons/WeaponSelectionHandler.h"
#include "game/editor/level/ResourcesManager.h"
#include "game/fighter/combat/Fighting.h"
#include "game/fighter/core/CharacterStats.h"
#include "game/fighter/core/Controller.h"
#include "game/framework/boot/Log.h"
#include "game/framework/util/ObjectExtensions.h"
#include "game/netplay/MultiplayerManager.h"
#include "game/netplay/props/NetworkSyncableObject.h"
#include "game/netplay/wire/Cly2SvoRpc.h"
#include "game/netplay/wire/CompactValues.h"

namespace brawl {

// --- Creating weapon pick-ups

void MultiplayerManager::SpawnWeapon(int weaponId, Vector3 spawnPoint) {
    // A client only logs an error here and sends nothing, because the numbers for these weapons
    // come from the server's counters.
    if (!get_IsServer()) return Log::Error("Client Is Trying to call Server Functions, intended?");
    // Both numbers are taken before the lambda, so it puts the same pair in the message however
    // often SendToMatch calls it. Taking them inside could give one weapon different numbers on
    // different devices.
    int spawnId = GetNextWeaponSpawnID(), syncIndex = GetNextSyncableObjectSpawnID(false);
    SendToMatch([&](auto& rpc, int connection) {
        // The position loses its fraction towards zero: 7.9 becomes 7 and -2.6 becomes -2. The x
        // coordinate isn't sent, because OnWeaponSpawned creates the weapon at x = 0.
        rpc.WeaponSpawned(connection, weaponId, std::trunc(spawnPoint.y), std::trunc(spawnPoint.z), spawnId, syncIndex,
                          get_CurBattleCount());
    });
}

void MultiplayerManager::OnWeaponSpawned(int weaponIndex, float py, float pz, int spawnIndex, int syncIndex) {
    Ref<WeaponSelectionHandler> weaponHandler = Scene::FindFirst<WeaponSelectionHandler>();
    Ref<SceneObject> weaponTemplate = weaponHandler ? weaponHandler->GetWeaponById(weaponIndex) : nullptr;
    // Without a selection handler in the scene, or without a template for this id, nothing is
    // created or registered.
    if (!weaponTemplate) return;
    Ref<WeaponPickUp> weapon =
        CreateReceivedObject({weaponTemplate, nullptr}, Vector3(0, py, pz))->GetComponent<WeaponPickUp>();
    OnWeaponSpawned(weapon, spawnIndex, syncIndex, true);
}

// Registers an existing weapon object under its number. Spawned, dropped and preplaced weapons all
// come through here, and pick-ups later find them by that number.
void MultiplayerManager::OnWeaponSpawned(Ref<WeaponPickUp> weaponThatWasSpawned, int weaponSpawnID, int syncIndex,
                                         bool initSyncableObject) {
    Ref<WeaponPickUp> previous = mSpawnedWeapons.Find(weaponSpawnID);
    // A number may belong to one object only, so a different object that still holds it is
    // destroyed first. Registering the same object again leaves it alive.
    if (previous && previous->get_object() != weaponThatWasSpawned->get_object()) {
        Log::Error("Destroying Weapon With Id: {0} : {1}", std::to_string(weaponSpawnID),
                   previous->get_object()->get_name());
        Scene::Destroy(previous->get_object());
    }
    // The cast keeps 16 bits. The highest number in a client's range is 0xEFFF (see
    // OnPlayerRequestingWeaponDrop), so it fits. From 65536 on, the weapon's own index would
    // differ from its key in mSpawnedWeapons.
    weaponThatWasSpawned->InitNetwork(static_cast<uint16_t>(weaponSpawnID));
    mSpawnedWeapons.Add(weaponSpawnID, weaponThatWasSpawned);
    if (!initSyncableObject) return;
    constexpr float kFlightSeconds = 0.3f;
    auto prop = ObjectExtensions::FetchComponent<NetworkSyncableObject>(weaponThatWasSpawned->get_object());
    prop->InitNetworkIndex(syncIndex, false, kFlightSeconds);
    AddSyncableObject(syncIndex, prop);
}

// Numbers the weapons that are already part of the map. The message creates nothing; it only ties
// two numbers to the weapon at a given start position.
void MultiplayerManager::CheckForGroundWeapons() {
    if (!get_IsServer()) return;
    Log::Info("Checking for Ground Weapons(预放置在场景的武器)! Found: {0} Weapons!",
              std::to_string(mTempPreSpawnedWeapons.size()));
    for (const auto& [position, weapon] : mTempPreSpawnedWeapons) {
        // Skip weapons that were already picked up, and those that the previous host has numbered.
        if (!weapon || weapon->get_NetworkSpawnIndex() != 0) continue;
        int spawnId = GetNextWeaponSpawnID(), syncIndex = GetNextSyncableObjectSpawnID(true);
        SendToMatch([&, position = position](auto& rpc, int connection) {
            // Here y and z are passed on unrounded, unlike in SpawnWeapon, because the receiver
            // looks the weapon up by its exact position.
            rpc.GroundWeapoinInit(connection, position.y, position.z, spawnId, syncIndex, get_CurBattleCount());
        });
    }
}

void MultiplayerManager::OnGroundWeaponsInit(float posx, float posy, int spawnindex, int syncindex) {
    // posx holds the y and posy the z of the start position, in the order in which
    // CheckForGroundWeapons sent them.
    StartRoutine(WaitToGetWeapon(Vector2(posx, posy), spawnindex, syncindex));
}

/// Waits for the weapon at this position, because the map may still be loading.
Routine MultiplayerManager::WaitToGetWeapon(Vector2 position, int spawnindex, int syncindex) {
    // The parameters are taken by value because the coroutine outlives the call that started it. A
    // reference could dangle after the first wait.
    constexpr int kMaxSteps = 250;  // fixed steps: five seconds
    for (int step = 0; step < kMaxSteps; ++step) {
        auto found = mTempPreSpawnedWeapons.find(position);
        // An entry whose weapon is gone counts as not found, so the wait goes on until the steps
        // run out.
        if (found != mTempPreSpawnedWeapons.end() && found->second) {
            Log::Info("Initint (预放置） Ground weapon with index: {0}", std::to_string(syncindex));
            OnWeaponSpawned(found->second, spawnindex, syncindex, true);
            co_return;
        }
        co_await NextFixedStep{};
    }
    Log::Warning("Could Not Find GroundWeapon With Position（在该位置下没找到预放置的武器）: ({0}, {1})",
                 std::to_string(position.x), std::to_string(position.y));
}

// --- Picking up weapons

void MultiplayerManager::RequestWeaponPickUp(int weaponSpawnID, int playerIndex, int player_global_id) {
    // The server answers its own request directly, while a client has to send it. Either way, the
    // weapon changes hands only in OnWeaponWasPickedUp.
    if (get_IsServer()) return OnPlayerRequestingWeaponPickUp(playerIndex, weaponSpawnID);
    SendToMatch([&](auto& rpc, int) {
        rpc.ClientRequestingWeaponPickUp(player_global_id, playerIndex, weaponSpawnID, get_CurBattleCount());
    });
}

/// Gives the weapon to the first player who asks for it. Ignores other requests until all devices have received the
/// answer.
void MultiplayerManager::OnPlayerRequestingWeaponPickUp(int playerIndex, int weaponIndex) {
    if (playerIndex == Network::Protocol::kNobody) return;  // bosses and the horde can't take weapons in online matches
    Ref<WeaponPickUp> weapon = mSpawnedWeapons.Find(weaponIndex);
    // A weapon that was just picked up is usually missing here, since OnWeaponWasPickedUp removes
    // its number. A request at exactly the dead time is still refused.
    if (!weapon || Time::get_time() <= weapon->get_CurrentDeadTime()) return;
    constexpr float kMaxDelay = 3;  // seconds; enough for the way to the relay and back, even with a slow connection
    // The weapon stays in mSpawnedWeapons until the answer comes back, so this delay is what keeps
    // a second request from being granted meanwhile. A pick-up doesn't remove an unEnding weapon,
    // so a shorter delay lets the next player have it sooner.
    weapon->DelayBy(weapon->unEnding ? 0.5f : kMaxDelay);
    SendToMatch([&](auto& rpc, int connection) {
        rpc.WeaponPickUp(connection, playerIndex, weaponIndex, get_CurBattleCount());
    });
}

void MultiplayerManager::OnWeaponWasPickedUp(int playerIndex, int weaponSpawnIndex) {
    Ref<WeaponPickUp> weapon = mSpawnedWeapons.Find(weaponSpawnIndex);
    if (!weapon)
        return Log::Error("Failed To Get Weapon With Index: {0} This Should NOT Happen!同步的场景掉落的物体不存在",
                          std::to_string(weaponSpawnIndex));
    // The index is checked before it is used on m_Players. With an index out of range or an empty
    // slot, the weapon stays in the scene and keeps its number.
    bool isSlot = playerIndex >= 0 && playerIndex < static_cast<int>(m_Players.size());
    Ref<Controller> player = isSlot ? m_Players[playerIndex] : nullptr;
    if (!player) return;
    // The value -1 means that the weapon brings no movement ability.
    if (weapon->sendTheMovementAbility != -1) player->fighting->SetMovementAbility(weapon->sendTheMovementAbility);
    // Only the device that controls this fighter calls PickUpWeapon, while the ability and the
    // statistics are updated on all devices. The call has to come before Destroy, because it is
    // handed the weapon's object.
    if (player->get_HasControl()) player->fighting->PickUpWeapon(weapon->id, weapon->get_object());
    ++player->GetComponent<CharacterStats>()->weaponsPickedUp;
    if (weapon->unEnding) return;
    mSpawnedWeapons.Remove(weaponSpawnIndex);
    Scene::Destroy(weapon->get_object());
}

// --- Throwing and dropping weapons

void MultiplayerManager::OnPlayerThrowWeapon(int justDrop, int index, float posx, float posy, float rotx, float roty,
                                             float aimx, float aimy, int player_global_id) {
    // The throwing device takes both numbers itself and sends them along, instead of asking the
    // server first.
    int spawnId = GetNextWeaponSpawnID(), syncIndex = GetNextSyncableObjectSpawnID(false);
    SendToMatch([&](auto& rpc, int) {
        rpc.ThrowWeapon(player_global_id, justDrop, index, posx, posy, rotx, roty, aimx, aimy, spawnId, syncIndex,
                        get_CurBattleCount());
    });
}

/// Announces a dropped weapon. Each client chooses numbers from its own range, so that two clients never choose the
/// same number at the same moment.
void MultiplayerManager::OnPlayerRequestingWeaponDrop(int index, float posx, float posy, float rotx, float roty) {
    if (!get_IsServer()) {
        constexpr int kIdsPerClient = 0x3000;
        auto localPlayer = std::find_if(m_Players.begin(), m_Players.end(), [](const Ref<Controller>& player) {
            return player && player->get_HasControl();
        });
        // The player's slot selects the range. Slot 2 gives 2 * 0x3000 + 0x3000 = 0x9000, so its
        // range ends at 0xBFFF. The remainder limits the result to four ranges, from 0x3000 to
        // 0xEFFF, and leaves the numbers below 0x3000 out.
        int firstId = static_cast<int>(localPlayer - m_Players.begin()) % 4 * kIdsPerClient + kIdsPerClient;
        // A counter below the range jumps to its start, and one already inside keeps its value, so
        // repeated drops continue counting instead of starting over.
        mSpawnedWeaponsLastIdx = std::clamp(mSpawnedWeaponsLastIdx, firstId, firstId + kIdsPerClient - 1);
    }
    int spawnId = GetNextWeaponSpawnID();
    // A client reuses the spawn number as its sync index, so that this index also lies in its own
    // range. The server has a separate counter for it.
    int syncIndex = get_IsServer() ? GetNextSyncableObjectSpawnID(false) : spawnId;
    SendToMatch([&](auto& rpc, int connection) {
        rpc.WeaponDropped(connection, index, posx, posy, rotx, roty, spawnId, syncIndex, get_CurBattleCount());
    });
}

void MultiplayerManager::OnWeaponDropped(int weaponIndex, float posy, float posz, float roty, float rotz, int weaponid,
                                         int syncindex) {
    // This id is looked up in the ResourcesManager, not in the WeaponSelectionHandler as in
    // OnWeaponSpawned. It names the held weapon, whose weaponDrop is the template for the pick-up.
    Ref<SceneObject> weapon = LevelEditor::ResourcesManager::get_Instance()->GetObjectById(weaponIndex);
    if (!weapon)
        return Log::Warning("MultiplayerManager:OnWeaponDropped 武器不存在或不是有效武器 gun id为：{0}",
                            std::to_string(weaponIndex));
    // The rotation arrives as the y and z of a direction, which LookRotation turns into an
    // orientation.
    Ref<SceneObject> pickUp =
        CreateReceivedObject(weapon->GetComponent<Weapon>()->weaponDrop, FromHundredths(posy, posz),
                             Quaternion::LookRotation(FromHundredths(roty, rotz)));
    OnWeaponSpawned(pickUp->GetComponent<WeaponPickUp>(), weaponid, syncindex, true);
    if (Ref<ConstantForce> force = pickUp->GetComponent<ConstantForce>()) force->set_enabled(false);
    Ref<Rigidbody> body = pickUp->GetComponent<Rigidbody>();
    // The limit is raised before the torque below asks for a spin of 50, so that it leaves room
    // for it. VelocityChange ignores mass, so heavy and light weapons get the same upward speed.
    body->maxAngularVelocity = 100;
    body->AddForce(Vector3(0, 25, 0), engine::ForceMode::VelocityChange);
    body->AddTorque(Vector3(50, 0, 0), engine::ForceMode::VelocityChange);
}

}  // namespace brawl
