#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/types/Script.h"
#include "game/lobby/models/UmboUserProfile.h"

namespace brawl {

/// A user in a list, for example in the results of a search.
class SCRIPT PlayerSearch {
public:
    explicit PlayerSearch(const common::ClientInfo& userInfo);
    explicit PlayerSearch(std::shared_ptr<UmboUserProfile> profile);

    SCRIPT std::string get_ID() const;
    SCRIPT std::string get_Name() const;
    SCRIPT std::string get_Icon() const;
    SCRIPT std::string get_Flag() const;
    SCRIPT std::string get_Gender() const;
    SCRIPT bool get_IsOnline() const;
    SCRIPT bool get_isFollow() const;
    SCRIPT bool get_isFriend() const;
    SCRIPT std::shared_ptr<UmboUserProfile> GetUserProfile() const;

protected:
    std::shared_ptr<UmboUserProfile> userProfile;
};

/// A user whom the local user follows, or a fan of the local user.
class SCRIPT PlayerRelation : public PlayerSearch {
public:
    explicit PlayerRelation(const common::ClientInfo& userInfo);
    explicit PlayerRelation(std::shared_ptr<UmboUserProfile> profile);

    void SetOnline(bool isOnline);
    void SetTeamId(const std::string& teamId, const std::vector<std::string>& members);
};

}  // namespace brawl
