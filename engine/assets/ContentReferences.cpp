/*
 * Searches a JSON file recursively for strings that name other assets, and collects them without
 * duplicates in the order in which they are found.
 */
#include "engine/assets/ContentReferences.h"

#include <algorithm>
#include <nlohmann/json.hpp>

#include "engine/store/Json.h"

namespace brawl::engine {

namespace {

void CollectReferences(const nlohmann::json& value, std::string_view key, std::vector<std::string>& names) {
    if (value.is_structured()) {
        // The elements of an array inherit the array's key, because they have no name of their
        // own. So {"template": ["a", "b"]} yields both "a" and "b", even without the prefix.
        for (const auto& [name, child] : value.items()) CollectReferences(child, value.is_object() ? name : key, names);
    } else if (value.is_string()) {
        constexpr std::string_view kAssetPrefix = "asset:";
        std::string text = value;
        if (text.starts_with(kAssetPrefix))
            text.erase(0, kAssetPrefix.size());
        else if (key != "template")
            return;
        if (std::find(names.begin(), names.end(), text) == names.end()) names.push_back(std::move(text));
    }
}

}  // namespace

std::vector<std::string> FindReferencedAssets(std::string_view file, std::string_view bytes) {
    std::vector<std::string> names;
    if (file.ends_with(".json")) CollectReferences(ReadJson(bytes, true), "", names);
    return names;
}

}  // namespace brawl::engine
