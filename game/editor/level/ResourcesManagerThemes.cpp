/*
 * Looks up the appearance of custom maps and applies it to blocks of ground. Material, background
 * and plant lookups all pass through FindTheme, which asks Lua for the template name of an index
 * and reads the ThemePropsMono of that template. A missing theme yields an empty name, null or an
 * empty list, and objects then keep their material. A block is decorated by two separate calls:
 * GenerateRandomThemeProps for its material and plants, and AddNewGround for its top layer.
 */
#include <climits>

#include "engine/console/Log.h"
#include "engine/render/MeshRenderer.h"
#include "engine/scene/Template.h"
#include "game/editor/level/LevelManager.h"
#include "game/editor/level/ResourcesManager.h"
#include "game/editor/level/WorkshopLevelManager.h"
#include "game/framework/lua/CSCallback.h"

namespace brawl::LevelEditor {

using engine::MeshRenderer;

/// Returns a theme by its index, or null if it doesn't exist. Scripts know the template of each index.
const ThemeProps* ResourcesManager::FindTheme(int themeIndex) {
    std::shared_ptr<CustomLevel> level = WorkshopLevelManager::get_LastLoadedLevel();
    Ref<LevelManager> edited = LevelManager::get_Instance();
    // For -1, the map in the editor takes precedence over the last loaded level. Without either of
    // them, theme 0 is used.
    if (themeIndex == -1) themeIndex = edited ? edited->get_CurrentMapSettings().Theme : level ? level->Theme : 0;
    std::string name = CSCallback::CallIfDefined<std::string>("GetThemePathById", themeIndex);
    Ref<engine::Template> file = name.empty() ? nullptr : LoadTemplate(name);
    Ref<ThemePropsMono> found = file ? file->get_root()->GetComponent<ThemePropsMono>() : nullptr;
    // The pointer leads into a component of the template's root object. Use it at once and don't
    // store it, because this object is replaced when the template's file is saved.
    return found ? &found->data : nullptr;
}

int ResourcesManager::GetThemeIndexByName(const std::string& name) {
    return CSCallback::Get().CallWithoutSelf<int>("GetThemeIdByPath", name);
}
int ResourcesManager::GetNumberOfThemes() { return CSCallback::Get().CallWithoutSelf<int>("GetThemeCount"); }

std::string ResourcesManager::GetThemeName(int theme) {
    const ThemeProps* props = FindTheme(theme);
    return props ? props->ThemeName : "";
}

Ref<Material> ResourcesManager::GetThemeMaterial(int overrideTheme) {
    const ThemeProps* props = FindTheme(overrideTheme);
    return props ? props->ThemeMaterial : nullptr;
}

Ref<SceneObject> ResourcesManager::GetBackground(int theme) {
    const ThemeProps* props = FindTheme(theme);
    return props ? props->BackGroundObject.get_root() : nullptr;
}

std::vector<Ref<SceneObject>> ResourcesManager::GetRandomVegetationProps(int overrideTheme) {
    std::vector<Ref<SceneObject>> chosen;
    const ThemeProps* props = FindTheme(overrideTheme);
    if (!props || props->VegetationProps.empty()) return chosen;
    // The upper bound is exclusive, as the index below requires, so this chooses one to three
    // plants. The same kind can occur repeatedly.
    int count = Random::RangeInt(1, 4), kinds = static_cast<int>(props->VegetationProps.size());
    while (static_cast<int>(chosen.size()) < count)
        chosen.push_back(props->VegetationProps[Random::RangeInt(0, kinds)].get_root());
    return chosen;
}

static void SetMaterial(const Ref<SceneObject>& object, const Ref<Material>& material) {
    Ref<MeshRenderer> renderer = object ? object->GetComponent<MeshRenderer>() : nullptr;
    if (renderer && material) renderer->sharedMaterial = material;
}

void ResourcesManager::UpdateThemeMaterial(Ref<SceneObject> object) { SetMaterial(object, GetThemeMaterial(-1)); }

void ResourcesManager::UpdateGroundMaterial(Ref<SceneObject> ground) {
    if (const ThemeProps* props = FindTheme(-1)) SetMaterial(ground, props->GroundMaterial);
}

std::vector<Ref<SceneObject>> ResourcesManager::GenerateRandomThemeProps(Ref<SceneObject> block, int seed,
                                                                         int overrideTheme) {
    if (seed == INT_MIN) {
        engine::Log::Info("Invalid Seed");
        return {};
    }
    // Seeding changes the generator that everything shares, so its state is kept first. The number
    // of plants is drawn before their kinds. Another draw in between, or another order of
    // VegetationProps, would change the plants of existing maps.
    uint64_t previousState = Random::get_state();
    Random::Seed(seed);
    SetMaterial(block, GetThemeMaterial(overrideTheme));
    Vector3 at = block->get_position();
    std::vector<Ref<SceneObject>> plants;
    for (const Ref<SceneObject>& original : GetRandomVegetationProps(overrideTheme)) {
        // Depth is the x axis, and larger values are farther away. At x = 1, plants stand behind
        // blocks that are close to x = 0.
        Ref<SceneObject> plant = Scene::CopyAt(original, {1, at.y, at.z}, original->get_localRotation());
        plant->SetActive(false);
        plant->set_parent(block);
        plants.push_back(plant);
    }
    Random::set_state(previousState);  // the plants must not influence random events of the match
    return plants;
}

Ref<SceneObject> ResourcesManager::GetGroundObject() {
    Ref<SceneObject> ground = Scene::New("Ground");
    ground->AddComponent<MeshRenderer>()->sortingOrder = -4;  // in front of the block and behind other objects
    UpdateGroundMaterial(ground);
    ground->set_localScale({1, 0.35f, 1});
    return ground;
}

Ref<SceneObject> ResourcesManager::AddNewGround(Ref<SceneObject> block) {
    constexpr float kThickness = 0.5f;
    Ref<SceneObject> ground = GetGroundObject();
    ground->SetParent(block, false);
    float height = std::abs(block->get_localScale().y), direction = block->get_localScale().y < 0 ? -1 : 1;
    // Child scales are multiplied by the block's scale, so dividing by the height keeps the layer
    // 0.5 thick on every block. This replaces the scale from GetGroundObject. For a height of 2,
    // the local scale is 0.25.
    ground->set_localScale({1.05f, kThickness / height, 1});
    // Aligns the upper edge of the layer with that of the block. For a height of 2, the local y is
    // (1 - 0.25) * 0.5 = 0.375, so the layer's center is 0.75 above the block's center and its
    // edge 1 above. A negative scale flips the local axis, which `direction` compensates.
    ground->set_localPosition({0, direction * (1 - kThickness / height) * 0.5f, 0});
    return ground;
}

}  // namespace brawl::LevelEditor
