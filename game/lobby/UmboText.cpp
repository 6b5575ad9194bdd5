/*
 * Looks up the lobby's English texts by key and fills in their numbered placeholders.
 * GetEnglishText finds the text in a table that is built on the first call, and Format then
 * replaces the placeholders in a single pass. Neither of them calls EscapeMarkup, so a caller has
 * to apply it to a name before passing the name as an argument.
 */
#include "game/lobby/UmboText.h"

#include <map>

namespace brawl {

std::string UmboText::GetEnglishText(int key, const std::vector<std::string>& arguments) {
    static const std::map<int, std::string> kTexts = {
        {Offline, "Offline"},
        {YouAskedToJoin, "Request to join <color=#ffc33e>{0}</color>."},
        {YouInvited, "You invited <color=#ffc33e>{0}</color> to join in."},
        {NotYetAvailable, "Function not yet available"},
        {LastLogin, "Last Login: {0}d"},
        {UserDoesNotExist, "User does not exist"},
        {Followed, "Followed"},
        {FollowFailed, "Failed to follow"},
        {Unfollowed, "Unfollowed"},
        {UnfollowFailed, "Failed to unfollow"},
        {FollowsYou, "I am now following you."},
        {InvitesYou, "invites you to join"},
        {AsksToJoin, "Request to join your team"},
        {ApplicationSent, "Application sent"},
        {InvitationExpired, "Invitation has expired"},
        {ApplicationExpired, "Application has expired"},
        {TeamApplicationSent, "Team application sent"},
        {TeamInvitationSent, "Sent team invitation"},
        {InvitationIgnored, "Invitation ignored"},
        {ApplicationIgnored, "Ignore application"},
        {GameTitle, "Brawlweave"},
        {OtherIsInATeam, "The invitation failed and the other party is already in the team"},
        {InvitationFailed, "Invitation failed"},
        {ApplicationFailed, "Application failed"},
        {TeamNotFound, "Unable to find team"},
        {OtherTeamIsFull, "The other team is full"},
        {AlreadyInATeam, "Already in the team"},
        {OwnTeamIsFull, "Team is full, invitation failed"},
        {GoesOnline, "Go online"},
        {Disconnected, "The friend system has been disconnected and is trying to reconnect"},
        {IllegalContent, "Contains illegal content"},
        {StrangersRefused, "You have closed a stranger chat!"},
        {InvitationsRefused, "The other party blocked the game invitation!"},
    };
    const auto found = kTexts.find(key);
    return found == kTexts.end() ? "" : Format(found->second, arguments);
}

std::string UmboText::Format(const std::string& format, const std::vector<std::string>& arguments) {
    std::string text;
    for (size_t i = 0; i < format.size(); ++i) {
        // One character between the braces is read, so {10} stays in the text. A character below
        // '0' gives a negative number, which the cast turns into a huge one that the range check
        // rejects.
        const size_t index = i + 2 < format.size() ? static_cast<size_t>(format[i + 1] - '0') : arguments.size();
        // With one argument, {0} gives index 0 and is replaced, while {1} gives 1, which isn't
        // below the size, and is copied unchanged.
        if (format[i] != '{' || format[i + 2] != '}' || index >= arguments.size()) {
            text += format[i];
            continue;
        }
        text += arguments[index];
        // Skips the digit and the closing brace. The inserted argument isn't searched again, so a
        // "{0}" inside a name stays as it was typed.
        i += 2;
    }
    return text;
}

// Inserts an invisible character after each "<". Otherwise a name such as "<size=90>" would change the text after it.
std::string UmboText::EscapeMarkup(const std::string& name) {
    std::string text;
    for (char character : name) {
        text += character;
        if (character == '<') text += "\u2060";
    }
    return text;
}

}  // namespace brawl
