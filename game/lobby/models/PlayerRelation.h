#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/types/Script.h"
#include "game/lobby/models/UmboUserProfile.h"

namespace brawl {

/// Somebody in a list of users.
class SCRIPT PlayerSearch {
public:
    explicit PlayerSearch(const common::ClientInfo& info);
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

/// Somebody whom the own user follows, or a fan.
class SCRIPT PlayerRelation : public PlayerSearch {
public:
    explicit PlayerRelation(const common::ClientInfo& info);
    explicit PlayerRelation(std::shared_ptr<UmboUserProfile> profile);

    void SetOnline(bool isOnline);
    void SetTeamId(const std::string& teamId, const std::vector<std::string>& members);
};

}  // namespace brawl
