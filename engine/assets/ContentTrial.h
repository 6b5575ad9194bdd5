#pragma once
#include <cstdint>
#include <filesystem>
#include <string>

namespace brawl::engine {

/// Makes sure that an update can't keep the game from starting. Downloaded content can be undamaged and still fail, for
/// example because it needs a newer version of the program. Therefore, new content is on trial until the game has
/// started with it once. After three failed starts, the program ignores it and uses other content.
///
/// Each start counts as failed until the game reports that it has succeeded, because the game may crash without
/// reporting an error.
class ContentTrial {
public:
    static constexpr const char* kFile = "starts.txt";  ///< file in the storage folder with the number of failed starts
    /// Subfolder of the storage folder for the previous lists of bundles. They are kept until the game has started with
    /// the new ones.
    static constexpr const char* kPreviousListsFolder = "former";

    /// Counts a start of the game with a list of bundles, such as "bundles.txt". Must be called before the game uses
    /// the list.
    static void BeginTrial(const std::filesystem::path& folder, const std::string& listFile, int64_t version);
    /// Must be called before and after the game waits for a server or opens its window. If the game ends in between,
    /// the start doesn't count as failed.
    static void PauseFailureCount();
    static void ResumeFailureCount();
    /// Must be called when the game has started successfully. The current lists of bundles then count as usable.
    static void ReportSuccessfulGameStart();
    /// Must be called when the game has failed to start. Returns whether it makes sense to start again: after some more
    /// failures, the game will use other content.
    static bool ReportFailedGameStart();

    /// Returns whether the game has already started successfully with this list.
    static bool HasGameStartedWithList(const std::filesystem::path& folder, const std::string& listFile,
                                       int64_t version);
    /// Returns whether the game has failed to start with this list three times. Doesn't count the current start.
    static bool HasListFailedTooOften(const std::filesystem::path& folder, const std::string& listFile,
                                      int64_t version);
};

}  // namespace brawl::engine
