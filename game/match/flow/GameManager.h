#pragma once
#include "game/Engine.h"

namespace brawl::engine {
class InputField;
class Template;
class Text;
}  // namespace brawl::engine

namespace brawl {

class CharacterActions;
class CodeStateAnimation;
class Controller;
class CountDown;
class Crown;
class HoardHandler;
class LevelSelection;
class MapInfo;
class MapWrapper;
class Vicotory;

/// Controls the running match: tracks which fighters are alive, counts kills, changes maps, and drops weapons. This
/// component belongs to the root object of the match scene.
///
/// The rules are defined by scripts. They call AllButOnePlayersDied when a round is over. This class then calls the
/// script function ChangeFightScene, which loads the next map.
class SCRIPT GameManager : public Component {
public:
    SCRIPT static int playersBeingMoved;  ///< how many fighters were moved to the podium since the last return home
    SCRIPT static bool inFight;           ///< true during a fight, until the change to the next map begins
    SCRIPT static bool stillInMenu;       ///< false during a match; true in the home scene and in the level editor
    SCRIPT static Ref<GameManager> get_Instance();

    // --- Fighters, see GameManagerPlayers.cpp
    SCRIPT int RealivePlayerMaxHp = 150;  ///< health at the start of a round; GetCharHP in the scripts can change it
    SCRIPT std::vector<Ref<Controller>> playersAlive;  ///< can contain empty references
    SCRIPT Ref<Controller> get_LastWinner();
    SCRIPT void set_LastWinner(Ref<Controller> to);

    // --- Maps, see GameManagerMaps.cpp

    /// The animation that moves the camera from one map to the next. Setting its field "state1" to true starts it.
    SCRIPT Ref<CodeStateAnimation> mapAnimation;
    SCRIPT Ref<MapInfo> currentMapInfo;  ///< set by the scripts
    SCRIPT Ref<MapInfo> oldMap;          ///< the map that will be removed next
    SCRIPT Ref<SceneObject> mapHolder;
    SCRIPT std::shared_ptr<MapWrapper> lastMapNumber;  ///< the current map; set by the scripts
    SCRIPT int numberOfMaps = 0;                       ///< number of built-in maps, plus one for the level editor
    SCRIPT Ref<LevelSelection> levelSelector;
    SCRIPT Curve movePlayerCurve;  ///< how a fighter moves to the podium
    SCRIPT float movePlayerTime = 1;

    // --- Weapons that fall from the sky
    SCRIPT std::vector<Ref<engine::Template>> weapons, weaponsT2, weaponsT3, weaponSpeciaTier;  ///< one list per tier
    SCRIPT std::vector<Ref<engine::Template>> GodWeapons, poolRanged, poolMeele, poolSniper, poolHandguns,
        poolExplosive, poolSnakes, poolLava;
    SCRIPT float randomWeaponCounter = 99;  ///< seconds until the next weapon falls; only counts down during a fight
    /// Maximum (exclusive) and minimum number of seconds until the first weapon of a fight falls.
    SCRIPT int randomWeaponMaxSec = 5, randomWeaponMinSec = 0;
    /// Maximum (exclusive) and minimum number of seconds between two later weapons.
    SCRIPT int secondRandomWeaponMaxSec = 7, secondRandomWeaponMinSec = 5;
    SCRIPT float extraSpawnWeaponTime = 0;  ///< additional seconds between weapons; set by the map
    SCRIPT int spawnedWeaponMaxCount = 8;   ///< in an online match, no more weapons fall while this many lie around
    SCRIPT bool dontSpawnItems = true;      ///< true: no weapons fall; set by the map
    SCRIPT std::vector<Ref<Rigidbody>> get_SpawnedWeapons();

