/*
 * Shows the conversation with one user and sends messages to this user. `OnPanelUpdate` passes the
 * user's id to `SetPlayerID`, which leaves the previous conversation, subscribes to the new one,
 * finds the profile and builds the rows. `rows` and `rowOfMessage` describe the same rows and must
 * change together. They cover the newest messages without a gap: `AddOlderRows` extends them
 * backwards when the player scrolls up, and `OnNewMessage` adds or updates single rows. Text that
 * wasn't sent is kept by the chat for each user.
 */
#include "game/social_ui/panels/MessagePanel.h"

#include <algorithm>

#include "engine/canvas/Canvas.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/InputField.h"
#include "engine/canvas/ScrollView.h"
#include "engine/canvas/Text.h"
#include "game/framework/util/UIExtension.h"
#include "game/lobby/UmboText.h"
#include "game/lobby/core/LobbyReply.h"
#include "game/lobby/core/UmboPelLobby.h"
#include "game/lobby/models/UmboChat.h"
#include "game/lobby/models/UmboFriends.h"
#include "game/lobby/models/UmboTeam.h"
#include "game/lobby/models/UmboUser.h"
#include "game/social_ui/core/FindChild.h"
#include "game/social_ui/core/GamePage.h"
#include "game/social_ui/core/Lobby.h"
#include "game/social_ui/core/PanelText.h"
#include "game/social_ui/core/UmboTool.h"
#include "game/social_ui/core/UmboUIManager.h"
#include "game/social_ui/panels/MessageRows.h"
#include "user/user.pb.h"

