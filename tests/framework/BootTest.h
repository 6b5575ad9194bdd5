#pragma once
#include <gmock/gmock.h>
#include <sys/wait.h>

#include "engine/assets/ContentSource.h"
#include "engine/assets/Signature.h"
#include "tests/Folder.h"

namespace fs = std::filesystem;
using brawl::Write;

/// The key that the program's content is signed with.
inline brawl::engine::SecretKey ReadKey() {
    brawl::engine::SecretKey key;
    brawl::engine::FromHex(brawl::engine::ReadFile(KEY).substr(0, 2 * key.size()), key.data(), key.size());
    return key;
}

/// The finished program as a player runs it: from its bundles, in some folder, with files of its own.
class BootTest : public testing::Test {
protected:
    /// Returns what it logged; the exit code is in `result`.
    std::string Run(const std::string& options) {
        std::string command = "cd / && XDG_DATA_HOME=" + home.string() + " XDG_CACHE_HOME=" + home.string() + " " +
                              brawl::Quoted(program) + " --headless --fast " + options + " 2>&1";
        std::string log;
        FILE* output = popen(command.c_str(), "r");
        char buffer[4096];
        while (size_t count = fread(buffer, 1, sizeof buffer, output)) log.append(buffer, count);
        int status = pclose(output);
        result = WIFEXITED(status) ? WEXITSTATUS(status) : -1;
        return log;
    }
    std::string RunScript(const std::string& script, const std::string& options = "") {
        Write(home / "run.lua", script);
        return Run("--run " + (home / "run.lua").string() + options);
    }

    fs::path program = PROGRAM;
    brawl::Folder home{"boot"};
    fs::path own = home / "brawlweave";
    int result = -1;
};
