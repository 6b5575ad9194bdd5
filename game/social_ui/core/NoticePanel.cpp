/*
 * Runs the two message dialogs of the lobby. Start connects the buttons and copies the message
 * that was passed on opening into Data. A click on an answer goes through CloseAndRun, which
 * closes the panel before it runs the action from Data.
 */
#include "game/social_ui/core/NoticePanel.h"

#include "engine/canvas/Button.h"
#include "engine/canvas/Text.h"
#include "game/social_ui/core/FindChild.h"

namespace brawl {

using engine::Button;
using engine::Text;

void NoticePanel::Start() {
    Ref<SceneObject> root = get_object();
    auto BtnOK = FindChild<Button>(root, "bg/content/btns/btn_yes"),
         BtnCancel = FindChild<Button>(root, "bg/content/btns/btn_no");
    // The listeners read Data only when the player clicks, so they can be added before Data is
    // filled. Adding them first also keeps the buttons connected if the arguments turn out to be
    // wrong.
    BtnOK->onClick.AddListener({this, "OnClickBtnOK", [this] { CloseAndRun(Data.ActionClickOK); }});
    BtnCancel->onClick.AddListener({this, "OnClickBtnCancel", [this] { CloseAndRun(Data.ActionClickCancel); }});
    AddClickListener(*this, "bg/btn_close", "OnClickBtnClose", [this] { Close(); });

    // The pointer form of any_cast returns null instead of throwing if the arguments are empty or
    // have another type.
    const auto* notice = std::any_cast<NoticeData>(&GetOpenArguments());
    if (!notice) {
        UmboLogger::LogError("NoticePanel need NoticeData !");
        return;
    }
    Data = *notice;
    FindChild<Text>(root, "bg/content/text1")->text = Data.TextConent;
    BtnOK->GetComponentInChildren<Text>()->text = Data.BtnOKText;
    BtnCancel->GetComponentInChildren<Text>()->text = Data.BtnCancelText;
    bool hasCancelButton = Data.Type == NoticeType::OKandCancel;
    // The OK button is at x = 297 next to the Cancel button and at x = 208 when it is alone.
    BtnOK->GetComponent<engine::Rectangle>()->anchoredPosition = {hasCancelButton ? 297.f : 208.f, -45};
    BtnCancel->get_object()->SetActive(hasCancelButton);
    if (!hasCancelButton) BtnOK->Select();  // the player can confirm with Return, for example after entering a name
}

// The copy of the action is necessary, because closing a panel can destroy it immediately, with its data.
void NoticePanel::CloseAndRun(const std::function<void()>& action) {
    auto actionCopy = action;
    Close();
    // A notice can leave an action empty. The button then only closes the panel.
    if (actionCopy) actionCopy();
}

// Without valid arguments, the text from the template stays, and the buttons still close the
// panel.
void GameNoticePanel::Start() {
    AddClickListener(*this, "bg/content/btn_yes", "OnClickBtnOK", [this] { CloseAndRun(Data.ActionClickOK); });
    AddClickListener(*this, "bg/content/btn_no", "OnClickBtnCancel", [this] { CloseAndRun(Data.ActionClickCancel); });
    AddClickListener(*this, "bg/btn_close", "OnClickBtnClose", [this] { Close(); });
    if (const auto* notice = std::any_cast<GameNoticeData>(&GetOpenArguments())) {
        Data = *notice;
        FindChild<Text>(get_object(), "bg/content/text1")->text = Data.TextConent;
    } else {
        UmboLogger::LogError("GameNoticePanel need GameNoticeData !");
    }
}

void GameNoticePanel::OnOpen() { PlayAnimation("in"); }
void GameNoticePanel::OnClose() { CloseWithAnimation("out"); }

// Keeps the same order as NoticePanel: copy the action, close, then run it.
void GameNoticePanel::CloseAndRun(const std::function<void()>& action) {
    auto actionCopy = action;
    Close();
    if (actionCopy) actionCopy();
}

}  // namespace brawl
