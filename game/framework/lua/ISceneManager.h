#pragma once
#include "engine/script/LuaValue.h"
#include "game/Engine.h"

namespace brawl {

class Controller;
class MapWrapper;

/// A fighter and its place on the podium. The winner has the place 0.
struct SCRIPT ControllerPosIdx {
    SCRIPT Ref<Controller> controller;
    SCRIPT int posIdx = 0;
};

/// Names for the cause of an attack, as the scripts use them.
struct RecordAttack {
    static constexpr const char *none = "none", *kill = "kill", *dropKill = "dropKill", *blackHole = "blackHole",
                                *laserRay = "laserRay", *snake = "snake", *lava = "lava", *explosion = "explosion",
                                *spike = "spike", *throwWeapon = "throwWeapon";
};

/// Special weapon ids for attacks without a weapon.
struct SCRIPT CommonDefinition {
    SCRIPT static constexpr int HandAttackWeaponId = -1;
    SCRIPT static constexpr int NoneWeaponId = -2;
};

namespace Corvale {

/// The rules of the match. They are implemented in the Lua table "CSharpCallLuaManager". Fighters are identified by
/// their global ids. The id -1 means no fighter.
class ISceneManager : public engine::LuaTable {
public:
    using engine::LuaTable::LuaTable;
    /// Returns the current table. Don't store it, because scripts may replace the table.
    static ISceneManager Get();

    // Scenes and players
    /// Called when the home scene is ready. The script creates the fighters.
    void CreateMainPlayer() const;
    /// Called for each NPC, door or flag that is saved in a custom map. The script creates the object.
    /// - `posX`, `posY`: horizontal and vertical position, which are the z and y coordinates in the scene.
    void CreateNpcObject(const std::string& name, float posX, float posY) const;
    /// Called when a match is over, or when the player leaves it. The script returns to the home scene.
    void OnResetGame() const;
    /// Called when a fighter touches a door that leads to another scene.
    void ChangeSceneFromDoor(const std::string& doorName) const;
    /// Called when a player joins a round. The script applies the colors of all fighters again.
    void ChangePlayerColor() const;
    /// Called when the fighters have reached the podium after the last round. The script announces the winner.
    void OpenRankScene() const;
    /// Called when a match needs the next map, or the podium at its end.
    void ChangeFightScene(std::shared_ptr<MapWrapper> map, bool movePlayers, bool isEnd, int battleNumber,
                          int mapOwnerId) const;
    /// Returns the scene numbers of all arenas that belong to a world.
    std::vector<int> GetLevelsWithWorld(int world) const;
    /// Returns the fighters of all players. The game uses this list to show the players' names above their fighters.
    std::vector<Ref<Controller>> GetAllPlayerList() const;
    /// Returns the fighters with their places on the podium.
    std::vector<ControllerPosIdx> GetRankPlayer() const;
    /// Returns the next map as a list. For an arena, the list contains only its scene number. For a custom map, it
    /// contains a number above those of all arenas, the name, the owner and the folder.
    std::vector<std::string> GetRandomLevel(int battleNumber, bool useBackupMap) const;
    /// Called when a web page that the game has opened reports its result. `state` is true if the player has completed
    /// the page.
    void QuestionCallBack(bool state) const;

    // Damage
    bool CanHurt() const;
    /// Returns the health of a fighter at the start of a round. `usualHealth` is the health without special rules.
    float GetCharHP(int fighterId, float usualHealth) const;
    /// Sets the cause of the next hit. Called before the damage is applied.
    /// - `attack`: one of the names in the struct `RecordAttack`.
    /// - `isFixedAttack`: true if the damage is the same for all body parts.
    /// - `body`: name of the body part that was hit, can be empty.
    void RecordAttack(int weaponId, const std::string& attack, bool isFixedAttack, const std::string& body) const;
    /// Returns the damage of a hit on a fighter or on the weapon in its hand. `usualDamage` is the damage without
    /// special rules.
    float GetCharAttackDamage(int attackerId, int targetId, float usualDamage) const;
    /// Called when a hit kills a fighter.
    void KillChar(int attackerId, int targetId) const;
    /// Returns a factor for the knockback of this attacker's hits.
    float GetImpaceAssistance(int attackerId, int weaponType) const;
    /// Returns a factor for the force with which black holes attract this fighter.
    float GetBlackHoleAttraction(int fighterId) const;
    void OnWeaponShoot(int fighterId, int weaponId, Vector3 position, Vector3 direction) const;

    // --- Only for external scripts and patches
    void ComeInReadyScene() const;
    std::vector<Ref<Controller>> GetAllPlayer() const;
    void DestroyAllStandaloneChar() const;
    void BtfightStopFight() const;
};

}  // namespace Corvale
}  // namespace brawl
