#pragma once
#include "engine/script/LuaValue.h"
#include "game/Engine.h"

namespace brawl {

class Controller;
class MapWrapper;

/// A ranked fighter and the place where it stands.
struct SCRIPT ControllerPosIdx {
    SCRIPT Ref<Controller> controller;
    SCRIPT int posIdx = 0;
};

/// How the match's scripts name the cause of an attack.
struct RecordAttack {
    static constexpr const char *none = "none", *kill = "kill", *dropKill = "dropKill", *blackHole = "blackHole",
                                *laserRay = "laserRay", *snake = "snake", *lava = "lava", *explosion = "explosion",
                                *spike = "spike", *throwWeapon = "throwWeapon";
};

/// Weapon ids that stand for no weapon.
struct CommonDefinition {
    static constexpr int HandAttackWeaponId = -1;
    static constexpr int NoneWeaponId = -2;
};

namespace Corvale {

/// The match's rules, answered by the scripts' table "CSharpCallLuaManager". Fighters are named by their global ids; -1
/// is nobody.
class ISceneManager : public engine::LuaTable {
public:
    using engine::LuaTable::LuaTable;
    /// The table as it is now; scripts may replace it.
    static ISceneManager Get();

    // Scenes and players
    void CreateMainPlayer() const;
    void CreateNpcObject(const std::string& name, float posX, float posY) const;
    void ComeInReadyScene() const;
    void OnResetGame() const;
    void ChangeSceneFromDoor(const std::string& doorname) const;
    void ChangePlayerColor() const;
    void OpenRankScene() const;
    void ChangeFightScene(std::shared_ptr<MapWrapper> mapIndex, bool MovePlayers, bool bend, int hasFightNum,
                          int map_own_id) const;
    std::vector<int> GetLevelsWithWorld(int world) const;
    std::vector<Ref<Controller>> GetAllPlayer() const;
    std::vector<Ref<Controller>> GetAllPlayerList() const;
    std::vector<ControllerPosIdx> GetRankPlayer() const;
    void DestroyAllStandaloneChar() const;
    std::vector<std::string> GetRandomLevel(int battle_cnt, bool use_backup_map) const;
    void QuestionCallBack(bool state) const;
    void BtfightStopFight() const;

    // Damage
    bool CanHurt() const;
    float GetCharHP(int char_id, float orgHp) const;
    /// Names the cause of the damage that is dealt next.
    void RecordAttack(int weapon, const std::string& attack, bool isFixedAttack, const std::string& body) const;
    float GetCharAttackDamage(int attacker, int target, float orgDamage) const;
    void KillChar(int attacker, int target) const;
    float GetImpaceAssistance(int attacker, int weaponType) const;
    float GetBlackHoleAttraction(int char_id) const;
    void OnWeaponShoot(int char_id, int weapon_id, Vector3 position, Vector3 direction) const;
};

}  // namespace Corvale
}  // namespace brawl