namespace brawl {

using engine::Image;
using engine::Text;

static const size_t kRowsPerStep = 100;  // number of messages for which rows are created at the same time
static constexpr float kNameWidthBesideFollowButton = 240;

void MessagePanel::Created() {
    Ref<SceneObject> root = get_object();
    playerNameText = FindChild<Text>(root, "tween/top/name");
    nationFlagImage = FindChild<Image>(root, "tween/top/name/flagmask/flag");
    genderImage = FindChild<Image>(root, "tween/top/name/ico_gender");
    operateButton = FindChild<SceneObject>(root, "tween/top/btn_operate");
    followObj = FindChild<SceneObject>(root, "tween/top/btn_operate/Text_follow");
    // The operate button is used for following here, so its other icons are hidden.
    for (const char* icon : {"ico_invite", "ico_invited", "ico_join"})
        FindChild<SceneObject>(operateButton, icon)->SetActive(false);
    msgScrollRect = FindChild<engine::ScrollView>(root, "tween/mid/talk_scrollview");
    enterGame = FindChild<SceneObject>(root, "tween/top/btn_entergame");
    content = FindChild<engine::Rectangle>(root, "tween/mid/talk_scrollview/Viewport/Content");
    Ref<SceneObject> contentObject = content->get_object();
    inviteMessageTemplate = FindChild<SceneObject>(contentObject, "chat_invite");
    enquireMessageTemplate = FindChild<SceneObject>(contentObject, "chat_enquire");
    otherMessageTemplate = FindChild<SceneObject>(contentObject, "chatpopo_other");
    myMessageTemplate = FindChild<SceneObject>(contentObject, "chatpopo_my");
    // The templates stay in the content as hidden children. `AddMessageItem` copies them and
    // activates the copies.
    for (const auto& rowTemplate :
         {inviteMessageTemplate, enquireMessageTemplate, otherMessageTemplate, myMessageTemplate})
        rowTemplate->SetActive(false);
    chatInput = FindChild<engine::InputField>(root, "tween/btm/InputField");
    newMsgTips = FindChild<SceneObject>(root, "tween/btm/new message");
    newMsgTipsText = FindChild<Text>(newMsgTips, "txt");
    newMsgTips->SetActive(false);
    m_moreObject = FindChild<SceneObject>(root, "tween/more_opt");
    m_moreUnstar = FindChild<SceneObject>(m_moreObject, "hover/unstar");
    FindChild<SceneObject>(m_moreObject, "hover/up")->SetActive(false);
    FindChild<SceneObject>(m_moreObject, "hover/shield")->SetActive(false);
    m_moreObject->SetActive(false);

    AddClickListener(*this, "tween/bg_close", "Close", [this] { Close(); });
    AddClickListener(*this, "tween/btm/btn_send", "OnSendBtnClicked", [this] { OnSendBtnClicked(); });
    AddClickListener(*this, "tween/top/btn_operate", "OnOperateBtnClicked", [this] { OnOperateBtnClicked(); });
    AddClickListener(*this, "tween/top/btn_entergame", "OnClickPlayGame", [this] { OnClickPlayGame(); });
    AddClickListener(*this, "tween/btm/btn_yuyin", "OnClickSound", [this] { ShowTip(UmboText::NotYetAvailable); });
    AddClickListener(*this, "tween/btm/new message", "OnClickNewTips", [this] { OnClickNewTips(); });
    AddClickListener(*this, "tween/top/btn_more", "OnClickMore", [this] { OnClickMore(); });
    AddClickListener(*this, "tween/more_opt/btn_blackbuttom", "OnCloseMore", [this] { OnCloseMore(); });
    AddClickListener(*this, "tween/more_opt/hover/home", "OnClickMoreHome", [this] { OnClickMoreHome(); });
    AddClickListener(*this, "tween/more_opt/hover/unstar", "OnClickMoreUnstar", [this] { OnClickMoreUnstar(); });
    msgScrollRect->onValueChanged.Add({this, "Scroll", [this](Vector2) { OnMsgScrollRectChange(); }});
    chatInput->onSubmit.Add({this, "Send", [this] { OnSendBtnClicked(); }});
    Lobby()->get_UmboFriend()->ReplyActionRelationUpdate.Add([this] { UpdateProfileAndNames(); }, this);
}

void MessagePanel::Start() { CheckNotchScreen(88); }

void MessagePanel::Destroyed() {
    // There is no conversation if the panel is destroyed before `SetPlayerID` has run.
    if (conversation_) conversation_->RemoveNewMessageListener(this);
    if (auto friends = Lobby()->get_UmboFriend()) friends->ReplyActionRelationUpdate.Remove(this);
    std::shared_ptr<UmboChat> chat = Lobby()->get_UmboChat();
    bool isLast = Scene::FindAll<MessagePanel>().empty();  // a new panel may already show another conversation
    if (chat && isLast) chat->CurrentMessageChatPlayerID.clear();
}

// Opening and closing the panel

void MessagePanel::OnPanelUpdate() {
    // The pointer form of `any_cast` returns null instead of throwing if the panel was opened with
    // something other than a string.
    const auto* id = std::any_cast<std::string>(&GetOpenArguments());
    SetPlayerID(id ? *id : "", true);
}

void MessagePanel::OnOpen() { OpenBesideMainPanel(); }

void MessagePanel::OnClose() {
    // Keeps the unsent text, so that `SetPlayerID` can restore it when the conversation is opened
    // again.
    Lobby()->get_UmboChat()->GetTypedText(player_id) = chatInput->get_text();
    conversation_->ClearUnreadMessageNum();  // messages that arrived while the panel was open are read
    CloseWithAnimation(UmboUIManager::get_Instance()->HasMainPanel() ? "out" : "close");
}

/// Closes the menu behind "...", or the panel if this menu isn't open. Also called for Escape.
void MessagePanel::OnClickCloseBtn() {
    if (m_moreObject->get_activeSelf())
        OnCloseMore();
    else
        Close();
}

// Switches to the conversation with another user, or opens the same one again. Everything that
// belongs to the previous user must be finished while `player_id` and `conversation_` still refer
// to that user.
void MessagePanel::SetPlayerID(const std::string& id, bool is_update) {
    std::shared_ptr<UmboChat> chat = Lobby()->get_UmboChat();
    if (conversation_) {
        conversation_->RemoveNewMessageListener(this);
        conversation_->ClearUnreadMessageNum();
        // Must happen before `player_id` changes, otherwise the text would be stored for the wrong
        // user. If the same user is opened again, the text is saved here and read back below.
        chat->GetTypedText(player_id) = chatInput->get_text();
        ResetScrollView();
    }
    // The menu contains the wrong buttons if the player follows only one of the two users.
    if (id != player_id) OnCloseMore();
    player_id = id;
    chat->CurrentMessageChatPlayerID = id;
    chat->TryCreatePrivateChannel(id);
    conversation_ = chat->GetConversation(id);
    chatInput->set_text(chat->GetTypedText(id));
    conversation_->AddNewMessageListener([this](const ChatMessage& message) { OnNewMessage(message); }, this);
    FindOrRequestProfile();
    FindChild<Text>(get_object(), "tween/top/btn_entergame/playing")->text =
        UmboUIManager::GetTextFormatByKey(UmboText::GameTitle);
    if (is_update) FullUpdate();
    // Comes last, when the listener is attached and the known messages have their rows. Messages
    // that are reported from now on go through `OnNewMessage`.
    chat->LoadHistory(id);
}

/// Finds the profile of the other user. The lists of friends don't contain users who were found by a search or in a
/// team. If the profile isn't known at all, requests it from the lobby.
void MessagePanel::FindOrRequestProfile() {
    std::shared_ptr<UmboFriends> friends = Lobby()->get_UmboFriend();
    profile = friends->GetUserProfile(player_id);
    if (profile) return;
    if (auto found = friends->GetSearchPlayerData(player_id)) {
        profile = found->GetUserProfile();
    } else if (auto teammate = Lobby()->get_UmboTeam()->GetTeammateData(player_id)) {
        profile = teammate->userProfile;
    } else {
        // The reply can arrive after the panel was destroyed or has switched to another user. The
        // lambda therefore keeps a reference that can be tested and a copy of the requested id,
        // and the reply is dropped if either no longer fits.
        Ref<MessagePanel> panel = this;
        UmboPelLobby::PelLobbyGetUser(player_id, [panel, id = player_id](const google::protobuf::Message& message) {
            const auto& reply = CastReply<user::C_GET_USER_RESPONSE>(message);
            if (!panel || panel->player_id != id || reply.errorcode() != 0) return;
            panel->profile = std::make_shared<UmboUserProfile>();
            panel->profile->UpdateProfileFromClientInfo(&reply.client_info());
            panel->ShowProfile();
        });
    }
}

// Also works without a profile: the id then replaces the name, and the gender and the button for
// entering the game are hidden. It is called again when the profile arrives.
void MessagePanel::ShowProfile() {
    // Must come first, because the width that is left for the name depends on whether the follow
    // button is visible.
    UpdateOperateState();
    const float nameWidth = operateButton->get_activeSelf() ? kNameWidthBesideFollowButton : kPanelNameWidth;
    UIExtension::SetTextAutoAdaptLength(playerNameText, profile ? profile->GetViewName() : player_id, nameWidth);
    if (profile) UmboTool::ShowNation(nationFlagImage, profile->nation);
    enterGame->SetActive(profile && profile->is_online);
    genderImage->get_object()->SetActive(profile && UmboTool::ShowGender(genderImage, profile->gender));
}

/// Updates the profile, and the name in all rows if it has changed.
void MessagePanel::UpdateProfileAndNames() {
    // Compares the name as it is displayed, so the rows aren't refreshed when just the online
    // state or the relation has changed.
    const std::string before = playerNameText->text;
    ShowProfile();
    if (playerNameText->text == before) return;
    for (const Ref<MessageRow>& row : rows) row->Refresh();
}

// Rebuilds the panel from the messages that are already known. The rows are created before
// scrolling, and the messages count as read because the newest ones are now visible.
void MessagePanel::FullUpdate() {
    ResetScrollView();
    m_newMessageCount = 0;
    newMsgTips->SetActive(false);
    AddOlderRows();
    ScrollToEnd();
    ShowProfile();
    conversation_->ClearUnreadMessageNum();
}

void MessagePanel::UpdateOperateState() {
    // Without a profile the button stays hidden, since `OnOperateBtnClicked` has to pass the
    // profile on.
    bool canFollow = profile && !Lobby()->get_UmboFriend()->CheckIsFollow(player_id);
    followObj->SetActive(canFollow);
    operateButton->SetActive(canFollow);
}

// Rows with messages

void MessagePanel::ResetScrollView() {
    for (const Ref<MessageRow>& row : rows) Scene::Destroy(row->get_object());
    rows.clear();
    rowOfMessage.clear();
}

/// Creates rows for the next older messages. A conversation can have thousands of messages, so rows are only created
/// when the player scrolls up to them.
void MessagePanel::AddOlderRows() {
    const std::vector<ChatMessage>& messages = conversation_->GetMessageList();
    // The rows belong to the newest messages, so the difference is the number of older messages
    // without a row. With 250 messages and no rows, the loop below creates rows for the indices
    // 249 down to 150. The next calls handle 149 to 50, and then 49 to 0.
    const size_t hidden = messages.size() - rows.size();
    if (hidden == 0) return;
    // The height before the new rows are added. If it grows from 2000 to 2600 and the pivot's y is
    // 1, the content is moved by 600; with a pivot of 0.5, by 300.
    const float height = content->get_height();
    for (size_t next = hidden; next > 0 && hidden - next < kRowsPerStep;) AddMessageItem(messages[--next]);
    // The new height is needed immediately, so the layout can't wait for the end of the frame.
    engine::Canvas::UpdateLayout(content);
    // Keeps the visible rows at the same position.
    content->anchoredPosition.y += (content->get_height() - height) * content->pivot.y;
    content->SyncPositionWithObject();
}

void MessagePanel::AddMessageItem(const ChatMessage& message) {
    // The type is checked before the sender, so an invitation or a request looks the same whether
    // the player or the other user has sent it. The sender matters just for the remaining
    // messages.
    Ref<SceneObject> rowTemplate = message->msgType == ChatMsgType::kTeamAskJoin  ? enquireMessageTemplate
                                   : message->msgType == ChatMsgType::kTeamInvite ? inviteMessageTemplate
                                   : message->fromPlayerId == Lobby()->GetMyAid() ? myMessageTemplate
                                                                                  : otherMessageTemplate;
    Ref<SceneObject> object = Scene::Copy(rowTemplate, content->get_object());
    object->SetActive(true);
    Ref<MessageRow> row;
    if (message->msgType == ChatMsgType::kTeamAskJoin)
        row = object->AddComponent<MessageScrollViewAskJoinItem>().get();
    else if (message->msgType == ChatMsgType::kTeamInvite)
        row = object->AddComponent<MessageScrollViewInviteItem>().get();
    else
        row = object->AddComponent<MessageScrollViewItem>().get();
    row->SetData(message);
    row->Refresh();
    rows.push_back(row);
    // Uses the address of the message as key, so a message that is reported again leads to its
    // existing row. The entry must exist before `SortRowByTime`, which looks it up.
    rowOfMessage[message.get()] = row;

    SortRowByTime(message);
}

/// Moves the row of a message to its position in the conversation. Messages can arrive out of order: the lobby may send
/// stored messages late, and the player's own unsent messages are newer.
void MessagePanel::SortRowByTime(const ChatMessage& message) {
    const std::vector<ChatMessage>& messages = conversation_->GetMessageList();
    Ref<MessageRow> next;
    // Goes from the newest message back to this one and remembers the last row found, which is the
    // nearest later one. For the messages A, B, C, D with rows for B and D, sorting A checks D, C
    // and B, and `next` is the row of B.
    for (size_t later = messages.size(); later-- > 0 && messages[later] != message;)
        if (auto found = rowOfMessage.find(messages[later].get()); found != rowOfMessage.end()) next = found->second;
    Ref<SceneObject> row = rowOfMessage[message.get()]->get_object();
    // Moving the row to the end first keeps the index of `next` correct. If the row was at 2 and
    // `next` at 5, setting the row directly to 5 would put it behind `next`. After this step
    // `next` is at 4, and the row takes that place in front of it.
    row->set_siblingIndex(content->get_object()->get_childCount() - 1);
    if (next) row->set_siblingIndex(next->get_object()->get_siblingIndex());
}

bool MessagePanel::IsContentTallerThanView() const {
    return content->get_height() > content->get_parentRectangle()->get_height();
}

// Looks up the name of the enum value for the log. Values without a name appear as a number.
static std::string GetTypeName(ChatMsgType type) {
    for (const engine::EnumValue& entry : engine::TypeOf<ChatMsgType>().values)
        if (entry.value == static_cast<int64_t>(type)) return std::string(entry.name);
    return std::to_string(static_cast<int32_t>(type));
}

void MessagePanel::OnNewMessage(const ChatMessage& message) {
    // The conversation can report a message again, for example after a change. Its row is then
    // moved and refreshed instead of being created twice.
    if (auto existingRow = rowOfMessage.find(message.get()); existingRow != rowOfMessage.end()) {
        SortRowByTime(message);
        return existingRow->second->Refresh();
    }
    const std::vector<ChatMessage>& messages = conversation_->GetMessageList();
    // Searches from the end, where a new message usually is. `base()` of the reverse iterator
    // points to the message after the one found, or to the end if it is the newest.
    const auto next = std::find(messages.rbegin(), messages.rend(), message).base();
    // If the message is older than all rows, its row is created when the player scrolls up to it.
    if (next != messages.end() && !rowOfMessage.contains(next->get())) return;
    UmboLogger::LogFormat("New Message content={0}, type={1}", {message->content, GetTypeName(message->msgType)});
    // Must be determined before the row is added, because a taller content changes the scroll
    // position. 0 is the lower end, and the small tolerance absorbs rounding. While a scroll to
    // the end is still pending, the player counts as being at the end, so several messages in
    // quick succession don't trigger the tip.
    bool isReading = msgScrollRect->get_verticalNormalizedPosition() > 0.001f && IsContentTallerThanView() &&
                     !(scrollRoutine && !scrollRoutine.get_done());
    AddMessageItem(message);
    // The player's own message scrolls to the end even if the player was reading older ones.
    // Messages from the other user leave the position alone and are counted in the tip.
    if (isReading && message->fromPlayerId != Lobby()->GetMyAid()) {
        ++m_newMessageCount;
        newMsgTips->SetActive(true);
        newMsgTipsText->text =
            UmboUIManager::GetTextFormatByKey(PanelText::NewMessages, {std::to_string(m_newMessageCount)});
    } else {
        m_newMessageCount = 0;
        ScrollToEnd();
    }
}

void MessagePanel::ScrollToEnd() {
    // Stops a scroll that is still waiting, so that at most one is pending.
    if (scrollRoutine) scrollRoutine.Stop();
    scrollRoutine = StartRoutine(ResetContentSizeDelta());
}

// Waits for the next frame before it updates the layout and scrolls, so rows that were added or
// destroyed in this frame are taken into account. Content that is shorter than the view is aligned
// with the top, hence 1 instead of 0.
Routine MessagePanel::ResetContentSizeDelta() {
    co_await NextFrame{};
    engine::Canvas::UpdateLayout(content);
    msgScrollRect->set_verticalNormalizedPosition(IsContentTallerThanView() ? 0 : 1);
}

void MessagePanel::OnMsgScrollRectChange() {
    const float position = msgScrollRect->get_verticalNormalizedPosition();
    // The player has reached the newest message without clicking the tip, so it is dismissed in
    // the same way.
    if (newMsgTips->get_activeSelf() && position <= 0) OnClickNewTips();
    const float view = content->get_parentRectangle()->get_height();
    // Computes how far the view is from the upper end, and loads more when this is less than the
    // height of one view. With a content of 3000 and a view of 600, position 0.9 gives 0.1 * 2400
    // = 240, which is near; position 0.5 gives 1200, which isn't.
    const bool isNearTop = (1 - position) * (content->get_height() - view) < view;
    // `AddOlderRows` moves the content to keep the visible rows in place, which would interfere
    // with a drag. The rows are added on a later scroll event, when the drag is over.
    if (isNearTop && !msgScrollRect->get_isDragged()) AddOlderRows();
}

void MessagePanel::OnClickNewTips() {
    newMsgTips->SetActive(false);
    m_newMessageCount = 0;
    ScrollToEnd();
}

// Reactions to buttons

void MessagePanel::ShowTip(int textKey) {
    Lobby()->get_UmboChat()->ShowTips(UmboUIManager::GetTextFormatByKey(textKey));
}

void MessagePanel::OnSendBtnClicked() {
    if (chatInput->get_text().empty()) return ShowTip(PanelText::EnterMessage);
    // The reviewed text is what gets sent and logged, not the raw input. No row is created here;
    // rows come from `OnNewMessage`.
    std::string text = UmboTool::ReviewWords(chatInput->get_text());
    Lobby()->get_UmboChat()->SendMsg(player_id, text);
    UmboLogger::LogDebug("SendText:" + text);
    chatInput->set_text("");
}

void MessagePanel::OnOperateBtnClicked() {
    UmboLogger::LogDebug("ClickBtnOperate");
    // The label is active just when `UpdateOperateState` has found a profile that can be followed,
    // so `profile` isn't null here.
    if (followObj->get_activeSelf()) Lobby()->get_UmboFriend()->RpcServerAddFollow(profile);
}

void MessagePanel::OnClickMore() {
    m_moreObject->SetActive(true);
    // Checked each time the menu opens, because the relation can change while the panel is open.
    m_moreUnstar->SetActive(Lobby()->get_UmboFriend()->CheckIsFollow(player_id));
}

void MessagePanel::OnCloseMore() { m_moreObject->SetActive(false); }

void MessagePanel::OnClickMoreHome() {
    OnCloseMore();
    if (!profile) return;  // the lobby hasn't sent the profile yet
    Ref<UmboUIManager> manager = UmboUIManager::get_Instance();
    // The main panel is the one exception named here, so this conversation closes and the personal
    // panel takes its place.
    manager->CloseOtherPanel({"MainPanel"});
    manager->OpenPanel("PersonalPanel", profile);
}

void MessagePanel::OnClickMoreUnstar() {
    Lobby()->get_UmboFriend()->RpcServerUnFollow(player_id);
    OnCloseMore();
    Close();
}

void MessagePanel::OnClickPlayGame() { GamePage::OpenAfterConfirmation(); }

}  // namespace brawl
