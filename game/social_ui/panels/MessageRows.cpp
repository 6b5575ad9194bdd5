/*
 * Fills and handles the rows of a conversation: plain text messages, invitations to a team and
 * requests to join the player's team. MessageRow finds the parts that the row types share, keeps
 * the message given to SetData and shows its sender. The derived rows call the base Created and
 * Refresh first and then handle their own parts. Rows with an offer ask the team model on every
 * Update whether the offer is still valid and fade their buttons if not. A click asks the team
 * model again, because the offer can expire while the row is visible.
 */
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
#include "game/social_ui/core/FindChild.h"
#include "game/social_ui/core/Lobby.h"
#include "game/social_ui/core/PanelText.h"
#include "game/social_ui/core/UmboTool.h"
#include "game/social_ui/core/UmboUIManager.h"
#include "game/social_ui/panels/MainPanel.h"

namespace brawl {

using engine::Text;

// Common parts of all rows

void MessageRow::Created() {
    playerNameText = FindChild<Text>(get_object(), "name_message/name");
    headImg = FindChild<engine::Image>(get_object(), "head_group/head");
}

// The label serves both as the listener's name and as the text of the log line. It is captured as
// a bare pointer and read at click time, so it must outlive the row, as string literals do.
void MessageRow::AddLoggedClickListener(const char* path, const char* listenerName, std::function<void()> onClick) {
    AddClickListener(*this, path, listenerName, [listenerName, onClick = std::move(onClick)] {
        UmboLogger::LogDebug(listenerName);
        onClick();
    });
}

void MessageRow::SetData(const std::any& data) {
    UmboLoopScrollViewItem::SetData(data);
    // The cast matches the exact type only. Anything but a std::shared_ptr<ChatMessageData>, even
    // a shared_ptr to const, throws std::bad_any_cast.
    msg_data_ = std::any_cast<std::shared_ptr<ChatMessageData>>(data);
}

void MessageRow::Refresh() {
    // The profile is null if the friend model has none for this account. Name and portrait then
    // come from the copies that the message itself carries. The row needs its data first, since
    // msg_data_ is read without a check.
    std::shared_ptr<UmboUserProfile> sender = Lobby()->get_UmboFriend()->GetUserProfile(msg_data_->fromPlayerId);
    UIExtension::SetTextAutoAdaptLength(playerNameText, sender ? sender->GetViewName() : msg_data_->senderName,
                                        kPanelNameWidth);
    UmboTool::ShowPortrait(headImg, sender ? sender->icon : msg_data_->senderIcon);
}

void MessageRow::ScheduleAcceptanceMessage(int textKey) const {
    // The text is formatted now, but handed over under the sender's id to be sent after joining.
    // The sender's name is escaped because it is user input and would otherwise be read as markup.
    Lobby()->get_UmboTeam()->ScheduleMessageAfterJoining(
        msg_data_->fromPlayerId,
        UmboUIManager::GetTextFormatByKey(textKey, {UmboText::EscapeMarkup(msg_data_->senderName),
                                                    UmboUIManager::GetTextFormatByKey(UmboText::GameTitle)}));
}

void MessageRow::UpdateButtonOpacity(bool isOfferValid) {
    // Changes only the alpha value, so the click listeners stay attached to a pale button and have
    // to handle an expired offer themselves. The CanvasGroup is reused if the button already has
    // one, which matters as this runs on every Update.
    for (const char* button : {"name_message/btn_join", "name_message/btn_ignore"})
        UmboUIManager::GetOrAddComponent<engine::CanvasGroup>(FindChild<SceneObject>(get_object(), button))->alpha =
            isOfferValid ? 1 : 0.35f;
}

// Text messages

void MessageScrollViewItem::Created() {
    MessageRow::Created();
    contentText = FindChild<Text>(get_object(), "name_message/popo_bg/message");
    acceptObject = FindChild<SceneObject>(get_object(), "name_message/popo_bg/message/ico_accept");
    FindChild<SceneObject>(get_object(), "name_message/popo_bg/message/ico_refused")->SetActive(false);
    // Remembers the alpha value of the template before Refresh changes it for the first time.
    opacity = contentText->color.a;
}

void MessageScrollViewItem::Refresh() {
    MessageRow::Refresh();
    contentText->text = msg_data_->content;
    // Computed from the remembered value, not from the current one, so repeated refreshes don't
    // fade the text further. With 0.8 an unsent message always gets 0.4, and 0.8 again once it is
    // sent.
    contentText->color.a = msg_data_->isUnsent ? opacity / 2 : opacity;
    // Set in both directions, so that a row which is given another message doesn't keep the icon
    // of the previous one.
    acceptObject->SetActive(msg_data_->msgType == ChatMsgType::kTeamJoin ||
                            msg_data_->msgType == ChatMsgType::kTeamAcceptJoin);
}

// Invitations to a team

void MessageScrollViewInviteItem::Created() {
    MessageRow::Created();
    AddLoggedClickListener("name_message/btn_join", "OnClickJoin", [this] { OnClickJoin(); });
    AddLoggedClickListener("name_message/btn_ignore", "OnClickIgnore", [this] { OnClickIgnore(); });
}

void MessageScrollViewInviteItem::Refresh() {
    MessageRow::Refresh();
    FindChild<Text>(get_object(), "name_message/gamename")->text =
        UmboUIManager::GetTextFormatByKey(UmboText::GameTitle);
}

void MessageScrollViewInviteItem::Update() {
    UpdateButtonOpacity(Lobby()->get_UmboTeam()->HasValidInviteFrom(msg_data_->fromPlayerId));
}

void MessageScrollViewInviteItem::OnClickJoin() {
    // Checked before the call to join, so a player who already has online teammates sends nothing
    // and the invitation isn't used up by this click.
    if (Lobby()->get_UmboTeam()->CountOnlineTeammates() > 0)
        return Lobby()->get_UmboChat()->ShowTipByKey(UmboText::AlreadyInATeam);
    // A false result ends the method here, so neither the message to the inviter is scheduled nor
    // the team tab opened for an invitation that no longer counts.
    if (!Lobby()->get_UmboTeam()->RpcTeamJoin(msg_data_->fromPlayerId))
        return Lobby()->get_UmboChat()->ShowTipByKey(UmboText::InvitationExpired);
    ScheduleAcceptanceMessage(PanelText::InvitationAccepted);
    MainPanel::OpenTeamTab();
}

void MessageScrollViewInviteItem::OnClickIgnore() {
    Lobby()->get_UmboTeam()->IgnoreTeamInvite(msg_data_->fromPlayerId);
}

// Requests to join the team

void MessageScrollViewAskJoinItem::Created() {
    MessageRow::Created();
    AddLoggedClickListener("name_message/btn_join", "OnClickAcceptJoin", [this] { OnClickAcceptJoin(); });
    AddLoggedClickListener("name_message/btn_ignore", "OnClickRefuseJoin", [this] { OnClickRefuseJoin(); });
}

void MessageScrollViewAskJoinItem::Refresh() {
    MessageRow::Refresh();
    FindChild<Text>(get_object(), "name_message/message")->text = msg_data_->content;
}

void MessageScrollViewAskJoinItem::Update() {
    UpdateButtonOpacity(Lobby()->get_UmboTeam()->HasValidEnquireFrom(msg_data_->fromPlayerId));
}

void MessageScrollViewAskJoinItem::OnClickAcceptJoin() {
    // Works like the join button of an invitation, but without the check for teammates, since a
    // player who already has a team may accept others into it.
    if (!Lobby()->get_UmboTeam()->RpcTeamAcceptJoin(msg_data_->fromPlayerId))
        return Lobby()->get_UmboChat()->ShowTipByKey(UmboText::ApplicationExpired);
    ScheduleAcceptanceMessage(PanelText::ApplicationAccepted);
    MainPanel::OpenTeamTab();
}

void MessageScrollViewAskJoinItem::OnClickRefuseJoin() {
    Lobby()->get_UmboTeam()->IgnoreTeamAskJoin(msg_data_->fromPlayerId);
}

}  // namespace brawl
