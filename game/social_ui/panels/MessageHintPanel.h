#pragma once
#include <memory>
#include <set>
#include <string>
#include <utility>

#include "game/lobby/models/ChatMessageData.h"
#include "game/social_ui/core/UmboUIPanel.h"

namespace brawl {

class PopIn;

/// Shows over the game what others write, who comes online and who invites the player: one of each kind at a time, the
/// newest. While the main panel is there, only who comes online. After every login the lobby repeats what is unread:
/// that is no news twice, nor is an invitation or a request that can't be accepted any more.
class SCRIPT MessageHintPanel : public UmboUIPanel {
public:
    using Line = std::shared_ptr<ChatMessageData>;

    void Created() override;
    void Destroyed() override;

    void ShowMessage(const Line& line);
    /// Takes away what is shown.
    void Clear();

private:
    void Hear(const Line& line);
    void ResetCurUsingMessage();
    void ResetCurUsingInvite();
    /// The hints of a kind, used in turn.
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
    std::set<std::pair<std::string, int64_t>> heard;  // lines, by who wrote them and when
};

}  // namespace brawl
