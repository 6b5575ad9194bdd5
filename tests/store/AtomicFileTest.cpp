#include "engine/store/AtomicFile.h"

#include <gtest/gtest.h>
#include <sched.h>
#include <sys/mount.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <fstream>
#include <functional>
#include <iterator>
#include <random>
#include <system_error>

namespace brawl::engine {
namespace {

namespace fs = std::filesystem;

std::string Read(const fs::path& path) {
    std::ifstream file(path, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

pid_t InChild(const std::function<int()>& body) {
    pid_t child = fork();
    if (child == 0) _exit(body());
    return child;
}

class AtomicFileTest : public testing::Test {
protected:
    AtomicFileTest() : folder(fs::temp_directory_path() / ("atomic_file_" + std::to_string(getpid()))) {
        fs::create_directories(folder);
    }
    ~AtomicFileTest() override { fs::remove_all(folder); }

    long FilesInFolder() const { return std::distance(fs::directory_iterator(folder), fs::directory_iterator()); }

    fs::path folder;
    fs::path path = folder / "file";
};

TEST_F(AtomicFileTest, NothingChangesBeforeCommit) {
    ReplaceFile(path, "old");
    {
        AtomicFile abandoned(path);
        abandoned.Write("new");
        abandoned.Sync();
        EXPECT_EQ(Read(path), "old");
        EXPECT_THROW(AtomicFile second(path), std::system_error);
    }
    EXPECT_EQ(Read(path), "old");
    EXPECT_EQ(FilesInFolder(), 1);
    ReplaceFile(path, "newer");
    EXPECT_EQ(Read(path), "newer");
    EXPECT_EQ(FilesInFolder(), 1);
}

TEST_F(AtomicFileTest, AKilledWriterLeavesOneWholeVersion) {
    ReplaceFile(path, std::string(50'000, 'a'));
    std::mt19937 random(1);
    int versionsSeen = 0;
    char lastSeen = 'a';
    for (int round = 0; round < 100; round++) {
        pid_t writer = InChild([&] {
            for (char letter = 'a';; letter = letter == 'z' ? 'a' : char(letter + 1)) {
                ReplaceFile(path, std::string(50'000 + size_t(letter) * 1000, letter));
            }
            return 0;
        });
        usleep(random() % 5000);
        kill(writer, SIGKILL);
        waitpid(writer, nullptr, 0);

        std::string content = Read(path);
        ASSERT_FALSE(content.empty());
        ASSERT_EQ(content.find_first_not_of(content[0]), std::string::npos);
        ASSERT_TRUE(content.size() == 50'000 || content.size() == 50'000 + size_t(content[0]) * 1000);
        versionsSeen += content[0] != lastSeen;
        lastSeen = content[0];
    }
    EXPECT_GT(versionsSeen, 10);  // the writers did get to write
    EXPECT_LE(FilesInFolder(), 2);
    ReplaceFile(path, "after");
    EXPECT_EQ(FilesInFolder(), 1);
}

TEST_F(AtomicFileTest, AFileLimitKeepsTheOldVersion) {
    ReplaceFile(path, "old");
    pid_t child = InChild([&] {
        signal(SIGXFSZ, SIG_IGN);
        rlimit limit{10'000, 10'000};
        setrlimit(RLIMIT_FSIZE, &limit);
        try {
            ReplaceFile(path, std::string(20'000, 'x'));
        } catch (const std::system_error& error) {
            return error.code().value();
        }
        return 0;
    });
    int status = 0;
    waitpid(child, &status, 0);
    EXPECT_EQ(WEXITSTATUS(status), EFBIG);
    EXPECT_EQ(Read(path), "old");
    EXPECT_EQ(FilesInFolder(), 1);
}

TEST_F(AtomicFileTest, AFullDiskKeepsTheOldVersion) {
    enum { kSound = 0, kNoDisk = 1, kNoError = 2, kOldLost = 3, kNoRecovery = 4 };
    pid_t child = InChild([&] {
        // A disk of 64 KiB that only this process sees.
        if (unshare(geteuid() == 0 ? CLONE_NEWNS : CLONE_NEWUSER | CLONE_NEWNS) != 0) return kNoDisk;
        if (mount("none", "/", nullptr, MS_REC | MS_PRIVATE, nullptr) != 0) return kNoDisk;
        if (mount("tmpfs", folder.c_str(), "tmpfs", 0, "size=64k") != 0) return kNoDisk;
        ReplaceFile(path, "old");
        try {
            ReplaceFile(path, std::string(100'000, 'x'));
            return kNoError;
        } catch (const std::system_error& error) {
            if (error.code().value() != ENOSPC) return kNoError;
        }
        if (Read(path) != "old") return kOldLost;
        ReplaceFile(path, std::string(40'000, 'y'));  // the failed draft no longer takes room
        return Read(path).size() == 40'000 ? kSound : kNoRecovery;
    });
    int status = 0;
    waitpid(child, &status, 0);
    ASSERT_TRUE(WIFEXITED(status));
    if (WEXITSTATUS(status) == kNoDisk) GTEST_SKIP() << "This machine doesn't let a test mount a small disk";
    EXPECT_EQ(WEXITSTATUS(status), kSound);
}

}  // namespace
}  // namespace brawl::engine
