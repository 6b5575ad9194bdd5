#include "engine/store/AtomicFile.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <system_error>
#include <utility>

namespace brawl::engine {

AtomicFile::AtomicFile(std::filesystem::path target, unsigned permissions)
    : target(std::move(target)),
      temporaryFile(this->target.parent_path() / ("." + this->target.filename().string() + ".new")) {
    try {
        Open(permissions);
    } catch (...) {
        if (file >= 0) close(file);
        throw;
    }
}

AtomicFile::~AtomicFile() {
    if (file < 0) return;
    unlink(temporaryFile.c_str());
    close(file);
}

/// Creates and locks the temporary file. Its name is always the same, so a killed program leaves at most one file,
/// which the next writer reuses. The lock prevents two running programs from writing at the same time.
void AtomicFile::Open(unsigned permissions) {
    // Try once every hundredth of a second. Several games that end at the same time save their settings one after the
    // other.
    int attemptsLeft = 100;
    while (true) {
        file = open(temporaryFile.c_str(), O_WRONLY | O_CREAT | O_CLOEXEC | O_NOFOLLOW, permissions);
        if (file < 0) Fail("can't create", temporaryFile);
        while (flock(file, LOCK_EX | LOCK_NB) != 0) {
            if (errno != EWOULDBLOCK) Fail("can't lock", temporaryFile);
            if (attemptsLeft-- == 0) Fail("another program is still writing", target);
            usleep(10'000);
        }

        // Check that this is still the temporary file. The previous writer may have renamed it before it was locked
        // here; then open a new one.
        struct stat lockedFile {
        }, currentFile{};
        if (fstat(file, &lockedFile) != 0) Fail("can't read", temporaryFile);
        if (lstat(temporaryFile.c_str(), &currentFile) == 0 && lockedFile.st_ino == currentFile.st_ino &&
            lockedFile.st_dev == currentFile.st_dev)
            break;
        close(file);
    }
    if (ftruncate(file, 0) != 0) Fail("can't empty", temporaryFile);
}

void AtomicFile::Write(std::string_view bytes) {
    synced = false;
    while (!bytes.empty()) {
        ssize_t written = write(file, bytes.data(), bytes.size());
        if (written < 0 && errno == EINTR) continue;
        if (written < 0) Fail("can't write", target);
        bytes.remove_prefix(size_t(written));
    }
}

void AtomicFile::Sync() {
    if (synced) return;
    if (fsync(file) != 0) Fail("can't write", target);
    synced = true;
}

void AtomicFile::Commit() {
    Sync();
    if (rename(temporaryFile.c_str(), target.c_str()) != 0) Fail("can't replace", target);
    close(std::exchange(file, -1));

    // A renamed file is only safe from a power failure after its folder was written to the disk.
    std::filesystem::path folder = target.has_parent_path() ? target.parent_path() : ".";
    int directory = open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    int result = directory < 0 ? -1 : fsync(directory);
    int error = errno;
    if (directory >= 0) close(directory);
    errno = error;
    if (result != 0) Fail("can't write the folder", folder);
}

void AtomicFile::Fail(const char* problem, const std::filesystem::path& path) {
    throw std::system_error(errno, std::generic_category(), std::string(problem) + " " + path.string());
}

void ReplaceFile(const std::filesystem::path& target, std::string_view bytes) {
    AtomicFile file(target);
    file.Write(bytes);
    file.Commit();
}

std::filesystem::path FindNameForDamagedFile(const std::filesystem::path& file) {
    std::filesystem::path name = file.string() + ".damaged";
    for (int number = 2; std::filesystem::exists(name); ++number)
        name = file.string() + ".damaged" + std::to_string(number);
    return name;
}

}  // namespace brawl::engine
