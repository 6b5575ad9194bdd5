/*
 * Keeps reusable objects in named pools and drops the unused ones by capacity and age. Each pool
 * has its own clock, `now`, which `Update` advances and which stamps an object when it is
 * registered or returned. Both events also put the object at the end of the list, so a release,
 * which walks from the front, meets the longest unused objects first. The manager finds pools by
 * name and passes updates and releases on to them.
 */
#include "game/framework/boot/ObjectPool.h"

#include <algorithm>

#include "game/framework/boot/GameException.h"
#include "game/framework/boot/Log.h"

namespace brawl {

PooledObject::PooledObject(std::string name) : name(std::move(name)) {}
PooledObject::~PooledObject() = default;
const std::string& PooledObject::get_Name() const { return name; }
bool PooledObject::get_IsInUse() const { return users > 0; }

// --- ObjectPool

ObjectPool::ObjectPool(std::string name, bool multiSpawn) : name(std::move(name)), multiSpawn(multiSpawn) {}

const std::string& ObjectPool::get_Name() const { return name; }
int ObjectPool::get_Count() const { return static_cast<int>(objects.size()); }

int ObjectPool::get_Capacity() const { return capacity; }
// Negative values count as 0. The new limit applies at once, but objects in use stay, so the pool
// can remain above its capacity.
void ObjectPool::set_Capacity(int to) {
    capacity = std::max(to, 0);
    Release();
}

float ObjectPool::get_ExpireTime() const { return expireTime; }
void ObjectPool::set_ExpireTime(float to) {
    expireTime = std::max(to, 0.0f);
    Release();
}

void ObjectPool::Register(std::shared_ptr<PooledObject> object, bool spawned) {
    object->users = spawned ? 1 : 0;
    object->lastUse = now;
    objects.push_back(std::move(object));
    // May drop the new object immediately: if the capacity is 2 and two objects are in use, a
    // third one registered as unused is released here.
    Release();
}

// Takes the first match from the front of the list. The time stamp and the position don't change
// until the object is returned.
std::shared_ptr<PooledObject> ObjectPool::Spawn(const std::string& objectName) {
    for (const auto& object : objects) {
        if (object->name != objectName || (object->users > 0 && !multiSpawn)) continue;
        ++object->users;
        return object;
    }
    return nullptr;
}

// Ends the use of one user; with `multiSpawn` the object may still have others. The object must
// belong to this pool.
void ObjectPool::ReturnToPool(PooledObject& object) {
    if (object.users == 0)
        throw GameException(
            Format("Can't return '{0}' to the pool '{1}', because it isn't in use.", {object.name, name}));
    --object.users;
    object.lastUse = now;
    auto isSameObject = [&](const auto& other) { return other.get() == &object; };
    auto found = std::find_if(objects.begin(), objects.end(), isSameObject);
    // Moves the object to the end and keeps the order of the rest: returning A turns [A, B, C]
    // into [B, C, A]. `Release` relies on this order.
    std::rotate(found, found + 1, objects.end());
    Release();
}

std::vector<PooledObject*> ObjectPool::GetObjects() const {
    std::vector<PooledObject*> all;
    for (const auto& object : objects) all.push_back(object.get());
    return all;
}

void ObjectPool::Release() {
    lastRelease = now;
    // Counts down once per unused object. With 5 objects and a capacity of 3, the first two unused
    // ones are released whatever their age, and the others only if they have expired.
    int excess = get_Count() - capacity;
    DestroyUnusedObjects(
        [&](const PooledObject& object) { return excess-- > 0 || now - object.lastUse >= expireTime; });
}

void ObjectPool::ReleaseAllUnused() {
    DestroyUnusedObjects([](const PooledObject&) { return true; });
}

void ObjectPool::DestroyUnusedObjects(const std::function<bool(const PooledObject&)>& shouldRelease) {
    // Destroy the objects only at the end of this function, because their destructors may use this pool.
    std::vector<std::shared_ptr<PooledObject>> released, remaining;
    // `shouldRelease` is called just for unused objects, so those in use don't reduce the excess
    // that `Release` counts. Both lists keep the old order.
    for (auto& object : objects)
        (object->users == 0 && shouldRelease(*object) ? released : remaining).push_back(std::move(object));
    // Must come before `released` is destroyed, because until then the list holds pointers that
    // were moved away. An object that is also referenced elsewhere outlives its removal.
    objects = std::move(remaining);
}

void ObjectPool::Update(float unscaledSeconds) {
    now += unscaledSeconds;
    // Every `Release` restarts this interval, whatever caused it. With the default interval of
    // infinity, the passing of time alone releases nothing.
    if (now - lastRelease >= AutoReleaseInterval) Release();
}

// --- ObjectPoolManager

IObjectPoolManager::~IObjectPoolManager() = default;
ObjectPoolManager::ObjectPoolManager() = default;

int ObjectPoolManager::get_Count() { return static_cast<int>(pools.size()); }
bool ObjectPoolManager::HasObjectPool(const std::string& name) { return GetObjectPool(name) != nullptr; }

ObjectPool* ObjectPoolManager::GetObjectPool(const std::string& name) {
    for (const auto& pool : pools)
        if (pool->get_Name() == name) return pool.get();
    return nullptr;
}

/// Returns the pools sorted by priority, highest first.
std::vector<ObjectPool*> ObjectPoolManager::GetAllObjectPools() {
    std::vector<ObjectPool*> all;
    for (const auto& pool : pools) all.push_back(pool.get());
    // The sort is stable, so pools of equal priority stay in the order of their creation. `pools`
    // itself isn't reordered.
    std::stable_sort(all.begin(), all.end(), [](auto* a, auto* b) { return a->Priority > b->Priority; });
    return all;
}

ObjectPool& ObjectPoolManager::Create(const std::string& name, bool multiSpawn) {
    if (HasObjectPool(name)) throw GameException(Format("Already exist object pool '{0}'.", {name}));
    // The pools are held by pointer, so the returned reference stays valid when the vector grows.
    return *pools.emplace_back(std::make_unique<ObjectPool>(name, multiSpawn));
}
ObjectPool& ObjectPoolManager::CreateSingleSpawnObjectPool(const std::string& name) { return Create(name, false); }
ObjectPool& ObjectPoolManager::CreateMultiSpawnObjectPool(const std::string& name) { return Create(name, true); }

// Returns false if there is no such pool. Otherwise pointers and references to the pool become
// invalid, and it gives up its objects even if they are in use.
bool ObjectPoolManager::DestroyObjectPool(const std::string& name) {
    return std::erase_if(pools, [&](const auto& pool) { return pool->get_Name() == name; }) > 0;
}

void ObjectPoolManager::Release() {
    for (ObjectPool* pool : GetAllObjectPools()) pool->Release();
}

void ObjectPoolManager::ReleaseAllUnused() {
    for (ObjectPool* pool : GetAllObjectPools()) pool->ReleaseAllUnused();
}

void ObjectPoolManager::Update(float, float unscaledSeconds) {
    // Uses the unscaled time, so objects don't expire faster or slower when the game speed
    // changes.
    for (const auto& pool : pools) pool->Update(unscaledSeconds);
}

}  // namespace brawl
