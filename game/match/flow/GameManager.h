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

/// The running match: who is alive, who killed whom, which map is played, what falls from the sky. It stands on the
/// root of the match scene, and the scripts drive it: they say when a round is over (`AllButOnePlayersDied`), and are
/// asked in turn to bring the next map (`ChangeFightScene`).
class SCRIPT GameManager : public Component {
public:
    SCRIPT static int playersBeingMoved;
    SCRIPT static bool inFight;
    SCRIPT static bool stillInMenu;  ///< at home, before the match; the scripts clear it
    SCRIPT static Ref<GameManager> get_Instance();

    // --- Fighters, see GameManagerPlayers.cpp
    SCRIPT int RealivePlayerMaxHp = 150;               ///< what the rule `GetCharHP` is offered
    SCRIPT std::vector<Ref<Controller>> playersAlive;  ///< may hold empty entries
    SCRIPT Ref<Controller> get_LastWinner();
    SCRIPT void set_LastWinner(Ref<Controller> to);
    SCRIPT std::vector<std::shared_ptr<CharacterActions>> get_SavedDevicesForNetwork();

    // --- Maps, see GameManagerMaps.cpp
    SCRIPT Ref<CodeStateAnimation> mapAnimation;  ///< takes the view from one map to the next; state 1 = it leaves
    SCRIPT Ref<MapInfo> currentMapInfo;           ///< the scripts tell which map is played
    SCRIPT Ref<MapInfo> oldMap;                   ///< the one that leaves next
    SCRIPT Ref<SceneObject> mapHolder;
    SCRIPT std::shared_ptr<MapWrapper> lastMapNumber;  ///< the map in play; the scripts tell that, too
    SCRIPT int numberOfMaps = 0;                       ///< built-in ones
    SCRIPT Ref<LevelSelection> levelSelector;
    SCRIPT Curve movePlayerCurve;  ///< the way to the podium
    SCRIPT float movePlayerTime = 1;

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
    SCRIPT Ref<engine::Text> winText;  ///< the winner's banner
    SCRIPT std::vector<Ref<AudioClip>> winClips;
    Ref<CodeStateAnimation> mWaitTextAnimator;  ///< "waiting for others", shown in state 1
    SCRIPT bool IsNeedNetwork = true;
    SCRIPT float matchTime = 0;  ///< seconds of fight in this round
    SCRIPT bool m_dend = false, testing = false;
    SCRIPT Ref<engine::InputField> chatInputField;
    SCRIPT std::vector<Ref<SceneObject>> enableOnStart, disableOnStart;  ///< of every map
    SCRIPT CallbackList<> OnMatchEnded;                                  ///< the next map is wanted while a fight runs

    void Created() override;
    void Start() override;
    void Update() override;

    // --- Rounds
    /// Slows the game to a standstill, then asks the scripts to change the scene. `bend` ends the match. A battle count
    /// that is no newer than that of a change under way is refused.
    SCRIPT void StartMatch(std::shared_ptr<MapWrapper> mapIndex, bool MovePlayers, bool bend, int battle_count);
    /// Ends a local round: honours the winner, and goes on to the next map.
    SCRIPT void AllButOnePlayersDied();
    SCRIPT void StartToFight();
    /// Takes the fighter off the living and credits whoever hurt it last. Ends no round.
    SCRIPT void KillPlayer(Ref<Controller> playerToKill);
    /// Three, two, one. Game time stands still for so many real seconds; an empty tip reads "Fight".
    SCRIPT void StartCountDown(float downtime, std::string tip);
    SCRIPT void SetFightCountDownCallback(Callback<> cb);
    /// Back home, from wherever the match is.
    SCRIPT void RestartGame();
    SCRIPT std::shared_ptr<MapWrapper> GetCurrentMap();
    SCRIPT bool IsInLobby();
    SCRIPT std::shared_ptr<MapWrapper> GetNextLevel();
    SCRIPT std::shared_ptr<MapWrapper> GetLevelByBattleCount(int battle_count, bool use_backup_map);
    // --- Online rounds, see GameManagerOnline.cpp
    /// The host goes on to the next map, and everybody with it.
    SCRIPT void ChangeMap(int winner);
    SCRIPT void NetworkAllPlayersDiedButOne(std::shared_ptr<MapWrapper> newlevel, int winner, bool bend,
                                            int battle_count);
    /// This device is ready to fight on the new map; the countdown begins when all are.
    SCRIPT void ArriveOnline();
    /// By the player's slot; 255 = nobody.
    SCRIPT void ShowWinnerText(int winner_idx, bool bend);

