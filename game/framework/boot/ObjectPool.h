#pragma once
#include <functional>
#include <limits>
#include <memory>
#include <string>
#include <vector>

#include "game/framework/boot/GameModuleManager.h"

namespace brawl {

/// Something that is kept for a while after its last use, in case it is wanted again. What it holds goes with it.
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
    float lastUse = 0;  // by the pool's clock
};

/// Named objects waiting to be used again. Those in use are never released; of the others the pool keeps as many as its
/// capacity allows, and none for longer than the expire time.
class ObjectPool {
public:
    static constexpr float kForever = std::numeric_limits<float>::infinity();

    int Priority = 0;  ///< pools with a higher one release first
    float AutoReleaseInterval = kForever;

    /// With `multiSpawn`, one object may have several users.
    ObjectPool(std::string name, bool multiSpawn);

    const std::string& get_Name() const;
    int get_Count() const;
    int get_Capacity() const;
    void set_Capacity(int to);
    float get_ExpireTime() const;
    void set_ExpireTime(float to);

    void Register(std::shared_ptr<PooledObject> object, bool spawned);
    /// One that is free for use, or nothing.
    std::shared_ptr<PooledObject> Spawn(const std::string& name);
    void Unspawn(PooledObject& object);

    std::vector<PooledObject*> GetObjects() const;

    /// Lets go of what is too many or too old.
    void Release();
    void ReleaseAllUnused();
    void Update(float unscaled);

private:
    void ReleaseIf(const std::function<bool(const PooledObject&)>& due);

    std::string name;
    bool multiSpawn;
    int capacity = std::numeric_limits<int>::max();
    float expireTime = kForever;
    float now = 0, lastRelease = 0;
    std::vector<std::shared_ptr<PooledObject>> objects;  // the longest unused first
};

class IObjectPoolManager {
public:
    virtual ~IObjectPoolManager();
    virtual int get_Count() = 0;
    virtual bool HasObjectPool(const std::string& name) = 0;
    virtual ObjectPool* GetObjectPool(const std::string& name) = 0;
    virtual std::vector<ObjectPool*> GetAllObjectPools() = 0;
    /// A name that is taken raises a GameException.
    virtual ObjectPool& CreateSingleSpawnObjectPool(const std::string& name) = 0;
    virtual ObjectPool& CreateMultiSpawnObjectPool(const std::string& name) = 0;
    virtual bool DestroyObjectPool(const std::string& name) = 0;
    virtual void Release() = 0;
    virtual void ReleaseAllUnused() = 0;
};

/// The framework's pools, by name.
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
    void Update(float scaled, float unscaled) override;

private:
    ObjectPool& Create(const std::string& name, bool multiSpawn);

    std::vector<std::unique_ptr<ObjectPool>> pools;
};

}  // namespace brawl
