#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "game/netplay/wire/Bytes.h"

namespace brawl {

/// The rules for one message: a row of content/scripts/online/messages.lua, where the columns are explained.
struct MessageRule {
    enum class Receiver { Nobody, Relay, Host, Others, All };
    enum class Round { Any, Current, Next };

    std::string name, format;
    Receiver receiver = Receiver::Nobody;
    bool hostOnly = false;
    Round round = Round::Any;
    int perSecond = 0;  ///< how often players other than the host may send it; 0 = no limit
};

/// A value in the body of a message. `number` is used for all types of numbers.
struct MessageValue {
    double number = 0;
    std::string text;
};

/// All messages between games: their formats, who may send them, and who receives them.
class MessageTable {
public:
    explicit MessageTable(const std::string& file);

    /// Returns null if no message has this number.
    const MessageRule* Find(int number) const;
    int NumberOf(const std::string& name) const;
    /// Returns the names and formats of all messages, one per line. A game compares this text with its own, to detect a
    /// relay of another version.
    std::string DescribeFormats() const;

    /// Reads the values of a message. `body` begins after the number and the fighter. Returns nothing if it has the
    /// wrong length or contains a number that is too large or not finite.
    static std::optional<std::vector<MessageValue>> Decode(const MessageRule& rule, Network::Reader body);
    /// Returns a complete message, ready to be sent.
    Network::Bytes Encode(const std::string& name, int fighter, const std::vector<MessageValue>& values = {}) const;

private:
    std::vector<MessageRule> rules;
};

}  // namespace brawl
