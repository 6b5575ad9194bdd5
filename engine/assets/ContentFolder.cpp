/*
 * Serves single files from a folder and reports which of them changed, using inotify on Linux.
 * Events only tell that something happened. The changed names come from comparing a new search of
 * the folder with the stored result of the last one. If not all folders can be watched, the same
 * comparison runs at intervals instead. Reads can come from other threads, so the lock protects
 * the stored result while it is replaced.
 */
#include "engine/assets/ContentFolder.h"

#include <poll.h>
#include <sys/inotify.h>
#include <unistd.h>

#include <stdexcept>

namespace brawl::engine {

namespace fs = std::filesystem;

namespace {

constexpr uint32_t kWatchedEvents = IN_CLOSE_WRITE | IN_MOVED_TO | IN_MOVED_FROM | IN_CREATE | IN_DELETE | IN_ONLYDIR;

/// Returns whether files or folders have changed since the last call. A new file counts when it is completely written,
/// a new folder immediately.
bool ReadChangeEvents(int notifier) {
    // One read can return several events of different lengths, each followed by a name of `len`
    // bytes. The alignment is needed to access the buffer as events.
    alignas(inotify_event) char buffer[16384];
    bool hasChanged = false;
    // The notifier doesn't block, so read returns -1 once the queue is empty, which ends the loop.
    for (ssize_t length; (length = read(notifier, buffer, sizeof buffer)) > 0;) {
        for (char* at = buffer; at < buffer + length;) {
            auto* event = reinterpret_cast<inotify_event*>(at);
            // Creating a file isn't enough to count, because IN_CLOSE_WRITE follows when it is
            // written.
            hasChanged |= !(event->mask & IN_CREATE) || event->mask & IN_ISDIR;
            at += sizeof(inotify_event) + event->len;
        }
    }
    return hasChanged;
}

/// Waits until no more files change. A program such as "git checkout" writes many files, and the game must not read one
/// that is still empty.
void WaitForEndOfChanges(int notifier) {
    constexpr int kQuietMilliseconds = 20;
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(2);
    pollfd events{notifier, POLLIN, 0};
    // Each round empties the queue, otherwise poll would return immediately. The wait ends after
    // 20 quiet milliseconds, or after about 2 seconds if changes continue.
    while (std::chrono::steady_clock::now() < end && poll(&events, 1, kQuietMilliseconds) > 0)
        ReadChangeEvents(notifier);
}

bool IsHidden(const fs::path& path) { return path.filename().string().starts_with("."); }

}  // namespace

ContentFolder::ContentFolder(fs::path root) : root(std::move(root)), notifier(inotify_init1(IN_NONBLOCK | IN_CLOEXEC)) {
    if (!fs::is_directory(this->root)) {
        // The destructor doesn't run if the constructor throws, so the notifier is closed here.
        close(notifier);
        throw std::runtime_error("--content: there is no folder \"" + this->root.string() + "\"");
    }
    files = FindAndWatchFiles();
}

ContentFolder::~ContentFolder() { close(notifier); }

std::vector<std::string> ContentFolder::List() const {
    std::lock_guard guard(lock);
    std::vector<std::string> names;
    for (const auto& [name, file] : files) names.push_back(name);
    return names;
}

std::string ContentFolder::Read(const std::string& file) const {
    fs::path path;
    {
        std::lock_guard guard(lock);
        auto found = files.find(file);
        if (found == files.end()) throw std::runtime_error("the file was deleted");
        // Copies the path, so that the slow read from the disk happens without the lock.
        path = found->second.path;
    }
    std::string bytes = ReadFile(path);
    if (bytes.starts_with("\xff\xfe") || bytes.starts_with("\xfe\xff"))
        throw std::runtime_error("the file is encoded in UTF-16; save it as UTF-8");
    return bytes;
}

std::vector<std::string> ContentFolder::TakeChangedFiles() {
    constexpr std::chrono::seconds kSearchInterval(1);
    if (ReadChangeEvents(notifier))
        WaitForEndOfChanges(notifier);
    else if (isWatched || std::chrono::steady_clock::now() < lastSearch + kSearchInterval)
        return {};

    auto now = FindAndWatchFiles();
    std::vector<std::string> changed;
    // Reading `files` needs no lock here, because after construction only this method changes it.
    // It must therefore not run in two threads at once.
    for (const auto& [name, file] : now) {
        auto before = files.find(name);
        if (before == files.end() || before->second != file) changed.push_back(name);
    }
    // Deleted files count as changed too. A renamed file is reported under its new and its old
    // name.
    for (const auto& [name, file] : files)
        if (!now.contains(name)) changed.push_back(name);
    std::lock_guard guard(lock);
    files = std::move(now);
    return changed;
}

/// Returns all files by name. Also starts to watch all folders for changes.
std::map<std::string, ContentFolder::File> ContentFolder::FindAndWatchFiles() {
    std::map<std::string, File> found;
    lastSearch = std::chrono::steady_clock::now();
    // Watching a folder again only updates its existing watch, so each search can repeat this and
    // include new folders. A folder is watched before its content is listed, so that a change
    // during the search still causes an event.
    isWatched = inotify_add_watch(notifier, root.c_str(), kWatchedEvents) >= 0;
    std::error_code ignoredError;  // files can be deleted during the search
    for (auto at = fs::recursive_directory_iterator(root, ignoredError); at != fs::end(at);
         at.increment(ignoredError)) {
        if (IsHidden(at->path())) {
            // Skips the whole content of a hidden folder such as ".git".
            at.disable_recursion_pending();
        } else if (at->is_directory(ignoredError)) {
            // A single folder that can't be watched is enough to switch to regular comparison.
            isWatched &= inotify_add_watch(notifier, at->path().c_str(), kWatchedEvents) >= 0;
        } else if (at->is_regular_file(ignoredError)) {
            File file{at->path(), at->last_write_time(ignoredError), at->file_size(ignoredError)};
            found.emplace(GetContentFileName(at->path().lexically_relative(root).generic_string()), std::move(file));
        }
    }
    return found;
}

}  // namespace brawl::engine
