#pragma once

namespace brawl {

/// Keys of the texts in content/texts/social.json that only panels use. `UmboText` contains the keys that the lobby
/// client uses. Labels in templates don't need a key, because they are translated by their Chinese text.
class PanelText {
public:
    enum Key : int {
        Team = 2,
        SearchByName = 17,
        LeaveGameToEnter = 24,
        NameIsTooLong = 41,
        NoSignature = 50,
        Recommended = 55,
        TotalGameTime = 59,
        FollowsAndFans = 60,
        NameIsEmpty = 68,
        Saved = 69,
        EnterMessage = 75,
        InvitationAccepted = 78,
        ApplicationAccepted = 81,
        ClickedTooFast = 97,
        NoTeam = 98,
        NewMessages = 107,
    };
};

}  // namespace brawl
