#pragma once
#include "engine/scene/Original.h"
#include "game/Engine.h"

namespace brawl {

/// Creates copies of an object at regular intervals, during a fight and in the home scene.
class ObjectSpawner : public Component {
public:
    engine::Original objectToSpawn;
    float startDelay = 0;   ///< seconds until the first copy
    float rate = 0;         ///< seconds between two copies
    float addedRandom = 0;  ///< maximum number of random seconds that are added each time
    int allowedSpawns = 9999;
    bool m_SyncPosition = false;  ///< true: in online matches, the host sends the positions of the copies

    void Start() override;
    void Update() override;

private:
    void Spawn();

    float counter = 0;
    bool is_first_spwan = true;
};

}  // namespace brawl
