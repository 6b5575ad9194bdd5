#pragma once
#include <memory>
#include <string>

namespace brawl {

class IZipHelper {
public:
    virtual ~IZipHelper();
    virtual std::string Compress(const std::string& bytes) = 0;
    virtual std::string Decompress(const std::string& bytes, size_t length) = 0;
};

/// Makes what travels over the network smaller. Without a helper everything raises a GameException.
class Zip {
public:
    static void SetZipHelper(std::shared_ptr<IZipHelper> helper);
    static std::string Compress(const std::string& bytes);
    /// `length` is that of the result. Anything else raises a GameException, so nobody can fill the memory.
    static std::string Decompress(const std::string& bytes, size_t length);
};

namespace GameRuntime {

/// In the zlib format.
class DefaultZipHelper : public IZipHelper {
public:
    DefaultZipHelper();
    std::string Compress(const std::string& bytes) override;
    std::string Decompress(const std::string& bytes, size_t length) override;
};

}  // namespace GameRuntime
}  // namespace brawl
