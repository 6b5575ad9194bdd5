#pragma once
#include "engine/scene/Original.h"
#include "game/Engine.h"
#include "game/framework/boot/EventManager.h"

namespace brawl {

class Controller;

/// Adds computer-controlled fighters to the arena, either in waves, or whenever fewer than "specificNumber" are alive.
class HoardHandler : public Component {
public:
    /// The templates of the fighters in one wave, in the order in which the fighters appear.
    struct Wave {
        std::vector<engine::Original> units;
    };

    std::vector<Wave> unitWaves;
    Ref<SceneObject> character;  ///< template of the fighters; empty at the start of a match, see Start
    Ref<Material> mat;           ///< color of the fighters
    int CurrentWave = 0;
    bool waves = false;      ///< true: a new wave starts when all fighters of the last one are dead
    int specificNumber = 0;  ///< minimum number of living fighters; missing ones are added one by one
    std::vector<Ref<Controller>> charactersAlive;
    Vector3 spawn;
    Vector3 randomSpawn;                 ///< the largest random distance from "spawn" on each axis
    int numberOfUnitsToSpawnOnCall = 1;  ///< not used
    int waveUnits = 1;                   ///< number of fighters that StartWave adds

    void Start() override;
    void Update() override;
    void Destroyed() override;

    /// Adds "waveUnits" fighters that are copied from "character".
    void StartWave();
    /// Starts the next wave in unitWaves. When the last wave has been reached, further calls repeat it.
    void Spawn();
    void SpawnAI(Ref<SceneObject> unit);
    void AddToHorde(Ref<Controller> fighter);
    void RemoveAI(Ref<Controller> unit);

private:
    /// Returns an event handler that calls OnCharacterMaterialChange. Subscribing and unsubscribing both need it.
    EventHandler CreateMaterialChangeEventHandler();
    void OnCharacterMaterialChange();
    Routine SpawnUnits(std::vector<Ref<SceneObject>> units);

    bool IsWaitingForNewFighter() const;

    bool isReady = false;  // whether the first fighter of the match has got its color, see Start
    double lastOnlineSpawnTime = -1;
};

}  // namespace brawl
