#include "game/lobby/models/RelationList.h"

#include <algorithm>
#include <tuple>

namespace brawl {

RelationList::RelationList() {}

void RelationList::Put(const std::vector<std::shared_ptr<PlayerRelation>>& users) {
    for (const auto& user : users) {
        std::shared_ptr<PlayerRelation>& known = byAid[user->get_ID()];
        if (known)
            *known->GetUserProfile() = *user->GetUserProfile();
        else
            sorted.push_back(known = user);
    }
    Sort();
}

void RelationList::Remove(const std::string& accountId) {
    byAid.erase(accountId);
    std::erase_if(sorted, [&](const auto& user) { return user->get_ID() == accountId; });
}

void RelationList::Clear() {
    byAid.clear();
    sorted.clear();
}

void RelationList::Sort() {
    std::ranges::stable_sort(sorted, [](const auto& a, const auto& b) {
        return std::make_tuple(!a->get_IsOnline(), !a->get_isFriend()) <
               std::make_tuple(!b->get_IsOnline(), !b->get_isFriend());
    });
}

std::shared_ptr<PlayerRelation> RelationList::Find(const std::string& accountId) const {
    const auto found = byAid.find(accountId);
    return found == byAid.end() ? nullptr : found->second;
}

const std::vector<std::shared_ptr<PlayerRelation>>& RelationList::GetSorted() const { return sorted; }

int32_t RelationList::CountOnline() const {
    return static_cast<int32_t>(std::ranges::count_if(sorted, [](const auto& user) { return user->get_IsOnline(); }));
}

}  // namespace brawl
