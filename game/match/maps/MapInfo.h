#pragma once
#include "game/Engine.h"

namespace brawl {

/// Describes a map: where fighters start, whether weapons fall, and whether extra bots join long rounds. This component
/// belongs to the root object of the map.
class SCRIPT MapInfo : public Component {
public:
    SCRIPT static bool canSpawnBots;  ///< false if no extra bots may join long rounds on the current map

    /// Objects at the positions where fighters start. If this is empty, the children of the object "spawns" are used.
    SCRIPT std::vector<Ref<SceneObject>> spawnPoints;
    SCRIPT bool dontFollowTheSwoosher = true;  ///< false: the map follows the position of the component Maps
    SCRIPT bool dontSpawnItems = false;        ///< true: no weapons fall
    SCRIPT bool dontSpawnBots = false;         ///< true: no extra bots join long rounds
    SCRIPT float extraWeaponSpawnTime = 0;     ///< additional seconds between weapons
    SCRIPT Ref<AudioClip> mapMusic;
    SCRIPT std::vector<std::string> metaData;  ///< the name of the map, and a hint for players

    /// Reads the "metaData" of an arena from the file of its scene. The list is empty if the file has none.
    SCRIPT static std::vector<std::string> ReadMetaData(const std::string& sceneName);

    void Created() override;
    void Start() override;
    void LateUpdate() override;
};

/// Stores the position of its object. Old maps follow this position while they move out of view.
class Maps : public Component {
public:
    static Vector3 myGlobalPosition;
    void Update() override;
};

}  // namespace brawl
