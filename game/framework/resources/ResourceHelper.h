/*
 * Separates the resource manager from the way scenes are unloaded. The default implementation
 * starts a routine on itself as a component, so the result arrives through the callbacks and not
 * as a return value.
 */
#pragma once
#include "game/framework/resources/ResourceCallbacks.h"

namespace brawl {

/// Unloads scenes for the resource manager.
class ResourceHelperBase : public Component {
public:
    virtual void UnloadScene(const std::string& sceneAssetName, const UnloadSceneCallbacks& callbacks,
                             std::any userData) = 0;
};

namespace GameRuntime {

class DefaultResourceHelper : public ResourceHelperBase {
public:
    void UnloadScene(const std::string& sceneAssetName, const UnloadSceneCallbacks& callbacks,
                     std::any userData) override;

private:
    Routine UnloadSceneAndRunCallbacks(std::string sceneAssetName, UnloadSceneCallbacks callbacks, std::any userData);
};

}  // namespace GameRuntime
}  // namespace brawl
