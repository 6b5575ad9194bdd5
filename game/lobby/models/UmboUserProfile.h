#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "common/common.pb.h"
#include "engine/types/Script.h"
#include "game/lobby/models/UmboGameEntry.h"

namespace brawl {

/// Holds a user's account id.
class UmboID {
public:
    UmboID();
    void AssignStr(const std::string& id);
    const std::string& GetString() const;

    std::string content;
};

/// What this game keeps with a user beyond the lobby's own profile; travels as JSON.
class UmboUserExtra {
public:
    UmboUserExtra();
    /// Text that is no such record changes nothing.
    void SetContent(const std::string& json);
    std::string GetContent() const;

    std::string nickName;
};

/// What is known of a user.
class SCRIPT UmboUserBase {
public:
    UmboUserBase();

    UmboID id;
    SCRIPT std::string name;
    SCRIPT std::string icon;
    SCRIPT std::string nation;
    SCRIPT std::string gender;  ///< "Male", "Female" or "Secret"
    SCRIPT std::string intro;
    SCRIPT int32_t fansCount = 0;
    SCRIPT int32_t followsCount = 0;
    SCRIPT int32_t friendsCount = 0;  ///< those who follow each other
    SCRIPT bool is_online = false;
    SCRIPT bool is_friend = false;  ///< the own user and this one follow each other
    SCRIPT bool is_follow = false;  ///< the own user follows this one
    bool is_fan = false;            ///< this one follows the own user
    SCRIPT std::string extraContent;
    UmboUserExtra extra;
};

/// A user with settings and games. Lists, talks and teams share one profile.
class SCRIPT UmboUserProfile : public UmboUserBase {
public:
    UmboUserProfile();

    SCRIPT const std::string& get_Aid() const;
    /// The name with the nickname behind it: "Ada(Countess)"
    SCRIPT std::string GetViewName() const;

    void UpdateProfileFromClientInfo(const common::ClientInfo* info);
    /// Name, looks, and what the user refuses.
    void SetChoices(const common::ClientInfo& info);
    /// What the user doesn't choose: company, games, and whether it is there.
    void SetCircumstances(const common::ClientInfo& info);
    void SetRelation(const common::Relation& relation);
    void SetFollowing(bool isFollowed, bool isFan);

    /// Settings say what the user refuses. Who isn't known yet refuses everything.
    void SetConfigs(const std::map<std::string, bool>& refusals);
    void SetConfig(const std::string& key, bool refused);
    SCRIPT bool GetConfigValue(const std::string& key) const;
    SCRIPT bool get_IsReceiveOnlineNotify() const;
    SCRIPT bool get_IsReceiveOtherInvite() const;
    SCRIPT bool get_IsReceiveStrangerMessage() const;

    void SetGames(const std::map<std::string, const common::Game*>& played);
    SCRIPT std::vector<std::shared_ptr<Umbo::GameEntry>> GetGameList() const;
    SCRIPT std::string get_playingGameId() const;
    SCRIPT std::string get_playingGameName() const;
    SCRIPT std::string GetPlayStateString() const;

    void SetCurrentTeam(const std::string& teamId, const std::vector<std::string>& members);
    SCRIPT std::string get_playingTeamId() const;
    SCRIPT bool get_hasPlayingTeam() const;
    SCRIPT int32_t get_teamMemberCount() const;
    SCRIPT bool get_hasValidTeamMembers() const;

    /// Sends the whole profile: the lobby takes no single change.
    void UpdateUserInfo2Server() const;
    void UpdateUserExtra() const;

    std::map<std::string, bool> configs;
    std::map<std::string, std::shared_ptr<Umbo::GameEntry>> games;
    std::shared_ptr<Umbo::GameEntry> currentGame;  ///< this game, if the user plays it
};

/// The games that a user's description lists, in the order of their ids.
std::map<std::string, const common::Game*> GamesOf(const common::ClientInfo& info);

}  // namespace brawl
