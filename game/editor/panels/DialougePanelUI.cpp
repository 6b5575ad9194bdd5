/*
 * Runs the editor's shared question dialog. `GiveChoice` stores the message and up to three
 * callbacks and then shows the panel; the other ways of opening the dialog all end in its longest
 * overload. A click hides the panel, runs the stored callback and then calls the observers in one
 * of two lists. `Created` has to run before the dialog can be found or can answer clicks, since it
 * publishes the instance and connects the buttons.
 */
#include "game/editor/panels/DialougePanelUI.h"

#include "engine/console/Log.h"

namespace brawl::LevelEditor {

Ref<DialougePanelUI> DialougePanelUI::instance;

// Null until `Created` has run.
Ref<DialougePanelUI> DialougePanelUI::get_Instance() { return instance; }
bool DialougePanelUI::get_IsOpen() { return instance && instance->IsShowing(); }

void DialougePanelUI::Created() {
    instance = this;
    m_Panel->SetActive(false);
    // Takes pointers to members rather than the callbacks themselves, because the listeners are
    // added once, but `GiveChoice` replaces the callbacks for each question. A click thus runs the
    // callback that is stored at that moment.
    auto connect = [&](const Ref<Button>& button, const char* name, Callback<> DialougePanelUI::*action,
                       CallbackList<> DialougePanelUI::*observers) {
        button->onClick.AddListener({this, name, [this, name, action, observers] {
                                         engine::Log::Info("Calling {} Button Callback!", name);
                                         // Hide first: if the action opens another dialog, hiding
                                         // afterwards would close that one.
                                         Show(false);
                                         // Copy the action, because it may open another dialog, which replaces the
                                         // stored action.
                                         Callback<> chosenAction = this->*action;
                                         chosenAction();
                                         (this->*observers)();
                                     }});
    };
    connect(m_YesButton, "Yes", &DialougePanelUI::m_YesActionCallback, &DialougePanelUI::m_OnClickedAction);
    connect(m_NoButton, "No", &DialougePanelUI::m_NoActionCallback, &DialougePanelUI::m_OnClickedNoAction);
    connect(m_CancelButton, "Cancel", &DialougePanelUI::m_CancelCallback, &DialougePanelUI::m_OnClickedAction);
}

void DialougePanelUI::Show(bool isVisible) {
    engine::Log::Info("{}", isVisible ? "Showing" : "Hiding");
    m_Panel->SetActive(isVisible);
}

void DialougePanelUI::SetUpButton(const Ref<Button>& button, Callback<>& currentAction, Callback<> newAction,
                                  const std::string& caption) {
    // An empty callback hides the button. It has to be tested before the move below, after which
    // `newAction` no longer has a dependable value.
    button->get_object()->SetActive(bool(newAction));
    currentAction = std::move(newAction);
    if (Ref<engine::Text> label = button->GetComponentInChildren<engine::Text>(true)) label->text = caption;
}

void DialougePanelUI::GiveChoice(const std::string& message, Callback<> yesAction, const std::string& yesMessage,
                                 Callback<> noAction, const std::string& noMessage, Callback<> cancelAction,
                                 const std::string& cancelMessage) {
    m_Questiontext->text = message;
    SetUpButton(m_YesButton, m_YesActionCallback, std::move(yesAction), yesMessage);
    SetUpButton(m_NoButton, m_NoActionCallback, std::move(noAction), noMessage);
    SetUpButton(m_CancelButton, m_CancelCallback, std::move(cancelAction), cancelMessage);
    Show(true);
}
void DialougePanelUI::GiveChoice(const std::string& message, Callback<> yesAction, const std::string& yesMessage,
                                 Callback<> noAction, const std::string& noMessage) {
    GiveChoice(message, std::move(yesAction), yesMessage, std::move(noAction), noMessage, {}, "");
}
void DialougePanelUI::GiveChoice(const std::string& message, Callback<> yesAction, Callback<> noAction) {
    GiveChoice(message, std::move(yesAction), "Yes", std::move(noAction), "No");
}
void DialougePanelUI::Prompt(const std::string& promptMessage) {
    // The empty lambda does nothing but still counts as an action, so "Ok" is visible and can
    // close the dialog. `{}` would hide it, as it hides "No" here.
    GiveChoice(
        promptMessage, [] {}, "Ok", {}, "");
}
void DialougePanelUI::Message(const std::string& message) { GiveChoice(message, {}, "", {}, ""); }

void DialougePanelUI::HideMessage() { Show(false); }
bool DialougePanelUI::IsShowing() { return m_Panel->get_activeInHierarchy(); }
void DialougePanelUI::AddOnClickAction(Callback<> action) { m_OnClickedAction.Add(std::move(action)); }
void DialougePanelUI::AddOnClickedNoAction(Callback<> action) { m_OnClickedNoAction.Add(std::move(action)); }

}  // namespace brawl::LevelEditor
