#pragma once
#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <sstream>
#include <string>
#include <string_view>

namespace brawl {

inline void WriteFile(const std::filesystem::path& path, std::string_view content) {
    std::filesystem::create_directories(path.parent_path());
    std::ofstream(path, std::ios::binary) << content;
}

/// Returns the path in quotes, so that it can be used in a shell command even if it contains spaces.
inline std::string QuoteForShell(const std::filesystem::path& path) { return (std::ostringstream() << path).str(); }

/// A temporary folder for a test. The constructor creates it, or empties it if it exists. The destructor deletes it.
class TemporaryFolder : public std::filesystem::path {
public:
    explicit TemporaryFolder(const std::string& name)
        : path(canonical(std::filesystem::temp_directory_path()) / (name + "-" + std::to_string(getpid()))) {
        remove_all(*this);
        create_directories(*this);
    }
    ~TemporaryFolder() { remove_all(*this); }
    TemporaryFolder(const TemporaryFolder&) = delete;
    TemporaryFolder& operator=(const TemporaryFolder&) = delete;
};

}  // namespace brawl
