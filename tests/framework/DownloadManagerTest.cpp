/*
 * Checks when a download manager gives up on a silent download, and how it handles a partial file
 * that is already complete. Both tests call the manager's `Update` by hand instead of running
 * engine frames, and the helper component on a scene object stands between the manager and the
 * network. Results are observed through the failure event in one test and through the files on
 * disk in the other.
 */
#include "game/framework/resources/DownloadManager.h"

#include <gtest/gtest.h>

#include <chrono>
#include <thread>

#include "engine/scene/Scene.h"
#include "game/framework/resources/DownloadAgentHelper.h"
#include "tests/TemporaryFolder.h"

using namespace brawl;

TEST(DownloadManagerTest, CancelsDownloadsWithoutDataButNotAfterALongFrame) {
    TemporaryFolder folder{"downloads"};
    Ref<SceneObject> object = Scene::New("Downloads");
    {
        DownloadManager manager;
        manager.Timeout = 1.1f;
        int failures = 0;
        manager.DownloadFailure.Add([&](const DownloadReport&) { ++failures; });
        manager.AddDownloadAgentHelper(object->AddComponent<GameRuntime::DefaultDownloadAgentHelper>());
        // The agent would only report data or errors in its own `Update`, which this test never calls.
        manager.AddDownload(folder / "file.txt", "http://127.0.0.1:1/file.txt", 0, 100, false);
        manager.Update(0, 0);
        std::this_thread::sleep_for(std::chrono::milliseconds(1500));
        // The pause of 1.5 s exceeds the timeout of 1.1 s, but one long frame alone must not end
        // the download. `Update` only gets zeros, so the manager has to measure the time itself.
        manager.Update(0, 0);
        EXPECT_EQ(failures, 0) << "after a frame that was longer than the timeout";
        for (int i = 0; i < 100 && failures == 0; ++i) {
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
            manager.Update(0, 0);
        }
        EXPECT_EQ(failures, 1) << "after short frames without data";
    }
    // The inner block has already destroyed the manager, so it can't use the helper after this.
    Scene::DestroyNow(object);
}

// The game was closed after it had received the whole file. The server then answers that there are no further bytes.
TEST(DownloadManagerTest, StartsAgainAfterACompletePartialFile) {
    TemporaryFolder folder{"downloads"};
    const std::filesystem::path partialFile = folder / "file.txt.download";
    // The temporary stream is closed at the end of this statement, so the bytes are on disk before
    // the download starts.
    std::ofstream(partialFile) << "all bytes";
    Ref<SceneObject> object = Scene::New("Downloads");
    auto helper = object->AddComponent<GameRuntime::DefaultDownloadAgentHelper>();
    DownloadManager manager;
    manager.AddDownloadAgentHelper(helper);
    manager.AddDownload(folder / "file.txt", "http://127.0.0.1:1/file.txt", 0, 100, true);
    manager.Update(0, 0);
    // Plays the part of the server. If the partial file stayed, the next attempt would again ask
    // for bytes after its end.
    helper->DownloadAgentHelperError({"HTTP/2 416", 416});
    EXPECT_FALSE(std::filesystem::exists(partialFile));
    Scene::DestroyNow(object);
}
