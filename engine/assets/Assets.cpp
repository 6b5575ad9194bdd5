#include "engine/assets/Assets.h"

#include <fmt/format.h>

#include <algorithm>
#include <map>
#include <set>

#include "engine/assets/TextAsset.h"
#include "engine/console/Log.h"

namespace brawl::engine {

namespace {

struct File {
    std::string name;
    std::shared_ptr<ContentSource> source;
};

using Key = std::pair<std::string, const Type*>;  // one file may live as text and as what it means

struct State {
    std::vector<std::shared_ptr<ContentSource>> sources;
    std::map<std::string, std::vector<File>, std::less<>> files;  // by name without ending, the latest source first
    std::map<Key, Ref<Asset>> living;
    std::set<Key> beingRead;
    CallbackList<Ref<Asset>> refreshed;
};

/// Never destroyed: at exit, textures and sounds would outlive their devices.
State& Content() {
    static State& state = *new State;
    return state;
}

/// "x.png" is a Texture, "x.json" a Template, "x.material.json" a Material.
std::string ClassOf(std::string_view file) {
    static const std::map<std::string_view, const char*> classes = {
        {".png", "Texture"},   {".jpg", "Texture"}, {".ogg", "AudioClip"},
        {".wav", "AudioClip"}, {".ttf", "Font"},    {".json", "Template"},
    };
    std::string_view ending = file.substr(WithoutEnding(file).size());
    if (auto known = classes.find(ending); known != classes.end()) return known->second;
    if (!ending.ends_with(".json")) return "TextAsset";
    std::string name(ending.substr(1, ending.size() - 6));
    name[0] = static_cast<char>(toupper(name[0]));
    return name;
}

bool IsText(const Type& type) {
    return type.info && *type.info == typeid(TextAsset);
}

/// The class that a file becomes for somebody who asked for `wanted`; null when it is no such thing.
const Type* ClassFor(const std::string& file, const Type* wanted) {
    if (wanted && IsText(*wanted)) return wanted;
    const Type* type = Type::Find(ClassOf(file));
    if (type && wanted && !type->IsA(*wanted)) return nullptr;
    return type;
}

template <class Visit>
void ForEachFile(std::string_view name, const Visit& visit) {
    auto& all = Content().files;
    auto found = all.find(WithoutEnding(name));
    if (found == all.end()) return;
    bool anyEnding = name == found->first;
    for (const File& file : found->second)
        if ((anyEnding || file.name == name) && visit(file)) return;
}

std::pair<File, const Type*> Find(std::string_view name, const Type* wanted) {
    std::pair<File, const Type*> result;
    std::string others;
    ForEachFile(name, [&](const File& file) {
        result = {file, ClassFor(file.name, wanted)};
        if (!result.second) others += " " + file.name;
        return result.second != nullptr;
    });
    if (result.second) return result;
    if (others.empty()) throw std::runtime_error(fmt::format("There is no asset '{}'", name));
    throw std::runtime_error(
        fmt::format("There is no {} '{}', only{}", wanted ? wanted->name : "asset class for", name, others));
}

void Index() {
    State& content = Content();
    content.files.clear();
    for (auto source = content.sources.rbegin(); source != content.sources.rend(); ++source) {
        for (std::string& name : (*source)->List()) {
            auto& sameName = content.files[std::string(WithoutEnding(name))];
            if (std::none_of(sameName.begin(), sameName.end(), [&](const File& file) { return file.name == name; }))
                sameName.push_back({std::move(name), *source});
        }
    }
}

void ReadInto(Asset& asset, const File& file) {
    try {
        asset.Read(file.source->Read(file.name));
    } catch (const std::exception& error) {
        throw std::runtime_error(fmt::format("Can't load '{}': {}", file.name, error.what()));
    }
}

Ref<Asset> LoadAs(std::string_view name, const Type* wanted) {
    State& content = Content();
    auto [file, type] = Find(name, wanted);
    Key key{file.name, type};
    if (auto living = content.living.find(key); living != content.living.end() && living->second) return living->second;

    if (!type->create) throw std::runtime_error(fmt::format("Can't load '{}': {} is abstract", file.name, type->name));
    if (!content.beingRead.insert(key).second) throw std::runtime_error(fmt::format("'{}' contains itself", file.name));
    struct Done {
        const Key& key;
        ~Done() { Content().beingRead.erase(key); }
    } done{key};

    std::unique_ptr<Object> object(type->create());
    auto& asset = dynamic_cast<Asset&>(*object);
    asset.set_name(std::string(WithoutEnding(file.name)));
    ReadInto(asset, file);
    object.release();
    return content.living[key] = &asset;
}

}  // namespace

Ref<Asset> Assets::Load(std::string_view name, const Type& type) {
    return LoadAs(name, &type);
}

Ref<Asset> Assets::Load(std::string_view name) {
    return LoadAs(name, nullptr);
}

bool Assets::Has(std::string_view name) {
    bool any = false;
    ForEachFile(name, [&](const File&) { return any = true; });
    return any;
}

std::vector<std::string> Assets::List(std::string_view folder) {
    std::vector<std::string> names;
    for (const auto& [name, files] : Content().files)
        if (name.starts_with(folder))
            for (const File& file : files) names.push_back(file.name);
    return names;
}

void Assets::UnloadUnused() {
    auto& living = Content().living;
    // One asset may have been the last to hold another one.
    for (bool any = true; any;) {
        any = false;
        for (auto at = living.begin(); at != living.end();) {
            Asset* asset = at->second.get();
            if (asset && asset->get_holders() > 1) {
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

std::vector<Ref<Asset>> Assets::GetLoaded() {
    std::vector<Ref<Asset>> loaded;
    for (const auto& [key, asset] : Content().living)
        if (asset) loaded.push_back(asset);
    return loaded;
}

void Assets::Mount(std::shared_ptr<ContentSource> source) {
    Content().sources.push_back(std::move(source));
    Index();
}

void Assets::Unmount(const std::shared_ptr<ContentSource>& source) {
    std::erase(Content().sources, source);
    Index();
}

void Assets::Refresh() {
    State& content = Content();
    std::set<std::string> changed;
    for (const auto& source : content.sources)
        for (std::string& name : source->TakeChanges()) changed.insert(std::move(name));
    if (changed.empty()) return;

    Index();
    for (const auto& [key, asset] : std::map(content.living)) {
        const auto& [name, type] = key;
        if (!asset || !changed.contains(name)) continue;
        ForEachFile(name, [&](const File& file) {
            try {
                ReadInto(*asset, file);
                Log::Info("Read '{}' again", name);
                content.refreshed(asset);
            } catch (const std::exception& error) {
                Log::Error("{}", error.what());  // the asset stays as it was, and the next saving gives a new chance
            }
            return true;
        });
    }
}

CallbackList<Ref<Asset>>& Assets::get_refreshed() {
    return Content().refreshed;
}

}  // namespace brawl::engine
