#pragma once

#include <string_view>

namespace brawl {

// Each reads bytes that may be anything and ends the program when the reader breaks a promise: it may refuse them with
// an exception, but not crash, use memory out of proportion, or accept a level that can't be saved and read again.
void TryLevel(std::string_view bytes);
void TryPackage(std::string_view bytes);
void TryRelay(std::string_view bytes);
void TryAccounts(std::string_view bytes);
void TryMapStore(std::string_view bytes);
void TryLobby(std::string_view bytes);
void TryLobbyAnswers(std::string_view bytes);

/// Ends the program unless the promise was kept.
void Promise(bool kept, const char* what, size_t number);

}  // namespace brawl
