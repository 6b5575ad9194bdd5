#pragma once

#include <filesystem>
#include <string_view>

namespace brawl::engine {

/// Replaces a file completely or not at all. After a full disk, a killed program or a power failure, the file contains
/// either all of the old data or all of the new data.
///
/// The data is first written to a hidden temporary file beside the target (".name.new"). `Commit` renames this file to
/// the target. Without `Commit`, the target doesn't change. To replace several files together, call `Sync` for all of
/// them before the first `Commit`, because `Commit` hardly ever fails after `Sync`. All errors are thrown as
/// std::system_error.
class AtomicFile {
public:
    /// The folder of the target must exist. If another AtomicFile is writing the same target, in this or another
    /// program, waits for up to a second and then throws. By default, all users of the computer may read the file.
    explicit AtomicFile(std::filesystem::path target, unsigned permissions = 0644);
    ~AtomicFile();
    AtomicFile(const AtomicFile&) = delete;
    AtomicFile& operator=(const AtomicFile&) = delete;

    void Write(std::string_view bytes);
    void Sync();  // waits until the data is on the disk
    void Commit();

private:
    void Open(unsigned permissions);
    [[noreturn]] static void Fail(const char* problem, const std::filesystem::path& path);

    std::filesystem::path target;
    std::filesystem::path temporaryFile;
    int file = -1;
    bool synced = false;
};

void ReplaceFile(const std::filesystem::path& target, std::string_view bytes);

/// Returns an unused file name under which a damaged file can be kept, for example "settings.json.damaged".
std::filesystem::path FindNameForDamagedFile(const std::filesystem::path& file);

}  // namespace brawl::engine
