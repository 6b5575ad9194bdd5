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
    void AssignStr(const std::string& newId);
    const std::string& GetString() const;

    std::string content;
};

/// Data that only this game stores in a user's profile. The lobby stores it as a JSON text.
class UmboUserExtra {
public:
    UmboUserExtra();
    /// Reads the JSON text. If it is invalid, nothing changes.
    void SetContent(const std::string& json);
    std::string GetContent() const;

    std::string nickName;
};

/// The public data of a user.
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
    SCRIPT int32_t friendsCount = 0;  ///< number of users who follow this one and are followed back
    SCRIPT bool is_online = false;
    SCRIPT bool is_friend = false;  ///< this user and the local user follow each other
    SCRIPT bool is_follow = false;  ///< the local user follows this user
    bool is_fan = false;            ///< this user follows the local user
    SCRIPT std::string extraContent;
    UmboUserExtra extra;
};

/// A user's profile with settings and games. Lists, conversations and teams share the same instance.
class SCRIPT UmboUserProfile : public UmboUserBase {
public:
    UmboUserProfile();

    SCRIPT const std::string& get_Aid() const;
    /// Returns the name followed by the nickname, for example "Ada(Countess)".
    SCRIPT std::string GetViewName() const;

    void UpdateProfileFromClientInfo(const common::ClientInfo* userInfo);
    /// Updates everything that the user can choose, such as the name, the portrait and the privacy settings.
    void SetEditableData(const common::ClientInfo& userInfo);
    /// Updates everything that the user can't choose: the numbers of fans and friends, the relation to the local user,
    /// the games, and whether the user is online.
    void SetReadOnlyData(const common::ClientInfo& userInfo);
    void SetRelation(const common::Relation& relation);
    void SetRelationFlags(bool isFollowed, bool isFan);

    /// Sets the privacy settings. True means that the user refuses these messages; missing settings become false.
    /// Before the first call, all settings are true.
    void SetConfigs(const std::map<std::string, bool>& settings);
    void SetConfig(const std::string& key, bool isRefused);
    SCRIPT bool GetConfigValue(const std::string& key) const;
    SCRIPT bool get_IsReceiveOnlineNotify() const;
    SCRIPT bool get_IsReceiveOtherInvite() const;
    SCRIPT bool get_IsReceiveStrangerMessage() const;

    void SetGames(const std::map<std::string, const common::Game*>& playedGames);
    SCRIPT std::vector<std::shared_ptr<Umbo::GameEntry>> GetGameList() const;
    SCRIPT std::string get_playingGameId() const;
    SCRIPT std::string get_playingGameName() const;
    SCRIPT std::string GetPlayStateString() const;

    void SetCurrentTeam(const std::string& teamId, const std::vector<std::string>& members);
    SCRIPT std::string get_playingTeamId() const;
    SCRIPT bool get_hasPlayingTeam() const;
    SCRIPT int32_t get_teamMemberCount() const;
    SCRIPT bool get_hasValidTeamMembers() const;

    /// Sends the whole profile except `extra` to the lobby, because these fields can't be changed separately.
    void UpdateUserInfo2Server() const;
    void UpdateUserExtra() const;

    std::map<std::string, bool> configs;
    std::map<std::string, std::shared_ptr<Umbo::GameEntry>> games;
    std::shared_ptr<Umbo::GameEntry> currentGame;  ///< this game if the user plays it, otherwise another one or null
};

/// Returns the games in a user's profile, sorted by id.
std::map<std::string, const common::Game*> GetGames(const common::ClientInfo& userInfo);

}  // namespace brawl
