#pragma once
#include <future>
#include <map>
#include <set>

#include "engine/assets/Assets.h"

namespace brawl::engine {

/// Loads an asset, and all assets that it refers to, while the game continues. Another thread reads the files, and each
/// frame creates one of the assets. Several requests for the same asset share one AssetLoad.
///
///     auto load = AssetLoad::Start("fighter/fighter", TypeOf<Template>());
///     co_await Until{[&] { return load->ContinueLoading(); }};
///     Ref<Asset> fighter = load->get_asset();
class AssetLoad {
public:
    /// Starts to load an asset. If `type` is null, the file extension determines the class.
    static std::shared_ptr<AssetLoad> Start(std::string_view name, const Type* type = nullptr);
    AssetLoad(std::string_view name, const Type* type);

    /// Continues loading. Must be called once per frame until it returns true. The asset is then loaded, or loading it
    /// has failed.
    bool ContinueLoading();
    /// Returns how much is loaded, from 0 to 1.
    float get_progress() const;
    /// Returns the names of the referenced assets that this object has loaded, or tried to load, so far.
    const std::vector<std::string>& get_loadedReferences() const { return loadedReferences; }
    /// Returns how many referenced assets this object has found so far, including those that aren't loaded yet. Assets
    /// that were already loaded before don't count.
    size_t get_referenceCount() const { return loadedReferences.size() + filesToCreate.size(); }
    /// Returns the loaded asset. Throws if loading it has failed.
    Ref<Asset> get_asset() const;

private:
    struct ReadFileResult {
        std::string name;
        std::string bytes;
        std::vector<std::string> references;
    };
    static std::vector<ReadFileResult> ReadFiles(std::vector<ContentFile> files);
    void StartReading(std::vector<ContentFile> files);
    void TakeFilesReadByThread();
    void CreateNextReferencedAsset();
    void CreateMainAsset();

    std::string name;
    const Type* type;
    std::future<std::vector<ReadFileResult>> reading;
    std::set<std::string> requestedFiles;
    std::string bytes;                          // content of the asset's own file
    std::vector<ReadFileResult> filesToCreate;  // files of referenced assets to create, the last one first
    std::vector<Ref<Asset>> referencedAssets;   // referenced assets, kept in memory until all are loaded
    std::vector<std::string> loadedReferences;
    bool done = false;
    Ref<Asset> asset;
    std::exception_ptr problem;
};

}  // namespace brawl::engine
