#include "game/framework/lua/ISceneManager.h"

#include <cmath>

#include "engine/console/Log.h"
#include "engine/scene/Loop.h"
#include "game/fighter/core/Controller.h"
#include "game/framework/lua/LuaBehaviour.h"

namespace brawl::Corvale {

// An error in one of the following functions is logged and doesn't interrupt the game. Otherwise, an error in the
// calculation of damage could prevent a round from ending.

template <class T, class... Arguments>
static T CallOrUseDefault(const ISceneManager& rules, const char* function, T defaultResult,
                          const Arguments&... arguments) {
    try {
        const T result = rules.Call<T>(function, arguments...);
        if (std::isfinite(result)) return result;
        throw engine::ScriptError("the function must return a finite number");
    } catch (...) {
        engine::Loop::LogException(nullptr, function);
        return defaultResult;
    }
}

template <class... Arguments>
static void CallAndLogErrors(const ISceneManager& rules, const char* function, const Arguments&... arguments) {
    try {
        rules.Call(function, arguments...);
    } catch (...) {
        engine::Loop::LogException(nullptr, function);
    }
}

ISceneManager ISceneManager::Get() { return LuaBehaviour::GetLuaEnv()->Table<ISceneManager>("CSharpCallLuaManager"); }

void ISceneManager::CreateMainPlayer() const { Call("CreateMainPlayer"); }
void ISceneManager::CreateNpcObject(const std::string& name, float posX, float posY) const {
    Call("CreateNpcObject", name, posX, posY);
}
void ISceneManager::ComeInReadyScene() const { Call("ComeInReadyScene"); }
void ISceneManager::OnResetGame() const { Call("OnResetGame"); }
void ISceneManager::ChangeSceneFromDoor(const std::string& doorname) const { Call("ChangeSceneFromDoor", doorname); }
void ISceneManager::ChangePlayerColor() const { Call("ChangePlayerColor"); }
void ISceneManager::OpenRankScene() const { Call("OpenRankScene"); }
void ISceneManager::ChangeFightScene(std::shared_ptr<MapWrapper> mapIndex, bool MovePlayers, bool bend, int hasFightNum,
                                     int map_own_id) const {
    Call("ChangeFightScene", mapIndex, MovePlayers, bend, hasFightNum, map_own_id);
}
std::vector<int> ISceneManager::GetLevelsWithWorld(int world) const {
    return Call<std::vector<int>>("GetLevelsWithWorld", world);
}
std::vector<Ref<Controller>> ISceneManager::GetAllPlayer() const {
    return Call<std::vector<Ref<Controller>>>("GetAllPlayer");
}
std::vector<Ref<Controller>> ISceneManager::GetAllPlayerList() const {
    return Call<std::vector<Ref<Controller>>>("GetAllPlayerList");
}
std::vector<ControllerPosIdx> ISceneManager::GetRankPlayer() const {
    return Call<std::vector<ControllerPosIdx>>("GetRankPlayer");
}
void ISceneManager::DestroyAllStandaloneChar() const { Call("DestroyAllStandaloneChar"); }
std::vector<std::string> ISceneManager::GetRandomLevel(int battle_cnt, bool use_backup_map) const {
    return Call<std::vector<std::string>>("GetRandomLevel", battle_cnt, use_backup_map);
}
void ISceneManager::QuestionCallBack(bool state) const { Call("QuestionCallBack", state); }
void ISceneManager::BtfightStopFight() const { Call("BtfightStopFight"); }

bool ISceneManager::CanHurt() const { return CallOrUseDefault(*this, "CanHurt", true); }
float ISceneManager::GetCharHP(int char_id, float orgHp) const {
    const float health = CallOrUseDefault(*this, "GetCharHP", orgHp, char_id, orgHp);
    if (health > 0) return health;
    engine::Log::Write(engine::LogLevel::Exception, "GetCharHP must return a number above 0; is a \"return\" missing?");
    return orgHp;
}
void ISceneManager::RecordAttack(int weapon, const std::string& attack, bool isFixedAttack,
                                 const std::string& body) const {
    CallAndLogErrors(*this, "RecordAttack", weapon, attack, isFixedAttack, body);
}
float ISceneManager::GetCharAttackDamage(int attacker, int target, float orgDamage) const {
    return CallOrUseDefault(*this, "GetCharAttackDamage", orgDamage, attacker, target, orgDamage);
}
void ISceneManager::KillChar(int attacker, int target) const { CallAndLogErrors(*this, "KillChar", attacker, target); }
float ISceneManager::GetImpaceAssistance(int attacker, int weaponType) const {
    return CallOrUseDefault(*this, "GetImpaceAssistance", 1.0f, attacker, weaponType);
}
float ISceneManager::GetBlackHoleAttraction(int char_id) const {
    return CallOrUseDefault(*this, "GetBlackHoleAttraction", 1.0f, char_id);
}
void ISceneManager::OnWeaponShoot(int char_id, int weapon_id, Vector3 position, Vector3 direction) const {
    CallAndLogErrors(*this, "OnWeaponShoot", char_id, weapon_id, position, direction);
}

}  // namespace brawl::Corvale
