/*
 * Switches the map's theme and shows the matching background. The theme itself is stored in
 * LevelManager, and InitBackground reads its index back from there, so the theme must be set
 * before that call.
 */
#include "game/editor/creator/ThemeHandler.h"

#include "engine/console/Log.h"
#include "game/editor/level/LevelManager.h"
#include "game/editor/level/ResourcesManager.h"

namespace brawl::LevelEditor {

Ref<ThemeHandler> ThemeHandler::instance;

Ref<ThemeHandler> ThemeHandler::get_Instance() { return instance; }
void ThemeHandler::Created() { instance = this; }
void ThemeHandler::Start() { m_MapObject = Scene::Find("Map"); }

void ThemeHandler::SetNewBackground(int index) {
    LevelManager::get_Instance()->SetNewMapTheme(index);
    InitBackground();
}

void ThemeHandler::ChangeBackground(const std::string& name) {
    LevelManager::get_Instance()->SetMapThemeByName(name);
    // Only a change by name also renews the vegetation; SetNewBackground leaves it alone.
    GenerateNewThemeProps();
    InitBackground();
}

void ThemeHandler::GenerateNewThemeProps() { LevelManager::get_Instance()->GenerateNewVegetation(); }

void ThemeHandler::InitBackground() {
    int theme = LevelManager::get_Instance()->get_CurrentMapSettings().Theme;
    Ref<SceneObject> original = ResourcesManager::get_Instance()->GetBackground(theme);
    // Returns before the old background is destroyed, so it stays visible if the theme has none.
    if (!original) return engine::Log::Error("ThemeHandler.InitBackground is nill. backgroundIndex={}", theme);
    if (m_BackGroundObject) Scene::Destroy(m_BackGroundObject);
    m_BackGroundObject = Scene::Copy(original, m_MapObject);
    m_BackGroundObject->set_localPosition({10, 0, 0});
}

}  // namespace brawl::LevelEditor
