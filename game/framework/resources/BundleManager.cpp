/*
 * Loads bundles in routines that spread the work over time. A request looks up its name in
 * "UIPathData", then in a cache, then among the loads in progress. Only after that are the
 * dependencies and the bundle itself opened and the assets loaded, cached and given to the stored
 * callbacks. The maps and sets are static and shared by the routines without locks, so their
 * content can change at any co_await and must be checked again after it.
 */
#include "game/framework/resources/BundleManager.h"

#include <algorithm>
#include <nlohmann/json.hpp>

#include "engine/assets/AssetLoad.h"
#include "engine/assets/TextAsset.h"
#include "engine/scene/Application.h"
#include "engine/store/Json.h"
#include "game/framework/boot/Log.h"
#include "game/framework/lua/LuaBehaviour.h"
#include "game/framework/lua/MapTables.h"
#include "game/framework/resources/HotLoadPath.h"
#include "game/framework/util/Utility.h"

namespace brawl {

using Corvale::IUIPathData;
using engine::AssetBundle;
using engine::AssetLoad;
using engine::LuaTable;
using engine::LuaValue;
using engine::Template;

// Computed during static initialization, as is AssetBundleManifestPath, so the paths of
// Application must be available that early.
std::string BundleManager::LocalPathRoot = engine::Application::get_persistentPath() + "/ResData";
std::string BundleManager::PathUI = "/UI";
std::string BundleManager::MainfestSuffix = ".manifest";
const std::string BundleManager::AssetBundleManifestPath =
    engine::Application::get_dataPath() + "/content/StreamingAssets";

std::map<std::string, Ref<AssetBundle>> BundleManager::commonAb;
std::set<std::string> BundleManager::commonAbLoadingFlag;
std::map<std::string, BundleManager::UICallBack> BundleManager::mUICacheCallBack;
std::map<std::string, std::vector<std::string>> BundleManager::Manifest;
std::map<std::string, Ref<Template>> BundleManager::mUICacheAssets;
std::set<std::string> BundleManager::mUICacheAssetsDestroyFlag;
std::map<std::string, std::vector<Ref<Asset>>> BundleManager::mCacheAssets;
std::set<std::string> BundleManager::mCacheAssetsDontDestroyFlag;
std::map<std::string, std::vector<BundleManager::CallBackData>> BundleManager::mCachedCallBack;
std::set<std::string> BundleManager::uiLoading, BundleManager::assetsLoading;

LuaTable BundleManager::get_commonAb() { return ToLuaTable(commonAb); }
// The getter returns a copy, so a script's change takes effect only when the table is passed back
// here. The setter replaces the whole map, and an empty table clears it.
void BundleManager::set_commonAb(LuaTable to) { CopyTableToMap(to, commonAb); }
LuaTable BundleManager::get_mUICacheCallBack() { return ToLuaTable(mUICacheCallBack); }
void BundleManager::set_mUICacheCallBack(LuaTable to) { CopyTableToMap(to, mUICacheCallBack); }

LuaTable BundleManager::get_commonAbLoadingFlag() {
    // A set has no values, so each name gets the value true. A script can then test a name by
    // indexing the table.
    std::map<std::string, bool> flags;
    for (const std::string& name : commonAbLoadingFlag) flags[name] = true;
    return ToLuaTable(flags);
}
void BundleManager::set_commonAbLoadingFlag(LuaTable to) {
    std::map<std::string, bool> flags;
    CopyTableToMap(to, flags);
    // Names with the value false are left out: {a = true, b = false} becomes the set {a}. Removing
    // a name also releases the routines that wait for it in LoadCommonResAsync.
    commonAbLoadingFlag.clear();
    for (const auto& [name, isLoading] : flags)
        if (isLoading) commonAbLoadingFlag.insert(name);
}

namespace {

/// Adds a name to a set until the end of the scope. Other requests with the same name can then wait for this one.
class ScopedName {
public:
    ScopedName(std::set<std::string>& names, std::string name) : names(names), name(std::move(name)) {
        // Uses the member, because the parameter of the same name has already been moved from.
        names.insert(this->name);
    }
    // Also runs when a routine is destroyed in the middle of a co_await, so a stopped load doesn't
    // leave its name behind and block later requests.
    ~ScopedName() { names.erase(name); }
    // A copy would remove the name at the end of its own life, while the original is still
    // loading.
    ScopedName(const ScopedName&) = delete;

private:
    std::set<std::string>& names;
    std::string name;
};

Until UntilRemoved(const std::set<std::string>& names, const std::string& name) {
    // The set is captured by reference to see later removals. The name is copied, because the
    // condition is still tested after this function has returned.
    auto isRemoved = [&names, name] { return !names.contains(name); };
    return Until{isRemoved};
}

}  // namespace

std::string BundleManager::GetBundleLoadPath(bool) { return HotLoadPath::streamingAssetsPath; }

void BundleManager::LoadAssetBundleManifest() {
    Ref<AssetBundle> bundle = AssetBundle::Open(AssetBundleManifestPath);
    auto* manifest = dynamic_cast<engine::TextAsset*>(
        bundle->LoadAsset("AssetBundleManifest", &engine::TypeOf<engine::TextAsset>()).get());
    // The text is a JSON object with a list of names for each bundle. For example, {"a": ["b",
    // "c"]} means that b and c must be opened before a. Text of another form throws, which
    // OpenWithDependencies logs.
    Manifest = engine::ReadJson(manifest->get_text()).get<std::map<std::string, std::vector<std::string>>>();
    bundle->Close(false);
}

IUIPathData BundleManager::GetUIPathData(const std::string& name) {
    engine::LuaTable all = LuaBehaviour::GetLuaEnv()->GetGlobalTable("UIPathData");
    IUIPathData data(all ? all.Get<engine::LuaTable>(name) : engine::LuaTable());
    // The name is the key of the entry, so it is added to the description here. LoadBundle reads
    // it from there to find the asset.
    if (data)
        data.set_name(name);
    else
        Log::Error("IUIPathData == NULL. name:{0}", name);
    return data;
}

/// Opens a bundle and the bundles that it depends on. `opened` stays empty if this fails.
Routine BundleManager::OpenWithDependencies(std::string path, Ref<AssetBundle>* opened) {
    try {
        if (Manifest.empty()) LoadAssetBundleManifest();
    } catch (const std::exception& error) {
        Log::Error(error.what());
        co_return;
    }
    std::string root = GetBundleLoadPath(false);
    // Iterates over a copy, because other routines can change the manifest during co_await. A path
    // without an entry gives an empty list. Only this one list is followed, so it must also name
    // indirect dependencies.
    for (const std::string& dependency : std::vector(Manifest[path])) co_await LoadCommonResAsync(root, dependency);
    engine::BundleOpening opening(Utility::Path::GetCombinePath({root, path}));
    co_await Until{[&] { return opening.get_done(); }};
    try {
        *opened = opening.TakeBundle();
    } catch (const std::exception& error) {
        Log::Error(error.what());
    }
}

Routine BundleManager::LoadAssets(Ref<AssetBundle> bundle, std::vector<std::string> names,
                                  std::vector<Ref<Asset>>* loaded) {
    std::vector<std::shared_ptr<AssetLoad>> loads;
    for (const std::string& name : names) loads.push_back(AssetLoad::Start(name));
    co_await Until{[&] {
        bool done = true;
        // `&=` doesn't stop at the first unfinished load as `&&` would, so each check advances all
        // of them.
        for (const auto& load : loads) done &= load->ContinueLoading();
        return done;
    }};
    for (const auto& load : loads) {
        // A failed asset is logged and left out, so positions in the result needn't match `names`:
        // if b fails in a, b, c, the result is a, c.
        try {
            loaded->push_back(load->get_asset());
        } catch (const std::exception& error) {
            Log::Error(error.what());
        }
    }
}

Routine BundleManager::LoadUI(std::string name, LoadUIBundleFinish callBack, LuaValue param1, LuaValue param2) {
    IUIPathData data = GetUIPathData(name);
    // An unknown name ends the request without a call of the callback. A bundle that can't be
    // loaded does lead to a call, with an empty template.
    if (!data) co_return;
    if (auto cached = mUICacheAssets.find(name); cached != mUICacheAssets.end()) {
        callBack(data, cached->second, param1, param2);
        co_return;
    }
    // Stored before the wait, so that the load in progress can serve it. If B arrives while A is
    // loading, A's routine calls B's callback at the end, and B then wakes up, finds no entry and
    // stops.
    mUICacheCallBack[name] = {data, callBack, param1, param2};
    if (uiLoading.contains(name)) {
        co_await UntilRemoved(uiLoading, name);
        // If the callback is missing, the other load has already called it. Otherwise the other load was stopped, and
        // this routine loads the interface itself.
        if (!mUICacheCallBack.contains(name)) co_return;
    }

    Ref<Template> interface;
    {
        ScopedName loading(uiLoading, name);
        Ref<AssetBundle> bundle;
        const std::string path = data.get_path(), file(engine::RemoveFileExtension(path));
        const bool isPacked = AssetBundle::Exists(Utility::Path::GetCombinePath({GetBundleLoadPath(false), path}));
        // Load a new template directly from the content folder, if a developer hasn't packed it into a bundle yet.
        if (!isPacked && engine::Assets::Has(file, &engine::TypeOf<Template>()))
            interface = engine::Assets::Load<Template>(file);
        else
            co_await OpenWithDependencies(path, &bundle);
        if (bundle) {
            std::vector<std::string> names = bundle->GetAssetNames();
            // Keeps at most the first name. The minimum prevents resize from adding an empty name
            // when the bundle has no assets.
            names.resize(std::min<size_t>(names.size(), 1));
            std::vector<Ref<Asset>> first;
            co_await LoadAssets(bundle, names, &first);
            if (!first.empty()) interface = dynamic_cast<Template*>(first.front().get());
            if (!interface) Log::Error("加载资源错误 asset is null，name = " + name);
            // The template is used after this point, so its bundle is closed with false.
            // ClearCommonAb passes true to destroy the assets as well.
            bundle->Close(false);
        }
    }
    if (interface) {
        mUICacheAssets[name] = interface;
        if (data.get_destroy_type() == IUIPathData::kKeepOnPartialRelease) mUICacheAssetsDestroyFlag.insert(name);
    }
    // There is no co_await between the end of the scope above and this step, so a waiting routine
    // can't find the name removed and the request still stored after a completed load. Extracting
    // the entry before the call lets the callback request the same name again.
    if (auto waiting = mUICacheCallBack.extract(name)) {
        const UICallBack& request = waiting.mapped();
        request.mCallBack(request.mData, interface, request.mParam1, request.mParam2);
    }
}

Routine BundleManager::LoadBundle(std::string name, bool multiAssets, bool dontDestroyOnLoad,
                                  OnLoadBundleComplete callBack, LuaValue callBackParam) {
    IUIPathData data = GetUIPathData(name);
    if (!data) co_return;
    if (auto cached = mCacheAssets.find(name); cached != mCacheAssets.end()) {
        callBack(name, cached->second, callBackParam);
        co_return;
    }
    // Unlike in LoadUI, requests for the same name are collected, and each callback is called. A
    // request without a callback only fills the cache.
    if (callBack) AddCallBack(name, {callBack, callBackParam});
    if (dontDestroyOnLoad) mCacheAssetsDontDestroyFlag.insert(name);
    if (assetsLoading.contains(name)) {
        co_await UntilRemoved(assetsLoading, name);
        // A cached name means that the other load succeeded and has served this request. A missing
        // list means that it failed and has reported that, or that no callback was waiting.
        // Otherwise the other load was stopped, and this routine takes over.
        if (mCacheAssets.contains(name) || !mCachedCallBack.contains(name)) co_return;
    }

    std::vector<Ref<Asset>> assets;
    {
        ScopedName loading(assetsLoading, name);
        Ref<AssetBundle> bundle;
        co_await OpenWithDependencies(data.get_path(), &bundle);
        if (bundle) {
            std::vector<std::string> names = bundle->GetAssetNames();
            if (!multiAssets) names = {bundle->FindFullAssetName(data.get_name())};
            co_await LoadAssets(bundle, names, &assets);
            // Reached only if the bundle was opened. Otherwise nothing is cached, the callbacks
            // get an empty list, and a later request tries again.
            mCacheAssets[name] = assets;
            bundle->Close(false);
        }
    }
    // The list is taken out of the map first, so callbacks that make new requests don't change the
    // list while it is being read.
    if (auto waiting = mCachedCallBack.extract(name))
        for (const CallBackData& request : waiting.mapped()) request.callBack(name, assets, request.param);
}

Routine BundleManager::LoadCommonResAsync(std::string path, std::string commonResName) {
    if (commonAbLoadingFlag.contains(commonResName)) {
        // Ends after the wait whether the other load succeeded or not. The caller then goes on to
        // open its own bundle in both cases.
        co_await UntilRemoved(commonAbLoadingFlag, commonResName);
        co_return;
    }
    if (commonAb.contains(commonResName)) co_return;

    ScopedName loading(commonAbLoadingFlag, commonResName);
    engine::BundleOpening opening(Utility::Path::GetCombinePath({path, commonResName}));
    co_await Until{[&] { return opening.get_done(); }};
    Ref<AssetBundle> bundle;
    try {
        bundle = opening.TakeBundle();
    } catch (const std::exception& error) {
        Log::Error(error.what());
        // The name isn't added to `commonAb`, so the next bundle that depends on it tries again.
        co_return;
    }
    std::vector<Ref<Asset>> assets;
    co_await LoadAssets(bundle, bundle->GetAssetNames(), &assets);
    // The local list ends with this routine, so the bundle itself has to hold on to the assets
    // that other bundles need.
    bundle->KeepAssetsLoaded(assets);
    // Added while the name is still marked as loading, so a second request finds it in one of the
    // two places and doesn't open the bundle twice.
    commonAb[commonResName] = bundle;
}

void BundleManager::ClearCommonAb(std::vector<std::string> filters) {
    std::erase_if(commonAb, [&](const auto& entry) {
        if (std::find(filters.begin(), filters.end(), entry.first) != filters.end()) return false;
        // An entry can be empty, because scripts can replace the map. With an empty `filters`,
        // every entry is removed.
        if (entry.second) entry.second->Close(true);
        commonAbLoadingFlag.erase(entry.first);
        return true;
    });
}

void BundleManager::ReleaseCacheUIAsset(bool destroyAll) {
    std::erase_if(mUICacheAssets, [&](const auto& entry) {
        if (!destroyAll && mUICacheAssetsDestroyFlag.contains(entry.first)) return false;
        Scene::DestroyNow(entry.second);
        return true;
    });
    // The marks outlast a partial release, so that the next one keeps the same interfaces.
    if (destroyAll) mUICacheAssetsDestroyFlag.clear();
}

void BundleManager::ReleaseCacheUIAsset(const std::string& name) {
    // Ignores the mark for keeping, and does nothing if the name isn't cached.
    if (auto cached = mUICacheAssets.extract(name)) Scene::DestroyNow(cached.mapped());
}

void BundleManager::ReleaseCacheAsset(bool destroyAll) {
    std::erase_if(mCacheAssets, [&](const auto& entry) {
        if (!destroyAll && mCacheAssetsDontDestroyFlag.contains(entry.first)) return false;
        for (const Ref<Asset>& asset : entry.second) Scene::DestroyNow(asset);
        return true;
    });
    if (destroyAll) mCacheAssetsDontDestroyFlag.clear();
}

void BundleManager::AddCallBack(const std::string& name, CallBackData callBackData) {
    // The first request for a name creates its list. Callbacks are later called in the order in
    // which they were added.
    mCachedCallBack[name].push_back(std::move(callBackData));
}

}  // namespace brawl
