#pragma once
#include <memory>
#include <string>

namespace brawl {

class IZipHelper {
public:
    virtual ~IZipHelper();
    virtual std::string Compress(const std::string& bytes) = 0;
    virtual std::string Decompress(const std::string& bytes, size_t originalLength) = 0;
};

/// Compresses data. Throws a GameException if no helper is set.
class Zip {
public:
    static void SetZipHelper(std::shared_ptr<IZipHelper> newHelper);

    // --- Only for external scripts and patches
    static std::string Compress(const std::string& bytes);
    /// Returns the original data. `originalLength` must be its exact size, otherwise a GameException is thrown. So
    /// manipulated data can't fill the memory.
    static std::string Decompress(const std::string& bytes, size_t originalLength);
};

namespace GameRuntime {

/// Compresses data in the zlib format.
class DefaultZipHelper : public IZipHelper {
public:
    DefaultZipHelper();
    std::string Compress(const std::string& bytes) override;
    std::string Decompress(const std::string& bytes, size_t originalLength) override;
};

}  // namespace GameRuntime
}  // namespace brawl
