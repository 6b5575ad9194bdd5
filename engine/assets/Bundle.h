#pragma once
#include <map>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

struct zip;

namespace brawl::engine {

/// An archive that contains content files. It is a zip file, so that other tools can open it.
class Bundle {
public:
    /// Opens an archive in memory. Throws if the bytes aren't a valid archive.
    explicit Bundle(std::string archiveBytes);
    ~Bundle();
    Bundle(const Bundle&) = delete;

    const std::vector<std::string>& List() const { return names; }
    /// Returns the unpacked content of one file. Can be called from any thread.
    std::string Read(const std::string& name) const;
    size_t get_bytes() const { return bytes.size(); }

    /// Packs files into an archive and returns its bytes. The result depends only on the names and contents of the
    /// files.
    static std::string Pack(const std::map<std::string, std::string>& files);

private:
    std::string bytes;
    zip* archive;
    std::vector<std::string> names;
    mutable std::mutex lock;  // protects `archive`
};

}  // namespace brawl::engine
