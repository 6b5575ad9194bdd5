#include "engine/assets/Assets.h"

#include <fmt/format.h>
#include <fmt/ranges.h>

#include <algorithm>
#include <map>
#include <set>

#include "engine/assets/BundleStorage.h"
#include "engine/assets/ContentFolder.h"
#include "engine/assets/ContentReferences.h"
#include "engine/assets/TextAsset.h"
#include "engine/console/Log.h"
#include "engine/render/Texture.h"
#include "engine/store/Json.h"
#include "engine/types/NameSuggestion.h"

namespace brawl::engine {

namespace {

// A file name and a class, because the same file can be loaded as text and as its own class.
using Key = std::pair<std::string, const Type*>;

struct ContentState {
    std::vector<std::shared_ptr<ContentSource>> sources;
    // All files by name without extension. For each name, templates come first and text files last. Among files of the
    // same kind, the file from the source with the highest priority comes first.
    std::map<std::string, std::vector<ContentFile>, std::less<>> files;
    std::map<Key, Ref<Asset>> loadedAssets;
    CallbackList<Ref<Asset>> refreshed;
    CallbackList<> saved;
    std::shared_ptr<BundleStorage> bundles;
    std::vector<std::shared_ptr<ContentSource>> development;  // folders of developers, also at the end of `sources`
};

/// Returns the global state, which is never destroyed. Otherwise, textures and sounds would be released after the
/// graphics and audio devices were closed.
ContentState& GetContentState() {
    static ContentState& state = *new ContentState;
    return state;
}

constexpr std::pair<std::string_view, const char*> kClasses[] = {
    {".png", "Texture"}, {".jpg", "Texture"}, {".ogg", "AudioClip"}, {".wav", "AudioClip"},
    {".ttf", "Font"},    {".otf", "Font"},    {".json", "Template"},
};

/// Returns the name of the class for a file: "Texture" for x.png, "Template" for x.json, "Material" for
/// x.material.json.
std::string GetClassName(std::string_view file) {
    std::string_view ending = file.substr(RemoveFileExtension(file).size());
    for (const auto& [known, name] : kClasses)
        if (ending == known) return name;
    if (!ending.ends_with(".json")) return "TextAsset";
    std::string name(ending.substr(1, ending.size() - 6));
    name[0] = static_cast<char>(toupper(name[0]));
    return name;
}

/// Returns the class that a file must be loaded as if the caller wants an asset of the class `wantedClass`. Returns
/// null if this is impossible. If `wantedClass` is null, the caller accepts all classes.
const Type* FindAssetClass(const std::string& file, const Type* wantedClass) {
    if (wantedClass && wantedClass->info && *wantedClass->info == typeid(TextAsset)) return wantedClass;
    const Type* type = Type::Find(GetClassName(file), TypeOf<Asset>());
    // Pictures can also be loaded as sprites.
    if (type && wantedClass && wantedClass->info && *wantedClass->info == typeid(Sprite) &&
        *type->info == typeid(Texture))
        return wantedClass;
    return type && wantedClass && !type->IsA(*wantedClass) ? nullptr : type;
}

std::vector<ContentFile> FindFiles(std::string_view path) {
    std::string name = GetContentFileName(path);
    auto& all = GetContentState().files;
    auto found = all.find(RemoveFileExtension(name));
    if (found == all.end()) return {};
    std::vector<ContentFile> files = found->second;
    if (name != found->first) std::erase_if(files, [&](const ContentFile& file) { return file.name != name; });
    return files;
}

[[noreturn]] void ThrowMissingAsset(std::string_view name) {
    NameSuggestion suggestion(name);
    for (const auto& [other, files] : GetContentState().files) suggestion.AddCandidate(other);
    throw std::runtime_error(fmt::format("There is no asset '{}'{}", name, suggestion.get_hint()));
}

std::pair<ContentFile, const Type*> FindFileAndClass(std::string_view name, const Type* wantedClass) {
    std::vector<std::string> otherFiles, extensions;
    for (const ContentFile& file : FindFiles(name)) {
        if (const Type* type = FindAssetClass(file.name, wantedClass)) return {file, type};
        otherFiles.push_back(file.name);
    }
    if (otherFiles.empty()) ThrowMissingAsset(name);
    if (!wantedClass)
        throw std::runtime_error(fmt::format("can't load {}, because there is no asset class \"{}\"", otherFiles[0],
                                             GetClassName(otherFiles[0])));
    for (const auto& [extension, className] : kClasses)
        if (FindAssetClass("file" + std::string(extension), wantedClass)) extensions.emplace_back(extension);
    std::string expected =
        extensions.empty() ? "" : fmt::format("expected a file that ends with {}, but ", fmt::join(extensions, " or "));
    throw std::runtime_error(fmt::format("\"{}\" isn't an {}: {}found only {}", name, wantedClass->name, expected,
                                         fmt::join(otherFiles, " and ")));
}

bool IsLoaded(const std::string& file, const Type* type) {
    auto found = GetContentState().loadedAssets.find({file, type});
    return found != GetContentState().loadedAssets.end() && found->second;
}

/// Returns a number that is lower for files that are used first if several files have the same name. A picture or a
/// backup such as "sword.jpg" or "sword.bak" must not replace the template "sword.json".
int GetUsageOrder(const ContentFile& file) {
    const std::string className = GetClassName(file.name);
    return className == "Template" ? 0 : className == "TextAsset" ? 2 : 1;
}

void UpdateFileIndex() {
    ContentState& content = GetContentState();
    content.files.clear();
    for (auto source = content.sources.rbegin(); source != content.sources.rend(); ++source) {
        for (std::string& name : (*source)->List()) {
            auto& sameName = content.files[std::string(RemoveFileExtension(name))];
            if (std::none_of(sameName.begin(), sameName.end(), [&](auto& file) { return file.name == name; }))
                sameName.push_back({std::move(name), *source});
        }
    }
    for (auto& [name, files] : content.files) std::ranges::stable_sort(files, {}, GetUsageOrder);
}

/// Throws if a developer has specified the folder around a mod instead of the mod itself, for example "mods" instead of
/// "mods/garden".
void CheckContentFolder(const std::filesystem::path& folder, const ContentSource& files, const ContentSource& bundles) {
    std::set<std::string> usualFolders;
    for (const std::string& name : bundles.List()) usualFolders.insert(name.substr(0, name.find('/')));
    std::string suggestion;
    for (const std::string& name : files.List()) {
        const std::string firstFolder = name.substr(0, name.find('/')),
                          rest = name.substr(std::min(firstFolder.size() + 1, name.size()));
        if (usualFolders.contains(firstFolder)) return;
        if (usualFolders.contains(rest.substr(0, rest.find('/')))) suggestion = (folder / firstFolder).string();
    }
    if (!suggestion.empty())
        throw std::runtime_error(
            fmt::format("--content: \"{}\" contains none of the usual folders, such as \"weapons\" or \"scenes\"; "
                        "did you mean \"{}\"?",
                        folder.string(), suggestion));
}

bool ReloadAsset(const std::string& name, Ref<Asset> asset) {
    try {
        const std::vector<ContentFile> files = FindFiles(name);
        if (files.empty()) return true;  // deleted; templates that contain it are read again and report the error
        asset->Read(files[0].source->Read(name));
        Log::Info("Reloaded '{}'", name);
        GetContentState().refreshed(asset);
        return true;
    } catch (const std::exception& error) {
        // The asset will be read again when the developer saves a corrected file.
        Log::Write(LogLevel::Exception, fmt::format("Can't reload '{}': {}", name, DescribeJsonError(error)));
        return false;
    }
}

/// Returns the names of all loaded templates that contain copies of the given templates.
std::set<std::string> FindTemplatesThatContain(const std::set<std::string>& templates) {
    std::set<std::string> found;
    for (const auto& [key, asset] : GetContentState().loadedAssets) {
        const std::string& name = key.first;
        if (!asset || GetClassName(name) != "Template") continue;
        for (const ContentFile& file : FindFiles(name)) {
            try {
                for (const std::string& reference : FindReferencedAssets(name, file.source->Read(name)))
                    if (templates.contains(reference) || templates.contains(reference + ".json")) found.insert(name);
            } catch (const std::exception&) {
                // Ignore the error, because it was already logged when the file was read.
            }
        }
    }
    return found;
}

}  // namespace

Ref<Asset> Assets::LoadFromFileOrBytes(std::string_view name, const Type* wantedClass, const std::string* bytes) {
    auto& loadedAssets = GetContentState().loadedAssets;
    auto [file, type] = FindFileAndClass(name, wantedClass);
    Ref<Asset>& place = loadedAssets[{file.name, type}];
    if (place) return place;

    if (!type->create) throw std::runtime_error(fmt::format("Can't load '{}': {} is abstract", file.name, type->name));
    auto* asset = dynamic_cast<Asset*>(type->create());
    asset->set_name(std::string(RemoveFileExtension(file.name)));
    place = asset;  // stored before reading the file, because assets can refer to each other
    try {
        asset->Read(bytes ? *bytes : file.source->Read(file.name));
    } catch (const std::exception& error) {
        delete asset;
        throw std::runtime_error(fmt::format("Can't load '{}': {}", file.name, DescribeJsonError(error)));
    }
    return asset;
}

Ref<Asset> Assets::Load(std::string_view name, const Type& type) { return LoadFromFileOrBytes(name, &type, nullptr); }
Ref<Asset> Assets::Load(std::string_view name) { return LoadFromFileOrBytes(name, nullptr, nullptr); }

bool Assets::Has(std::string_view name, const Type* type) {
    auto files = FindFiles(name);
    return std::any_of(files.begin(), files.end(),
                       [&](auto& file) { return !type || FindAssetClass(file.name, type); });
}

std::optional<ContentFile> Assets::FindContentToLoad(std::string_view name, const Type* wantedClass) {
    auto [file, type] = FindFileAndClass(name, wantedClass);
    return IsLoaded(file.name, type) ? std::nullopt : std::optional(file);
}

std::vector<ContentFile> Assets::FindContentToLoad(std::string_view name) {
    std::vector<ContentFile> files = FindFiles(name);
    std::erase_if(files,
                  [](const ContentFile& file) { return IsLoaded(file.name, FindAssetClass(file.name, nullptr)); });
    return files;
}

std::vector<std::string> Assets::List(std::string_view folder) {
    std::vector<std::string> names;
    for (const auto& [name, files] : GetContentState().files)
        if (name.starts_with(folder))
            for (const ContentFile& file : files) names.push_back(file.name);
    return names;
}

void Assets::UnloadUnused() {
    auto& loadedAssets = GetContentState().loadedAssets;
    // Repeat this, because destroying an asset can remove the last reference to another one.
    for (bool hasDestroyed = true; hasDestroyed;) {
        hasDestroyed = false;
        for (auto at = loadedAssets.begin(); at != loadedAssets.end();) {
            Asset* asset = at->second.get();
            if (asset && asset->get_refCount() > 1) {
                ++at;
                continue;
            }
            at = loadedAssets.erase(at);
            delete asset;
            hasDestroyed = true;
        }
    }
    for (const auto& source : GetContentState().sources) source->FreeUnusedMemory();
}

std::vector<Ref<Asset>> Assets::GetLoadedAssets(std::string_view file) {
    std::vector<Ref<Asset>> loaded;
    for (const auto& [key, asset] : GetContentState().loadedAssets)
        if (asset && (file.empty() || key.first == file)) loaded.push_back(asset);
    return loaded;
}

void Assets::AddSource(std::shared_ptr<ContentSource> source) {
    auto& sources = GetContentState().sources;
    sources.insert(sources.end() - GetContentState().development.size(), std::move(source));
    UpdateFileIndex();
}

void Assets::RemoveSource(const std::shared_ptr<ContentSource>& source) {
    std::erase(GetContentState().sources, source);
    UpdateFileIndex();
}

void Assets::AddBundlesAndFolders(std::vector<std::filesystem::path> storage,
                                  const std::vector<std::filesystem::path>& development) {
    ContentState& content = GetContentState();
    auto bundles = BundleStorage::Open(std::move(storage));
    std::vector<std::shared_ptr<ContentSource>> folders;
    for (const auto& folder : development) {
        folders.push_back(std::make_shared<ContentFolder>(folder));
        CheckContentFolder(folder, *folders.back(), *bundles);
    }
    bundles->BeginContentTrial();  // after the checks, because a wrong folder isn't the fault of the bundles
    auto& sources = content.sources;
    sources.resize(sources.size() - content.development.size());
    std::erase(sources, content.bundles);
    sources.insert(sources.begin(), bundles);
    sources.insert(sources.end(), folders.begin(), folders.end());
    content.bundles = std::move(bundles);
    content.development = std::move(folders);
    UpdateFileIndex();
}

std::shared_ptr<BundleStorage> Assets::get_bundles() { return GetContentState().bundles; }
const std::vector<std::shared_ptr<ContentSource>>& Assets::get_sources() { return GetContentState().sources; }

void Assets::ReloadChangedFiles() {
    std::set<std::string> changed;
    for (const auto& source : GetContentState().sources)
        for (std::string& name : source->TakeChangedFiles()) changed.insert(std::move(name));
    if (changed.empty()) return;

    UpdateFileIndex();
    std::set<std::string> checkedNames;
    while (!changed.empty()) {
        std::set<std::string> read;
        for (const auto& [key, asset] : std::map(GetContentState().loadedAssets))
            if (asset && changed.contains(key.first) && ReloadAsset(key.first, asset)) read.insert(key.first);
        changed = FindTemplatesThatContain(read);
        std::erase_if(changed, [&](const std::string& name) { return !checkedNames.insert(name).second; });
    }
    GetContentState().saved();
}

CallbackList<Ref<Asset>>& Assets::get_refreshed() { return GetContentState().refreshed; }
CallbackList<>& Assets::get_saved() { return GetContentState().saved; }

}  // namespace brawl::engine
