#pragma once
#include <map>
#include <string>

#include "engine/assets/AssetBundle.h"

namespace brawl::Corvale {

class ResourceManager {
public:
    /// Open bundles by name. Whoever puts one here spares the others opening it.
    static std::map<std::string, engine::Ref<engine::AssetBundle>> asset_bundle_map;
};

}  // namespace brawl::Corvale
