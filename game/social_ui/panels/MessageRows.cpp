#include "game/social_ui/panels/MessageRows.h"

#include "engine/canvas/Canvas.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Text.h"
#include "game/framework/util/UIExtension.h"
#include "game/lobby/UmboText.h"
#include "game/lobby/models/UmboChat.h"
#include "game/lobby/models/UmboFriends.h"
#include "game/lobby/models/UmboTeam.h"
#include "game/lobby/models/UmboUser.h"
#include "game/social_ui/core/Child.h"
#include "game/social_ui/core/Lobby.h"
#include "game/social_ui/core/PanelText.h"
#include "game/social_ui/core/UmboTool.h"
#include "game/social_ui/core/UmboUIManager.h"
#include "game/social_ui/panels/MainPanel.h"

namespace brawl {

using engine::Text;

// Common parts of all rows

void MessageRow::Created() {
    playerNameText = Child<Text>(get_object(), "name_message/name");
    headImg = Child<engine::Image>(get_object(), "head_group/head");
}

void MessageRow::Listen(const char* path, const char* key, std::function<void()> onClick) {
    HearClicks(*this, path, key, [key, onClick = std::move(onClick)] {
        UmboLogger::LogDebug(key);
        onClick();
    });
}

void MessageRow::SetData(const std::any& data) {
    UmboLoopScrollViewItem::SetData(data);
    msg_data_ = std::any_cast<std::shared_ptr<ChatMessageData>>(data);
}

void MessageRow::Refresh() {
    std::shared_ptr<UmboUserProfile> sender = Lobby()->get_UmboFriend()->GetUserProfile(msg_data_->fromPlayerId);
    UIExtension::SetTextAutoAdaptLength(playerNameText, sender ? sender->GetViewName() : msg_data_->senderName,
                                        kPanelNameWidth);
    UmboTool::ShowPortrait(headImg, sender ? sender->icon : msg_data_->senderIcon);
}

void MessageRow::Answer(int key) const {
    Lobby()->get_UmboTeam()->AnswerOnceTogether(
        msg_data_->fromPlayerId,
        UmboUIManager::GetTextFormatByKey(
            key, {UmboText::Literal(msg_data_->senderName), UmboUIManager::GetTextFormatByKey(UmboText::GameTitle)}));
}

void MessageRow::ShowOpen(bool isOpen) {
    for (const char* button : {"name_message/btn_join", "name_message/btn_ignore"})
        UmboUIManager::GetOrAddComponent<engine::CanvasGroup>(Child<SceneObject>(get_object(), button))->alpha =
            isOpen ? 1 : 0.35f;
}

// Text messages

void MessageScrollViewItem::Created() {
    MessageRow::Created();
    contentText = Child<Text>(get_object(), "name_message/popo_bg/message");
    acceptObject = Child<SceneObject>(get_object(), "name_message/popo_bg/message/ico_accept");
    Child<SceneObject>(get_object(), "name_message/popo_bg/message/ico_refused")->SetActive(false);
    opacity = contentText->color.a;
}

void MessageScrollViewItem::Refresh() {
    MessageRow::Refresh();
    contentText->text = msg_data_->content;
    contentText->color.a = msg_data_->isUnsent ? opacity / 2 : opacity;
    acceptObject->SetActive(msg_data_->msgType == ChatMsgType::kTeamJoin ||
                            msg_data_->msgType == ChatMsgType::kTeamAcceptJoin);
}

// Invitations to a team

void MessageScrollViewInviteItem::Created() {
    MessageRow::Created();
    Listen("name_message/btn_join", "OnClickJoin", [this] { OnClickJoin(); });
    Listen("name_message/btn_ignore", "OnClickIgnore", [this] { OnClickIgnore(); });
}

void MessageScrollViewInviteItem::Refresh() {
    MessageRow::Refresh();
    Child<Text>(get_object(), "name_message/gamename")->text = UmboUIManager::GetTextFormatByKey(UmboText::GameTitle);
}

void MessageScrollViewInviteItem::Update() {
    ShowOpen(Lobby()->get_UmboTeam()->HasValidInvite(msg_data_->fromPlayerId));
}

void MessageScrollViewInviteItem::OnClickJoin() {
    if (Lobby()->get_UmboTeam()->CountCompany() > 0) return Lobby()->get_UmboChat()->ShowTip(UmboText::AlreadyInATeam);
    if (!Lobby()->get_UmboTeam()->RpcTeamJoin(msg_data_->fromPlayerId))
        return Lobby()->get_UmboChat()->ShowTip(UmboText::InvitationExpired);
    Answer(PanelText::InvitationAccepted);
    MainPanel::ShowTeam();
}

void MessageScrollViewInviteItem::OnClickIgnore() {
    Lobby()->get_UmboTeam()->IgnoreTeamInvite(msg_data_->fromPlayerId);
}

// Requests to join the team

void MessageScrollViewAskJoinItem::Created() {
    MessageRow::Created();
    Listen("name_message/btn_join", "OnClickAcceptJoin", [this] { OnClickAcceptJoin(); });
    Listen("name_message/btn_ignore", "OnClickRefuseJoin", [this] { OnClickRefuseJoin(); });
}

void MessageScrollViewAskJoinItem::Refresh() {
    MessageRow::Refresh();
    Child<Text>(get_object(), "name_message/message")->text = msg_data_->content;
}

void MessageScrollViewAskJoinItem::Update() {
    ShowOpen(Lobby()->get_UmboTeam()->HasValidEnquire(msg_data_->fromPlayerId));
}

void MessageScrollViewAskJoinItem::OnClickAcceptJoin() {
    if (!Lobby()->get_UmboTeam()->RpcTeamAcceptJoin(msg_data_->fromPlayerId))
        return Lobby()->get_UmboChat()->ShowTip(UmboText::ApplicationExpired);
    Answer(PanelText::ApplicationAccepted);
    MainPanel::ShowTeam();
}

void MessageScrollViewAskJoinItem::OnClickRefuseJoin() {
    Lobby()->get_UmboTeam()->IgnoreTeamAskJoin(msg_data_->fromPlayerId);
}

}  // namespace brawl
