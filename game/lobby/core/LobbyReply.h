#pragma once

#include <google/protobuf/message.h>

namespace brawl {

/// A reply as the message that belongs to its request: the command layer hands over no other.
template <class Reply>
const Reply& As(const google::protobuf::Message& message) {
    return static_cast<const Reply&>(message);
}

}  // namespace brawl
