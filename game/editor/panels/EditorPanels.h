#pragma once
#include "game/editor/panels/EditorUIBase.h"

namespace brawl::LevelEditor {

/// A button that closes the editor and restarts the game, which begins in the home scene.
class EditorSystemUI : public EditorUIBase {
public:
    Ref<Button> m_QuitButton;
    void Start() override;
    void Quit();
};

/// Switches for mirroring and snapping.
class SCRIPT EditorToolsUI : public EditorUIBase {
public:
    SCRIPT static Ref<EditorToolsUI> get_Instance();
    Ref<engine::Toggle> m_MirrorToggle, m_SnapToggle;
    void Created() override;
    SCRIPT void ToggleMirror();
    SCRIPT void ToggleSnap();
};

/// Starts a play test of the level when the player clicks a button or presses Space. Escape ends the test.
class PlaytestingUI : public EditorUIBase {
public:
    Ref<Button> m_PlaytestingButton;
    void Start() override;
    void Update() override;

private:
    void OnPlayTestingButtonPressed();
};

/// Shows the name of a theme between two arrow buttons. The arrows change the theme. A click on the name creates new
/// plants.
class SCRIPT ThemeButtonsUI : public EditorUIBase {
public:
    SCRIPT static Ref<ThemeButtonsUI> get_Instance();
    Ref<Button> m_ThemeButton, m_GoLeftButton, m_GoRightButton;
    SCRIPT int m_ThemeIndex = 0;

    void Created() override;
    void Start() override;
    SCRIPT void AddOnThemeChangedAction(Callback<> action);
    SCRIPT void SetNewTheme(int index);

private:
    void SelectAdjacentTheme(int direction);
    void UpdateThemeText();

    std::vector<std::string> m_Themes;
    CallbackList<> m_OnThemeChangedAction;
};

/// An entry in a list of maps.
class SCRIPT LevelButtonUI : public Component {
public:
    Ref<engine::Text> m_LevelNameText;
    Ref<engine::Graphic> m_WorkshopIcon;  ///< visible on maps of other players
    Ref<Button> m_LevelButton, m_deleteButton;

    void Created() override;
    SCRIPT void Init(const std::string& levelName, bool isWorkshop, bool isOwned, Callback<> onClickAction,
                     Callback<> onDeleteAction);

private:
    Callback<> m_OnClickAction, m_OnDeleteAction;
};

/// A button in the palette, which contains all objects and weapons that players can place.
class SCRIPT ToolButtonUI : public Component {
public:
    SCRIPT std::string m_Name;
    SCRIPT void Init(const std::string& objectName);
};

/// A welcome panel for players who open the editor for the first time. At the moment, it closes immediately.
class WelcomeHandler : public Component {
public:
    void Created() override;
    void Close();
};

}  // namespace brawl::LevelEditor
