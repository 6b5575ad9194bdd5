#pragma once
#include <map>
#include <string>

#include "engine/assets/AssetBundle.h"

namespace brawl::Corvale {

class ResourceManager {
public:
    /// Open bundles by name. A bundle in this map isn't opened again when it is requested.
    static std::map<std::string, engine::Ref<engine::AssetBundle>> asset_bundle_map;
};

}  // namespace brawl::Corvale
