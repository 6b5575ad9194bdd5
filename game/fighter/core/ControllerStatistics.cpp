// The statistics of a fighter, such as its kills in a row. Most changes are also sent to the Lua table
// "CollectionDataMgr".

#include "game/fighter/core/CharacterInformation.h"
#include "game/fighter/core/Controller.h"
#include "game/framework/lua/CSCallback.h"
#include "game/framework/lua/LuaBehaviour.h"

namespace brawl {

/// Calls a function of the Lua table "CollectionDataMgr", if the function exists. Does nothing for bosses and the
/// horde, because the scripts have no statistics about them.
template <class... Arguments>
static void NotifyScripts(const Controller& fighter, const char* functionName, const Arguments&... arguments) {
    if (fighter.isAI) return;
    // The table and the function are looked up again on each call, so scripts can define or
    // replace a handler during the match. The fighter's global_id comes first among the arguments,
    // so the handler can tell the fighters apart.
    engine::LuaTable scriptTable = LuaBehaviour::GetLuaEnv()->GetGlobalTable("CollectionDataMgr");
    if (scriptTable.HasFunction(functionName))
        scriptTable.CallWithoutSelf(functionName, fighter.global_id, arguments...);
}

template <class T>
void Controller::PutMemoryBucketForLua(MemoryBucket& memBucket, const std::string& key, T value) {
    // A patch replaces the whole function: if one exists, neither the bucket nor the scripts are
    // updated below.
    if (HotPatch::TemplateReplacement patch{"Controller", "__Hotfix_PutMemoryBucketForLua"})
        return patch.Run(this, &memBucket, key, value);
    memBucket.Put<T>(key, value);
    NotifyScripts(*this, "ControllerPut", key, value);
}

template <class T>
void Controller::RemoveMemoryBucketForLua(MemoryBucket& memBucket, const std::string& key) {
    if (HotPatch::TemplateReplacement patch{"Controller", "__Hotfix_RemoveMemoryBucketForLua"})
        return patch.Run(this, &memBucket, key);
    memBucket.Take<T>(key);
    NotifyScripts(*this, "ControllerTake", key);
}

// The templates are defined in this source file, so other files can only link to the types
// instantiated here. A further value type used elsewhere needs its own line.
template void Controller::PutMemoryBucketForLua<int>(MemoryBucket&, const std::string&, int);
template void Controller::PutMemoryBucketForLua<float>(MemoryBucket&, const std::string&, float);
template void Controller::RemoveMemoryBucketForLua<int>(MemoryBucket&, const std::string&);

MemoryBucket& Controller::GetMemoryBucket(EMemoryBucketType bucketType) {
    // Returned by reference, so callers change the fighter's own bucket and not a copy.
    return bucketType == EMemoryBucketType::Persistent ? PersistentMemory : TransientMemory;
}

void Controller::RegisterKillCounterCallbacks() {
    // Writing one of these counters is what triggers its handler, so OnKilledEnemy doesn't call
    // the handlers itself.
    TransientMemory.OnValueChanged<int>(
        "RoundKills", [this](const std::string& key, int value) { OnRoundKillCounterChanged(key, value); });
    TransientMemory.OnValueChanged<int>("MultiKill",
                                        [this](const std::string& key, int value) { OnMultiKill(key, value); });
    PersistentMemory.OnValueChanged<int>(
        "KillingSpree", [this](const std::string& key, int value) { OnKillingSpreeChanged(key, value); });
}

void Controller::IncrementCounter(MemoryBucket& bucket, const std::string& key) {
    // A missing counter counts as 0, so the first increment stores 1.
    PutMemoryBucketForLua<int>(bucket, key, bucket.Copy<int>(key).GetValue(0) + 1);
}

void Controller::OnKilledEnemy(Ref<Controller> enemyKilled) {
    if (enemyKilled->isAI) return;
    constexpr float kMultiKillTime = 2;
    double now = Time::get_timeSinceLevelLoad();
    if (mHasControl) {
        double last = TransientMemory.Copy<double>("LastKillTimeStamp").GetValue(0);
        // The time is measured from the previous kill, not from the first of the series. Kills at
        // 10, 11.5 and 13 seconds raise MultiKill to 1, 2 and 3; a kill at 15.5 comes 2.5 seconds
        // later and starts again at 1.
        if (now - last > kMultiKillTime) RemoveMemoryBucketForLua<int>(TransientMemory, "MultiKill");
        PutMemoryBucketForLua<int>(TransientMemory, "CumulativeKill", 1);
        IncrementCounter(TransientMemory, "MultiKill");
        IncrementCounter(TransientMemory, "RoundKills");
        IncrementCounter(TransientMemory, "RoundKillingSpree");
        IncrementCounter(PersistentMemory, "KillingSpree");
        IncrementCounter(PersistentMemory, "BattleKills");
        Ref<SceneObject> wings =
            enemyKilled->get_object()->Find("line_renderers/Wings");  // only bosses have visible wings
        if (wings && wings->get_activeInHierarchy()) IncrementCounter(PersistentMemory, "KillBoss");
    }
    // Must come after the comparison above, which needs the time of the previous kill.
    TransientMemory.Put<double>("LastKillTimeStamp", now);
}

void Controller::OnRoundKillCounterChanged(const std::string&, int newValue) {
    // The slots 0 to 3 leave a player three opponents, so a count of 2 adds nothing and the third
    // kill adds an Ace.
    if (newValue < 3) return;
    IncrementCounter(PersistentMemory, "Ace");
    // DamageTaken is missing until the first hit, and then counts as 0, so an unhurt fighter gets
    // both counters.
    if (TransientMemory.Copy<float>("DamageTaken").GetValue(0) <= 0) IncrementCounter(PersistentMemory, "RoyalAce");
}

void Controller::OnMultiKill(const std::string&, int) {}
void Controller::OnKillingSpreeChanged(const std::string&, int) {}

void Controller::OnDeath() {
    if (!mHasControl) return;
    // Both streaks end with the fighter's death, while RoundKills and BattleKills stay. The values
    // are taken directly from the buckets, so the scripts get no ControllerTake call for them,
    // only the event below.
    TransientMemory.Take<int>("RoundKillingSpree");
    PersistentMemory.Take<int>("KillingSpree");
    CSCallback::CallIfDefined("OnControlCharDie");
}

void Controller::OnTakeDamage(float damageTaken) {
    if (!mHasControl) return;
    float before = TransientMemory.Copy<float>("DamageTaken").GetValue(0);
    // Stores the running total: hits of 12.5 and 7.5 leave 20.
    PutMemoryBucketForLua<float>(TransientMemory, "DamageTaken", before + damageTaken);
    TransientMemory.Put<double>("DamageTakenTimeStamp", Time::get_timeSinceLevelLoad());
}

void Controller::OnFallOut() { IncrementCounter(PersistentMemory, "DeathsByFalling"); }

void Controller::OnUnloadMap() {
    if (!mHasControl) return;
    // Log first, because the next line empties the bucket. Clearing also drops the time stamps,
    // which count from the loading of the old level and can't be compared with times in the next
    // one.
    TransientMemory.Log();
    TransientMemory.ClearMemory();
}

}  // namespace brawl
