/*
 * Keeps a copy of a file's bytes unchanged, without checking or converting them.
 */
#include "engine/assets/TextAsset.h"

namespace brawl::engine {

void TextAsset::Read(std::string_view bytes) { text = bytes; }

size_t TextAsset::get_bytes() const { return text.size(); }

const std::string& TextAsset::get_text() const { return text; }

}  // namespace brawl::engine
