#include "engine/assets/Assets.h"

#include <fmt/format.h>

#include <algorithm>
#include <map>
#include <set>

#include "engine/assets/BundleStorage.h"
#include "engine/assets/ContentFolder.h"
#include "engine/assets/ContentReferences.h"
#include "engine/assets/TextAsset.h"
#include "engine/console/Log.h"
#include "engine/render/Texture.h"
#include "engine/types/NameSuggestion.h"

namespace brawl::engine {

namespace {

// A file name and a class, because the same file can be loaded as text and as its own class.
using Key = std::pair<std::string, const Type*>;

struct State {
    std::vector<std::shared_ptr<ContentSource>> sources;
    // All files by name without extension. For each name, the file from the source with the highest priority comes
    // first.
    std::map<std::string, std::vector<ContentFile>, std::less<>> files;
    std::map<Key, Ref<Asset>> living;
    CallbackList<Ref<Asset>> refreshed;
    CallbackList<> saved;
    std::shared_ptr<BundleStorage> bundles;
    std::vector<std::shared_ptr<ContentSource>> development;  // folders of developers, also at the end of `sources`
};

/// The state is never destroyed. Otherwise, textures and sounds would be released after the graphics and audio devices
/// were closed.
State& Content() {
    static State& state = *new State;
    return state;
}

constexpr std::pair<std::string_view, const char*> kClasses[] = {
    {".png", "Texture"}, {".jpg", "Texture"}, {".ogg", "AudioClip"}, {".wav", "AudioClip"},
    {".ttf", "Font"},    {".otf", "Font"},    {".json", "Template"},
};

/// Returns the name of the class for a file: "Texture" for x.png, "Template" for x.json, "Material" for
/// x.material.json.
std::string ClassOf(std::string_view file) {
    std::string_view ending = file.substr(WithoutEnding(file).size());
    for (const auto& [known, name] : kClasses)
        if (ending == known) return name;
    if (!ending.ends_with(".json")) return "TextAsset";
    std::string name(ending.substr(1, ending.size() - 6));
    name[0] = static_cast<char>(toupper(name[0]));
    return name;
}

/// Returns the class for loading a file if the caller asked for the class `wanted`. Returns null if the file can't be
/// loaded as this class. If `wanted` is null, all classes are allowed.
const Type* ClassFor(const std::string& file, const Type* wanted) {
    if (wanted && wanted->info && *wanted->info == typeid(TextAsset)) return wanted;
    const Type* type = Type::Find(ClassOf(file), TypeOf<Asset>());
    // Pictures can also be loaded as sprites.
    if (type && wanted && wanted->info && *wanted->info == typeid(Sprite) && *type->info == typeid(Texture))
        return wanted;
    return type && wanted && !type->IsA(*wanted) ? nullptr : type;
}

std::vector<ContentFile> FindFiles(std::string_view path) {
    std::string name = ContentName(path);
    auto& all = Content().files;
    auto found = all.find(WithoutEnding(name));
    if (found == all.end()) return {};
    std::vector<ContentFile> files = found->second;
    if (name != found->first) std::erase_if(files, [&](const ContentFile& file) { return file.name != name; });
    return files;
}

[[noreturn]] void FailToFind(std::string_view name) {
    NameSuggestion suggestion(name);
    for (const auto& [other, files] : Content().files) suggestion.AddCandidate(other);
    throw std::runtime_error(fmt::format("There is no asset '{}'{}", name, suggestion.get_hint()));
}

std::pair<ContentFile, const Type*> FindFor(std::string_view name, const Type* wanted) {
    std::string others;
    for (const ContentFile& file : FindFiles(name)) {
        if (const Type* type = ClassFor(file.name, wanted)) return {file, type};
        others += " " + file.name;
    }
    if (others.empty()) FailToFind(name);
    if (!wanted) throw std::runtime_error(fmt::format("There is no asset class for '{}', only{}", name, others));
    std::string endings;
    for (const auto& [ending, of] : kClasses)
        if (ClassFor("file" + std::string(ending), wanted)) endings += " " + std::string(ending);
    throw std::runtime_error(fmt::format("There is no {} '{}', only{}{}{}", wanted->name, name, others,
                                         endings.empty() ? "" : "; its file must end with one of", endings));
}

bool IsLoaded(const std::string& file, const Type* type) {
    auto found = Content().living.find({file, type});
    return found != Content().living.end() && found->second;
}

void Index() {
    State& content = Content();
    content.files.clear();
    for (auto source = content.sources.rbegin(); source != content.sources.rend(); ++source) {
        for (std::string& name : (*source)->List()) {
            auto& sameName = content.files[std::string(WithoutEnding(name))];
            if (std::none_of(sameName.begin(), sameName.end(), [&](auto& file) { return file.name == name; }))
                sameName.push_back({std::move(name), *source});
        }
    }
}

/// Throws if a developer has specified the folder around a mod instead of the mod itself, for example "mods" instead of
/// "mods/garden".
void CheckLayout(const std::filesystem::path& folder, const ContentSource& files, const ContentSource& usual) {
    std::set<std::string> known;
    for (const std::string& name : usual.List()) known.insert(name.substr(0, name.find('/')));
    std::string meant;
    for (const std::string& name : files.List()) {
        const std::string top = name.substr(0, name.find('/')),
                          rest = name.substr(std::min(top.size() + 1, name.size()));
        if (known.contains(top)) return;
        if (known.contains(rest.substr(0, rest.find('/')))) meant = (folder / top).string();
    }
    if (!meant.empty())
        throw std::runtime_error(
            fmt::format("'{}' isn't laid out like the content; did you mean '{}'?", folder.string(), meant));
}

bool ReadAgain(const std::string& name, Ref<Asset> asset) {
    try {
        for (const ContentFile& file : FindFiles(name)) asset->Read(file.source->Read(name));
        Log::Info("Read '{}' again", name);
        Content().refreshed(asset);
        return true;
    } catch (const std::exception& error) {
        // The asset will be read again when the developer saves a corrected file.
        Log::Write(LogLevel::Exception, fmt::format("Can't read '{}' again: {}", name, error.what()));
        return false;
    }
}

/// Returns the names of all loaded templates that contain copies of the given templates.
std::set<std::string> MadeFrom(const std::set<std::string>& templates) {
    std::set<std::string> found;
    for (const auto& [key, asset] : Content().living) {
        const std::string& name = key.first;
        if (!asset || ClassOf(name) != "Template") continue;
        for (const ContentFile& file : FindFiles(name)) {
            try {
                for (const std::string& reference : ContentReferences(name, file.source->Read(name)))
                    if (templates.contains(reference) || templates.contains(reference + ".json")) found.insert(name);
            } catch (const std::exception&) {
                // Ignored, because the error was already logged when the file was read.
            }
        }
    }
    return found;
}

}  // namespace

Ref<Asset> Assets::Make(std::string_view name, const Type* wanted, const std::string* bytes) {
    auto& living = Content().living;
    auto [file, type] = FindFor(name, wanted);
    Ref<Asset>& place = living[{file.name, type}];
    if (place) return place;

    if (!type->create) throw std::runtime_error(fmt::format("Can't load '{}': {} is abstract", file.name, type->name));
    auto* asset = dynamic_cast<Asset*>(type->create());
    asset->set_name(std::string(WithoutEnding(file.name)));
    place = asset;  // stored before reading the file, because assets can refer to each other
    try {
        asset->Read(bytes ? *bytes : file.source->Read(file.name));
    } catch (const std::exception& error) {
        delete asset;
        throw std::runtime_error(fmt::format("Can't load '{}': {}", file.name, error.what()));
    }
    return asset;
}

Ref<Asset> Assets::Load(std::string_view name, const Type& type) { return Make(name, &type, nullptr); }
Ref<Asset> Assets::Load(std::string_view name) { return Make(name, nullptr, nullptr); }

bool Assets::Has(std::string_view name, const Type* type) {
    auto files = FindFiles(name);
    return std::any_of(files.begin(), files.end(), [&](auto& file) { return !type || ClassFor(file.name, type); });
}

std::optional<ContentFile> Assets::FindUnread(std::string_view name, const Type* wanted) {
    auto [file, type] = FindFor(name, wanted);
    return IsLoaded(file.name, type) ? std::nullopt : std::optional(file);
}

std::vector<ContentFile> Assets::FindUnread(std::string_view name) {
    std::vector<ContentFile> files = FindFiles(name);
    std::erase_if(files, [](const ContentFile& file) { return IsLoaded(file.name, ClassFor(file.name, nullptr)); });
    return files;
}

std::vector<std::string> Assets::List(std::string_view folder) {
    std::vector<std::string> names;
    for (const auto& [name, files] : Content().files)
        if (name.starts_with(folder))
            for (const ContentFile& file : files) names.push_back(file.name);
    return names;
}

void Assets::UnloadUnused() {
    auto& living = Content().living;
    // Repeat this, because destroying an asset can remove the last reference to another one.
    for (bool any = true; any;) {
        any = false;
        for (auto at = living.begin(); at != living.end();) {
            Asset* asset = at->second.get();
            if (asset && asset->get_refCount() > 1) {
                ++at;
                continue;
            }
            at = living.erase(at);
            delete asset;
            any = true;
        }
    }
    for (const auto& source : Content().sources) source->CloseUnused();
}

std::vector<Ref<Asset>> Assets::GetLoaded(std::string_view file) {
    std::vector<Ref<Asset>> loaded;
    for (const auto& [key, asset] : Content().living)
        if (asset && (file.empty() || key.first == file)) loaded.push_back(asset);
    return loaded;
}

void Assets::Mount(std::shared_ptr<ContentSource> source) {
    auto& sources = Content().sources;
    sources.insert(sources.end() - Content().development.size(), std::move(source));
    Index();
}

void Assets::Unmount(const std::shared_ptr<ContentSource>& source) {
    std::erase(Content().sources, source);
    Index();
}

void Assets::Open(std::vector<std::filesystem::path> storage, const std::vector<std::filesystem::path>& development) {
    State& content = Content();
    auto bundles = BundleStorage::Open(std::move(storage));
    bundles->BeginTrial();
    std::vector<std::shared_ptr<ContentSource>> folders;
    for (const auto& folder : development) {
        folders.push_back(std::make_shared<ContentFolder>(folder));
        CheckLayout(folder, *folders.back(), *bundles);
    }
    auto& sources = content.sources;
    sources.resize(sources.size() - content.development.size());
    std::erase(sources, content.bundles);
    sources.insert(sources.begin(), bundles);
    sources.insert(sources.end(), folders.begin(), folders.end());
    content.bundles = std::move(bundles);
    content.development = std::move(folders);
    Index();
}

std::shared_ptr<BundleStorage> Assets::get_bundles() { return Content().bundles; }
const std::vector<std::shared_ptr<ContentSource>>& Assets::get_sources() { return Content().sources; }

void Assets::Refresh() {
    std::set<std::string> changed;
    for (const auto& source : Content().sources)
        for (std::string& name : source->TakeChanges()) changed.insert(std::move(name));
    if (changed.empty()) return;

    Index();
    std::set<std::string> copies;
    while (!changed.empty()) {
        std::set<std::string> read;
        for (const auto& [key, asset] : std::map(Content().living))
            if (asset && changed.contains(key.first) && ReadAgain(key.first, asset)) read.insert(key.first);
        changed = MadeFrom(read);
        std::erase_if(changed, [&](const std::string& name) { return !copies.insert(name).second; });
    }
    Content().saved();
}

CallbackList<Ref<Asset>>& Assets::get_refreshed() { return Content().refreshed; }
CallbackList<>& Assets::get_saved() { return Content().saved; }

}  // namespace brawl::engine
