/*
 * Shows chat messages and invitations as short hints, using two small pools of prepared objects,
 * `talks` and `invites`. Chat messages pass the filters in `OnMessageReceived`, while notices go
 * directly to `ShowMessage`. It clears the current hint of the same kind, and `ShowHint` takes the
 * next object from the pool. A hint returns to its pool when it is replaced, when it reports
 * `ActionReset`, or when an invitation is ignored.
 */
#include "game/social_ui/panels/MessageHintPanel.h"

#include "game/lobby/models/UmboChat.h"
#include "game/lobby/models/UmboTeam.h"
#include "game/social_ui/core/FindChild.h"
#include "game/social_ui/core/Lobby.h"
#include "game/social_ui/core/UmboUIManager.h"
#include "game/social_ui/panels/TimedHint.h"

namespace brawl {

/// Creates the hints here because `Created` runs before the panel collects its labels. Otherwise the texts of the hints
/// wouldn't be translated.
void MessageHintPanel::Created() {
    UmboChat::ActionReceiveChatMsg.Add([this](const ChatMessage& message) { OnMessageReceived(message); }, this);
    UmboChat::ActionReceiveNotice.Add([this](const ChatMessage& message) { ShowMessage(message); }, this);
    CreateHints<TalkMessagePanel>(talks, "talk_msg_content/remind_small", "TalkMsg_");
    CreateHints<InviteMessagePanel>(invites, "invite_msg_content/remind_big", "InviteMsg_");
    InviteMessagePanel::ActionIgnoreInvite.Add({this, "IgnoreInvite", [this] { ResetCurUsingInvite(); }});
}

void MessageHintPanel::Destroyed() {
    UmboChat::ActionReceiveChatMsg.Remove(this);
    UmboChat::ActionReceiveNotice.Remove(this);
    // The listener is found by its object and name, so the function can stay empty.
    InviteMessagePanel::ActionIgnoreInvite.Remove({this, "IgnoreInvite", nullptr});
}

// Fills a pool with four copies of a template, which itself stays hidden. The names get the
// numbers 0 to 3, such as "TalkMsg_0".
template <class Hint>
void MessageHintPanel::CreateHints(Hints& hints, const char* templatePath, const char* namePrefix) {
    auto hintTemplate = FindChild<SceneObject>(get_object(), templatePath);
    hintTemplate->SetActive(false);
    for (int i = 0; i < 4; ++i) {
        Ref<SceneObject> copy = Scene::Copy(hintTemplate, hintTemplate->get_parent());
        copy->set_name(namePrefix + std::to_string(i));
        copy->SetActive(true);  // runs `Created` of the component that is added next
        Ref<Hint> hint = copy->AddComponent<Hint>();
        copy->SetActive(false);
        // The reference to `hints` remains valid because both pools are members of this panel.
        hint->ActionReset.Add({this, "ActionReset", [&hints] { ReleaseUsedHint(hints); }});
        hints.free.push_back(hint.get());
    }
}

void MessageHintPanel::OnMessageReceived(const ChatMessage& message) {
    // Remembers the message before the other checks. A message that arrives while the main panel
    // is open therefore counts as received, and doesn't appear as a hint when the lobby sends it
    // again.
    if (!receivedMessages.insert({message->fromPlayerId, message->ts}).second) return;
    if (UmboUIManager::get_Instance()->IsMainPanelEnabled) return;
    std::shared_ptr<UmboTeam> team = Lobby()->get_UmboTeam();
    if (message->msgType == ChatMsgType::kTeamInvite && !team->HasValidInviteFrom(message->fromPlayerId)) return;
    if (message->msgType == ChatMsgType::kTeamAskJoin && !team->HasValidEnquireFrom(message->fromPlayerId)) return;
    ShowMessage(message);
}

void MessageHintPanel::ShowMessage(const ChatMessage& message) {
    if (message->msgType == ChatMsgType::kTeamInvite) {
        ResetCurUsingInvite();
        ShowHint(invites, message);
    } else if (message->msgType == ChatMsgType::kText || message->msgType == ChatMsgType::kTeamAskJoin) {
        ResetCurUsingMessage();
        ShowHint(talks, message);
    }
}

// Needs a pool whose `used` is empty; `ShowMessage` ensures this by clearing it first. Then all
// four objects are free. Taking the first and returning it at the end uses them in the order 0, 1,
// 2, 3, 0.
void MessageHintPanel::ShowHint(Hints& hints, const ChatMessage& message) {
    hints.used = hints.free.front();
    hints.free.erase(hints.free.begin());
    hints.used->SetMsgData(message);
}

void MessageHintPanel::ResetCurUsingMessage() { Clear(talks); }
void MessageHintPanel::ResetCurUsingInvite() { Clear(invites); }

void MessageHintPanel::Clear(Hints& hints) {
    if (!hints.used) return;
    hints.used->ResetPanel(false);
    ReleaseUsedHint(hints);
}

void MessageHintPanel::ReleaseUsedHint(Hints& hints) {
    // A hint can be released by its own `ActionReset` or by `Clear`. The second call finds `used`
    // empty and does nothing, so no object gets into the pool twice.
    if (!hints.used) return;
    hints.used->get_object()->SetActive(false);
    hints.free.push_back(hints.used);
    hints.used = nullptr;
}

}  // namespace brawl
