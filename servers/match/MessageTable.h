#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "game/netplay/wire/Bytes.h"

namespace brawl {

/// One row of content/scripts/online/messages.lua, which explains the words.
struct MessageRule {
    enum class To { Nobody, Relay, Host, Others, All };
    enum class Round { Any, Current, Next };

    std::string name, letters;
    To to = To::Nobody;
    bool hostOnly = false;
    Round round = Round::Any;
    int perSecond = 0;  ///< as often may a guest say it; 0 = without end
};

/// A value of a message's body: numbers of all kinds as `number`.
struct MessageValue {
    double number = 0;
    std::string text;
};

/// What the relay knows of the messages between games: who may say them and who hears them.
class MessageTable {
public:
    explicit MessageTable(const std::string& file);

    /// Null when there is none of that number.
    const MessageRule* Find(int number) const;
    int NumberOf(const std::string& name) const;
    /// Names and letters of all, a line each. Who has others doesn't understand us.
    std::string Describe() const;

    /// The values of a body behind its number and fighter; nothing when it is too short, too long, or has a number that
    /// isn't finite.
    static std::optional<std::vector<MessageValue>> Read(const MessageRule& rule, Network::Reader body);
    /// A whole frame.
    Network::Bytes Write(const std::string& name, int fighter, const std::vector<MessageValue>& values = {}) const;

private:
    std::vector<MessageRule> rules;
};

}  // namespace brawl
