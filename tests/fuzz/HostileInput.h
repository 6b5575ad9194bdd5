#pragma once

#include <string_view>

namespace brawl {

// Each of these functions passes one input to a parser, a server or the game, and aborts the program if it does harm.
// Invalid input may cause an exception, but no crash and no excessive use of memory.
void TestLevelFile(std::string_view fileContent);
void TestMapPackage(std::string_view fileContent);
void TestRelay(std::string_view clientMessages);
void TestAccountService(std::string_view httpRequest);
void TestMapStore(std::string_view httpRequest);
void TestLobbyServer(std::string_view clientRequests);
void TestLobbyClient(std::string_view serverMessages);

/// Aborts the program if the condition is false. Before that, prints the problem and a number, for example how many
/// bytes of memory were used.
void AbortUnless(bool condition, const char* problem, size_t number);

}  // namespace brawl
