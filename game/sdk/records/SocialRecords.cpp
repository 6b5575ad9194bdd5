/*
 * Turns account JSON into AccountInfo objects, and writes accounts, shares and ranking requests as
 * JSON text for the SDK. Single accounts and lists both go through ReadAccount, so the same checks
 * and defaults apply to them. The writers use ordered_json, which keeps the keys in the order in
 * which they are listed.
 */
#include "game/sdk/records/SocialRecords.h"

#include <algorithm>
#include <nlohmann/json.hpp>
#include <stdexcept>

#include "engine/store/Json.h"
#include "game/sdk/StrictJson.h"

namespace brawl::Tovakit::Ventrel3d {

using nlohmann::json;
using nlohmann::ordered_json;

namespace {

// Ignores case, so "True" gives true, but "1" and an empty text throw. The lambda takes an
// unsigned char because std::tolower is undefined for negative values, which a plain char can
// have.
bool ToBool(std::string text) {
    std::ranges::transform(text, text.begin(), [](unsigned char character) { return std::tolower(character); });
    if (text != "true" && text != "false") throw std::runtime_error("expected true or false, not \"" + text + "\"");
    return text == "true";
}

}  // namespace

AccountInfo::AccountInfo() {}

static std::shared_ptr<AccountInfo> ReadAccount(const json& account) {
    // Without this check, a list would pass unnoticed: items() would give its indexes "0", "1" and
    // so on as keys, none would match, and the result would be an account with default values.
    if (!account.is_object()) throw std::runtime_error("an account must be a JSON object");
    const auto info = std::make_shared<AccountInfo>();
    // Keys that are absent leave the defaults of AccountInfo in place, and unknown keys are
    // ignored.
    for (const auto& [key, value] : account.items()) {
        if (key == AccountInfo::ACOUNT_ID) info->accountId = StrictJson::GetText(value);
        if (key == AccountInfo::ID_TYPE) info->idType = StrictJson::GetText(value);
        if (key == AccountInfo::NICKNAME) info->nickname = StrictJson::GetText(value);
        if (key == AccountInfo::ICON) info->icon = StrictJson::GetText(value);
        if (key == AccountInfo::REMARK) info->remark = StrictJson::GetText(value);
        if (key == AccountInfo::IN_GAME) info->inGame = ToBool(StrictJson::ToText(value));
        if (key == AccountInfo::RANK_SCORE) info->rankScore = StrictJson::ToNumber<double>(value);
        if (key == AccountInfo::RANK) info->rank = StrictJson::ToNumber<int64_t>(value);
    }
    return info;
}

std::shared_ptr<AccountInfo> AccountInfo::fromJsonData(const std::string& json) {
    return ReadAccount(engine::ReadJson(json));
}

std::vector<std::shared_ptr<AccountInfo>> AccountInfo::ListFromJsonData(const std::string& json) {
    // The parameter hides the alias json, so the type needs its full name here and in the loop.
    const nlohmann::json accounts = engine::ReadJson(json);
    if (!accounts.is_array()) throw std::runtime_error("expected a list of accounts");
    std::vector<std::shared_ptr<AccountInfo>> list;
    // One bad account throws and discards the whole list. An empty JSON list gives an empty
    // result.
    for (const nlohmann::json& account : accounts) list.push_back(ReadAccount(account));
    return list;
}

std::string AccountInfo::toJsonData() const {
    return ordered_json{{ACOUNT_ID, accountId}, {ID_TYPE, idType},       {NICKNAME, nickname}, {ICON, icon},
                        {IN_GAME, inGame},      {RANK_SCORE, rankScore}, {RANK, rank}}
        .dump();
}

ShareInfo::ShareInfo() {}

// With the users a and b, toUserList becomes the text ["a","b"], whose quotes are escaped in the
// outer JSON. An empty list becomes the text []. The parentheses in json(toUserList) matter, since
// braces could wrap the list in another one. dump throws if a text isn't valid UTF-8.
std::string ShareInfo::ToJsonData() const {
    return ordered_json{{"toUser", toUser},
                        {"title", title},
                        {"desc", desc},
                        {"image", image},
                        {"text", text},
                        {"link", link},
                        {"toUserList", json(toUserList).dump()},  // the SDK expects a JSON list within a text
                        {"v3dshareThumb", v3dshareThumb},
                        {"v3dShareBitmap", v3dShareBitmap},
                        {"scope", shareScope},
                        {"type", shareType},
                        {"shareChannel", shareChannel}}
        .dump();
}

QueryRankInfo::QueryRankInfo() {}

std::string QueryRankInfo::ToJsonData() const {
    return ordered_json{{QUERY_RANK_TYPE, queryRankType}, {QUERY_RANK_Scope, queryRankScope}}.dump();
}

}  // namespace brawl::Tovakit::Ventrel3d
