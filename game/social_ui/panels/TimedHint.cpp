/*
 * Shows short hints that pop in, wait for a fixed time and pop out, and fills in the texts and
 * pictures for chat messages and team invitations. SetMsgData starts a hint, Update advances its
 * timer and ResetPanel ends it. MsgData is the switch between these steps: while it is empty,
 * Update does nothing and the invitation's buttons are ignored. The derived classes extend Created
 * and SetMsgData and must call the base versions, which find the animator and start the hint.
 */
#include "game/social_ui/panels/TimedHint.h"

#include "engine/canvas/Animator.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Text.h"
#include "game/framework/util/UIExtension.h"
#include "game/lobby/UmboLogger.h"
#include "game/lobby/UmboText.h"
#include "game/lobby/core/UmboManager.h"
#include "game/lobby/models/UmboChat.h"
#include "game/lobby/models/UmboTeam.h"
#include "game/social_ui/core/FindChild.h"
#include "game/social_ui/core/PanelText.h"
#include "game/social_ui/core/UmboTool.h"
#include "game/social_ui/core/UmboUIManager.h"
#include "game/social_ui/panels/MainPanel.h"

namespace brawl {

using engine::Image;
using engine::Text;

static const float kMessageWidth = 270;

void TimedHint::Created() { MsgAnimator = GetComponent<engine::Animator>(); }

void TimedHint::ShowElapsedTime(float) {}

// Leaves timeCounter and isLeaving as they are. Call ResetPanel before replacing a hint that is
// still running, or the new message inherits the time that has already passed.
void TimedHint::SetMsgData(const ChatMessage& data) {
    MsgData = data;
    get_object()->SetActive(true);
    MsgAnimator->Play("popin");
    ShowElapsedTime(1);
}

/// Removes the hint after some seconds. Counts game time, so that the hint stays visible during a pause. Counts real
/// time while the main panel is open, because the hint would cover it.
void TimedHint::Update() {
    if (!MsgData) return;
    // Second phase: the timer no longer counts, and the hint is reset once more than 90% of the
    // animation has played.
    if (isLeaving) {
        if (MsgAnimator->get_normalizedTime() > 0.9f) ResetPanel(true);
        return;
    }
    bool isLobbyOpen = UmboUIManager::get_Instance()->IsMainPanelEnabled;
    timeCounter += isLobbyOpen ? Time::get_unscaledDeltaTime() : Time::get_deltaTime();
    if (timeCounter > DISAPPEAR_TIME) {
        isLeaving = true;
        MsgAnimator->Play("popout");
    } else {
        // With a limit of 5 seconds, a counter of 2 is shown as 0.4. The fraction can't exceed 1
        // here, because larger counters take the other branch.
        ShowElapsedTime(timeCounter / DISAPPEAR_TIME);
    }
}

// Clears everything before it calls the listeners, so that a listener can show the next message at
// once. In the opposite order, that message would be erased again. The object itself isn't
// deactivated here.
void TimedHint::ResetPanel(bool notifyListeners) {
    isLeaving = false;
    timeCounter = 0;
    MsgData = nullptr;
    if (notifyListeners) ActionReset();
}

// Messages

TalkMessagePanel::TalkMessagePanel() : TimedHint(3) {}

void TalkMessagePanel::Created() {
    TimedHint::Created();
    MsgText = FindChild<Text>(get_object(), "bg/text");
    PlayerIcon = FindChild<Image>(get_object(), "bg/text/head_bg/head");
}

// Removes the opening and closing color tags but keeps the text between them, so
// "<color=#f00>Hi</color>" becomes "Hi". Other tags are copied like normal text.
static std::string RemoveColorTags(std::string_view text) {
    std::string plain;
    while (!text.empty()) {
        bool isTag = text.starts_with("<color=#") || text.starts_with("</color>");
        // For a normal character, end is 0, so exactly that one character is copied and removed
        // below. For a tag, everything up to and including ">" is skipped.
        size_t end = isTag ? text.find('>') : 0;
        // An opening tag without ">" isn't a complete tag, so the rest of the text is kept as it
        // is.
        if (end == text.npos) return plain.append(text);
        if (!isTag) plain += text.front();
        text.remove_prefix(end + 1);
    }
    return plain;
}

void TalkMessagePanel::SetMsgData(const ChatMessage& data) {
    TimedHint::SetMsgData(data);
    std::string line = data->senderName + " : " + RemoveColorTags(data->content);
    // Text written by players can have any length, so it is fitted to the width of the hint.
    if (data->msgType == ChatMsgType::kText)
        UIExtension::SetTextAutoAdaptLength(MsgText, line, kMessageWidth);
    else
        MsgText->text = line;  // texts of the game itself always fit on two lines
    UmboTool::ShowPortrait(PlayerIcon, data->senderIcon);
}

// Invitations

CallbackList<> InviteMessagePanel::ActionIgnoreInvite;

InviteMessagePanel::InviteMessagePanel() : TimedHint(5) {}

void InviteMessagePanel::Created() {
    TimedHint::Created();
    Ref<SceneObject> root = get_object();
    ProgressImage = FindChild<Image>(root, "bg/progress/progressfilled");
    PlayerIcon = FindChild<Image>(root, "bg/text/head");
    InviteText = FindChild<Text>(root, "bg/text");
    auto listen = [this, root](const char* path, const char* key, std::function<void()> onClick) {
        auto button = FindChild<engine::Button>(root, path);
        // Set for both buttons, because an accidental answer would either join a team or refuse
        // the invitation.
        button->pointersOnly = true;
        button->onClick.AddListener({this, key, std::move(onClick)});
    };
    listen("bg/btn_yes", "OnClickAgreeBtn", [this] { OnClickAgreeBtn(); });
    listen("bg/btn_no", "OnClickIgnoreBtn", [this] { OnClickIgnoreBtn(); });
}

void InviteMessagePanel::SetMsgData(const ChatMessage& data) {
    TimedHint::SetMsgData(data);
    // The name is escaped before it is placed between the color tags, so that it can't be mixed up
    // with the markup of this line.
    InviteText->text = UmboText::Format("<color=#ffc33e>{0}</color>:{1} <color=#ffc33e>{2}</color>",
                                        {UmboText::EscapeMarkup(data->senderName), data->content,
                                         UmboUIManager::GetTextFormatByKey(UmboText::GameTitle)});
    UmboTool::ShowPortrait(PlayerIcon, data->senderIcon);
}

void InviteMessagePanel::ShowElapsedTime(float fraction) { ProgressImage->fillAmount = fraction; }

// Joins the sender's team unless the player already has teammates online. Each outcome gives
// feedback, either a tip or the opened team tab, and then ends the hint without waiting for the
// timer or the closing animation.
void InviteMessagePanel::OnClickAgreeBtn() {
    UmboLogger::LogDebug("InviteMessagePanel.OnClickAgreeBtn");
    if (!MsgData) return;
    std::shared_ptr<UmboManager> lobby = UmboManager::get_Instance();
    // This shared pointer keeps the invitation alive until the end of the method, even if one of
    // the calls leads to a reset of MsgData.
    ChatMessage invitation = MsgData;
    if (lobby->get_UmboTeam()->CountOnlineTeammates() > 0) {
        lobby->get_UmboChat()->ShowTipByKey(UmboText::AlreadyInATeam);
    } else if (lobby->get_UmboTeam()->RpcTeamJoin(invitation->fromPlayerId)) {
        std::string title = UmboUIManager::GetTextFormatByKey(UmboText::GameTitle);
        // Scheduled only after the join request has succeeded, and addressed to the player who
        // sent the invitation.
        lobby->get_UmboTeam()->ScheduleMessageAfterJoining(
            invitation->fromPlayerId,
            UmboUIManager::GetTextFormatByKey(PanelText::InvitationAccepted,
                                              {UmboText::EscapeMarkup(invitation->senderName), title}));
        MainPanel::OpenTeamTab();
    } else {
        lobby->get_UmboChat()->ShowTipByKey(UmboText::InvitationExpired);
    }
    ResetPanel(true);
}

void InviteMessagePanel::OnClickIgnoreBtn() {
    UmboLogger::LogDebug("InviteMessagePanel.OnClickIgnoreBtn");
    if (!MsgData) return;
    // Reads the sender's ID before calling the listeners, because one of them could clear MsgData
    // through ResetPanel. The list of listeners is static, so they are notified whichever
    // invitation panel was clicked.
    UmboManager::get_Instance()->get_UmboTeam()->IgnoreTeamInvite(MsgData->fromPlayerId);
    ActionIgnoreInvite();
}

}  // namespace brawl
