#pragma once

namespace brawl {

/// Adds the lobby's messages to the type table, so that patches can use them and replace their accessors. For example,
/// the field `teamId` of the message `common.Team` has the slots `__Hotfix_get_TeamId` and `__Hotfix_set_TeamId` in the
/// class "Common.Team". Other classes are described by their headers. The protobuf compiler generates these ones, so
/// their protobuf descriptors are used instead.
class MessageTypes {
public:
    /// Creates the types. The first call takes some milliseconds, so it is only made when there are patches.
    static void RegisterMessageTypes();
};

}  // namespace brawl
