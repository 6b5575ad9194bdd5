#pragma once
#include <map>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

struct zip;

namespace brawl::engine {

/// Content files in one archive (a zip file, so that any tool can look inside).
class Bundle {
public:
    /// Throws when the bytes are no archive.
    explicit Bundle(std::string bytes);
    ~Bundle();
    Bundle(const Bundle&) = delete;

    const std::vector<std::string>& List() const { return names; }
    /// Unpacks one file. May be called from any thread.
    std::string Read(const std::string& name) const;
    size_t get_bytes() const { return bytes.size(); }

    /// The same files always give the same bytes.
    static std::string Pack(const std::map<std::string, std::string>& files);

private:
    std::string bytes;
    zip* archive;
    std::vector<std::string> names;
    mutable std::mutex lock;  // of the archive
};

}  // namespace brawl::engine
