/*
 * Forwards the pool operations to the framework's pool manager, which holds the pools. The
 * component stores nothing but a pointer to it, and the two release calls also write a log
 * message.
 */
#include "game/framework/boot/ObjectPoolComponent.h"

#include "game/framework/boot/Log.h"

namespace brawl::GameRuntime {

void ObjectPoolComponent::Created() {
    GameComponent::Created();
    // The other methods use this pointer without a check, so `Created` has to run before them.
    manager = &GameModuleManager::GetModule<IObjectPoolManager>();
}

int ObjectPoolComponent::get_Count() { return manager->get_Count(); }
bool ObjectPoolComponent::HasObjectPool(const std::string& name) { return manager->HasObjectPool(name); }
ObjectPool* ObjectPoolComponent::GetObjectPool(const std::string& name) { return manager->GetObjectPool(name); }
std::vector<ObjectPool*> ObjectPoolComponent::GetAllObjectPools() { return manager->GetAllObjectPools(); }

ObjectPool& ObjectPoolComponent::CreateSingleSpawnObjectPool(const std::string& name) {
    return manager->CreateSingleSpawnObjectPool(name);
}
ObjectPool& ObjectPoolComponent::CreateMultiSpawnObjectPool(const std::string& name) {
    return manager->CreateMultiSpawnObjectPool(name);
}
bool ObjectPoolComponent::DestroyObjectPool(const std::string& name) { return manager->DestroyObjectPool(name); }

void ObjectPoolComponent::Release() {
    // Logged before the work starts, so messages from the destructors of released objects follow
    // this one.
    Log::Info("Object pool release...");
    manager->Release();
}

void ObjectPoolComponent::ReleaseAllUnused() {
    Log::Info("Object pool release all unused...");
    manager->ReleaseAllUnused();
}

}  // namespace brawl::GameRuntime
