/*
 * Spawns computer-controlled fighters and keeps a list of those alive. An event handler waits for
 * the template, and after that Update compares the list with the goal and starts a wave or adds a
 * single fighter. Both ways, and Spawn with its prepared waves, lead to SpawnAI. AddToHorde then
 * sets up the fighter and enters it in charactersAlive. RemoveAI takes it out again, which lets
 * Update fill the gap.
 */
#include "game/fighter/opponents/HoardHandler.h"

#include <algorithm>

#include "game/fighter/core/CharacterInformation.h"
#include "game/fighter/core/CharacterPrefab.h"
#include "game/fighter/core/Controller.h"
#include "game/framework/boot/CharacterEvents.h"
#include "game/framework/boot/EventComponent.h"
#include "game/framework/boot/GameEntry.h"
#include "game/match/maps/MapInfo.h"
#include "game/netplay/MatchmakingHandler.h"
#include "game/netplay/MultiplayerManager.h"

namespace brawl {

using GameRuntime::CharacterMaterialChangeEventArgs;

/// Waits until the first fighter of the match gets its color. By then, the scripts have set the template from which
/// fighters are copied.
void HoardHandler::Start() {
    character = nullptr;
    if (GameEntry::Event)
        GameEntry::Event->Subscribe(CharacterMaterialChangeEventArgs::get_EventID(),
                                    CreateMaterialChangeEventHandler());
}

EventHandler HoardHandler::CreateMaterialChangeEventHandler() {
    return {this, "HoardHandler", [this](Ref<Object>, EventArguments) { OnCharacterMaterialChange(); }};
}

void HoardHandler::Destroyed() {
    if (GameEntry::Event)
        GameEntry::Event->Unsubscribe(CharacterMaterialChangeEventArgs::get_EventID(),
                                      CreateMaterialChangeEventHandler());
}

void HoardHandler::OnCharacterMaterialChange() {
    // Unsubscribes first, because later color changes must not start another wave.
    GameEntry::Event->Unsubscribe(CharacterMaterialChangeEventArgs::get_EventID(), CreateMaterialChangeEventHandler());
    character = CharacterPrefab::get_Prefab();
    isReady = true;
    if (waves && character) StartWave();
}

void HoardHandler::Update() {
    if (isReady && !character) character = CharacterPrefab::get_Prefab();  // the file of the template has changed
    if (!character) return;
    // Remove fighters that were destroyed together with their arena.
    std::erase_if(charactersAlive, [](const Ref<Controller>& unit) { return !unit; });
    if (waves && charactersAlive.empty() && !IsWaitingForNewFighter()) StartWave();
    int aliveCount = static_cast<int>(charactersAlive.size());
    // Adds at most one fighter per call. Offline, with 1 alive and specificNumber = 3, two
    // successive updates fill the gap. Online, a wait of one second follows each new fighter.
    if (aliveCount < specificNumber && MapInfo::canSpawnBots && !IsWaitingForNewFighter()) SpawnAI(character);
}

void HoardHandler::StartWave() {
    // Without the lower limit of 0, a negative waveUnits would turn into a huge unsigned size.
    StartRoutine(SpawnUnits(std::vector<Ref<SceneObject>>(std::max(waveUnits, 0), character)));
    ++CurrentWave;
}

void HoardHandler::Spawn() {
    // With no waves, this is -1, so the check below returns before unitWaves is accessed. The cast
    // comes before the subtraction because an unsigned 0 - 1 would wrap around.
    int lastWave = static_cast<int>(unitWaves.size()) - 1;
    if (CurrentWave > lastWave) return;
    const std::vector<engine::Original>& units = unitWaves[CurrentWave].units;
    StartRoutine(SpawnUnits({units.begin(), units.end()}));
    if (CurrentWave < lastWave) ++CurrentWave;
}

Routine HoardHandler::SpawnUnits(std::vector<Ref<SceneObject>> units) {
    for (const Ref<SceneObject>& unit : units) {
        SpawnAI(unit);
        co_await Seconds{0.1f};
    }
}

void HoardHandler::SpawnAI(Ref<SceneObject> unit) {
    auto getRandomOffset = [](float maxOffset) { return Random::Range(-maxOffset, maxOffset); };
    float x = getRandomOffset(randomSpawn.x), y = getRandomOffset(randomSpawn.y), z = getRandomOffset(randomSpawn.z);
    Vector3 position = spawn + Vector3(x, y, z);
    // Starts the wait in IsWaitingForNewFighter. An offline match leaves the initial -1, which
    // causes no wait: even at time 0, 0 - (-1) = 1 isn't less than 1.
    if (MatchmakingHandler::get_IsNetworkMatch()) lastOnlineSpawnTime = Time::get_time();
    if (Ref<SceneObject> fighter = MultiplayerManager::CreateOnAllDevices(unit, position, {}, true))
        AddToHorde(fighter->GetComponent<Controller>());
}

/// Returns whether a new fighter may be missing in charactersAlive, because online matches add it with a short delay.
/// Update waits for this fighter. Otherwise it would create too many.
bool HoardHandler::IsWaitingForNewFighter() const { return Time::get_time() - lastOnlineSpawnTime < 1; }

void HoardHandler::AddToHorde(Ref<Controller> fighter) {
    if (mat) fighter->GetComponent<CharacterInformation>()->SetCharMaterial(mat);
    fighter->isAI = true;
    fighter->playerID = -1;
    fighter->SetCollision(true);
    fighter->HandOverToAI();
    charactersAlive.push_back(fighter);
}

// Does nothing if the fighter isn't in the list, so a second call for the same fighter has no
// effect.
void HoardHandler::RemoveAI(Ref<Controller> unit) { std::erase(charactersAlive, unit); }

}  // namespace brawl
