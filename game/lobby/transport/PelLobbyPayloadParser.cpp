/*
 * Builds messages of one type by asking an empty example for a new instance and filling it from
 * serialized bytes. Arguments take the same path: each is looked up by name in the type's
 * descriptor and appended to a byte string, which is then parsed like received data.
 */
#include "game/lobby/transport/PelLobbyPayloadParser.h"

#include <google/protobuf/descriptor.h>
#include <google/protobuf/message.h>

#include <stdexcept>

#include "game/lobby/messages/LobbyMessage.h"
#include "game/lobby/transport/PelLobbyPayLoad.h"

namespace brawl::Tovakit {

using google::protobuf::Message;

IPelLobbyPayloadParserInterface::~IPelLobbyPayloadParserInterface() {}

// Keeps only a reference, so the example must outlive the parser; a temporary must not be passed.
PelLobbyPayloadParser::PelLobbyPayloadParser(const Message& exampleMessage) : parser(exampleMessage) {}

std::unique_ptr<Message> PelLobbyPayloadParser::ParseFrom(std::string_view bytes) const {
    // New() hands over ownership, so the unique_ptr frees the message if Parse throws.
    std::unique_ptr<Message> message(parser.New());
    LobbyMessage::Parse(*message, bytes);
    return message;
}

std::unique_ptr<Message> PelLobbyPayloadParser::ParseFrom(const LobbyArguments& arguments) const {
    const google::protobuf::Descriptor& type = *parser.GetDescriptor();
    std::string bytes;
    bytes.reserve(256);  // enough for nearly every request
    for (const auto& [name, value] : arguments) {
        const auto* field = LobbyMessage::FindProperty(type, name);
        if (!field) throw std::invalid_argument(type.name() + " has no property \"" + name + "\"");

        const auto* nested = std::get_if<LobbyArguments>(&value);
        if (nested && !field->is_repeated())
            PelLobbyPayLoad::ParseByProtobufName(name, *nested);  // logs an error; the field stays unset
        else
            LobbyMessage::AppendField(bytes, *field, value);
    }
    return ParseFrom(bytes);
}

}  // namespace brawl::Tovakit
