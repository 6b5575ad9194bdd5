#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/types/Script.h"

namespace brawl::Tovakit::Ventrel3d {

/// The account of the player or of another user in the publisher's SDK.
class SCRIPT AccountInfo {
public:
    SCRIPT AccountInfo();
    /// Reads an account. Throws an exception if the text isn't JSON, or if a value has the wrong type.
    SCRIPT static std::shared_ptr<AccountInfo> fromJsonData(const std::string& json);
    SCRIPT static std::vector<std::shared_ptr<AccountInfo>> ListFromJsonData(const std::string& json);
    /// Returns the account as JSON, without the remark.
    SCRIPT std::string toJsonData() const;

    SCRIPT static constexpr std::string_view UNKNOWN = "unknown";
    // Keys in the JSON of this record
    SCRIPT static constexpr std::string_view ACOUNT_ID = "accountId";
    SCRIPT static constexpr std::string_view ID_TYPE = "idType";
    SCRIPT static constexpr std::string_view NICKNAME = "nickname";
    SCRIPT static constexpr std::string_view ICON = "icon";
    SCRIPT static constexpr std::string_view IN_GAME = "inGame";
    SCRIPT static constexpr std::string_view RANK_SCORE = "rankScore";
    SCRIPT static constexpr std::string_view RANK = "rank";
    SCRIPT static constexpr std::string_view REMARK = "remark";

    SCRIPT std::string accountId;
    SCRIPT std::string idType;
    SCRIPT std::string nickname;
    SCRIPT std::string icon;
    SCRIPT bool inGame = false;
    SCRIPT double rankScore = 0;
    SCRIPT int64_t rank = 0;
    SCRIPT std::string remark;
};

/// Something that the player shares, such as a link or a picture, and the users who receive it.
class SCRIPT ShareInfo {
public:
    SCRIPT ShareInfo();
    SCRIPT std::string ToJsonData() const;

    SCRIPT static constexpr std::string_view SCOPE_TOUSER = "SCOPE_TOUSER";
    SCRIPT static constexpr std::string_view SCOPE_MULTIUSER = "SCOPE_MULTIUSER";
    SCRIPT static constexpr std::string_view SCOPE_CIRCLE = "SCOPE_CIRCLE";
    SCRIPT static constexpr std::string_view TYPE_INVITE = "TYPE_INVITE";
    SCRIPT static constexpr std::string_view TYPE_IMAGE = "TYPE_IMAGE";
    SCRIPT static constexpr std::string_view TYPE_LINK = "TYPE_LINK";
    SCRIPT static constexpr std::string_view TYPE_VIDEO = "TYPE_VIDEO";

    SCRIPT std::string shareScope;  ///< one of the scopes
    SCRIPT std::string shareType;   ///< one of the types
    SCRIPT std::string toUser;
    SCRIPT std::string title;
    SCRIPT std::string desc;
    SCRIPT std::string image;
    SCRIPT std::string text;
    SCRIPT std::string link;
    SCRIPT std::vector<std::string> toUserList;
    SCRIPT std::string v3dshareThumb;
    SCRIPT std::string v3dShareBitmap;
    SCRIPT int shareChannel = 0;
    SCRIPT std::string shareGroup;
    SCRIPT std::string localImage;
};

/// A request for a ranking: its type, and whether it contains all players or only friends.
class QueryRankInfo {
public:
    QueryRankInfo();
    std::string ToJsonData() const;

    static constexpr const char* QUERY_RANK_TYPE_SCORE = "QUERY_RANK_TYPE_SCORE";
    static constexpr const char* QUERY_RANK_TYPE_GRADE = "QUERY_RANK_TYPE_GRADE";
    static constexpr const char* QUERY_RANK_SCOPE_ALL = "QUERY_RANK_SCOPE_ALL";
    static constexpr const char* QUERY_RANK_SCOPE_FRIEND = "QUERY_RANK_SCOPE_FRIEND";
    // Keys in the JSON of this record
    static constexpr const char* QUERY_RANK_TYPE = "queryRankType";
    static constexpr const char* QUERY_RANK_Scope = "queryRankScope";

    std::string queryRankType;   ///< one of the types
    std::string queryRankScope;  ///< one of the scopes
};

}  // namespace brawl::Tovakit::Ventrel3d
