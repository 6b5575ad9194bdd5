#pragma once
#include <string>

#include "engine/assets/TextAsset.h"
#include "game/Engine.h"

namespace brawl::HotPatch {

/// Loads the files of a patch module. `GetStream` returns the content of a file, or an empty text if the file doesn't
/// exist.
class IHotfixLoad {
public:
    virtual ~IHotfixLoad();
    virtual std::string GetStream(const std::string& path) = 0;
};

/// Starts a patch module. Scripts load a template with this component, which contains the module. The patch is removed
/// when the object is destroyed.
class SCRIPT RuntimeLoad : public Component, public IHotfixLoad {
public:
    SCRIPT Ref<engine::TextAsset> m_hotfixDll;
    SCRIPT Ref<engine::TextAsset> m_hotfixPDB;
    SCRIPT Ref<engine::TextAsset> m_hotfixMDB;

    /// Creates the object that starts the patch. Only the first call has an effect. `asset` is a template whose root
    /// has a `RuntimeLoad` component.
    SCRIPT static void InitHotfixRunner(Ref<Object> asset);
    SCRIPT std::string GetStream(const std::string& path) override;
    void Update() override;  ///< continues the Lua routines of the patch
    void Destroyed() override;

private:
    static bool hasInit;
};

/// Loads a patch module from a folder in the content.
class ResourcesLoad : public IHotfixLoad {
public:
    ResourcesLoad();
    std::string RootPath = "Data/";
    std::string GetStream(const std::string& path) override;
};

}  // namespace brawl::HotPatch
