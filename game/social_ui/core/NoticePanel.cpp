#include "game/social_ui/core/NoticePanel.h"

#include "engine/canvas/Button.h"
#include "engine/canvas/Text.h"
#include "game/social_ui/core/Child.h"

namespace brawl {

using engine::Button;
using engine::Text;

void NoticePanel::Start() {
    Ref<SceneObject> own = get_object();
    auto BtnOK = Child<Button>(own, "bg/content/btns/btn_yes"),
         BtnCancel = Child<Button>(own, "bg/content/btns/btn_no");
    BtnOK->onClick.AddListener({this, "OnClickBtnOK", [this] { Answer(Data.ActionClickOK); }});
    BtnCancel->onClick.AddListener({this, "OnClickBtnCancel", [this] { Answer(Data.ActionClickCancel); }});
    HearClicks(*this, "bg/btn_close", "OnClickBtnClose", [this] { Close(); });

    const auto* notice = std::any_cast<NoticeData>(&GetOpenArguments());
    if (!notice) {
        UmboLogger::LogError("NoticePanel need NoticeData !");
        return;
    }
    Data = *notice;
    Child<Text>(own, "bg/content/text1")->text = Data.TextConent;
    BtnOK->GetComponentInChildren<Text>()->text = Data.BtnOKText;
    BtnCancel->GetComponentInChildren<Text>()->text = Data.BtnCancelText;
    bool hasCancelButton = Data.Type == NoticeType::OKandCancel;
    BtnOK->GetComponent<engine::Rectangle>()->anchoredPosition = {hasCancelButton ? 297.f : 208.f, -45};
    BtnCancel->get_object()->SetActive(hasCancelButton);
    if (!hasCancelButton) BtnOK->Select();  // the player can confirm with Return, for example after entering a name
}

void NoticePanel::Answer(const std::function<void()>& action) {
    auto actionCopy = action;
    Close();
    if (actionCopy) actionCopy();
}

void GameNoticePanel::Start() {
    HearClicks(*this, "bg/content/btn_yes", "OnClickBtnOK", [this] { Answer(Data.ActionClickOK); });
    HearClicks(*this, "bg/content/btn_no", "OnClickBtnCancel", [this] { Answer(Data.ActionClickCancel); });
    HearClicks(*this, "bg/btn_close", "OnClickBtnClose", [this] { Close(); });
    if (const auto* notice = std::any_cast<GameNoticeData>(&GetOpenArguments())) {
        Data = *notice;
        Child<Text>(get_object(), "bg/content/text1")->text = Data.TextConent;
    } else {
        UmboLogger::LogError("GameNoticePanel need GameNoticeData !");
    }
}

void GameNoticePanel::OnOpen() { Play("in"); }
void GameNoticePanel::OnClose() { Leave("out"); }

void GameNoticePanel::Answer(const std::function<void()>& action) {
    auto actionCopy = action;
    Close();
    if (actionCopy) actionCopy();
}

}  // namespace brawl
