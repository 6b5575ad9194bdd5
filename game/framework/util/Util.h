#pragma once
#include <cstdint>
#include <filesystem>
#include <string>
#include <vector>

namespace brawl {

class Util {
public:
    Util();
    /// Two digits for each byte, the lower half first: 1F A0 becomes "F10A". For channels that carry text only.
    static std::string Bytes2String(const std::vector<uint8_t>& bytes);
    /// The way back. A text of odd length gives nothing and a warning; what is no digit counts as 0.
    static std::vector<uint8_t> String2Bytes(const std::string& str);
    /// Whether there is a file whose path is written exactly like this, also where the disk ignores upper and lower
    /// case. Relative to the working directory.
    static bool IsCaseMatch(const std::string& path);
};

class DirectoryExtensions {
public:
    using Entries = std::vector<std::filesystem::path>;
    static Entries Merge(const Entries& dir, const Entries& mergeWith);
};

}  // namespace brawl
