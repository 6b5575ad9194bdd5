#pragma once
#include <string>

#include "engine/assets/TextAsset.h"
#include "game/Engine.h"

namespace brawl::HotPatch {

/// Where a patch module comes from: it answers file names with bytes; empty when there is no such file.
class IHotfixLoad {
public:
    virtual ~IHotfixLoad();
    virtual std::string GetStream(const std::string& path) = 0;
};

/// Brings a patch module to life: a template that the scripts load, with the module assigned. The module is taken back
/// when the object goes.
class SCRIPT RuntimeLoad : public Component, public IHotfixLoad {
public:
    SCRIPT Ref<engine::TextAsset> m_hotfixDll;
    SCRIPT Ref<engine::TextAsset> m_hotfixPDB;
    SCRIPT Ref<engine::TextAsset> m_hotfixMDB;

    /// Once in a run. `asset` is a template whose root has a `RuntimeLoad`.
    SCRIPT static void InitHotfixRunner(Ref<Object> asset);
    SCRIPT std::string GetStream(const std::string& path) override;
    void Update() override;  ///< lets the module's routines go on
    void Destroyed() override;

private:
    static bool hasInit;
};

/// Takes the module from the content, below a folder of it.
class ResourcesLoad : public IHotfixLoad {
public:
    ResourcesLoad();
    std::string RootPath = "Data/";
    std::string GetStream(const std::string& path) override;
};

}  // namespace brawl::HotPatch
