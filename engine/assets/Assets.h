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

/// Loads files of the content folder as assets. The name of an asset is its path in the content folder without file
/// extension, for example "fighter/fighter" or "sounds/punch1". With the extension, the name also works if several
/// files differ only in their extensions.
///
/// The file extension determines the class of the asset: .png = Texture (or Sprite, if the caller asks for one), .ogg
/// and .wav = AudioClip, .ttf = Font, .json = Template, .material.json = Material, and so on for all other asset
/// classes. Other files are TextAssets. Any file can also be loaded as a TextAsset.
class SCRIPT Assets {
public:
    /// Returns an asset of the class T. Loads it at the first call, and returns the same object later. Throws if the
    /// file is missing or damaged.
    template <class T>
    static Ref<T> Load(std::string_view name) {
        return static_cast<T*>(Load(name, Type::Of(typeid(T))).get());
    }
    static Ref<Asset> Load(std::string_view name, const Type& type);
    /// Returns an asset of the class that its file extension determines.
    SCRIPT static Ref<Asset> Load(std::string_view name);
    /// Returns whether there is an asset with this name. If a type is given, the asset must be of this class.
    SCRIPT static bool Has(std::string_view name, const Type* type = nullptr);
    /// Returns the names of all files in a folder such as "maps/" and its subfolders, with file extensions.
    SCRIPT static std::vector<std::string> List(std::string_view folder);

    /// Destroys all assets that nothing refers to.
    SCRIPT static void UnloadUnused();
    /// Returns all loaded assets, or only those from one file. `file` is a name with file extension.
    static std::vector<Ref<Asset>> GetLoadedAssets(std::string_view file = {});

    /// Adds a source of content files. If several sources contain a file with the same name, the source that was added
    /// last is used. The folders of developers have priority over all other sources.
    static void AddSource(std::shared_ptr<ContentSource> source);
    static void RemoveSource(const std::shared_ptr<ContentSource>& source);
    /// Adds the signed bundles in the storage folders, and the content folders of developers. Each bundle is read from
    /// the first storage folder that contains an undamaged copy. The last content folder has the highest priority. If
    /// this function is called again, it replaces the sources of the previous call.
    static void AddBundlesAndFolders(std::vector<std::filesystem::path> storage,
                                     const std::vector<std::filesystem::path>& development = {});
    /// Returns the signed bundles, or null if they weren't added yet.
    static std::shared_ptr<BundleStorage> get_bundles();
    static const std::vector<std::shared_ptr<ContentSource>>& get_sources();

    /// Updates loaded assets if a developer has changed their files. Called once per frame.
    static void ReloadChangedFiles();
    /// Callbacks that get each asset that was updated because its file, or a template that it contains, has changed.
    SCRIPT static CallbackList<Ref<Asset>>& get_refreshed();
    /// Callbacks for all changes in the folders of developers, even if the changed file isn't loaded.
    SCRIPT static CallbackList<>& get_saved();

private:
    friend class AssetLoad;
    /// Returns the file that must be read to load an asset, or nothing if the asset is already loaded. Throws if there
    /// is no such asset.
    static std::optional<ContentFile> FindContentToLoad(std::string_view name, const Type* wantedClass);
    /// Returns all files with this name that aren't loaded yet, regardless of their class.
    static std::vector<ContentFile> FindContentToLoad(std::string_view name);
    /// Returns an asset and loads it if necessary. If `bytes` isn't null, creates the asset from these bytes instead of
    /// reading its file.
    static Ref<Asset> LoadFromFileOrBytes(std::string_view name, const Type* wantedClass, const std::string* bytes);
};

}  // namespace brawl::engine
