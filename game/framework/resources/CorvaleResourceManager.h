#pragma once
#include <map>
#include <string>

#include "engine/assets/AssetBundle.h"

namespace brawl::Corvale {

class ResourceManager {
public:
    /// Open bundles by name, which aren't opened again when they are requested. The game adds none, but patches can.
    static std::map<std::string, engine::Ref<engine::AssetBundle>> asset_bundle_map;
};

}  // namespace brawl::Corvale
