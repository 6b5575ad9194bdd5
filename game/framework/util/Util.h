#pragma once
#include <cstdint>
#include <filesystem>
#include <string>
#include <vector>

namespace brawl {

class Util {
public:
    Util();
    /// Converts bytes into text, for connections that can only transfer text. Each byte becomes two hexadecimal digits,
    /// with the lower half first: 1F A0 becomes "F10A".
    static std::string Bytes2String(const std::vector<uint8_t>& bytes);
    /// Converts the result of `Bytes2String` back into bytes. Invalid digits count as 0. If the length of the text is
    /// odd, a warning is logged and the result is empty.
    static std::vector<uint8_t> String2Bytes(const std::string& str);
    /// Returns whether a file with exactly this path exists. Upper and lower case must match, even if the file system
    /// ignores the difference. The path is relative to the working directory.
    static bool IsCaseMatch(const std::string& path);
};

class DirectoryExtensions {
public:
    using Entries = std::vector<std::filesystem::path>;
    static Entries Merge(const Entries& dir, const Entries& mergeWith);
};

}  // namespace brawl
