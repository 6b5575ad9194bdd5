#pragma once
#include <cstdint>
#include <filesystem>
#include <string>

namespace brawl::engine {

/// Content may be sound and yet not fit the program, because it was made for a newer one. So a list of the player's
/// folder is on trial until the game has got going with it once. After three starts in vain, this program passes it
/// over.
///
/// A trial counts from its beginning on, since the game may end without a word.
class ContentTrial {
public:
    static constexpr const char* kFile = "starts.txt";  ///< in the storage folder: how the trials went
    /// Below the storage folder: the lists that the newest ones have replaced, as long as those are on trial.
    static constexpr const char* kFormer = "former";

    /// This run is going to use a list, "bundles.txt" for example.
    static void Begin(const std::filesystem::path& folder, const std::string& list, int64_t version);
    /// Waiting for a server says nothing about the content: meanwhile the game may be closed.
    static void Pause();
    static void Resume();
    /// The game has got going.
    static void Pass();
    /// The game won't get going any more. True when another start may go better: one that leads to other content in the
    /// end.
    static bool Fail();

    static bool HasPassed(const std::filesystem::path& folder, const std::string& list, int64_t version);
    /// Whether it was given up before this run.
    static bool HasFailed(const std::filesystem::path& folder, const std::string& list, int64_t version);
};

}  // namespace brawl::engine
