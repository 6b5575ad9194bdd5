#pragma once

#include <string>
#include <vector>

namespace brawl {

/// The texts that the lobby client itself shows, by their keys in the social interface's text table.
class UmboText {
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

    /// The English text with {0}, {1} … replaced; empty for keys that aren't listed above.
    static std::string English(int key, const std::vector<std::string>& arguments);

    /// {0}, {1} … replaced by the arguments.
    static std::string Format(const std::string& format, const std::vector<std::string>& arguments);

    /// What a user typed, as it stands in a text whose markup counts: no name changes the interface.
    static std::string Literal(const std::string& name);
};

}  // namespace brawl
