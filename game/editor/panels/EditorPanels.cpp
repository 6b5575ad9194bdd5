/*
 * Connects the editor's buttons, switches and keys to the code that does the work: quitting,
 * mirroring, play tests, themes and list entries. Panels based on `EditorUIBase` connect their
 * buttons with `ConnectButton`, so `Validate` can refuse a click, while the switches and list
 * entries add their listeners directly. The tools and theme panels store themselves in a static
 * reference in `Created`, through which other code finds them.
 */
#include "game/editor/panels/EditorPanels.h"

#include "engine/canvas/EventSystem.h"
#include "engine/console/Log.h"
#include "engine/store/Settings.h"
#include "game/editor/creator/LevelCreator.h"
#include "game/editor/creator/LevelEditorInputManager.h"
#include "game/editor/creator/ThemeHandler.h"
#include "game/editor/creator/WorkshopStateHandler.h"
#include "game/editor/level/LevelManager.h"
#include "game/editor/level/ResourcesManager.h"
#include "game/editor/panels/DialougePanelUI.h"
#include "game/framework/boot/GameComponent.h"
#include "game/framework/lua/CSCallback.h"
#include "game/framework/util/TimeHandler.h"
#include "game/match/menus/PauseManager.h"

namespace brawl::LevelEditor {

using engine::Log;

// --- Closing the editor

void EditorSystemUI::Start() {
    ConnectButton(m_QuitButton, "quit", [this] { Quit(); });
}

void EditorSystemUI::Quit() {
    // Scripts are told first, before the level creator is destroyed.
    CSCallback::CallIfDefined("OnLevelEditorClosed");
    if (Ref<LevelCreator> creator = LevelCreator::get_Instance()) creator->Destruct();
    // The pause state is static, so it doesn't go away with the editor's objects and has to be
    // reset before the restart.
    PauseManager::isPaused = false;
    TimeHandler::pauseTime = 1;
    TimeHandler::set_managerTime(1);
    GameRuntime::GameComponentManager::Shutdown(GameRuntime::ShutdownType::kRestart);
}

// --- Mirroring and snapping

static Ref<EditorToolsUI> tools;

Ref<EditorToolsUI> EditorToolsUI::get_Instance() { return tools; }

void EditorToolsUI::Created() {
    tools = this;
    m_MirrorToggle->AddListener({this, "mirror", [](bool on) { LevelToolsHandler::SetNewMirrorState(on); }});
    m_SnapToggle->AddListener({this, "snap", [](bool on) { LevelToolsHandler::SetNewSnapState(on); }});
}

// Flips only the switch. From here, the new state reaches `LevelToolsHandler` through the listener
// that `Created` added.
void EditorToolsUI::ToggleMirror() { m_MirrorToggle->set_isOn(!m_MirrorToggle->get_isOn()); }
void EditorToolsUI::ToggleSnap() { m_SnapToggle->set_isOn(!m_SnapToggle->get_isOn()); }

// --- Play tests

void PlaytestingUI::Start() {
    ConnectButton(m_PlaytestingButton, "test", [this] { OnPlayTestingButtonPressed(); });
}

void PlaytestingUI::OnPlayTestingButtonPressed() {
    Log::Info("Playtesting pressed!");
    WorkshopStateHandler::StartPlayMode();
}

void PlaytestingUI::Update() {
    if (engine::EventSystem::get_isDebuggerOpen()) return;
    // Escape must not go through `Validate`, which refuses actions during a play test, exactly
    // when this key is needed.
    if (LevelEditorInputManager::DidPressEscape()) WorkshopStateHandler::ExitPlayMode();
    // Space does go through `Validate`, so it can't start a second test during a running one. An
    // open dialog isn't known to `Validate` and needs its own check.
    if (LevelEditorInputManager::DidPressSpace() && !DialougePanelUI::get_IsOpen())
        Validate(WorkshopStateHandler::StartPlayMode, WindowOpen::None);
}

// --- Themes

static Ref<ThemeButtonsUI> themes;

Ref<ThemeButtonsUI> ThemeButtonsUI::get_Instance() { return themes; }

/// Gives all ground new plants. An undo brings back the old ones.
static void ReplacePlants() {
    // A seed is enough to grow the same plants again. The seeds are read before new plants are
    // generated, and the shared pointers keep the objects alive as long as the undo action exists.
    std::vector<std::pair<std::shared_ptr<LevelObject>, int>> oldSeeds;
    for (const auto& object : LevelManager::get_Instance()->get_PlacedLevelObjects())
        if (object->get_HasVegetation()) oldSeeds.emplace_back(object, object->VegetationSeed);
    ThemeHandler::get_Instance()->GenerateNewThemeProps();
    // Without plants there is nothing to restore, so the history gets no entry.
    if (oldSeeds.empty()) return;
    LevelOperationHandler& history = *LevelOperationHandler::get_Instance();
    history.AddCommand(LevelOperationHandler::OperationCommandType::kOther);
    history.SetUndoAction({themes.get(), "restore plants", [oldSeeds] {
                               for (const auto& [object, seed] : oldSeeds) {
                                   object->AddVegetationProps(seed);
                                   object->UpdateGround();
                               }
                           }});
}

void ThemeButtonsUI::Created() {
    themes = this;
    ConnectButton(m_ThemeButton, "theme", ReplacePlants);
    ConnectButton(m_GoLeftButton, "left", [this] { SelectAdjacentTheme(-1); });
    ConnectButton(m_GoRightButton, "right", [this] { SelectAdjacentTheme(1); });
}

void ThemeButtonsUI::Start() {
    Ref<ResourcesManager> catalogue = ResourcesManager::get_Instance();
    // The names keep the order of the catalogue, so `m_ThemeIndex` is also the catalogue's number
    // of the theme.
    for (int i = 0; i < catalogue->GetNumberOfThemes(); ++i) m_Themes.push_back(catalogue->GetThemeName(i));
    UpdateThemeText();
}

void ThemeButtonsUI::AddOnThemeChangedAction(Callback<> action) { m_OnThemeChangedAction.Add(std::move(action)); }

// Moves to the next or previous theme and wraps around at both ends. `count` is added because `%`
// gives a negative result for a negative number in C++. With 5 themes, going left from 0 gives (0
// - 1 + 5) % 5 = 4, and going right from 4 gives 10 % 5 = 0. The background isn't set here; the
// observers are told instead.
void ThemeButtonsUI::SelectAdjacentTheme(int direction) {
    int count = static_cast<int>(m_Themes.size());
    if (count == 0) return;
    m_ThemeIndex = (m_ThemeIndex + direction + count) % count;
    UpdateThemeText();
    m_OnThemeChangedAction();
}

// Sets the background itself and doesn't call the observers, so the sound for a theme change isn't
// played.
void ThemeButtonsUI::SetNewTheme(int index) {
    m_ThemeIndex = index;
    UpdateThemeText();
    ThemeHandler::get_Instance()->SetNewBackground(index);
}

void ThemeButtonsUI::UpdateThemeText() {
    // The index can be out of range, for example if `SetNewTheme` is called before `Start` has
    // filled the list. The label is then empty.
    bool exists = m_ThemeIndex >= 0 && m_ThemeIndex < static_cast<int>(m_Themes.size());
    if (Ref<engine::Text> label = m_ThemeButton->GetComponentInChildren<engine::Text>())
        label->text = exists ? m_Themes[m_ThemeIndex] : "";
}

// --- Entries of lists

void LevelButtonUI::Created() {
    // The pointer to the member is read at each click, so `Init` can set the actions after the
    // listeners were added.
    auto connect = [&](const Ref<Button>& button, const char* errorMessage, Callback<> LevelButtonUI::*action) {
        button->onClick.AddListener({this, errorMessage, [this, errorMessage, action] {
                                         if (!(this->*action))
                                             Log::Error("{}: {}", errorMessage, get_object()->get_name());
                                         (this->*action)();
                                     }});
    };
    connect(m_LevelButton, "OnClick Action Is null", &LevelButtonUI::m_OnClickAction);
    connect(m_deleteButton, "OnDelete Action Is Null", &LevelButtonUI::m_OnDeleteAction);
}

void LevelButtonUI::Init(const std::string& levelName, bool isWorkshop, bool, Callback<> onClickAction,
                         Callback<> onDeleteAction) {
    m_LevelNameText->text = levelName;
    if (m_WorkshopIcon) m_WorkshopIcon->set_enabled(isWorkshop);
    m_OnClickAction = std::move(onClickAction);
    m_OnDeleteAction = std::move(onDeleteAction);
}

void ToolButtonUI::Init(const std::string& objectName) {
    m_Name = objectName;
    // For example, "Crate" gives "CrateToolButton".
    get_object()->set_name(objectName + "ToolButton");
}

void WelcomeHandler::Created() { Close(); }

void WelcomeHandler::Close() {
    get_object()->SetActive(false);
    engine::Settings::SetInt("PlayedEditor", 1);
}

}  // namespace brawl::LevelEditor
