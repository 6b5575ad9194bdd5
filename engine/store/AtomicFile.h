#pragma once

#include <filesystem>
#include <string_view>

namespace brawl::engine {

/// Replaces a file as a whole. Whatever happens, be it a full disk, a kill or a power cut, the path afterwards holds
/// either all of the old bytes or all of the new ones.
///
/// The bytes go into a hidden file beside the target (".name.new"), which takes the target's place in Commit. An object
/// destroyed without Commit leaves the old file alone. To replace several files together, Sync all of them before the
/// first Commit: what can fail has then been done. Every failure is a std::system_error.
class AtomicFile {
public:
    /// The target's folder must exist. While another AtomicFile, of any process, is writing the same target, this waits
    /// for up to a second and then fails. By the usual rights, others on this machine may read the file.
    explicit AtomicFile(std::filesystem::path target, unsigned rights = 0644);
    ~AtomicFile();
    AtomicFile(const AtomicFile&) = delete;
    AtomicFile& operator=(const AtomicFile&) = delete;

    void Write(std::string_view bytes);
    void Sync();  // the bytes are on the disk
    void Commit();

private:
    void Open(unsigned rights);
    [[noreturn]] void Fail(const char* what) const;

    std::filesystem::path target;
    std::filesystem::path draft;
    int file = -1;
    bool synced = false;
};

/// The usual case: one file, all bytes at hand.
void ReplaceFile(const std::filesystem::path& target, std::string_view bytes);

/// A free name beside a damaged file, which is kept under it before another takes its place.
std::filesystem::path NameForDamaged(const std::filesystem::path& file);

}  // namespace brawl::engine
