#include "game/hotpatch/module/HotfixLoader.h"

#include "engine/assets/Assets.h"
#include "engine/console/Log.h"
#include "engine/scene/Template.h"
#include "game/framework/boot/GameException.h"
#include "game/hotpatch/binding/RefType.h"
#include "game/hotpatch/module/DLog.h"
#include "game/hotpatch/module/HotfixRunner.h"

namespace brawl::HotPatch {

IHotfixLoad::~IHotfixLoad() = default;

bool RuntimeLoad::hasInit = false;

void RuntimeLoad::InitHotfixRunner(Ref<Object> asset) {
    if (hasInit || !asset) return;
    hasInit = true;
    engine::Log::Info("*** InitHotfixRunner! ***");
    auto* prefab = dynamic_cast<engine::Template*>(asset.get());
    if (!prefab)
        throw GameException(
            "the patch must be a template with the component RuntimeLoad; see docs/replacing-methods.md");
    Ref<SceneObject> patchObject = Scene::Copy(prefab->get_root());
    Scene::KeepAcrossScenes(patchObject);
    HotfixRunner::Init(patchObject->GetComponent<RuntimeLoad>().get());
}

std::string RuntimeLoad::GetStream(const std::string& path) {
    const struct {
        const char *name, *kind;
        Ref<engine::TextAsset> file;
    } files[] = {{Util::HotfixDllFileName, "dll", m_hotfixDll},
                 {Util::HotfixDllPDBName, "PDB", m_hotfixPDB},
                 {Util::HotfixDllMDBName, "MDB", m_hotfixMDB}};
    for (const auto& [name, kind, file] : files) {
        if (path != name) continue;
        if (file) return file->get_text();
        DLog::LogErrorFormat("hotfix {0} file not exists!", {kind});
    }
    return "";
}

void RuntimeLoad::Update() {
    if (auto* module = HotfixRunner::get_appdomain()) module->get_lua().ContinueRoutines();
}

void RuntimeLoad::Destroyed() { HotfixRunner::ReleaseAll(); }

ResourcesLoad::ResourcesLoad() = default;

std::string ResourcesLoad::GetStream(const std::string& path) {
    std::string name = RootPath + path.substr(0, path.find(".dll"));
    if (engine::Assets::Has(name, &engine::TypeOf<engine::TextAsset>()))
        return engine::Assets::Load<engine::TextAsset>(name)->get_text();
    DLog::LogError("File not exists! path=" + name);
    return "";
}

}  // namespace brawl::HotPatch
