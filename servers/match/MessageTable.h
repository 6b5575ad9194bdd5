#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "game/netplay/wire/Bytes.h"

namespace brawl {

/// The rules for one message. They are a row of content/scripts/online/messages.lua, which explains the columns.
struct MessageRule {
    enum class Receiver { Nobody, Relay, Host, Others, All };
    enum class Round { Any, Current, Next };

    std::string name, format;
    Receiver receiver = Receiver::Nobody;
    bool hostOnly = false;
    Round round = Round::Any;
    int perSecond = 0;  ///< how often players other than the host may send it; 0 = no limit
};

/// An argument of a message: a text, or a number of any type.
struct MessageValue {
    double number = 0;
    std::string text;
};

/// All messages between games: their formats, who may send them, and who receives them.
class MessageTable {
public:
    explicit MessageTable(const std::string& file);

    /// Returns the rule of the message with this number, or null if there is none.
    const MessageRule* FindRule(int messageNumber) const;
    int GetMessageNumber(const std::string& messageName) const;
    /// Returns the names and formats of all messages, one per line. A game compares this text with its own list, to
    /// detect a relay of another version.
    std::string ListMessageFormats() const;

    /// Reads the arguments of a message. `body` begins after the message's number and the fighter's id. Returns nothing
    /// if `body` has the wrong length, or if a number in it is too large or not finite.
    static std::optional<std::vector<MessageValue>> Decode(const MessageRule& rule, Network::Reader body);
    /// Returns a message with its header, in the format in which it is sent.
    Network::Bytes Encode(const std::string& messageName, int fighterId,
                          const std::vector<MessageValue>& arguments = {}) const;

private:
    std::vector<MessageRule> rules;
};

}  // namespace brawl
