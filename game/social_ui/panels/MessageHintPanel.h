#pragma once
#include <memory>
#include <set>
#include <string>
#include <utility>

#include "game/lobby/models/ChatMessageData.h"
#include "game/social_ui/core/UmboUIPanel.h"

namespace brawl {

class PopIn;

/// Shows hints above the game: new messages, friends who come online, and invitations. Shows only the newest hint of
/// each kind. While the main panel is open, shows only friends who come online.
///
/// After each login, the lobby sends all unread messages again. Messages that were already shown, and invitations or
/// requests that have expired, are ignored.
class SCRIPT MessageHintPanel : public UmboUIPanel {
public:
    using Line = std::shared_ptr<ChatMessageData>;

    void Created() override;
    void Destroyed() override;

    void ShowMessage(const Line& line);
    /// Removes the visible hints.
    void Clear();

private:
    void Hear(const Line& line);
    void ResetCurUsingMessage();
    void ResetCurUsingInvite();
    /// Hint objects of one kind, which are reused in turn.
    struct Hints {
        std::vector<Ref<PopIn>> free;
        Ref<PopIn> used;
    };
    template <class Hint>
    void MakeHints(Hints& hints, const char* original, const char* name);
    static void Show(Hints& hints, const Line& line);
    static void Clear(Hints& hints);
    static void TakeBack(Hints& hints);

    Hints talks, invites;
    std::set<std::pair<std::string, int64_t>> heard;  // messages that were already received, by sender and time
};

}  // namespace brawl
