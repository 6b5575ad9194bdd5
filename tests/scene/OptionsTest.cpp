/*
 * Passes faulty command lines to Options::Parse and compares the whole text of each exception,
 * including suggestions for misspelled options.
 */
#include <gmock/gmock.h>

#include "engine/scene/Application.h"

namespace brawl::engine {
namespace {

TEST(OptionsTest, ErrorsExplainInvalidOptions) {
    struct Case {
        std::vector<std::string> arguments;
        const char* message;
    };
    for (const Case& c : {
             Case{{"--fps", "-5"}, R"(--fps must be a number of at least 0, not "-5")"},
             Case{{"--seconds"}, "--seconds needs a value"},
             Case{{"--shot", "fight.png"}, "--shot needs a file and a game time, for example fight.png@7.5"},
             Case{{"--contnt", "mods"}, R"(unknown option --contnt; did you mean "--content"?)"},
             Case{{"verbose"}, "unknown option verbose; see --help"},
         }) {
        // As in `main`, the first argument is the name of the program, so the tested options begin
        // at index 1.
        std::vector<std::string> words{"brawlweave"};
        words.insert(words.end(), c.arguments.begin(), c.arguments.end());
        std::vector<char*> arguments;
        // The pointers are taken after `words` is complete, because a growing vector would move
        // its strings and leave them dangling.
        for (std::string& word : words) arguments.push_back(word.data());
        EXPECT_THAT([&] { Options::Parse(static_cast<int>(arguments.size()), arguments.data()); },
                    testing::ThrowsMessage<std::invalid_argument>(testing::StrEq(c.message)));
    }
}

}  // namespace
}  // namespace brawl::engine
