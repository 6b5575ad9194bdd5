#pragma once
#include "engine/scene/Original.h"
#include "game/Engine.h"
#include "game/framework/boot/EventManager.h"

namespace brawl {

class Controller;

/// Brings computer fighters into the arena: in waves, or so that never fewer than a number of them live.
class HoardHandler : public Component {
public:
    /// The fighters of one scripted wave, in order.
    struct Wave {
        std::vector<engine::Original> units;
    };

    std::vector<Wave> unitWaves;
    Ref<SceneObject> character;  ///< the usual fighter, from the moment when the first one was coloured
    Ref<Material> mat;
    int CurrentWave = 0;
    bool waves = false;  ///< a new one as soon as nobody of the last is left
    int specificNumber = 0;
    std::vector<Ref<Controller>> charactersAlive;
    Vector3 spawn;
    Vector3 randomSpawn;  ///< this far from there at most, on each axis
    int numberOfUnitsToSpawnOnCall = 1;
    int waveUnits = 1;

    void Start() override;
    void Update() override;
    void Destroyed() override;

    void StartWave();
    /// The next scripted wave; the last one repeats.
    void Spawn();
    void SpawnAI(Ref<SceneObject> unit);
    /// Makes a fighter one of the horde.
    void Enlist(Ref<Controller> fighter);
    void RemoveAI(Ref<Controller> unit);

private:
    EventHandler MakeHandler();
    void OnCharacterMaterialChange();
    Routine SpawnUnits(std::vector<Ref<SceneObject>> units);

    void CallOnline(Ref<SceneObject> unit, Vector3 place);

    float lastCall = -1;
};

}  // namespace brawl
