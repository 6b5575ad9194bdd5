/*
 * Defines the shared map of open bundles, which starts empty.
 */
#include "game/framework/resources/CorvaleResourceManager.h"

namespace brawl::Corvale {

std::map<std::string, engine::Ref<engine::AssetBundle>> ResourceManager::asset_bundle_map;

}  // namespace brawl::Corvale
