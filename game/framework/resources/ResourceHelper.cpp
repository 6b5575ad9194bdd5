/*
 * Unloads a scene in a routine and reports the result through a callback one frame later. A scene
 * that isn't loaded leads to the failure callback.
 */
#include "game/framework/resources/ResourceHelper.h"

#include "game/framework/boot/Log.h"
#include "game/framework/resources/ResourceManager.h"

namespace brawl::GameRuntime {

void DefaultResourceHelper::UnloadScene(const std::string& sceneAssetName, const UnloadSceneCallbacks& callbacks,
                                        std::any userData) {
    StartRoutine(UnloadSceneAndRunCallbacks(sceneAssetName, callbacks, std::move(userData)));
}

// Takes its arguments by value, because the routine outlives the call and references could dangle
// after the wait.
Routine DefaultResourceHelper::UnloadSceneAndRunCallbacks(std::string sceneAssetName, UnloadSceneCallbacks callbacks,
                                                          std::any userData) {
    std::string scene = ResourceManager::FindSceneName(sceneAssetName);
    bool loaded = Scene::IsLoaded(scene);
    if (loaded) Scene::Unload(scene);
    co_await NextFrame{};  // the objects of the scene are destroyed at the end of this frame
    (loaded ? callbacks.success : callbacks.failure)(sceneAssetName, userData);
}

}  // namespace brawl::GameRuntime
