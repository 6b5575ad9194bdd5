/*
 * Passes events and questions of the match to the Lua table "CSharpCallLuaManager", where each
 * method calls the script function of the same name. The methods for scenes and players use `Call`
 * directly, so a script error goes on to the C++ caller. The methods for combat, from `CanHurt`
 * on, go through two helpers that log the error and let the game continue. Arguments are matched
 * by position, so a change of their order here also needs a change in the scripts.
 */
#include "game/framework/lua/ISceneManager.h"

#include <cmath>

#include "engine/console/Log.h"
#include "engine/scene/Loop.h"
#include "game/fighter/core/Controller.h"
#include "game/framework/lua/LuaBehaviour.h"

namespace brawl::Corvale {

// The next two functions call a script function, and log its errors instead of interrupting the game. Otherwise, an
// error in the calculation of damage could prevent a round from ending.

template <class T, class... Arguments>
static T CallOrUseDefault(const ISceneManager& rules, const char* function, T defaultResult,
                          const Arguments&... arguments) {
    try {
        const T result = rules.Call<T>(function, arguments...);
        // NaN and infinity count as errors too: the exception below is caught in this same
        // function, so they are logged and replaced by the default. For a bool, this test is
        // always true.
        if (std::isfinite(result)) return result;
        throw engine::ScriptError("the function must return a finite number");
    } catch (...) {
        engine::Loop::LogException(nullptr, function);
        return defaultResult;
    }
}

template <class... Arguments>
static void CallAndLogErrors(const ISceneManager& rules, const char* function, const Arguments&... arguments) {
    // There is no result to replace here. Whatever the script changed before its error stays
    // changed.
    try {
        rules.Call(function, arguments...);
    } catch (...) {
        engine::Loop::LogException(nullptr, function);
    }
}

ISceneManager ISceneManager::Get() {
    // The Lua environment must exist, because this dereferences it without a test.
    return LuaBehaviour::GetLuaEnv()->GetGlobalTable<ISceneManager>("CSharpCallLuaManager");
}

void ISceneManager::CreateMainPlayer() const { Call("CreateMainPlayer"); }
void ISceneManager::CreateNpcObject(const std::string& name, float posX, float posY) const {
    Call("CreateNpcObject", name, posX, posY);
}
void ISceneManager::ComeInReadyScene() const { Call("ComeInReadyScene"); }
void ISceneManager::OnResetGame() const { Call("OnResetGame"); }
void ISceneManager::ChangeSceneFromDoor(const std::string& doorName) const { Call("ChangeSceneFromDoor", doorName); }
void ISceneManager::ChangePlayerColor() const { Call("ChangePlayerColor"); }
void ISceneManager::OpenRankScene() const { Call("OpenRankScene"); }
void ISceneManager::ChangeFightScene(std::shared_ptr<MapWrapper> map, bool movePlayers, bool isEnd, int battleNumber,
                                     int mapOwnerId) const {
    Call("ChangeFightScene", map, movePlayers, isEnd, battleNumber, mapOwnerId);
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
std::vector<std::string> ISceneManager::GetRandomLevel(int battleNumber, bool useBackupMap) const {
    // All entries are strings, even the scene number, so the caller has to convert it.
    return Call<std::vector<std::string>>("GetRandomLevel", battleNumber, useBackupMap);
}
void ISceneManager::QuestionCallBack(bool state) const { Call("QuestionCallBack", state); }
void ISceneManager::BtfightStopFight() const { Call("BtfightStopFight"); }

// If the script fails, fighters can still be hurt, so that a round can end.
bool ISceneManager::CanHurt() const { return CallOrUseDefault(*this, "CanHurt", true); }
float ISceneManager::GetCharHP(int fighterId, float usualHealth) const {
    // `usualHealth` is passed twice: first as the default if the call fails, then as the script's
    // second argument.
    const float health = CallOrUseDefault(*this, "GetCharHP", usualHealth, fighterId, usualHealth);
    // A fighter must not start a round without health. If `usualHealth` is 100, a result of 250 is
    // used as it is, but 0 or -5 is logged and becomes 100.
    if (health > 0) return health;
    engine::Log::Write(engine::LogLevel::Exception, "GetCharHP must return a number above 0; is a \"return\" missing?");
    return usualHealth;
}
void ISceneManager::RecordAttack(int weaponId, const std::string& attack, bool isFixedAttack,
                                 const std::string& body) const {
    CallAndLogErrors(*this, "RecordAttack", weaponId, attack, isFixedAttack, body);
}
float ISceneManager::GetCharAttackDamage(int attackerId, int targetId, float usualDamage) const {
    // Unlike `GetCharHP`, this accepts any finite number. If `usualDamage` is 20, a result of 0
    // means no damage, while a script error gives 20.
    return CallOrUseDefault(*this, "GetCharAttackDamage", usualDamage, attackerId, targetId, usualDamage);
}
void ISceneManager::KillChar(int attackerId, int targetId) const {
    // An error in the script is only logged, so the caller can still finish the fighter's death.
    CallAndLogErrors(*this, "KillChar", attackerId, targetId);
}
float ISceneManager::GetImpaceAssistance(int attackerId, int weaponType) const {
    // The default 1 is neutral for a factor: if the script fails, the knockback stays as it is.
    return CallOrUseDefault(*this, "GetImpaceAssistance", 1.0f, attackerId, weaponType);
}
float ISceneManager::GetBlackHoleAttraction(int fighterId) const {
    return CallOrUseDefault(*this, "GetBlackHoleAttraction", 1.0f, fighterId);
}
void ISceneManager::OnWeaponShoot(int fighterId, int weaponId, Vector3 position, Vector3 direction) const {
    CallAndLogErrors(*this, "OnWeaponShoot", fighterId, weaponId, position, direction);
}

}  // namespace brawl::Corvale
