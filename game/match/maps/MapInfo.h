#pragma once
#include "game/Engine.h"

namespace brawl {

/// Stands on the root of every map and tells the match what the map allows.
class SCRIPT MapInfo : public Component {
public:
    SCRIPT static bool canSpawnBots;  ///< what the map that came last says

    SCRIPT std::vector<Ref<SceneObject>> spawnPoints;  ///< where fighters begin; empty = the children of "spawns"
    SCRIPT bool dontFollowTheSwoosher = true;          ///< otherwise the map travels with the carrier, `Maps`
    SCRIPT bool dontSpawnItems = false;                ///< no weapons fall
    SCRIPT bool dontSpawnBots = false;                 ///< no horde comes
    SCRIPT float extraWeaponSpawnTime = 0;             ///< seconds more between weapons
    SCRIPT Ref<AudioClip> mapMusic;
    SCRIPT std::vector<std::string> metaData;  ///< the map's name, and a piece of advice

    void Created() override;
    void Start() override;
    void LateUpdate() override;
};

/// Carries the maps that come and go.
class Maps : public Component {
public:
    static Vector3 myGlobalPosition;
    void Update() override;
};

}  // namespace brawl
