#pragma once
#include <memory>

#include "game/lobby/models/ChatMessageData.h"
#include "game/social_ui/core/UmboUIPanel.h"

namespace brawl {

class PopIn;

/// Shows over the game what others write, who comes online and who invites the player: one of each kind at a time, the
/// newest. While the main panel is there, only who comes online.
class SCRIPT MessageHintPanel : public UmboUIPanel {
public:
    using Line = std::shared_ptr<ChatMessageData>;

    void Start() override;
    void Destroyed() override;

    void ShowMessage(const Line& line);

private:
    /// The hints of a kind, used in turn.
    struct Hints {
        std::vector<Ref<PopIn>> free;
        Ref<PopIn> used;
    };
    template <class Hint>
    void MakeHints(Hints& hints, const char* original, const char* name);
    static void Show(Hints& hints, const Line& line);
    static void TakeBack(Hints& hints);

    Hints talks, invites;
};

}  // namespace brawl