    // --- Other fields
    SCRIPT Ref<engine::Text> winText;  ///< the banner that announces the winner
    SCRIPT std::vector<Ref<AudioClip>> winClips;
    Ref<CodeStateAnimation> mWaitTextAnimator;  ///< shows "waiting for others" while "state1" is true
    SCRIPT bool IsNeedNetwork = true;
    SCRIPT float matchTime = 0;                   ///< seconds since the fight began
    SCRIPT bool m_dend = false, testing = false;  ///< for scripts; the game itself doesn't use them
    SCRIPT Ref<engine::InputField> chatInputField;
    SCRIPT std::vector<Ref<SceneObject>> enableOnStart, disableOnStart;  ///< switched on or off by StartMatch
    SCRIPT CallbackList<> OnMatchEnded;  ///< called when a fight ends because the next map starts

    void Created() override;
    void Start() override;
    void Update() override;

    // --- Rounds

    /// Changes to the next map. First, the game slows down to a standstill. Then, the script function ChangeFightScene
    /// is called. "bend" is true if the match is over.
    ///
    /// Each call also counts a win for "LastWinner". While the map is already being changed, another call starts a new
    /// change only if its "battle_count" is higher than that of the call before.
    SCRIPT void StartMatch(std::shared_ptr<MapWrapper> mapIndex, bool MovePlayers, bool bend, int battle_count);
    /// Ends a round of a local match: announces the winner, and changes to the next map.
    SCRIPT void AllButOnePlayersDied();
    /// Removes a fighter from playersAlive. The last fighter that hurt it gets the kill. This doesn't end the round.
    SCRIPT void KillPlayer(Ref<Controller> playerToKill);
    /// Shows the countdown, and stops game time for "downtime" real seconds. If "tip" isn't empty, it is shown at the
    /// end instead of the word "Fight".
    SCRIPT void StartCountDown(float downtime, std::string tip);
    SCRIPT void SetFightCountDownCallback(Callback<> cb);
    /// Ends the match and returns to the home scene.
    SCRIPT void RestartGame();
    SCRIPT std::shared_ptr<MapWrapper> GetCurrentMap();
    SCRIPT std::shared_ptr<MapWrapper> GetNextLevel();

    // --- Online rounds, see GameManagerOnline.cpp

    /// Starts the next map on all devices. Only the host may call this.
    SCRIPT void ChangeMap(int winner);
    SCRIPT void NetworkAllPlayersDiedButOne(std::shared_ptr<MapWrapper> newlevel, int winner, bool bend,
                                            int battle_count);
    /// Notifies the other devices that this one is ready for the fight on the new map. The countdown starts when all
    /// devices are ready, or after 3.5 seconds.
    SCRIPT void StartFightWhenAllReady();
    /// Announces the winner. "winner_idx" is the player's slot, or Protocol::kNobody.
    SCRIPT void ShowWinnerText(int winner_idx, bool bend);

    // --- Players

    /// Updates the list of living fighters. If "newMap" is true, all fighters are revived first.
    SCRIPT void ReviveAllPlayers(bool newMap);
    SCRIPT void RevivePlayer(Ref<Controller> playerToRevive);  ///< adds a fighter to playersAlive
    SCRIPT void ReviveWithFullHealth(Ref<Controller> player);  ///< revives a defeated fighter
    SCRIPT void RemovePlayer(Ref<Controller> player);
    SCRIPT int GetPlayersAlive();

    // --- Loading and removing maps
    SCRIPT void LoadMapCourotine(std::shared_ptr<MapWrapper> map, bool is_home);
    /// Moves the current map out of view, and destroys it one second later. If "stillInMenu" is true, destroys it
    /// immediately.
    SCRIPT void RemoveCurrentMap();
    /// Moves all fighters to the podium, the object named "Rank". The scripts determine the place of each fighter.
    SCRIPT void SetRankPlayerPos();

    // --- Weapons that fall from the sky, see GameManagerDrops.cpp
    void SpawnRandomWeapon();
    SCRIPT void DropMultipleWeapon(int random_weapon_count, bool is_repeat);
    /// Drops a weapon and returns its number, or -1 if there is none. If "weaponId" is negative, the weapon is random.
    SCRIPT int DropOneWeapon(Vector3 spawnPoint, int weaponId, Ref<SceneObject> actualWeapon);

