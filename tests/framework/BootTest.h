#pragma once
#include <gmock/gmock.h>
#include <sys/wait.h>

#include "engine/assets/ContentSource.h"
#include "engine/assets/Signature.h"
#include "tests/TemporaryFolder.h"

namespace fs = std::filesystem;
using brawl::WriteFile;

/// Returns the secret key with which the content of the program is signed.
inline brawl::engine::SecretKey ReadSigningKey() {
    brawl::engine::SecretKey key;
    brawl::engine::FromHex(brawl::engine::ReadFile(KEY_FILE).substr(0, 2 * key.size()), key.data(), key.size());
    return key;
}

/// Runs the finished program like a player does: with packed content, and with a separate folder for the player's
/// files.
class BootTest : public testing::Test {
protected:
    /// Runs the program and returns its log. Stores its result in `exitCode`.
    std::string RunGame(const std::string& options) {
        std::string command = "cd / && XDG_DATA_HOME=" + testFolder.string() +
                              " XDG_CACHE_HOME=" + testFolder.string() + " " + brawl::QuoteForShell(program) +
                              " --headless --fast " + options + " 2>&1";
        std::string log;
        FILE* output = popen(command.c_str(), "r");
        char buffer[4096];
        while (size_t count = fread(buffer, 1, sizeof buffer, output)) log.append(buffer, count);
        int status = pclose(output);
        exitCode = WIFEXITED(status) ? WEXITSTATUS(status) : -1;
        return log;
    }
    std::string RunGameWithScript(const std::string& script, const std::string& options = "") {
        WriteFile(testFolder / "run.lua", script);
        return RunGame("--run " + (testFolder / "run.lua").string() + options);
    }

    fs::path program = PROGRAM;
    brawl::TemporaryFolder testFolder{"boot"};
    fs::path playerFolder = testFolder / "brawlweave";
    int exitCode = -1;
};
