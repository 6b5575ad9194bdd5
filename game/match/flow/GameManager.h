#pragma once
#include "game/Engine.h"

namespace brawl::engine {
class InputField;
class Template;
class Text;
}  // namespace brawl::engine

namespace brawl {

class CodeStateAnimation;
class Controller;
class MapInfo;
class MapWrapper;

/// The running match: who is alive, who killed whom, which map is played, what falls from the sky.
class SCRIPT GameManager : public Component {
public:
    SCRIPT static int playersBeingMoved;
    SCRIPT static bool inFight;
    SCRIPT static bool stillInMenu;  ///< at home, before the match
    SCRIPT static Ref<GameManager> get_Instance();

    // --- Fighters
    SCRIPT int RealivePlayerMaxHp = 150;               ///< what the rule `GetCharHP` is offered
    SCRIPT std::vector<Ref<Controller>> playersAlive;  ///< may hold empty entries
    SCRIPT CallbackList<> OnMatchEnded;                ///< a new map is wanted while a fight runs

    // --- Maps
    SCRIPT Ref<CodeStateAnimation> mapAnimation;  ///< in state 1 the map leaves
    SCRIPT Ref<MapInfo> currentMapInfo;           ///< the scripts tell which map is played
    SCRIPT Ref<MapInfo> oldMap;                   ///< the one that leaves next
    SCRIPT Ref<SceneObject> mapHolder;
    SCRIPT std::shared_ptr<MapWrapper> lastMapNumber;  ///< the map in play
    SCRIPT int numberOfMaps = 0;                       ///< built-in ones

    // --- Weapons that fall
    SCRIPT std::vector<Ref<engine::Template>> weapons, weaponsT2, weaponsT3, weaponSpeciaTier;  ///< by their strength
    SCRIPT std::vector<Ref<engine::Template>> GodWeapons, poolRanged, poolMeele, poolSniper, poolHandguns,
        poolExplosive, poolSnakes, poolLava;
    SCRIPT float randomWeaponCounter = 99;  ///< seconds of fight until the next one
    SCRIPT int randomWeaponMaxSec = 5, randomWeaponMinSec = 0;
    SCRIPT int secondRandomWeaponMaxSec = 7, secondRandomWeaponMinSec = 5;  ///< all but the first
    SCRIPT float extraSpawnWeaponTime = 0;                                  ///< the map's
    SCRIPT int spawnedWeaponMaxCount = 8;                                   ///< lying around, online
    SCRIPT bool dontSpawnItems = true;                                      ///< the map's
    SCRIPT std::vector<Ref<Rigidbody>> get_SpawnedWeapons();

    // --- The rest
    SCRIPT Curve movePlayerCurve;  ///< the way to the podium
    SCRIPT float movePlayerTime = 1;
    SCRIPT Ref<engine::Text> winText;
    SCRIPT std::vector<Ref<AudioClip>> winClips;
    SCRIPT bool IsNeedNetwork = true;
    SCRIPT float matchTime = 0;  ///< seconds of fight in this round
    SCRIPT bool m_dend = false, testing = false;
    SCRIPT Ref<engine::InputField> chatInputField;
    SCRIPT std::vector<Ref<SceneObject>> enableOnStart, disableOnStart;  ///< of every map

    void Created() override;
    void Update() override;

    /// Takes the fighter off the living and credits whoever hurt it last.
    SCRIPT void KillPlayer(Ref<Controller> dying);
    /// Counts the living anew; for a new map everybody lives again.
    SCRIPT void ReviveAllPlayers(bool newMap);
    SCRIPT void RemovePlayer(Ref<Controller> player);
    SCRIPT int GetPlayersAlive();

    // --- Weapons that fall: GameManagerDrops.cpp
    void SpawnRandomWeapon();
    SCRIPT void DropMultipleWeapon(int random_weapon_count, bool is_repeat);
    /// Below 0 any weapon; returns which one.
    SCRIPT int DropOneWeapon(Vector3 spawnPoint, int weaponId, Ref<SceneObject> actualWeapon);
    SCRIPT Ref<engine::Template> FindWeaponByIndex(int weaponIndex);
    /// Counts through the tiers; 255: none.
    SCRIPT uint8_t FindWeaponIdByName(const std::string& weaponName);
    SCRIPT Ref<engine::Template> GetWeaponWithIndexAndOverFlow(uint8_t weaponID);

private:
    void LetWeaponsFall();
    bool ParseWeaponNumber(const std::string& name, int& ret);
    void Revive(Controller& player);

    std::vector<Ref<Rigidbody>> mSpawnedWeapons;  ///< dropped by this device
    bool spawnedLastWeaponOnLeftSide = false;
};

}  // namespace brawl