    // --- Only for external scripts and patches
    SCRIPT void StartToFight();  ///< does the same as AllButOnePlayersDied
    SCRIPT bool IsInLobby();
    /// Does the same as GetNextLevel, but also passes the number of the battle to the scripts that choose the map.
    SCRIPT std::shared_ptr<MapWrapper> GetLevelByBattleCount(int battle_count, bool use_backup_map);
    SCRIPT void KillAllPlayers();
    /// Destroys all fighters and returns the number of player slots.
    SCRIPT int KillAllPlayers(bool network);
    /// Replaces the list of living fighters by those in "playersToCheck" that this device controls. Despite its name,
    /// this function kills nobody.
    SCRIPT void KillAllPlayers(std::vector<Ref<Controller>> playersToCheck);
    SCRIPT void DisableAllPlayers();
    SCRIPT void OpenResultScene();

    /// Stores the input devices of all local players, so that the players can use them again in the next online match.
    SCRIPT void SaveDevicesForNextGame(std::vector<Ref<Controller>> players);
    SCRIPT std::vector<std::shared_ptr<CharacterActions>> get_SavedDevicesForNetwork();
    SCRIPT std::shared_ptr<CharacterActions> GetNextSavedDeviceForNetwork();

    SCRIPT Ref<engine::Template> FindWeaponByIndex(int weaponIndex);
    /// Returns the position of a weapon in the lists "weapons", "weaponsT2" and "weaponsT3", counted through all three.
    /// Returns 255 if they don't contain the weapon.
    SCRIPT uint8_t FindWeaponIdByName(const std::string& weaponName);
    SCRIPT Ref<engine::Template> GetWeaponWithIndexAndOverFlow(uint8_t weaponID);

private:
    void EnableObjects();
    void ShowWinnerBanner(const Ref<Controller>& winner);
    Routine SlowTimeAndChangeMap(std::shared_ptr<MapWrapper> nextMap, bool movePlayers, bool isMatchOver,
                                 int battleCount);
    Routine RunFightCountDown(float seconds, std::string tip);
    Routine WaitForRemotePlayers();
    Routine StartCountdownAfterSeconds(float seconds);

    void UpdateWeaponDropTimer();
    bool ParseWeaponNumber(const std::string& name, int& number);

    void DissarmPlayers();
    std::shared_ptr<CharacterActions> GetDefaultBindings();

    Routine LoadMap(std::shared_ptr<MapWrapper> mapIndex, bool is_home);
    void OnLevelFinishedLoading();
    void ApplyMapSettings();
    void RemoveHomeSceneMap();
    void MoveOldMapAndFightersAside(const MapWrapper& previousMap);
    Routine RemoveMap(std::shared_ptr<MapWrapper> mapIndex);
    Routine PrepareMapForTravel(Ref<SceneObject> map, bool comingIn);
    Routine MovePlayer(Ref<Rigidbody> player, Vector3 targetPosition, bool end);
    Routine ReturnMainScene();

    static Ref<GameManager> instance;
    Ref<HoardHandler> hoardHandler;
    Ref<Crown> crown;
    Ref<Vicotory> vicotory;
    Ref<CountDown> mCountDownHandler;
    Ref<Controller> lastWinner;
    std::vector<std::shared_ptr<CharacterActions>> mSavedDevicesForNetwork;
    std::vector<Ref<Rigidbody>> mSpawnedWeapons;  // the weapons that have fallen in an offline match
    bool spawnedLastWeaponOnLeftSide = false;
    // Seconds of a fight after which one more computer-controlled fighter appears every ten seconds.
    float secondsBeforeSuddendeath = 0;
    Routine mStartMapSeqCo;  // the current change of maps
    int mStartMapSeqBattleCount = std::numeric_limits<int>::min();
    // Routines that run before a fight. The first one waits until all devices are ready, and the second one shows the
    // countdown.
    Routine mReadinessRoutine, mCountDownRoutine;
    bool isLoading = false;
    bool needToOpenRankScene = false;
};

}  // namespace brawl
