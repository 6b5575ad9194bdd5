/*
 * Checks that a file keeps either its complete old or its complete new content, whatever
 * interrupts the writer: a missing commit, SIGKILL, a size limit or a full disk. The tests store a
 * known version at one path, disturb a later write, and read the path back. Disturbances that
 * would hurt the test program itself happen in a forked child, which reports by its exit code. The
 * number of files in the folder shows whether a temporary file stayed behind.
 */
#include "engine/store/AtomicFile.h"

#include <gtest/gtest.h>
#include <sched.h>
#include <sys/mount.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <functional>
#include <iterator>
#include <random>
#include <system_error>

#include "tests/TemporaryFolder.h"

namespace brawl::engine {
namespace {

namespace fs = std::filesystem;

// A file that can't be opened gives an empty text, so callers must check for that before they look
// at the first letter.
std::string ReadWholeFile(const fs::path& path) {
    std::ifstream file(path, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

// The child ends with _exit, so it neither returns into the test framework nor flushes output
// buffers copied from the parent. Only the low 8 bits of the result reach the parent, which must
// call waitpid.
pid_t RunInChildProcess(const std::function<int()>& body) {
    pid_t child = fork();
    if (child == 0) _exit(body());
    return child;
}

class AtomicFileTest : public testing::Test {
protected:
    long CountFiles() const { return std::distance(fs::directory_iterator(folder), fs::directory_iterator()); }

    TemporaryFolder folder{"atomic-file"};
    fs::path path = folder / "file";
};

TEST_F(AtomicFileTest, NothingChangesBeforeCommit) {
    ReplaceFile(path, "old");
    {
        // The scope ends without a commit, so the destructor has to discard the new content.
        AtomicFile uncommitted(path);
        uncommitted.Write("new");
        uncommitted.Sync();
        EXPECT_EQ(ReadWholeFile(path), "old");
        // While one writer is open, a second one for the same path must fail instead of mixing its
        // bytes into the first.
        EXPECT_THROW(AtomicFile second(path), std::system_error);
    }
    EXPECT_EQ(ReadWholeFile(path), "old");
    EXPECT_EQ(CountFiles(), 1);
    // This only succeeds if the abandoned writer no longer blocks the path.
    ReplaceFile(path, "newer");
    EXPECT_EQ(ReadWholeFile(path), "newer");
    EXPECT_EQ(CountFiles(), 1);
}

TEST_F(AtomicFileTest, AKilledProcessLeavesACompleteFile) {
    // Returns the content of version n of the file: a repeated letter. The length also depends on n.
    auto version = [](int n) { return std::string(50'000 + size_t(n % 26) * 1000, char('a' + n % 26)); };
    ReplaceFile(path, version(0));
    // The fixed seed repeats the same sequence of delays in each run.
    std::mt19937 random(1);
    for (int round = 0; round < 100; round++) {
        int steps[2];
        ASSERT_EQ(pipe(steps), 0);
        pid_t writer = RunInChildProcess([&] {
            // The loop has no end of its own. Each byte in the pipe reports one finished
            // replacement.
            for (int n = 0;; n++) {
                ReplaceFile(path, version(n));
                if (write(steps[1], "x", 1) != 1) return 1;
            }
        });
        char step;
        ASSERT_EQ(read(steps[0], &step, 1), 1);  // the child process has started to write
        usleep(random() % 2000);
        kill(writer, SIGKILL);
        // Wait until the child is really gone, so that nobody writes while the content is checked.
        waitpid(writer, nullptr, 0);
        close(steps[0]);
        close(steps[1]);

        std::string content = ReadWholeFile(path);
        ASSERT_FALSE(content.empty());
        // The first letter tells which version this should be: 'c' means version 2, so 52000 times
        // 'c'. A cut or mixed file differs in length or letters.
        ASSERT_TRUE(content == version(content[0] - 'a')) << content.size() << " bytes of " << content[0];
    }
    EXPECT_LE(CountFiles(), 2);  // a killed process may leave a temporary file, which the next writer reuses
    ReplaceFile(path, "after");
    EXPECT_EQ(CountFiles(), 1);
}

TEST_F(AtomicFileTest, AFileSizeLimitKeepsTheOldVersion) {
    ReplaceFile(path, "old");
    pid_t child = RunInChildProcess([&] {
        // By default, this signal would end the process. When it is ignored, the write fails with
        // EFBIG instead, which the code under test can report.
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
    EXPECT_EQ(ReadWholeFile(path), "old");
    EXPECT_EQ(CountFiles(), 1);
}

TEST_F(AtomicFileTest, AFullDiskKeepsTheOldVersion) {
    enum { kSuccess = 0, kNoDisk = 1, kNoError = 2, kOldVersionLost = 3, kNoRecovery = 4 };
    pid_t child = RunInChildProcess([&] {
        // Mount a disk of 64 KiB that only this process can see.
        if (unshare(geteuid() == 0 ? CLONE_NEWNS : CLONE_NEWUSER | CLONE_NEWNS) != 0) return kNoDisk;
        // Without private mounts, the small disk could spread to the namespace of the parent.
        if (mount("none", "/", nullptr, MS_REC | MS_PRIVATE, nullptr) != 0) return kNoDisk;
        if (mount("tmpfs", folder.c_str(), "tmpfs", 0, "size=64k") != 0) return kNoDisk;
        // The old version must be written after mounting, because the new disk hides the previous
        // content of the folder.
        ReplaceFile(path, "old");
        try {
            // 100000 bytes can't fit on a disk of 65536 bytes, so the write must fail partway.
            ReplaceFile(path, std::string(100'000, 'x'));
            return kNoError;
        } catch (const std::system_error& error) {
            if (error.code().value() != ENOSPC) return kNoError;
        }
        if (ReadWholeFile(path) != "old") return kOldVersionLost;
        // This file only fits on the disk if the temporary file of the first `ReplaceFile` was deleted.
        ReplaceFile(path, std::string(40'000, 'y'));
        return ReadWholeFile(path).size() == 40'000 ? kSuccess : kNoRecovery;
    });
    int status = 0;
    waitpid(child, &status, 0);
    ASSERT_TRUE(WIFEXITED(status));
    if (WEXITSTATUS(status) == kNoDisk) GTEST_SKIP() << "This computer doesn't let a test mount a small disk";
    EXPECT_EQ(WEXITSTATUS(status), kSuccess);
}

}  // namespace
}  // namespace brawl::engine
