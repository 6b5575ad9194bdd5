/*
 * Passes compression calls to a replaceable helper and provides a default one based on zlib. The
 * default helper handles the whole data in one call and doesn't store the original length in its
 * result, so the caller has to keep that length for decompression.
 */
#include "game/framework/boot/ZipHelper.h"

#include <zlib.h>

#include "game/framework/boot/GameException.h"

namespace brawl {

static std::shared_ptr<IZipHelper> zipHelper;

static IZipHelper& GetHelper() {
    if (!zipHelper) throw GameException("Zip helper is invalid.");
    return *zipHelper;
}

IZipHelper::~IZipHelper() = default;
void Zip::SetZipHelper(std::shared_ptr<IZipHelper> newHelper) { zipHelper = std::move(newHelper); }
std::string Zip::Compress(const std::string& bytes) { return GetHelper().Compress(bytes); }
std::string Zip::Decompress(const std::string& bytes, size_t originalLength) {
    return GetHelper().Decompress(bytes, originalLength);
}

namespace GameRuntime {

static const Bytef* ToZlibBytes(const std::string& bytes) { return reinterpret_cast<const Bytef*>(bytes.data()); }

DefaultZipHelper::DefaultZipHelper() = default;

std::string DefaultZipHelper::Compress(const std::string& bytes) {
    // The upper limit for the compressed size, so the buffer is large enough even for data that
    // doesn't shrink. `compress` then sets `length` to the real size, and the rest is cut off.
    uLongf length = compressBound(bytes.size());
    std::string packed(length, '\0');
    if (compress(reinterpret_cast<Bytef*>(packed.data()), &length, ToZlibBytes(bytes), bytes.size()) != Z_OK)
        throw GameException("Can not compress.");
    packed.resize(length);
    return packed;
}

std::string DefaultZipHelper::Decompress(const std::string& bytes, size_t originalLength) {
    std::string plain(originalLength, '\0');
    // Holds the size of the buffer before the call and the number of bytes written after it.
    uLongf written = originalLength;
    int result = uncompress(reinterpret_cast<Bytef*>(plain.data()), &written, ToZlibBytes(bytes), bytes.size());
    // Data longer than expected doesn't fit and gives an error code, while shorter data succeeds
    // with a smaller `written`. Both cases are rejected.
    if (result != Z_OK || written != originalLength) throw GameException("Can not decompress: the data is damaged.");
    return plain;
}

}  // namespace GameRuntime
}  // namespace brawl
