/*
 * Loads the message rules from a Lua file and uses them to convert messages between bytes and
 * values. The constructor fills `rules` in file order, and a rule's position there is its message
 * number, which both lookups and `Encode` rely on. A rule's format has one letter for each
 * argument. `Decode` walks through these letters with `ReadValue`, and `Encode` does the reverse
 * with `WriteValue`, so the two switches must agree on the size of each letter.
 */
#include "servers/match/MessageTable.h"

#include <cmath>
#include <lua.hpp>
#include <memory>
#include <stdexcept>

namespace brawl {

using Network::Append;
using Network::Bytes;
using Network::Reader;

/// Returns a field of the Lua table at the top of the stack as text. Returns "yes" for true, and "" if the field is
/// missing.
static std::string GetField(lua_State* state, const char* name) {
    lua_getfield(state, -1, name);
    const char* text = lua_tostring(state, -1);  // null if the field is a boolean
    // The text must be copied before the pop, because Lua owns it and may free it once it is off
    // the stack. A field set to false gives "", just like a missing one.
    std::string result = text ? text : lua_toboolean(state, -1) ? "yes" : "";
    lua_pop(state, 1);
    return result;
}

/// Returns an element of the Lua table at the top of the stack, or "" if the element is missing.
static std::string GetElement(lua_State* state, int index) {
    lua_rawgeti(state, -1, index);
    std::string result = lua_tostring(state, -1) ? lua_tostring(state, -1) : "";
    lua_pop(state, 1);
    return result;
}

MessageTable::MessageTable(const std::string& file) {
    // Closes the Lua state on every way out, including the exceptions below.
    std::unique_ptr<lua_State, void (*)(lua_State*)> lua(luaL_newstate(), lua_close);
    lua_State* state = lua.get();
    const bool isLoaded = luaL_dofile(state, file.c_str()) == 0;
    if (!isLoaded || !lua_istable(state, -1)) {
        const char* error = isLoaded ? nullptr : lua_tostring(state, -1);
        throw std::runtime_error("can't read the list of messages: " + (error ? error : file + " must return a table"));
    }
    // Lua counts from 1 and `rules` from 0, so the first entry gets number 0. Inserting an entry
    // in the middle of the file shifts the numbers of those after it.
    for (int i = 1; i <= static_cast<int>(lua_objlen(state, -1)); ++i) {
        lua_rawgeti(state, -1, i);
        std::string receiver = GetField(state, "to"), sender = GetField(state, "by"), round = GetField(state, "round");
        MessageRule rule{GetElement(state, 1), GetElement(state, 2)};
        using Receiver = MessageRule::Receiver;
        rule.receiver = receiver == "relay"    ? Receiver::Relay
                        : receiver == "host"   ? Receiver::Host
                        : receiver == "others" ? Receiver::Others
                        : receiver == "all"    ? Receiver::All
                                               : Receiver::Nobody;
        // A message without "to" is allowed and keeps `Nobody`. Only a receiver that is present
        // but unknown is an error.
        if (rule.receiver == Receiver::Nobody && !receiver.empty())
            throw std::runtime_error("message " + rule.name + " has the unknown receiver \"" + receiver +
                                     "\": use relay, host, others or all");
        if (!sender.empty() && sender != "host")
            throw std::runtime_error("message " + rule.name + " has the unknown sender \"" + sender +
                                     "\": use host, or leave out \"by\" if all players may send it");
        if (!round.empty() && round != "yes" && round != "next")
            throw std::runtime_error("message " + rule.name + " has the unknown round \"" + round +
                                     "\": use true or \"next\", or leave it out");
        rule.hostOnly = sender == "host";
        rule.round = round.empty()     ? MessageRule::Round::Any
                     : round == "next" ? MessageRule::Round::Next
                                       : MessageRule::Round::Current;
        lua_getfield(state, -1, "perSecond");
        // Gives 0 if the field is missing.
        rule.perSecond = static_cast<int>(lua_tointeger(state, -1));
        lua_pop(state, 1);
        rules.push_back(rule);
        lua_pop(state, 1);
    }
}

// Returns null for a number outside the list. The pointer refers to an element of `rules`, and
// `Match` uses such pointers as keys for its rate limits, so `rules` must not change after
// loading.
const MessageRule* MessageTable::FindRule(int messageNumber) const {
    return messageNumber >= 0 && messageNumber < static_cast<int>(rules.size()) ? &rules[messageNumber] : nullptr;
}

int MessageTable::GetMessageNumber(const std::string& messageName) const {
    for (size_t i = 0; i < rules.size(); ++i)
        if (rules[i].name == messageName) return static_cast<int>(i);
    throw std::invalid_argument("there is no message with the name " + messageName);
}

// Writes one line for each rule in the order of the numbers, so two lists are equal only if names,
// formats and numbering agree.
std::string MessageTable::ListMessageFormats() const {
    std::string text;
    for (const MessageRule& rule : rules) text += rule.name + " " + rule.format + "\n";
    return text;
}

template <class T>
static bool ReadNumber(Reader& from, MessageValue& value) {
    if (!from.Has(sizeof(T))) return false;
    constexpr double kMaxNumber = 1e6;  // larger than any valid position, force or damage
    value.number = static_cast<double>(from.Read<T>());
    // The limit applies only to floating-point values. Whole numbers pass at any size, such as a
    // 32-bit key of 4000000000, which a double still holds exactly.
    return std::is_integral_v<T> || std::abs(value.number) <= kMaxNumber;  // false for NaN, too
}

template <class Length>
static bool ReadText(Reader& from, MessageValue& value) {
    if (!from.Has(sizeof(Length))) return false;
    int length = from.Read<Length>();
    if (!from.Has(length)) return false;
    value.text = from.ReadText(length);
    return true;
}

static bool ReadValue(char letter, Reader& from, MessageValue& value) {
    switch (letter) {
        case 'b':
        case 'C': return ReadNumber<uint8_t>(from, value);
        case 'h': return ReadNumber<int16_t>(from, value);
        case 'H': return ReadNumber<uint16_t>(from, value);
        case 'i': return ReadNumber<int32_t>(from, value);
        case 'I': return ReadNumber<uint32_t>(from, value);
        case 'd': return ReadNumber<double>(from, value);
        case 's': return ReadText<uint8_t>(from, value);
        case 'S': return ReadText<uint16_t>(from, value);
        default: return false;
    }
}

std::optional<std::vector<MessageValue>> MessageTable::Decode(const MessageRule& rule, Reader body) {
    std::vector<MessageValue> values(rule.format.size());
    for (size_t i = 0; i < values.size(); ++i)
        if (!ReadValue(rule.format[i], body, values[i])) return {};
    // Bytes left over make the message invalid. For example, the format "Hs" with a text of 3
    // bytes needs exactly 2 + 1 + 3 = 6 bytes, and a seventh is refused.
    if (body.position != body.end) return {};
    return values;
}

static void WriteValue(char letter, const MessageValue& value, Bytes& to) {
    switch (letter) {
        case 'b':
        case 'C': return Append(to, static_cast<uint8_t>(value.number));
        case 'h':
        // Goes through a signed type, because converting a negative double directly to an unsigned
        // type is undefined. For example, -2 becomes 65534, which `ReadValue` turns back into -2
        // for 'h'.
        case 'H': return Append(to, static_cast<uint16_t>(static_cast<int>(value.number)));
        case 'i':
        // Needs 64 bits in between, because 'I' reaches 4294967295, which doesn't fit into an int.
        case 'I': return Append(to, static_cast<uint32_t>(static_cast<int64_t>(value.number)));
        case 'd': return Append(to, value.number);
        case 's': Append(to, static_cast<uint8_t>(value.text.size())); break;
        case 'S': Append(to, static_cast<uint16_t>(value.text.size())); break;
    }
    // Reached after a text's length is written; the cases for numbers have already returned.
    to.insert(to.end(), value.text.begin(), value.text.end());
}

Bytes MessageTable::Encode(const std::string& messageName, int fighterId,
                           const std::vector<MessageValue>& arguments) const {
    int number = GetMessageNumber(messageName);
    Bytes body, frame;
    Append(body, static_cast<uint16_t>(number));
    Append(body, static_cast<uint16_t>(fighterId));
    // `at` throws if there are more arguments than letters in the format.
    for (size_t i = 0; i < arguments.size(); ++i) WriteValue(rules[number].format.at(i), arguments[i], body);
    // The body is built first, because the frame's kind and length depend on its size.
    Append(frame, Network::GetFrameType(body.size()));
    Append(frame, static_cast<uint8_t>(Network::GetFrameType(body.size()) ^ 0xff));
    Network::AppendLength(frame, body.size());
    frame.insert(frame.end(), body.begin(), body.end());
    return frame;
}

}  // namespace brawl
