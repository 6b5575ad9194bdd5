#pragma once

namespace brawl {

/// The lobby's messages in the type table, so that patches can replace their members: field `teamId` of message
/// `common.Team` has the slots `__Hotfix_get_TeamId` and `__Hotfix_set_TeamId` of class "Common.Team". The protobuf
/// compiler writes these classes, so no header of ours shows them; their own descriptions tell the rest.
class MessageTypes {
public:
    /// Takes some milliseconds at the first call. Only patches need it.
    static void Load();
};

}  // namespace brawl
