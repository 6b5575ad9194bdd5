#pragma once
#include <string>
#include <string_view>

#include "engine/scene/Object.h"
#include "engine/types/Type.h"

namespace brawl::engine {

/// Content by name. The name is the file's path below the content folder without its ending: "fighter/fighter",
/// "sounds/punch1". Files come from signed bundles, and from the development folder when one is given.
class SCRIPT Assets {
public:
    /// Loaded once, then shared. Throws with name and reason when it is missing or damaged.
    template <class T>
    static Ref<T> Load(std::string_view name) {
        return static_cast<T*>(Load(name, Type::Of(typeid(T))).get());
    }
    static Ref<Asset> Load(std::string_view name, const Type& type);
    SCRIPT
    static bool Has(std::string_view name);
    /// Lets go of assets that nothing refers to.
    SCRIPT
    static void UnloadUnused();
    /// Files that changed in the development folder are read again into the living assets.
    static void Refresh();
};

}  // namespace brawl::engine
