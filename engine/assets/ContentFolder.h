#pragma once
#include <filesystem>
#include <map>
#include <mutex>

#include "engine/assets/ContentSource.h"

namespace brawl::engine {

/// The content folder of a developer. It notices files that are written while the game runs.
class ContentFolder : public ContentSource {
public:
    explicit ContentFolder(std::filesystem::path root);
    ~ContentFolder() override;
    ContentFolder(const ContentFolder&) = delete;

    std::vector<std::string> List() const override;
    std::string Read(const std::string& file) const override;
    std::vector<std::string> TakeChanges() override;

private:
    struct File {
        std::filesystem::path path;
        std::filesystem::file_time_type written;
        uintmax_t length;
        bool operator==(const File&) const = default;
    };
    std::map<std::string, File> Scan();

    std::filesystem::path root;
    std::map<std::string, File> files;
    mutable std::mutex lock;  // of `files`
    int notifier;
};

}  // namespace brawl::engine
