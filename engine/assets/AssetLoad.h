#pragma once
#include <future>
#include <map>
#include <set>

#include "engine/assets/Assets.h"

namespace brawl::engine {

/// An asset on its way, with all that it refers to. The files are read beside the running game, and each frame makes
/// one asset of them. Requests for an asset that is on its way already share one AssetLoad.
///
///     auto load = AssetLoad::Start("fighter/fighter", TypeOf<Template>());
///     co_await Until{[&] { return load->Work(); }};
///     Ref<Asset> fighter = load->get_asset();
class AssetLoad {
public:
    /// Without a type, as the class that its ending says.
    static std::shared_ptr<AssetLoad> Start(std::string_view name, const Type* type = nullptr);
    AssetLoad(std::string_view name, const Type* type);

    /// Goes on with it; true once it has ended, well or not. To be called once per frame.
    bool Work();
    /// 0 to 1.
    float get_progress() const;
    /// What it refers to and came along so far, and how many such assets there are.
    const std::vector<std::string>& get_parts() const { return partNames; }
    size_t get_partCount() const { return partNames.size() + unmade.size(); }
    /// Throws what went wrong.
    Ref<Asset> get_asset() const;

private:
    struct FileRead {
        std::string name;
        std::string bytes;
        std::vector<std::string> references;
    };
    static std::vector<FileRead> ReadFiles(std::vector<ContentFile> files);
    void Read(std::vector<ContentFile> files);
    void TakeRead();
    void MakePart();
    void Finish();

    std::string name;
    const Type* type;
    std::future<std::vector<FileRead>> reading;
    std::set<std::string> known;
    std::string bytes;              // of the asset itself
    std::vector<FileRead> unmade;   // what it refers to; the deeper, the later
    std::vector<Ref<Asset>> parts;  // held until all are there
    std::vector<std::string> partNames;
    bool done = false;
    Ref<Asset> asset;
    std::exception_ptr problem;
};

}  // namespace brawl::engine
