#pragma once
#include <memory>
#include <set>
#include <string>
#include <utility>

#include "game/lobby/models/ChatMessageData.h"
#include "game/social_ui/core/UmboUIPanel.h"

namespace brawl {

class TimedHint;

/// Shows hints above the game: new messages, friends who come online, and invitations. Shows only the newest hint of
/// each kind. While the main panel is open, new hints only appear for friends who come online.
///
/// After each login, the lobby sends all unread messages again. Messages that were already shown, and invitations or
/// requests that have expired, are ignored.
class SCRIPT MessageHintPanel : public UmboUIPanel {
public:
    using ChatMessage = std::shared_ptr<ChatMessageData>;

    void Created() override;
    void Destroyed() override;

    void ShowMessage(const ChatMessage& message);

private:
    void OnMessageReceived(const ChatMessage& message);
    void ResetCurUsingMessage();
    void ResetCurUsingInvite();
    /// Hint objects of one kind, which are reused in turn.
    struct Hints {
        std::vector<Ref<TimedHint>> free;
        Ref<TimedHint> used;
    };
    template <class Hint>
    void CreateHints(Hints& hints, const char* templatePath, const char* namePrefix);
    static void ShowHint(Hints& hints, const ChatMessage& message);
    static void Clear(Hints& hints);
    static void ReleaseUsedHint(Hints& hints);

    Hints talks, invites;
    std::set<std::pair<std::string, int64_t>> receivedMessages;  // received messages, by sender and time
};

}  // namespace brawl
