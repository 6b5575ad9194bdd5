/*
 * Finds the parser for a command number and a direction, and lets it build the message. The
 * request and reply tables are filled from PelLobbyCommands() on first use, so no caller has to
 * run InitParser beforehand. Both ParseFrom functions go through GetParserOrThrow, which turns the
 * null result of GetParser into an exception.
 */
#include "game/lobby/transport/PelLobbyPayLoad.h"

#include <google/protobuf/message.h>

#include <stdexcept>

#include "game/lobby/UmboLogger.h"

namespace brawl::Tovakit {

using google::protobuf::Message;

PelLobbyPayLoad::Parsers PelLobbyPayLoad::reqParserDict;
PelLobbyPayLoad::Parsers PelLobbyPayLoad::respParserDict;
std::map<std::string, PelLobbyPayloadParser> PelLobbyPayLoad::nameParserDict;

// Clears the tables first, because emplace keeps an existing entry instead of replacing it. A
// rebuild destroys the old parsers, so pointers returned earlier by GetParser become invalid.
void PelLobbyPayLoad::InitParser() {
    reqParserDict.clear();
    respParserDict.clear();
    nameParserDict.clear();
    for (const PelLobbyCommand& command : PelLobbyCommands()) {
        // A command without a request gets no entry in either table, so GetParser reports it as
        // missing. A command with a request must also have a reply, which is dereferenced without
        // a check.
        if (!command.request) continue;
        // The parser stores a reference to this message, not a copy, so the messages of the
        // command list must live as long as the tables.
        reqParserDict.emplace(command.method, *command.request);
        respParserDict.emplace(command.method, *command.reply);
    }
}

const IPelLobbyPayloadParserInterface* PelLobbyPayLoad::GetParser(PelLobbyCmdMethod commandNumber, bool isRequest) {
    if (reqParserDict.empty()) InitParser();
    const Parsers& parsers = isRequest ? reqParserDict : respParserDict;
    if (auto found = parsers.find(commandNumber); found != parsers.end()) return &found->second;
    UmboLogger::LogError("没有找到协议Parser,cmd = " + PelLobbyCommandName(commandNumber));
    return nullptr;
}

const IPelLobbyPayloadParserInterface& PelLobbyPayLoad::GetParserOrThrow(PelLobbyCmdMethod commandNumber,
                                                                         bool isRequest) {
    // GetParser has already logged the error when it returns null, so an unknown command leaves a
    // log entry and also throws.
    if (const auto* parser = GetParser(commandNumber, isRequest)) return *parser;
    throw std::invalid_argument("no parser for " + PelLobbyCommandName(commandNumber));
}

std::unique_ptr<Message> PelLobbyPayLoad::ParseFrom(PelLobbyCmdMethod commandNumber, bool isRequest,
                                                    std::string_view bytes) {
    return GetParserOrThrow(commandNumber, isRequest).ParseFrom(bytes);
}

std::unique_ptr<Message> PelLobbyPayLoad::ParseFrom(PelLobbyCmdMethod commandNumber, bool isRequest,
                                                    const LobbyArguments& arguments) {
    return GetParserOrThrow(commandNumber, isRequest).ParseFrom(arguments);
}

std::unique_ptr<Message> PelLobbyPayLoad::ParseByProtobufName(const std::string& name,
                                                              const LobbyArguments& arguments) {
    if (reqParserDict.empty()) InitParser();
    if (auto found = nameParserDict.find(name); found != nameParserDict.end())
        return found->second.ParseFrom(arguments);
    UmboLogger::LogError("---->>PelLobbyPayLoad ParseByProtobufName=" + name + " not InitParser, please check again!");
    return nullptr;
}

}  // namespace brawl::Tovakit
