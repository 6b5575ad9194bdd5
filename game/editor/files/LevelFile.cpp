/*
 * Connects the conversion of levels to and from bytes with files on the disk, and checks sizes
 * before it allocates memory or replaces a file.
 */
#include "game/editor/files/LevelFile.h"

#include <fstream>

#include "engine/store/AtomicFile.h"

namespace brawl::LevelEditor {

void SaveLevelFile(const std::filesystem::path& path, const CustomLevel& level) {
    std::string bytes = WriteLevel(level);
    ReadLevel(bytes);  // Throws if the level is too large to be loaded again, before it replaces the old file.
    engine::ReplaceFile(path, bytes);
}

std::shared_ptr<CustomLevel> LoadLevelFile(const std::filesystem::path& path, std::vector<std::string>* warnings) {
    // Outside the try block, because the errors of ReadFile already contain the path, which would
    // otherwise appear twice.
    const std::string bytes = ReadFile(path);
    try {
        return ReadLevel(bytes, warnings);
    } catch (const LevelFileError& error) {
        throw LevelFileError(path.string() + ": " + error.what());
    }
}

std::string ReadFile(const std::filesystem::path& path, size_t maxBytes) {
    size_t size = std::filesystem::file_size(path);
    if (size > maxBytes) throw LevelFileError(path.string() + " is larger than " + std::to_string(maxBytes) + " bytes");
    std::string bytes(size, '\0');
    std::ifstream file(path, std::ios::binary);
    // A read that gets fewer than `size` bytes also fails, for example if the file became shorter
    // after its size was determined. An empty file gives an empty text.
    if (!file.read(bytes.data(), std::streamsize(size))) throw LevelFileError("Can't read " + path.string());
    return bytes;
}

}  // namespace brawl::LevelEditor
