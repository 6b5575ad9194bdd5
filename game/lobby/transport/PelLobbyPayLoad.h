#pragma once

#include <map>
#include <memory>
#include <string>
#include <string_view>

#include "game/lobby/messages/LobbyValue.h"
#include "game/lobby/transport/PelLobbyCommands.h"
#include "game/lobby/transport/PelLobbyPayloadParser.h"

namespace brawl::Tovakit {

/// Creates the messages for the requests and replies of all lobby commands.
class PelLobbyPayLoad {
public:
    static void InitParser();

    /// Returns the parser for the command's request or reply. If the command has no messages, logs an error and returns
    /// null.
    static const IPelLobbyPayloadParserInterface* GetParser(PelLobbyCmdMethod commandNumber, bool isRequest);

    /// These functions create a message from serialized bytes or from arguments. They throw std::invalid_argument if
    /// the command has no messages, or if the data doesn't fit.
    static std::unique_ptr<google::protobuf::Message> ParseFrom(PelLobbyCmdMethod commandNumber, bool isRequest,
                                                                std::string_view bytes);
    static std::unique_ptr<google::protobuf::Message> ParseFrom(PelLobbyCmdMethod commandNumber, bool isRequest,
                                                                const LobbyArguments& arguments);

    /// Creates a message by its name. No names are registered yet, so this function always logs an error and returns
    /// null.
    static std::unique_ptr<google::protobuf::Message> ParseByProtobufName(const std::string& name,
                                                                          const LobbyArguments& arguments);

private:
    using Parsers = std::map<PelLobbyCmdMethod, PelLobbyPayloadParser>;

    static const IPelLobbyPayloadParserInterface& GetParserOrThrow(PelLobbyCmdMethod commandNumber, bool isRequest);

    static Parsers reqParserDict;
    static Parsers respParserDict;
    static std::map<std::string, PelLobbyPayloadParser> nameParserDict;
};

}  // namespace brawl::Tovakit
