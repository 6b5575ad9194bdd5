#pragma once
#include <chrono>
#include <filesystem>
#include <map>
#include <mutex>

#include "engine/assets/ContentSource.h"

namespace brawl::engine {

/// A source of content files for developers: a folder with single files instead of bundles. Detects when files are
/// changed while the game runs.
class ContentFolder : public ContentSource {
public:
    explicit ContentFolder(std::filesystem::path root);
    ~ContentFolder() override;
    ContentFolder(const ContentFolder&) = delete;

    std::vector<std::string> List() const override;
    std::string Read(const std::string& file) const override;
    std::vector<std::string> TakeChangedFiles() override;

private:
    struct File {
        std::filesystem::path path;
        std::filesystem::file_time_type written;
        uintmax_t length;
        bool operator==(const File&) const = default;
    };
    std::map<std::string, File> FindAndWatchFiles();

    std::filesystem::path root;
    std::map<std::string, File> files;
    mutable std::mutex lock;  // protects `files`
    int notifier;
    /// False if the system can't report changes, for example because other programs already watch too many folders.
    /// Then the files are compared regularly.
    bool isWatched = false;
    std::chrono::steady_clock::time_point lastSearch;  // when the files were last compared
};

}  // namespace brawl::engine
