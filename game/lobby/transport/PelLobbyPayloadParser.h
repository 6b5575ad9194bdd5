#pragma once

#include <memory>
#include <string_view>

#include "game/lobby/messages/LobbyValue.h"

namespace google::protobuf {
class Message;
}

namespace brawl::Tovakit {

/// Makes messages of one type, from bytes or from arguments.
class IPelLobbyPayloadParserInterface {
public:
    virtual ~IPelLobbyPayloadParserInterface();

    /// Throws std::invalid_argument when the bytes are damaged.
    virtual std::unique_ptr<google::protobuf::Message> ParseFrom(std::string_view bytes) const = 0;

    /// Throws std::invalid_argument when an argument names no property or doesn't fit it.
    virtual std::unique_ptr<google::protobuf::Message> ParseFrom(const LobbyArguments& arguments) const = 0;
};

/// The parser of any message type, made from an example of it.
class PelLobbyPayloadParser : public IPelLobbyPayloadParserInterface {
public:
    explicit PelLobbyPayloadParser(const google::protobuf::Message& example);

    std::unique_ptr<google::protobuf::Message> ParseFrom(std::string_view bytes) const override;
    std::unique_ptr<google::protobuf::Message> ParseFrom(const LobbyArguments& arguments) const override;

private:
    const google::protobuf::Message& parser;
};

}  // namespace brawl::Tovakit
