#pragma once
#include <filesystem>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace brawl::engine {

/// A source of content files, for example a folder or a set of bundles. Files are identified by their path in the
/// content folder.
class ContentSource {
public:
    virtual ~ContentSource() = default;

    virtual std::vector<std::string> List() const = 0;
    /// Returns the content of a file. Throws if the file can't be read. Can be called from any thread.
    virtual std::string Read(const std::string& file) const = 0;
    /// Returns the files that have changed since the last call. Sources that can't detect changes return an empty list.
    virtual std::vector<std::string> TakeChangedFiles() { return {}; }
    /// Frees memory that is only used for faster reading.
    virtual void FreeUnusedMemory() {}
};

struct ContentFile {
    std::string name;
    std::shared_ptr<const ContentSource> source;
};

/// Returns the asset name for a path in the content folder. This is the path itself, except for scripts:
/// "scripts/patch/patch_main.lua" becomes "scripts/patch_patch_main.lua.bytes", because the script loader uses such
/// names.
std::string GetContentFileName(std::string_view path);

/// Removes the file extension, which begins at the first dot in the file's name.
std::string_view RemoveFileExtension(std::string_view file);

/// Returns the content of a file on the disk. Throws if the file can't be read.
std::string ReadFile(const std::filesystem::path& path);

}  // namespace brawl::engine
