#include "engine/assets/ContentReferences.h"

#include <algorithm>
#include <nlohmann/json.hpp>

#include "engine/store/Json.h"

namespace brawl::engine {

namespace {

void Collect(const nlohmann::json& value, std::string_view key, std::vector<std::string>& names) {
    if (value.is_structured()) {
        for (const auto& [name, child] : value.items()) Collect(child, value.is_object() ? name : key, names);
    } else if (value.is_string()) {
        constexpr std::string_view kAsset = "asset:";
        std::string text = value;
        if (text.starts_with(kAsset))
            text.erase(0, kAsset.size());
        else if (key != "template")
            return;
        if (std::find(names.begin(), names.end(), text) == names.end()) names.push_back(std::move(text));
    }
}

}  // namespace

std::vector<std::string> ContentReferences(std::string_view file, std::string_view bytes) {
    std::vector<std::string> names;
    if (file.ends_with(".json")) Collect(ReadJson(bytes, true), "", names);
    return names;
}

}  // namespace brawl::engine
