#pragma once
#include <map>
#include <set>

#include "engine/assets/AssetBundle.h"
#include "engine/scene/Template.h"
#include "game/framework/resources/UIPathData.h"

namespace brawl {

/// The interface's description, its template (empty when its bundle can't be used), and what the caller gave along.
using LoadUIBundleFinish = Callback<Corvale::IUIPathData, Ref<engine::Template>, engine::LuaValue, engine::LuaValue>;
/// The name that was asked for, its assets (none when the bundle can't be used), and what the caller gave along.
using OnLoadBundleComplete = Callback<std::string, std::vector<Ref<Asset>>, engine::LuaValue>;

/// Loads interfaces and sets of assets for the scripts, each from a bundle of its own with those it depends on.
///
/// The scripts' table "UIPathData" says which bundle a name means. Nothing happens before the caller starts the
/// routine. Requests for a name that is being loaded wait for that load.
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

    /// Bundles that others depend on, open until they are cleared.
    static std::map<std::string, Ref<engine::AssetBundle>> commonAb;
    static std::set<std::string> commonAbLoadingFlag;
    /// One for each interface on its way; a later request takes the place of an earlier one.
    static std::map<std::string, UICallBack> mUICacheCallBack;

    // The same for scripts, as tables by name
    SCRIPT static engine::LuaTable get_commonAb();
    SCRIPT static void set_commonAb(engine::LuaTable to);
    SCRIPT static engine::LuaTable get_commonAbLoadingFlag();
    SCRIPT static void set_commonAbLoadingFlag(engine::LuaTable to);
    SCRIPT static engine::LuaTable get_mUICacheCallBack();
    SCRIPT static void set_mUICacheCallBack(engine::LuaTable to);

    static void LoadAssetBundleManifest();
    /// Empty, with an error in the log, when the scripts don't know the name.
    static Corvale::IUIPathData GetUIPathData(const std::string& name);

    SCRIPT static Routine LoadUI(std::string name, LoadUIBundleFinish callBack, engine::LuaValue param1 = {},
                                 engine::LuaValue param2 = {});
    /// All assets of the bundle, or the one that is called like the request.
    SCRIPT static Routine LoadBundle(std::string name, bool multiAssets, bool dontDestroyOnLoad,
                                     OnLoadBundleComplete callBack, engine::LuaValue callBackParam);
    SCRIPT static Routine LoadCommonResAsync(std::string path, std::string commonResName);
    /// Closes those that aren't named, with all that was loaded from them.
    SCRIPT static void ClearCommonAb(std::vector<std::string> filters);

    /// All, or those that nobody asked to keep.
    SCRIPT static void ReleaseCacheUIAsset(bool destroyAll);
    SCRIPT static void ReleaseCacheUIAsset(const std::string& name);
    SCRIPT static void ReleaseCacheAsset(bool destroyAll);

    static void AddCallBack(const std::string& name, CallBackData callBackData);
    SCRIPT static std::string GetBundleLoadPath(bool www);

private:
    static Routine OpenWithDependencies(std::string path, Ref<engine::AssetBundle>* opened);
    static Routine LoadAssets(Ref<engine::AssetBundle> bundle, std::vector<std::string> names,
                              std::vector<Ref<Asset>>* loaded);

    static std::map<std::string, std::vector<std::string>> Manifest;  // dependencies by bundle
    static std::map<std::string, Ref<engine::Template>> mUICacheAssets;
    static std::set<std::string> mUICacheAssetsDestroyFlag;
    static std::map<std::string, std::vector<Ref<Asset>>> mCacheAssets;
    static std::set<std::string> mCacheAssetsDontDestroyFlag;
    static std::map<std::string, std::vector<CallBackData>> mCachedCallBack;
    static std::set<std::string> uiLoading, assetsLoading;
};

}  // namespace brawl
