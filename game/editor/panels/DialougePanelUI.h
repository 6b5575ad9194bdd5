#pragma once
#include "game/editor/panels/EditorUIBase.h"

namespace brawl::LevelEditor {

/// A dialog with a question and up to three buttons. Buttons without an action are hidden.
class SCRIPT DialougePanelUI : public Component {
public:
    SCRIPT static Ref<DialougePanelUI> get_Instance();
    SCRIPT static bool get_IsOpen();

    Ref<SceneObject> m_Panel;
    Ref<engine::Text> m_Questiontext;
    Ref<Button> m_YesButton, m_NoButton, m_CancelButton;

    void Created() override;
    SCRIPT void GiveChoice(const std::string& message, Callback<> yesAction, Callback<> noAction);
    SCRIPT void GiveChoice(const std::string& message, Callback<> yesAction, const std::string& yesMessage,
                           Callback<> noAction, const std::string& noMessage);
    SCRIPT void GiveChoice(const std::string& message, Callback<> yesAction, const std::string& yesMessage,
                           Callback<> noAction, const std::string& noMessage, Callback<> cancelAction,
                           const std::string& cancelMessage);
    /// Shows a message with the button "Ok".
    SCRIPT void Prompt(const std::string& promptMessage);
    /// Shows a message without buttons. It stays until `HideMessage` is called.
    SCRIPT void Message(const std::string& message);
    SCRIPT void HideMessage();
    SCRIPT bool IsShowing();
    SCRIPT void AddOnClickAction(Callback<> action);  ///< called after a click on "Yes" or "Cancel"
    SCRIPT void AddOnClickedNoAction(Callback<> action);

private:
    void SetUpButton(const Ref<Button>& button, Callback<>& currentAction, Callback<> newAction,
                     const std::string& caption);
    void Show(bool isVisible);

    static Ref<DialougePanelUI> instance;
    Callback<> m_YesActionCallback, m_NoActionCallback, m_CancelCallback;
    CallbackList<> m_OnClickedAction, m_OnClickedNoAction;
};

}  // namespace brawl::LevelEditor
