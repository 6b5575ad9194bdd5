#pragma once
#include <map>
#include <set>

#include "engine/assets/AssetBundle.h"
#include "engine/scene/Template.h"
#include "game/framework/resources/UIPathData.h"

namespace brawl {

/// Receives the description of a user interface, its template, and the two parameters of the request. The template is
/// empty if its bundle can't be loaded.
using LoadUIBundleFinish = Callback<Corvale::IUIPathData, Ref<engine::Template>, engine::LuaValue, engine::LuaValue>;
/// Receives the requested name, the loaded assets, and the parameter of the request. There are no assets if the bundle
/// can't be loaded.
using OnLoadBundleComplete = Callback<std::string, std::vector<Ref<Asset>>, engine::LuaValue>;

/// Loads user interfaces and groups of assets for scripts. Each one has its own bundle. Bundles that it depends on are
/// loaded, too.
///
/// The Lua table "UIPathData" contains the bundle for each name. The loading functions return a routine that the caller
/// must start. If a name is already being loaded, later requests wait for the result.
class SCRIPT BundleManager {
public:
    struct UICallBack {
        Corvale::IUIPathData mData;
        LoadUIBundleFinish mCallBack;
        engine::LuaValue mParam1, mParam2;
    };
    struct CallBackData {
        OnLoadBundleComplete callBack;
        engine::LuaValue param;
    };

    SCRIPT static std::string LocalPathRoot;
    SCRIPT static std::string PathUI;
    SCRIPT static std::string MainfestSuffix;
    static const std::string AssetBundleManifestPath;

    /// The bundles that are open because other bundles depend on them, by name.
    static std::map<std::string, Ref<engine::AssetBundle>> commonAb;
    /// Names of the bundles that are being opened for `commonAb`.
    static std::set<std::string> commonAbLoadingFlag;
    /// Requests for user interfaces that are being loaded. A new request replaces the previous one with the same name.
    static std::map<std::string, UICallBack> mUICacheCallBack;

    static void LoadAssetBundleManifest();
    /// Returns the description of a user interface. If the Lua table "UIPathData" doesn't contain the name, an error is
    /// logged and the result is empty.
    static Corvale::IUIPathData GetUIPathData(const std::string& name);

    SCRIPT static Routine LoadUI(std::string name, LoadUIBundleFinish callBack, engine::LuaValue param1 = {},
                                 engine::LuaValue param2 = {});
    SCRIPT static Routine LoadCommonResAsync(std::string path, std::string commonResName);
    /// Returns the folder that contains the bundles. `www` has no effect.
    SCRIPT static std::string GetBundleLoadPath(bool www);

    // --- Only for external scripts and patches

    // `commonAb`, `commonAbLoadingFlag` and `mUICacheCallBack` as Lua tables
    SCRIPT static engine::LuaTable get_commonAb();
    SCRIPT static void set_commonAb(engine::LuaTable to);
    SCRIPT static engine::LuaTable get_commonAbLoadingFlag();
    SCRIPT static void set_commonAbLoadingFlag(engine::LuaTable to);
    SCRIPT static engine::LuaTable get_mUICacheCallBack();
    SCRIPT static void set_mUICacheCallBack(engine::LuaTable to);

    /// Loads all assets of a bundle, or only the one with the requested name.
    SCRIPT static Routine LoadBundle(std::string name, bool multiAssets, bool dontDestroyOnLoad,
                                     OnLoadBundleComplete callBack, engine::LuaValue callBackParam);
    /// Closes the bundles in `commonAb` that aren't listed in `filters`, and destroys the assets that were loaded from
    /// them.
    SCRIPT static void ClearCommonAb(std::vector<std::string> filters);

    /// Removes cached user interfaces. If `destroyAll` is false, those that scripts have marked to be kept stay in the
    /// cache.
    SCRIPT static void ReleaseCacheUIAsset(bool destroyAll);
    SCRIPT static void ReleaseCacheUIAsset(const std::string& name);
    SCRIPT static void ReleaseCacheAsset(bool destroyAll);

    static void AddCallBack(const std::string& name, CallBackData callBackData);

private:
    static Routine OpenWithDependencies(std::string path, Ref<engine::AssetBundle>* opened);
    static Routine LoadAssets(Ref<engine::AssetBundle> bundle, std::vector<std::string> names,
                              std::vector<Ref<Asset>>* loaded);

    static std::map<std::string, std::vector<std::string>> Manifest;  // for each bundle, the bundles that it depends on
    static std::map<std::string, Ref<engine::Template>> mUICacheAssets;
    /// Names of the user interfaces that `ReleaseCacheUIAsset(false)` keeps.
    static std::set<std::string> mUICacheAssetsDestroyFlag;
    static std::map<std::string, std::vector<Ref<Asset>>> mCacheAssets;
    static std::set<std::string> mCacheAssetsDontDestroyFlag;
    static std::map<std::string, std::vector<CallBackData>> mCachedCallBack;
    static std::set<std::string> uiLoading, assetsLoading;
};

}  // namespace brawl
