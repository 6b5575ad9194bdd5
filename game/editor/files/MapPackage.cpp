/*
 * Packs a level and its picture into a zip archive in memory with libzip, and unpacks them again.
 * Both directions create a memory source first and open the archive on it; the source is declared
 * first so that it outlives the archive. Unpacking limits the size of each entry and checks its
 * content before returning it. Every failure is thrown as an exception, and the smart pointers
 * then free the libzip objects.
 */
#include "game/editor/files/MapPackage.h"

#include <zip.h>

#include <memory>
#include <stdexcept>

#include "game/editor/files/LevelFile.h"

namespace brawl::LevelEditor {

namespace {

constexpr size_t kMaxPictureBytes = size_t{4} << 20;

[[noreturn]] void Fail(const std::string& what) { throw std::runtime_error("Map package: " + what); }

using Source = std::unique_ptr<zip_source_t, decltype(&zip_source_free)>;
using Archive = std::unique_ptr<zip_t, decltype(&zip_discard)>;

// The 0 tells libzip not to free the bytes. They aren't copied, so the caller must keep them alive
// as long as the source.
Source CreateMemorySource(std::string_view bytes) {
    zip_source_t* source = zip_source_buffer_create(bytes.data(), bytes.size(), 0, nullptr);
    if (!source) throw std::bad_alloc();
    return {source, zip_source_free};
}

/// Opens a zip archive in memory. `source` stays valid after the archive is closed, so that its bytes can be read.
Archive OpenArchive(zip_source_t* source, int flags) {
    zip_error_t error;
    zip_error_init(&error);
    zip_t* archive = zip_open_from_source(source, flags, &error);
    std::string why = zip_error_strerror(&error);
    zip_error_fini(&error);
    if (!archive) Fail(why);
    // An opened archive takes over one reference to the source and frees it on closing. This adds
    // a second one for the caller's `Source`.
    zip_source_keep(source);
    return {archive, zip_discard};
}

void AddEntry(zip_t* archive, const char* name, std::string_view bytes) {
    zip_source_t* source = zip_source_buffer(archive, bytes.data(), bytes.size(), 0);
    // A successful call gives the source to the archive; only after a failure must it be freed
    // here.
    if (!source || zip_file_add(archive, name, source, ZIP_FL_ENC_UTF_8) < 0) {
        zip_source_free(source);
        Fail(zip_strerror(archive));
    }
}

std::string ReadEntry(zip_t* archive, const char* name, size_t maxBytes) {
    std::unique_ptr<zip_file_t, decltype(&zip_fclose)> file(zip_fopen(archive, name, 0), zip_fclose);
    if (!file) Fail(std::string(name) + ": " + zip_strerror(archive));
    // Count the unpacked bytes, because the size that is stored in the archive may be wrong.
    std::string bytes;
    char block[16384];
    while (true) {
        zip_int64_t count = zip_fread(file.get(), block, sizeof(block));
        if (count < 0) Fail(std::string(name) + " is damaged");
        if (count == 0) return bytes;
        // Checked before appending, so `bytes` never exceeds the limit. Exactly maxBytes is still
        // allowed.
        if (bytes.size() + size_t(count) > maxBytes) Fail(std::string(name) + " is too large");
        bytes.append(block, size_t(count));
    }
}

/// Checks the width and height at the beginning of a PNG file. Decoding a small file could need gigabytes of memory if
/// it contains a huge picture.
void CheckPicture(std::string_view png) {
    using namespace std::literals;
    // The signature, chunk length and chunk name take 16 bytes, then come width and height with 4
    // each, which makes 24. The sv suffix keeps the zero bytes in the literal.
    if (png.size() < 24 || !png.starts_with("\x89PNG\r\n\x1a\n\0\0\0\rIHDR"sv))
        Fail("ScreenShot.png isn't a PNG picture");
    auto readNumber = [&](size_t at) {
        uint32_t value = 0;
        // PNG stores the highest byte first: 00 00 02 80 gives 2 * 256 + 128 = 640. Without the
        // cast, 80 could be extended as a negative char.
        for (char byte : png.substr(at, 4)) value = value << 8 | static_cast<uint8_t>(byte);
        return value;
    };
    constexpr uint32_t kMaxSize = kMaxPictureSize;
    if (readNumber(16) > kMaxSize || readNumber(20) > kMaxSize) Fail("ScreenShot.png has too many pixels");
}

}  // namespace

std::string PackMap(const MapPackage& map) {
    Source source = CreateMemorySource({});
    Archive archive = OpenArchive(source.get(), ZIP_TRUNCATE);
    AddEntry(archive.get(), "Level.bin", map.level);
    AddEntry(archive.get(), "ScreenShot.png", map.picture);
    // libzip reads the added bytes and writes the archive only now. After a failure the archive
    // still exists, and its smart pointer discards it.
    if (zip_close(archive.get()) != 0) Fail(zip_strerror(archive.get()));
    archive.release();  // zip_close has freed the archive

    zip_stat_t written;
    if (zip_source_open(source.get()) != 0 || zip_source_stat(source.get(), &written) != 0)
        Fail("can't read the new archive");
    std::string bytes(written.size, '\0');
    if (zip_source_read(source.get(), bytes.data(), bytes.size()) != zip_int64_t(bytes.size()))
        Fail("can't read the new archive");
    zip_source_close(source.get());
    return bytes;
}

MapPackage UnpackMap(std::string_view archiveBytes) {
    Source source = CreateMemorySource(archiveBytes);
    Archive archive = OpenArchive(source.get(), ZIP_RDONLY);
    MapPackage map{.level = ReadEntry(archive.get(), "Level.bin", kMaxLevelFileBytes),
                   .picture = ReadEntry(archive.get(), "ScreenShot.png", kMaxPictureBytes)};
    // The parsed level serves only as a check; the package keeps the original bytes.
    if (!ReadLevel(map.level)) Fail("Level.bin contains no level");
    CheckPicture(map.picture);
    return map;
}

}  // namespace brawl::LevelEditor
