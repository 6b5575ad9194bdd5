#pragma once
#include <map>
#include <string>

#include "engine/assets/AssetBundle.h"

namespace brawl::Corvale {

class ResourceManager {
public:
    /// The bundles that are already open, by name. They aren't opened again when they are requested.
    static std::map<std::string, engine::Ref<engine::AssetBundle>> asset_bundle_map;
};

}  // namespace brawl::Corvale
