#pragma once
#include <cstdint>
#include <memory>
#include <nlohmann/json_fwd.hpp>
#include <string>
#include <vector>

#include "engine/types/Script.h"

namespace brawl::Tovakit::Ventrel3d {

/// Somebody else's account, or the own one, as the publisher tells it.
class SCRIPT AccountInfo {
public:
    SCRIPT AccountInfo();
    /// Throws when a value is of the wrong kind.
    static std::shared_ptr<AccountInfo> fromJsonData(const nlohmann::json& json);
    static std::vector<std::shared_ptr<AccountInfo>> ListFromJsonData(const nlohmann::json& json);
    /// As JSON, in the order of the fields.
    std::string toJsonData() const;

    SCRIPT std::string accountId;
    SCRIPT std::string idType;
    SCRIPT std::string nickname;
    SCRIPT std::string icon;
    SCRIPT bool inGame = false;
    SCRIPT double rankScore = 0;
    SCRIPT int64_t rank = 0;
    SCRIPT std::string remark;
};

/// Something to be shared, and with whom.
class SCRIPT ShareInfo {
public:
    SCRIPT ShareInfo();
    /// As JSON, in the order of the fields.
    std::string ToJsonData() const;

    SCRIPT std::string shareScope;  ///< "SCOPE_TOUSER", "SCOPE_MULTIUSER", "SCOPE_CIRCLE"
    SCRIPT std::string shareType;   ///< "TYPE_INVITE", "TYPE_IMAGE", "TYPE_LINK", "TYPE_VIDEO"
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

/// Which ranks to ask for.
class QueryRankInfo {
public:
    QueryRankInfo();
    std::string ToJsonData() const;

    std::string queryRankType;   ///< "QUERY_RANK_TYPE_SCORE", "QUERY_RANK_TYPE_GRADE"
    std::string queryRankScope;  ///< "QUERY_RANK_SCOPE_ALL", "QUERY_RANK_SCOPE_FRIEND"
};

}  // namespace brawl::Tovakit::Ventrel3d
