#pragma once
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/assets/ContentSource.h"
#include "engine/scene/Object.h"
#include "engine/types/Callback.h"
#include "engine/types/Type.h"

namespace brawl::engine {

/// Content by name. The name is the file's path below the content folder without its ending: "fighter/fighter",
/// "sounds/punch1". With its ending it names exactly one file, where several differ only in that.
///
/// A file's ending says which class it becomes: .png Texture, .ogg and .wav AudioClip, .ttf Font, .json Template,
/// .material.json Material (and so on for any other asset class). All else is a TextAsset, and every file can be loaded
/// as one.
class SCRIPT Assets {
public:
    /// Loaded once, then shared. Throws with name and reason when it is missing or damaged.
    template <class T>
    static Ref<T> Load(std::string_view name) {
        return static_cast<T*>(Load(name, Type::Of(typeid(T))).get());
    }
    static Ref<Asset> Load(std::string_view name, const Type& type);
    /// As the class that its ending says.
    SCRIPT
    static Ref<Asset> Load(std::string_view name);
    SCRIPT
    static bool Has(std::string_view name);
    /// The names of all files below a folder, "maps/", with their endings.
    SCRIPT
    static std::vector<std::string> List(std::string_view folder);

    /// Lets go of assets that nothing refers to.
    SCRIPT
    static void UnloadUnused();
    /// Everything loaded now.
    static std::vector<Ref<Asset>> GetLoaded();

    /// Where content comes from. A source mounted later hides files of the same name in earlier ones.
    static void Mount(std::shared_ptr<ContentSource> source);
    static void Unmount(const std::shared_ptr<ContentSource>& source);
    /// Files that changed in the development folder are read again into the living assets; called once per frame.
    static void Refresh();
    /// Told after an asset was read again.
    static CallbackList<Ref<Asset>>& get_refreshed();
};

}  // namespace brawl::engine
