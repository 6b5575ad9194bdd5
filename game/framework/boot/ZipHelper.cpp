#include "game/framework/boot/ZipHelper.h"

#include <zlib.h>

#include "game/framework/boot/GameException.h"

namespace brawl {

static std::shared_ptr<IZipHelper> helper;

static IZipHelper& Installed() {
    if (!helper) throw GameException("Zip helper is invalid.");
    return *helper;
}

IZipHelper::~IZipHelper() = default;
void Zip::SetZipHelper(std::shared_ptr<IZipHelper> to) { helper = std::move(to); }
std::string Zip::Compress(const std::string& bytes) { return Installed().Compress(bytes); }
std::string Zip::Decompress(const std::string& bytes, size_t length) { return Installed().Decompress(bytes, length); }

namespace GameRuntime {

static const Bytef* Raw(const std::string& bytes) { return reinterpret_cast<const Bytef*>(bytes.data()); }

DefaultZipHelper::DefaultZipHelper() = default;

std::string DefaultZipHelper::Compress(const std::string& bytes) {
    uLongf length = compressBound(bytes.size());
    std::string packed(length, '\0');
    if (compress(reinterpret_cast<Bytef*>(packed.data()), &length, Raw(bytes), bytes.size()) != Z_OK)
        throw GameException("Can not compress.");
    packed.resize(length);
    return packed;
}

std::string DefaultZipHelper::Decompress(const std::string& bytes, size_t length) {
    std::string plain(length, '\0');
    uLongf written = length;
    int result = uncompress(reinterpret_cast<Bytef*>(plain.data()), &written, Raw(bytes), bytes.size());
    if (result != Z_OK || written != length) throw GameException("Can not decompress: the data is damaged.");
    return plain;
}

}  // namespace GameRuntime
}  // namespace brawl
