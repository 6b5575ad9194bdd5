#pragma once

#include <string_view>

namespace brawl {

// Each reads bytes that may be anything and ends the program when the reader breaks a promise: it may refuse them with
// an exception, but not crash, use memory out of proportion, or accept a level that can't be saved and read again.
void TryLevel(std::string_view bytes);
void TryPackage(std::string_view bytes);

}  // namespace brawl
