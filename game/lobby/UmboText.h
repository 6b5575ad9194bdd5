#pragma once

#include <string>
#include <vector>

#include "engine/types/Script.h"

namespace brawl {

/// The texts that the lobby client shows. The numbers are keys in the text table of the social interface.
class SCRIPT UmboText {
public:
    enum Key : int {
        Offline = 6,
        YouAskedToJoin = 20,
        YouInvited = 21,
        NotYetAvailable = 49,
        LastLogin = 62,
        UserDoesNotExist = 63,
        Followed = 64,
        FollowFailed = 65,
        Unfollowed = 66,
        UnfollowFailed = 67,
        FollowsYou = 74,
        InvitesYou = 77,
        AsksToJoin = 82,
        ApplicationSent = 83,
        InvitationExpired = 84,
        ApplicationExpired = 86,
        TeamApplicationSent = 87,
        TeamInvitationSent = 88,
        InvitationIgnored = 90,
        ApplicationIgnored = 91,
        GameTitle = 95,
        OtherIsInATeam = 96,
        InvitationFailed = 99,
        ApplicationFailed = 100,
        TeamNotFound = 101,
        OtherTeamIsFull = 102,
        AlreadyInATeam = 103,
        OwnTeamIsFull = 104,
        GoesOnline = 105,
        Disconnected = 106,
        IllegalContent = 108,
        StrangersRefused = 109,
        InvitationsRefused = 110,
    };

    /// Returns the English text with this key, with {0}, {1} … replaced by the arguments. Returns an empty text for
    /// keys that aren't listed above.
    static std::string GetEnglishText(int key, const std::vector<std::string>& arguments);

    /// Replaces {0}, {1} … in a text by the arguments.
    static std::string Format(const std::string& format, const std::vector<std::string>& arguments);

    /// Escapes the markup in a text that a user has typed, for example a name, so that it can be inserted into a text
    /// with markup.
    SCRIPT static std::string EscapeMarkup(const std::string& name);
};

}  // namespace brawl
