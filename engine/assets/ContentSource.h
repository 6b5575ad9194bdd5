#pragma once
#include <filesystem>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace brawl::engine {

/// A place that holds content files: a folder, a bundle. Files are called by their path below the content folder.
class ContentSource {
public:
    virtual ~ContentSource() = default;

    virtual std::vector<std::string> List() const = 0;
    /// May be called from any thread. Throws with the reason.
    virtual std::string Read(const std::string& file) const = 0;
    /// The files that were written since the last call, if this source can tell.
    virtual std::vector<std::string> TakeChanges() { return {}; }
    /// Gives back memory that only speeds up reading.
    virtual void CloseUnused() {}
};

struct ContentFile {
    std::string name;
    std::shared_ptr<const ContentSource> source;
};

/// The name under which the program knows a file of the content folder. Scripts are the one exception to "its path":
/// scripts/patch/patch_main.lua is called "scripts/patch_patch_main.lua.bytes", as the scripts' loader asks for it.
std::string ContentName(std::string_view path);

/// Without the ending, which begins at the first dot of the last part.
std::string_view WithoutEnding(std::string_view file);

/// All bytes of a file on the disk; throws when it can't be read.
std::string ReadFile(const std::filesystem::path& path);

}  // namespace brawl::engine
