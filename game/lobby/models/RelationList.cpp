/*
 * Keeps the same shared entries in a map for lookups by account id and in a vector for the display
 * order, so every change of membership has to reach both.
 */
#include "game/lobby/models/RelationList.h"

#include <algorithm>
#include <tuple>

namespace brawl {

RelationList::RelationList() {}

void RelationList::AddOrUpdateUsers(const std::vector<std::shared_ptr<PlayerRelation>>& users) {
    for (const auto& user : users) {
        // For a new id, operator[] inserts an empty pointer, which the assignment below fills
        // through this reference. A user who occurs twice therefore gets one entry.
        std::shared_ptr<PlayerRelation>& known = usersById[user->get_ID()];
        if (known)
            *known->GetUserProfile() = *user->GetUserProfile();
        else
            sortedUsers.push_back(known = user);
    }
    Sort();
}

void RelationList::Remove(const std::string& accountId) {
    usersById.erase(accountId);
    std::erase_if(sortedUsers, [&](const auto& user) { return user->get_ID() == accountId; });
}

void RelationList::Clear() {
    usersById.clear();
    sortedUsers.clear();
}

void RelationList::Sort() {
    // False sorts before true, so an online friend gets (false, false) and comes first. Users with
    // equal flags keep their order.
    std::ranges::stable_sort(sortedUsers, [](const auto& a, const auto& b) {
        return std::make_tuple(!a->get_IsOnline(), !a->get_isFriend()) <
               std::make_tuple(!b->get_IsOnline(), !b->get_isFriend());
    });
}

std::shared_ptr<PlayerRelation> RelationList::Find(const std::string& accountId) const {
    const auto found = usersById.find(accountId);
    return found == usersById.end() ? nullptr : found->second;
}

const std::vector<std::shared_ptr<PlayerRelation>>& RelationList::GetSortedUsers() const { return sortedUsers; }

int32_t RelationList::CountOnlineUsers() const {
    return static_cast<int32_t>(
        std::ranges::count_if(sortedUsers, [](const auto& user) { return user->get_IsOnline(); }));
}

}  // namespace brawl