    // --- Who takes part
    /// Counts the living anew; for a new map everybody lives again.
    SCRIPT void ReviveAllPlayers(bool newMap);
    SCRIPT void RevivePlayer(Ref<Controller> playerToRevive);  ///< counts one more among the living
    SCRIPT void Revive(Ref<Controller> player);                ///< lets somebody dead get up
    SCRIPT void RemovePlayer(Ref<Controller> player);
    SCRIPT int GetPlayersAlive();
    SCRIPT void KillAllPlayers();
    /// Destroys all fighters and returns how many places there were.
    SCRIPT int KillAllPlayers(bool network);
    /// From now on those of the list live that are driven here.
    SCRIPT void KillAllPlayers(std::vector<Ref<Controller>> playersToCheck);
    SCRIPT void DisableAllPlayers();
    // After an online match, everybody here keeps their device for the next one.
    SCRIPT void SaveDevicesForNextGame(std::vector<Ref<Controller>> players);
    SCRIPT std::shared_ptr<CharacterActions> GetNextSavedDeviceForNetwork();

    // --- Maps that come and go
    SCRIPT void LoadMapCourotine(std::shared_ptr<MapWrapper> map, bool is_home);
    /// The map in play leaves the picture, and is gone a second later.
    SCRIPT void RemoveCurrentMap();
    SCRIPT void OpenResultScene();
    /// Everybody to the podium, an object named "Rank"; the scripts say who stands where.
    SCRIPT void SetRankPlayerPos();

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
    void EnableObjects();
    void Honour(const Ref<Controller>& winner);
    Routine StartMapSequence(std::shared_ptr<MapWrapper> mapIndex, bool MovePlayers, bool bend, int battle_count);
    Routine FightCountDown(float downtime, std::string tip);
    Routine WaitForOthers();
    Routine StartCountdownAfterSeconds(float seconds);

    void LetWeaponsFall();
    bool ParseWeaponNumber(const std::string& name, int& ret);

    void DissarmPlayers();
    std::shared_ptr<CharacterActions> GetDefaultBindings();

    Routine LoadMap(std::shared_ptr<MapWrapper> mapIndex, bool is_home);
    void OnLevelFinishedLoading();
    void TakeOverMapSettings();
    void ThrowMenuMapAway();
    void StepAside(const MapWrapper& map);
    Routine RemoveMap(std::shared_ptr<MapWrapper> mapIndex);
    Routine PrepareMapForTravel(Ref<SceneObject> map, bool comingIn);
    Routine MovePlayer(Ref<Rigidbody> player, Vector3 targetPosition, bool end);
    Routine ReturnMainScene();

    Ref<HoardHandler> hoardHandler;
    Ref<Crown> crown;
    Ref<Vicotory> vicotory;
    Ref<CountDown> mCountDownHandler;
    Ref<Controller> lastWinner;
    std::vector<std::shared_ptr<CharacterActions>> mSavedDevicesForNetwork;
    std::vector<Ref<Rigidbody>> mSpawnedWeapons;  // dropped by this device
    bool spawnedLastWeaponOnLeftSide = false;
    float secondsBeforeSuddendeath = 0;  // of fight, before the horde begins to grow
    Routine mStartMapSeqCo;              // the change of maps under way
    int mStartMapSeqBattleCount = std::numeric_limits<int>::min();
    Routine mOpening, mCountDown;  // of the next fight: until all are there, and three, two, one
    bool isLoading = false;
    bool needToOpenRankScene = false;
};

}  // namespace brawl
