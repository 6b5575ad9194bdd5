#pragma once

#include <memory>
#include <string_view>

#include "game/lobby/messages/LobbyValue.h"

namespace google::protobuf {
class Message;
}

namespace brawl::Tovakit {

/// Creates messages of one type from serialized bytes or from arguments.
class IPelLobbyPayloadParserInterface {
public:
    virtual ~IPelLobbyPayloadParserInterface();

    /// Throws std::invalid_argument if the bytes are damaged.
    virtual std::unique_ptr<google::protobuf::Message> ParseFrom(std::string_view bytes) const = 0;

    /// Throws std::invalid_argument if the message has no property with the name of an argument, or if a value doesn't
    /// fit.
    virtual std::unique_ptr<google::protobuf::Message> ParseFrom(const LobbyArguments& arguments) const = 0;
};

/// Parser for any message type. The constructor needs an example of this type.
class PelLobbyPayloadParser : public IPelLobbyPayloadParserInterface {
public:
    explicit PelLobbyPayloadParser(const google::protobuf::Message& exampleMessage);

    std::unique_ptr<google::protobuf::Message> ParseFrom(std::string_view bytes) const override;
    std::unique_ptr<google::protobuf::Message> ParseFrom(const LobbyArguments& arguments) const override;

private:
    const google::protobuf::Message& parser;  // an empty message, which creates others of its type
};

}  // namespace brawl::Tovakit
