#pragma once
#include "engine/scene/Original.h"
#include "game/Engine.h"

namespace brawl {

/// Makes one copy after another while people fight.
class ObjectSpawner : public Component {
public:
    engine::Original objectToSpawn;
    float startDelay = 0;   ///< seconds until the first one
    float rate = 0;         ///< seconds between two
    float addedRandom = 0;  ///< up to so many seconds more, each time
    int allowedSpawns = 9999;
    bool m_SyncPosition = false;  ///< online, the host tells where it is

    void Start() override;
    void Update() override;

private:
    void Spawn();

    float counter = 0;
    bool is_first_spwan = true;
};

}  // namespace brawl
