#pragma once
#include "game/framework/boot/GameComponent.h"
#include "game/framework/boot/ObjectPool.h"

namespace brawl::GameRuntime {

/// Gives other components access to the object pools of the framework.
class SCRIPT ObjectPoolComponent : public GameComponent {
public:
    void Created() override;
    void ReleaseAllUnused();

    // --- Only for external scripts and patches
    int get_Count();
    bool HasObjectPool(const std::string& name);
    ObjectPool* GetObjectPool(const std::string& name);
    std::vector<ObjectPool*> GetAllObjectPools();
    ObjectPool& CreateSingleSpawnObjectPool(const std::string& name);
    ObjectPool& CreateMultiSpawnObjectPool(const std::string& name);
    bool DestroyObjectPool(const std::string& name);
    void Release();

private:
    IObjectPoolManager* manager = nullptr;
};

}  // namespace brawl::GameRuntime
