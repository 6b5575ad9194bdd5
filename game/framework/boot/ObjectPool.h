#pragma once
#include <functional>
#include <limits>
#include <memory>
#include <string>
#include <vector>

#include "game/framework/boot/GameModuleManager.h"

namespace brawl {

/// Base class for objects in a pool. An unused object stays in its pool for some time, so that it can be used again.
/// Derived classes free their resources in the destructor.
class PooledObject {
public:
    explicit PooledObject(std::string name);
    virtual ~PooledObject();

    const std::string& get_Name() const;
    bool get_IsInUse() const;

private:
    friend class ObjectPool;

    std::string name;
    int users = 0;
    double lastUse = 0;  // time of the last use, in seconds since the pool was created
};

/// Stores objects by name, so that they can be reused. Objects in use are never released. Unused objects are released
/// when the pool exceeds its capacity, or when their expire time has passed.
class ObjectPool {
public:
    static constexpr float kForever = std::numeric_limits<float>::infinity();

    int Priority = 0;  ///< pools with a higher priority release their objects first
    /// Seconds between two checks for expired objects.
    float AutoReleaseInterval = kForever;

    /// If `multiSpawn` is true, an object can have several users at the same time.
    ObjectPool(std::string name, bool multiSpawn);

    const std::string& get_Name() const;
    int get_Count() const;
    int get_Capacity() const;
    void set_Capacity(int to);
    float get_ExpireTime() const;
    void set_ExpireTime(float to);

    /// Adds an object to the pool. If `spawned` is true, the object is already in use.
    void Register(std::shared_ptr<PooledObject> object, bool spawned);
    /// Finds an available object with this name and marks it as used. Returns null if there is none.
    std::shared_ptr<PooledObject> Spawn(const std::string& objectName);
    void ReturnToPool(PooledObject& object);

    std::vector<PooledObject*> GetObjects() const;

    /// Releases unused objects that exceed the capacity or the expire time.
    void Release();
    void ReleaseAllUnused();
    void Update(float unscaledSeconds);

private:
    void DestroyUnusedObjects(const std::function<bool(const PooledObject&)>& shouldRelease);

    std::string name;
    bool multiSpawn;
    int capacity = std::numeric_limits<int>::max();
    float expireTime = kForever;  // seconds after which an unused object is released
    double now = 0, lastRelease = 0;
    std::vector<std::shared_ptr<PooledObject>> objects;  // sorted by last use, oldest first
};

class IObjectPoolManager {
public:
    virtual ~IObjectPoolManager();
    virtual int get_Count() = 0;
    virtual bool HasObjectPool(const std::string& name) = 0;
    virtual ObjectPool* GetObjectPool(const std::string& name) = 0;
    virtual std::vector<ObjectPool*> GetAllObjectPools() = 0;
    /// Creates a pool whose objects can have only one user at a time. Throws a GameException if the name is already
    /// used.
    virtual ObjectPool& CreateSingleSpawnObjectPool(const std::string& name) = 0;
    /// Creates a pool whose objects can have several users. Throws a GameException if the name is already used.
    virtual ObjectPool& CreateMultiSpawnObjectPool(const std::string& name) = 0;
    virtual bool DestroyObjectPool(const std::string& name) = 0;
    virtual void Release() = 0;
    virtual void ReleaseAllUnused() = 0;
};

/// Creates and updates the object pools of the framework. Each pool has a unique name.
class ObjectPoolManager : public GameModule, public IObjectPoolManager {
public:
    ObjectPoolManager();
    int get_Count() override;
    bool HasObjectPool(const std::string& name) override;
    ObjectPool* GetObjectPool(const std::string& name) override;
    std::vector<ObjectPool*> GetAllObjectPools() override;
    ObjectPool& CreateSingleSpawnObjectPool(const std::string& name) override;
    ObjectPool& CreateMultiSpawnObjectPool(const std::string& name) override;
    bool DestroyObjectPool(const std::string& name) override;
    void Release() override;
    void ReleaseAllUnused() override;
    void Update(float scaledSeconds, float unscaledSeconds) override;

private:
    ObjectPool& Create(const std::string& name, bool multiSpawn);

    std::vector<std::unique_ptr<ObjectPool>> pools;
};

}  // namespace brawl
