#pragma once

#include <string_view>

namespace brawl {

// Each of these functions passes one input to a parser, a server or the game. Invalid input may cause an exception. If
// it uses too much memory or does other harm, the function aborts the program.
void TestLevelFile(std::string_view fileContent);
void TestMapPackage(std::string_view fileContent);
void TestRelay(std::string_view clientMessages);
void TestAccountService(std::string_view httpRequest);
void TestMapStore(std::string_view httpRequest);
void TestLobbyServer(std::string_view clientRequests);
void TestLobbyClient(std::string_view serverMessages);

/// If the condition is false, prints the problem and the number, and aborts the program. The number describes the
/// problem, for example how many bytes of memory were used.
void AbortUnless(bool condition, const char* problem, size_t number);

}  // namespace brawl
