#pragma once

#include <map>
#include <memory>
#include <string>
#include <string_view>

#include "game/lobby/messages/LobbyValue.h"
#include "game/lobby/transport/PelLobbyCommands.h"
#include "game/lobby/transport/PelLobbyPayloadParser.h"

namespace brawl::Tovakit {

/// Knows for every command the message that the client sends and the one that the server sends back.
class PelLobbyPayLoad {
public:
    static void InitParser();

    /// The parser of the command's request or reply; none, with a line in the log, when it carries no message.
    static const IPelLobbyPayloadParserInterface* GetParser(PelLobbyCmdMethod cmdMethod, bool isRequest);

    /// Both throw std::invalid_argument when there is no parser or it can't use what it is given.
    static std::unique_ptr<google::protobuf::Message> ParseFrom(PelLobbyCmdMethod cmdMethod, bool isRequest,
                                                                std::string_view bytes);
    static std::unique_ptr<google::protobuf::Message> ParseFrom(PelLobbyCmdMethod cmdMethod, bool isRequest,
                                                                const LobbyArguments& arguments);

    /// Messages by name: none is registered, so that every call ends in a line in the log.
    static std::unique_ptr<google::protobuf::Message> ParseByProtobufName(const std::string& name,
                                                                          const LobbyArguments& arguments);

private:
    using Parsers = std::map<PelLobbyCmdMethod, PelLobbyPayloadParser>;

    static const IPelLobbyPayloadParserInterface& NeedParser(PelLobbyCmdMethod cmdMethod, bool isRequest);

    static Parsers reqParserDict;
    static Parsers respParserDict;
    static std::map<std::string, PelLobbyPayloadParser> nameParserDict;
};

}  // namespace brawl::Tovakit
