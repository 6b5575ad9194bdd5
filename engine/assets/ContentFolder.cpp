#include "engine/assets/ContentFolder.h"

#include <sys/inotify.h>
#include <unistd.h>

#include <stdexcept>

namespace brawl::engine {

namespace fs = std::filesystem;

namespace {

constexpr uint32_t kWatched = IN_CLOSE_WRITE | IN_MOVED_TO | IN_MOVED_FROM | IN_CREATE | IN_DELETE | IN_ONLYDIR;

/// Returns whether files or folders have changed since the last call. A new file counts when it is completely written,
/// a new folder immediately.
bool TakeNews(int notifier) {
    alignas(inotify_event) char buffer[16384];
    bool any = false;
    for (ssize_t length; (length = read(notifier, buffer, sizeof buffer)) > 0;) {
        for (char* at = buffer; at < buffer + length;) {
            auto* event = reinterpret_cast<inotify_event*>(at);
            any |= !(event->mask & IN_CREATE) || event->mask & IN_ISDIR;
            at += sizeof(inotify_event) + event->len;
        }
    }
    return any;
}

bool Hidden(const fs::path& path) { return path.filename().string().starts_with("."); }

}  // namespace

ContentFolder::ContentFolder(fs::path root) : root(std::move(root)), notifier(inotify_init1(IN_NONBLOCK | IN_CLOEXEC)) {
    if (!fs::is_directory(this->root)) {
        close(notifier);
        throw std::runtime_error("There is no content folder '" + this->root.string() + "'");
    }
    files = Scan();
}

ContentFolder::~ContentFolder() { close(notifier); }

std::vector<std::string> ContentFolder::List() const {
    std::lock_guard guard(lock);
    std::vector<std::string> names;
    for (const auto& [name, file] : files) names.push_back(name);
    return names;
}

std::string ContentFolder::Read(const std::string& name) const {
    fs::path path;
    {
        std::lock_guard guard(lock);
        auto found = files.find(name);
        if (found == files.end()) throw std::runtime_error("the file is gone");
        path = found->second.path;
    }
    return ReadFile(path);
}

std::vector<std::string> ContentFolder::TakeChanges() {
    if (!TakeNews(notifier)) return {};

    auto now = Scan();
    std::vector<std::string> changed;
    for (const auto& [name, file] : now) {
        auto before = files.find(name);
        if (before == files.end() || before->second != file) changed.push_back(name);
    }
    for (const auto& [name, file] : files)
        if (!now.contains(name)) changed.push_back(name);
    std::lock_guard guard(lock);
    files = std::move(now);
    return changed;
}

/// Returns all files by name. Also starts to watch all folders for changes.
std::map<std::string, ContentFolder::File> ContentFolder::Scan() {
    std::map<std::string, File> found;
    inotify_add_watch(notifier, root.c_str(), kWatched);
    std::error_code gone;  // files can be deleted during the search
    for (auto at = fs::recursive_directory_iterator(root, gone); at != fs::end(at); at.increment(gone)) {
        if (Hidden(at->path())) {
            at.disable_recursion_pending();
        } else if (at->is_directory(gone)) {
            inotify_add_watch(notifier, at->path().c_str(), kWatched);
        } else if (at->is_regular_file(gone)) {
            File file{at->path(), at->last_write_time(gone), at->file_size(gone)};
            found.emplace(ContentName(fs::relative(at->path(), root, gone).generic_string()), std::move(file));
        }
    }
    return found;
}

}  // namespace brawl::engine
