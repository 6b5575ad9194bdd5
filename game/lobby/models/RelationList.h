#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "game/lobby/models/PlayerRelation.h"

namespace brawl {

/// A sorted list of users: online users come first, and friends before others. Users can also be found by account id.
class RelationList {
public:
    RelationList();

    /// Adds users. If a user is already in the list, the existing profile is updated, because conversations and teams
    /// share it.
    void AddOrUpdateUsers(const std::vector<std::shared_ptr<PlayerRelation>>& users);
    void Remove(const std::string& accountId);
    void Clear();

    /// Sorts the list again. Must be called after a profile has changed.
    void Sort();

    std::shared_ptr<PlayerRelation> Find(const std::string& accountId) const;
    const std::vector<std::shared_ptr<PlayerRelation>>& GetSortedUsers() const;
    int32_t CountOnlineUsers() const;

private:
    std::map<std::string, std::shared_ptr<PlayerRelation>> usersById;
    std::vector<std::shared_ptr<PlayerRelation>> sortedUsers;
};

}  // namespace brawl
