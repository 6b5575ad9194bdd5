#pragma once
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/assets/ContentSource.h"
#include "engine/scene/Object.h"
#include "engine/types/Callback.h"
#include "engine/types/Type.h"

namespace brawl::engine {

class BundleStorage;

/// Content by name. The name is the file's path below the content folder without its ending: "fighter/fighter",
/// "sounds/punch1". With its ending it names exactly one file, where several differ only in that.
///
/// A file's ending says which class it becomes: .png Texture (or Sprite, for who asks for one), .ogg and .wav
/// AudioClip, .ttf Font, .json Template, .material.json Material (and so on for any other asset class). All else is a
/// TextAsset, and every file can be loaded as one.
class SCRIPT Assets {
public:
    /// Loaded once, then shared. Throws with name and reason when it is missing or damaged.
    template <class T>
    static Ref<T> Load(std::string_view name) {
        return static_cast<T*>(Load(name, Type::Of(typeid(T))).get());
    }
    static Ref<Asset> Load(std::string_view name, const Type& type);
    /// As the class that its ending says.
    SCRIPT static Ref<Asset> Load(std::string_view name);
    /// Whether `Load` would find something, of that class if one is given.
    SCRIPT static bool Has(std::string_view name, const Type* type = nullptr);
    /// The names of all files below a folder, "maps/", with their endings.
    SCRIPT static std::vector<std::string> List(std::string_view folder);

    /// Lets go of assets that nothing refers to.
    SCRIPT static void UnloadUnused();
    /// Everything loaded now, or what was made from one file (by its full name).
    static std::vector<Ref<Asset>> GetLoaded(std::string_view file = {});

    /// Where content comes from. A source mounted later hides files of the same name in earlier ones. A developer's
    /// folders hide them all.
    static void Mount(std::shared_ptr<ContentSource> source);
    static void Unmount(const std::shared_ptr<ContentSource>& source);
    /// Mounts the signed bundles, each from the first storage folder that has it sound, and over them the folders of a
    /// developer, if any, the last one uppermost. Called again, it takes the place of what it mounted before.
    static void Open(std::vector<std::filesystem::path> storage,
                     const std::vector<std::filesystem::path>& development = {});
    /// The bundles of the last `Open`; null before.
    static std::shared_ptr<BundleStorage> get_bundles();
    static const std::vector<std::shared_ptr<ContentSource>>& get_sources();

    /// Files that changed in the development folder are read again into the living assets; called once per frame.
    static void Refresh();
    /// Told after an asset was read again.
    SCRIPT static CallbackList<Ref<Asset>>& get_refreshed();
    /// Told of changes in that folder, also in files that nobody has loaded.
    SCRIPT static CallbackList<>& get_saved();

private:
    friend class AssetLoad;
    /// What `Load` would read; throws when there is none. Empty when it is loaded.
    static std::optional<ContentFile> FindUnread(std::string_view name, const Type* type);
    /// The files of that name, whatever class they become, without those that are loaded.
    static std::vector<ContentFile> FindUnread(std::string_view name);
    /// As `Load`, from bytes that were read before.
    static Ref<Asset> Make(std::string_view name, const Type* type, const std::string* bytes);
};

}  // namespace brawl::engine
