#pragma once

#include <google/protobuf/message.h>

namespace brawl {

/// Casts a reply to its message type. This is safe in the handler of a request, because UmboPelLobby passes only
/// replies of the right type to it.
template <class Reply>
const Reply& CastReply(const google::protobuf::Message& message) {
    return static_cast<const Reply&>(message);
}

}  // namespace brawl
