#pragma once
#include "game/editor/panels/EditorUIBase.h"

namespace brawl::LevelEditor {

/// The way out, back to the match.
class EditorSystemUI : public EditorUIBase {
public:
    Ref<Button> m_QuitButton;
    void Start() override;
    void Quit();
};

/// Mirroring and snapping.
class SCRIPT EditorToolsUI : public EditorUIBase {
public:
    SCRIPT static Ref<EditorToolsUI> get_Instance();
    Ref<engine::Toggle> m_MirrorToggle, m_SnapToggle;
    void Created() override;
    SCRIPT void ToggleMirror();
    SCRIPT void ToggleSnap();
};

/// Tries the level out: by button or Space. Escape leads back.
class PlaytestingUI : public EditorUIBase {
public:
    Ref<Button> m_PlaytestingButton;
    void Start() override;
    void Update() override;

private:
    void OnPlayTestingButtonPressed();
};

/// A theme's name between two arrows. The arrows leaf through the names, and the name itself grows new plants.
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
    void Leaf(int step);
    void UpdateThemeText();

    std::vector<std::string> m_Themes;
    CallbackList<> m_OnThemeChangedAction;
};

/// One of a list of maps.
class SCRIPT LevelButtonUI : public Component {
public:
    Ref<engine::Text> m_LevelNameText;
    Ref<engine::Graphic> m_WorkshopIcon;  ///< on maps of others
    Ref<Button> m_LevelButton, m_deleteButton;

    void Created() override;
    SCRIPT void Init(const std::string& levelName, bool isWorkshop, bool isOwned, Callback<> onClickAction,
                     Callback<> onDeleteAction);

private:
    Callback<> m_OnClickAction, m_OnDeleteAction;
};

/// One of the palette.
class SCRIPT ToolButtonUI : public Component {
public:
    SCRIPT std::string m_Name;
    SCRIPT void Init(const std::string& objectName);
};

/// Greets who opens the editor for the first time; so far it closes at once.
class WelcomeHandler : public Component {
public:
    void Created() override;
    void Close();
};

}  // namespace brawl::LevelEditor
