#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "game/lobby/models/PlayerRelation.h"

namespace brawl {

/// Users by account id, and sorted: those online first, friends before others, and otherwise as they came.
class RelationList {
public:
    RelationList();

    /// Whoever is known already keeps the profile that talks and teams show, and it learns what is new.
    void Put(const std::vector<std::shared_ptr<PlayerRelation>>& entries);
    void Remove(const std::string& aid);
    void Clear();

    /// After something in a profile has changed.
    void Sort();

    std::shared_ptr<PlayerRelation> Find(const std::string& aid) const;
    const std::vector<std::shared_ptr<PlayerRelation>>& GetSorted() const;
    int32_t CountOnline() const;

private:
    std::map<std::string, std::shared_ptr<PlayerRelation>> byAid;
    std::vector<std::shared_ptr<PlayerRelation>> sorted;
};

}  // namespace brawl
