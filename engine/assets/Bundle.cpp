/*
 * Reads and writes zip archives that lie completely in memory, with libzip. An opened bundle owns
 * the bytes and the archive handle that reads from them, and collects the entry names once, so
 * that listing needs no lock. Reading unpacks one entry under the lock, because concurrent reads
 * share the handle. Packing needs no object: it takes a sorted map and fixed dates, so that equal
 * input gives equal bytes.
 */
#include "engine/assets/Bundle.h"

#include <zip.h>

#include <stdexcept>

namespace brawl::engine {

namespace {

[[noreturn]] void ThrowZipError(const char* what, zip_error_t* error) {
    // The message must be copied first, because its text belongs to the error that is released
    // next.
    std::string text = std::string(what) + ": " + zip_error_strerror(error);
    zip_error_fini(error);
    throw std::runtime_error(text);
}

/// Returns whether compression makes a file smaller. Pictures and sounds are already compressed.
bool IsCompressible(const std::string& name) {
    return !name.ends_with(".png") && !name.ends_with(".jpg") && !name.ends_with(".ogg");
}

}  // namespace

Bundle::Bundle(std::string archiveBytes) : bytes(std::move(archiveBytes)) {
    zip_error_t error;
    zip_error_init(&error);
    // The 0 means that libzip doesn't free the buffer. It reads from `bytes` directly, so `bytes`
    // must stay unchanged while the archive is open.
    zip_source_t* source = zip_source_buffer_create(bytes.data(), bytes.size(), 0, &error);
    archive = source ? zip_open_from_source(source, ZIP_RDONLY, &error) : nullptr;
    if (!archive) {
        zip_source_free(source);
        ThrowZipError("this isn't a bundle", &error);
    }
    for (zip_int64_t i = 0; i < zip_get_num_entries(archive, 0); ++i) names.emplace_back(zip_get_name(archive, i, 0));
}

Bundle::~Bundle() { zip_discard(archive); }

std::string Bundle::Read(const std::string& name) const {
    std::lock_guard guard(lock);
    zip_stat_t info;
    zip_file_t* file = nullptr;
    if (zip_stat(archive, name.c_str(), 0, &info) == 0) file = zip_fopen_index(archive, info.index, 0);
    if (!file) throw std::runtime_error("the bundle doesn't contain the file '" + name + "'");

    std::string content(info.size, '\0');
    zip_int64_t length = zip_fread(file, content.data(), content.size());
    // Closes the file before the comparison, so that a short or failed read doesn't leave it open.
    bool isComplete = zip_fclose(file) == 0 && length == static_cast<zip_int64_t>(content.size());
    if (!isComplete) throw std::runtime_error("the bundle's file '" + name + "' is damaged");
    return content;
}

std::string Bundle::Pack(const std::map<std::string, std::string>& files) {
    zip_error_t error;
    zip_error_init(&error);
    zip_source_t* target = zip_source_buffer_create(nullptr, 0, 0, &error);
    zip_t* archive = target ? zip_open_from_source(target, ZIP_TRUNCATE, &error) : nullptr;
    if (!archive) ThrowZipError("can't pack", &error);
    // Closing the archive releases its reference to the target. This second reference keeps the
    // packed bytes readable afterwards.
    zip_source_keep(target);

    for (const auto& [name, content] : files) {
        // The content isn't copied here. It is read and compressed in zip_close, so `files` must
        // live until then.
        zip_source_t* source = zip_source_buffer(archive, content.data(), content.size(), 0);
        zip_int64_t index = zip_file_add(archive, name.c_str(), source, ZIP_FL_ENC_UTF_8);
        if (index < 0) ThrowZipError("can't pack", zip_get_error(archive));
        zip_set_file_compression(archive, index, IsCompressible(name) ? ZIP_CM_DEFLATE : ZIP_CM_STORE, 0);
        zip_file_set_dostime(archive, index, 0, 0x21, 0);  // 1 January 1980
    }
    if (zip_close(archive) != 0) ThrowZipError("can't pack", zip_get_error(archive));

    zip_stat_t info;
    zip_source_stat(target, &info);
    std::string packed(info.size, '\0');
    zip_source_open(target);
    zip_source_read(target, packed.data(), packed.size());
    zip_source_close(target);
    zip_source_free(target);
    return packed;
}

}  // namespace brawl::engine
