#include "game/framework/util/Util.h"

#include <algorithm>

#include "game/framework/boot/Log.h"

namespace brawl {

static constexpr std::string_view kDigits = "0123456789ABCDEF";

Util::Util() = default;

std::string Util::Bytes2String(const std::vector<uint8_t>& bytes) {
    std::string text;
    for (uint8_t byte : bytes) {
        text += kDigits[byte & 0xF];
        text += kDigits[byte >> 4];
    }
    return text;
}

std::vector<uint8_t> Util::String2Bytes(const std::string& str) {
    if (str.size() % 2 != 0) {
        Log::Warning("String2Bytes len is not multiples of 2, len:{0}, content:{1}", std::to_string(str.size()), str);
        return {};
    }
    auto value = [&](size_t i) {
        size_t digit = kDigits.find(str[i]);
        return digit == std::string_view::npos ? 0 : digit;
    };
    std::vector<uint8_t> bytes(str.size() / 2);
    for (size_t i = 0; i < bytes.size(); ++i) bytes[i] = static_cast<uint8_t>(value(2 * i) + 16 * value(2 * i + 1));
    return bytes;
}

bool Util::IsCaseMatch(const std::string& path) {
    namespace fs = std::filesystem;
    std::string plain = path;
    std::replace(plain.begin(), plain.end(), '\\', '/');
    fs::path folder = ".";
    for (size_t start = 0;;) {
        size_t slash = plain.find('/', start);
        bool last = slash == std::string::npos;
        std::string part = plain.substr(start, last ? slash : slash - start);
        std::error_code problem;
        auto same = [&](const fs::directory_entry& entry) {
            return entry.path().filename() == part && (last ? entry.is_regular_file() : entry.is_directory());
        };
        fs::directory_iterator entries(folder, problem);
        if (problem || std::find_if(begin(entries), end(entries), same) == end(entries)) return false;
        if (last) return true;
        folder /= part;
        start = slash + 1;
    }
}

DirectoryExtensions::Entries DirectoryExtensions::Merge(const Entries& dir, const Entries& mergeWith) {
    Entries all = dir;
    all.insert(all.end(), mergeWith.begin(), mergeWith.end());
    return all;
}

}  // namespace brawl
