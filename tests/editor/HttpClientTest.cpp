/*
 * Sends maps through HttpClient to a real MapStore, or to a small faulty server, and checks the
 * callback's values, the files on disk and the logged errors. The client's transfers are routines,
 * so the helpers start one, run the engine's loop until it is done and return what the callback
 * stored. Each test gets a fresh folder and store from the fixture, so the first successful upload
 * to that store becomes map 1. A failed download must also leave the files of an existing map as
 * they were.
 */
#include "game/editor/files/HttpClient.h"

#include <sstream>
#include <thread>

#include "engine/scene/Loop.h"
#include "engine/scene/Routines.h"
#include "game/editor/files/LevelFile.h"
#include "game/editor/files/MapPackage.h"
#include "game/editor/files/Utility.h"
#include "servers/maps/MapStore.h"
#include "tests/editor/MapsTest.h"
#include "tests/editor/SampleLevels.h"

namespace brawl {
namespace {

namespace fs = std::filesystem;
using testing::AllOf;
using testing::AnyOf;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::StartsWith;

// The initial values differ from what the tests expect of a finished transfer, where the code is 0
// or higher. If the callback never runs, the comparisons therefore fail instead of passing by
// chance.
struct TransferResult {
    std::string error = "no callback";
    int64_t code = -1;
    std::string text;
};

/// Tests HttpClient together with a real map server on the same computer.
class HttpClientTest : public MapsTest {
protected:
    // At most 10,000 frames run, with a pause of 1 ms after each, so a transfer that hangs fails
    // after ten seconds or somewhat more instead of blocking the whole test run.
    void RunUntilDone(const engine::Routine& routine) {
        engine::Routines::Start(routine, {});
        for (int frame = 0; frame < 10'000 && !routine.get_done(); frame++) {
            engine::Loop::RunFrame();
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        // A failed ASSERT_TRUE leaves only this helper. The calling test goes on and compares
        // whatever the callback has stored so far.
        ASSERT_TRUE(routine.get_done());
    }

    TransferResult UploadMap(const std::string& url, const std::string& folder, const std::string& token = "anna") {
        TransferResult result;
        RunUntilDone(HttpClient::PostFiles(url, folder, token, [&](std::string error, int64_t code, std::string text) {
            result = {error, code, text};
        }));
        return result;
    }

    TransferResult DownloadMap(const std::string& url, const std::string& folder) {
        TransferResult result;
        RunUntilDone(HttpClient::DownLoadFile(url, folder, [&](std::string error, int64_t code) {
            result = {error, code, {}};
        }));
        return result;
    }

    TransferResult DeleteMap(const std::string& url, const std::string& token) {
        TransferResult result;
        RunUntilDone(HttpClient::DeleteFile(url, token, [&](std::string error, int64_t code) {
            result = {error, code, {}};
        }));
        return result;
    }

    // The store keeps its files in testFolder. That is a member of the base class, so it is
    // constructed before the store and destroyed after it.
    std::string level = LevelEditor::WriteLevel(LevelEditor::CreateArenaLevel());
    MapStore store{testFolder / "store", 0};
};

TEST_F(HttpClientTest, UploadsDownloadsAndDeletesAMap) {
    TransferResult sent = UploadMap(store.Url("/maps"), CreateMapFolder("castle", level, kPicture));
    EXPECT_EQ(sent.error, "");
    EXPECT_EQ(sent.code, 201);
    EXPECT_EQ(sent.text, "1");
    // The upload leaves its package in the temporary zip file, which lets the test unpack what was
    // sent.
    EXPECT_EQ(LevelEditor::UnpackMap(ReadFile(HttpClient::get_LocalTempZipFilePath())).level, level);

    fs::path folder = testFolder / "WorkshopLevels/1";
    TransferResult fetched = DownloadMap(store.Url("/maps/" + sent.text), folder);
    EXPECT_EQ(fetched.error, "");
    EXPECT_EQ(fetched.code, 200);
    EXPECT_EQ(ReadFile(folder / "Level.bin"), level);
    EXPECT_EQ(ReadFile(folder / "ScreenShot.png"), kPicture);
    // Two entries mean that the download left no package or temporary file beside the level and
    // the picture.
    EXPECT_EQ(std::distance(fs::directory_iterator(folder), fs::directory_iterator()), 2);

    // The map was uploaded with the default token "anna", so "berta" is refused. The refusal must
    // leave the map in place, or the next request would not get 204.
    EXPECT_EQ(DeleteMap(store.Url("/maps/1"), "berta").code, 403);
    TransferResult deleted = DeleteMap(store.Url("/maps/1"), "anna");
    EXPECT_EQ(deleted.error, "");
    EXPECT_EQ(deleted.code, 204);
    EXPECT_EQ(DownloadMap(store.Url("/maps/1"), folder).code, 404);
}

TEST_F(HttpClientTest, MapStoreRefusesUnsupportedRequests) {
    const std::string package = LevelEditor::PackMap({level, kPicture});
    httplib::Client client("127.0.0.1", store.Port());
    client.set_read_timeout(100);  // the computer may be busy
    const httplib::Headers anna{{"Authorization", "anna"}};
    // This upload becomes map 1, which the range requests below read.
    ASSERT_EQ(client.Post("/maps", anna, package, "application/zip")->status, 201);

    const httplib::Headers chunkedHeaders{{"Authorization", "anna"}, {"Transfer-Encoding", "chunked"}};
    // New versions of the HTTP library refuse this request themselves, because it also contains a length.
    EXPECT_THAT(client.Post("/maps", chunkedHeaders, "0\r\n\r\n", "application/zip")->status, AnyOf(411, 400));
    // The body is the plain package, so the header alone must lead to the refusal.
    const httplib::Headers compressedHeaders{{"Authorization", "anna"}, {"Content-Encoding", "gzip"}};
    EXPECT_EQ(client.Post("/maps", compressedHeaders, package, "application/zip")->status, 415);
    // Both ends of a range are included, so bytes 0 to 9 are the first 10 bytes.
    EXPECT_EQ(client.Get("/maps/1", {{"Range", "bytes=0-9"}})->body, package.substr(0, 10));
    // Each of the three ranges covers the whole package. Answering them would send it three times,
    // so the store must refuse, with a body shorter than one package.
    auto response = client.Get("/maps/1", {{"Range", "bytes=0-,0-,0-"}});
    EXPECT_EQ(response->status, 416);
    EXPECT_LT(response->body.size(), package.size());
    // The fixture's store is still using this folder, so opening it a second time must fail.
    EXPECT_THROW(MapStore(testFolder / "store", 0), std::runtime_error);

    // This number is above 18,446,744,073,709,551,615, the largest unsigned 64-bit value. The
    // store must still start, and must number its first map 1 instead of continuing from the
    // file's name.
    WriteFile(testFolder / "odd/99999999999999999999.owner", "beyond all numbers");
    MapStore storeWithLargeNumber(testFolder / "odd", 0);
    EXPECT_EQ(UploadMap(storeWithLargeNumber.Url("/maps"), CreateMapFolder("castle", level, kPicture)).text, "1");

    WriteFile(testFolder / "full/1.zip", "");
    // The size is 2,147,483,648 bytes, one more than a 32-bit int can hold, so the shift is done
    // in uintmax_t.
    std::filesystem::resize_file(testFolder / "full/1.zip",
                                 uintmax_t{2} << 30);  // a sparse file, which needs no disk space
    MapStore fullStore(testFolder / "full", 0);
    EXPECT_EQ(UploadMap(fullStore.Url("/maps"), CreateMapFolder("castle", level, kPicture)).code, 507);
}

TEST_F(HttpClientTest, AFailedDownloadKeepsTheOldMapAndReportsTheReason) {
    // These texts are no valid level or picture. They mark the old files, so that the comparison
    // after the loop reveals any overwriting.
    std::string folder = CreateMapFolder("castle", "old level", "old picture");
    std::string package = LevelEditor::PackMap({level, kPicture});
    std::string damaged = package;
    // Flipping one bit keeps the length, so the transfer itself succeeds and the damage shows only
    // when the package is unpacked.
    damaged[200] ^= 1;

    httplib::Server other;
    other.set_keep_alive_max_count(1);
    other.Get("/page", [](const auto&, auto& answer) { answer.set_content("<html>", "text/html"); });
    other.Get("/damaged", [&](const auto&, auto& answer) { answer.set_content(damaged, "application/zip"); });
    other.Get("/noLevel", [&](const auto&, auto& answer) {
        answer.set_content(LevelEditor::PackMap({"no level", kPicture}), "application/zip");
    });
    // This archive is intact, but the picture in it ends after 50 bytes, so checking the archive
    // alone would not reveal the problem.
    other.Get("/halfAPicture", [&](const auto&, auto& answer) {
        answer.set_content(LevelEditor::PackMap({level, kPicture.substr(0, 50)}), "application/zip");
    });
    other.Get("/cut", [&](const auto&, auto& answer) {
        // The answer announces the full length, but the provider writes half of it and returns
        // false, which ends the connection early. The client has then received status 200 and too
        // few bytes.
        answer.set_content_provider(package.size(), "application/zip", [&](size_t, size_t, httplib::DataSink& sink) {
            sink.write(package.data(), package.size() / 2);
            return false;
        });
    });
    // Binding comes before the thread starts, because the URLs below need the port.
    int port = other.bind_to_any_port("127.0.0.1");
    std::thread thread([&] { other.listen_after_bind(); });
    std::string url = "http://127.0.0.1:" + std::to_string(port);

    // Code 200 with an error means that the server answered normally but the content was refused.
    // Code 0 means that no answer arrived at all.
    struct {
        std::string url;
        int code;
        const char* error;
    } cases[] = {
        {store.Url("/status/500"), 500, "HTTP/1.1 500"}, {store.Url("/maps/77"), 404, "HTTP/1.1 404"},
        {url + "/page", 200, "Not a zip archive"},       {url + "/damaged", 200, "damaged"},
        {url + "/noLevel", 200, "isn't a level file"},   {url + "/cut", 200, " bytes "},
        {url + "/halfAPicture", 200, "damaged"},         {"http://127.0.0.1:1/", 0, "connect"},
    };
    // Inside the loop, url is the complete address of the case and hides the faulty server's base
    // address.
    for (const auto& [url, code, error] : cases) {
        TransferResult result = DownloadMap(url, folder);
        EXPECT_EQ(result.code, code) << url;
        EXPECT_THAT(result.error, HasSubstr(error)) << url;
        EXPECT_EQ(loggedErrors.back(), result.error);
    }
    EXPECT_EQ(ReadFile(folder + "/Level.bin"), "old level");
    EXPECT_EQ(ReadFile(folder + "/ScreenShot.png"), "old picture");
    EXPECT_EQ(std::distance(fs::directory_iterator(folder), fs::directory_iterator()), 2);
    // listen_after_bind returns only once the server is stopped, so joining the thread first would
    // wait forever.
    other.stop();
    thread.join();
}

TEST_F(HttpClientTest, AFailedUploadReportsTheReason) {
    std::string folder = CreateMapFolder("castle", level, kPicture);
    TransferResult refused = UploadMap("http://127.0.0.1:1/", folder);
    EXPECT_THAT(refused.error, HasSubstr("connect"));
    EXPECT_EQ(refused.code, 0);
    // ElementsAre also requires that the failure is logged exactly once.
    EXPECT_THAT(loggedErrors, ElementsAre("www error=" + refused.error + ", url=http://127.0.0.1:1/"));

    EXPECT_EQ(UploadMap(store.Url("/status/503"), folder).code, 503);
    EXPECT_EQ(UploadMap(store.Url("/maps"), folder, "").code, 401);
    EXPECT_THAT(UploadMap("http://example.org/maps", folder).error, HasSubstr("Refused to send a secret"));
    // Without its folder the running store can't save anything. This comes after the other
    // requests to the store, and the last case below fails earlier, at the missing picture.
    fs::remove_all(testFolder / "store");
    EXPECT_EQ(UploadMap(store.Url("/maps"), folder).code, 507) << "the server can't save the map";

    fs::remove(folder + "/ScreenShot.png");
    EXPECT_THAT(UploadMap(store.Url("/maps"), folder).error, HasSubstr("ScreenShot.png"));
}

TEST_F(HttpClientTest, RefusesFoldersOutsideOfTheMapFolders) {
    CreateMapFolder("castle", level, kPicture);
    ASSERT_EQ(UploadMap(store.Url("/maps"), LevelEditor::Utility::get_LocalMapsPath() + "castle").code, 201);
    // The paths with ".." show why they must be resolved first: "a/../b" is just "b" in the test
    // folder, and "a/b/../../../c/d" climbs three levels from "a/b" and ends beside the test
    // folder.
    for (const std::string& path :
         {testFolder.string(), (testFolder / "CustomLevels").string(), (testFolder / "a/../b").string(),
          (testFolder / "a/b/../../../c/d").string(), std::string("/tmp/a/b"), std::string()}) {
        EXPECT_THAT(DownloadMap(store.Url("/maps/1"), path).error, HasSubstr("isn't inside a folder for maps")) << path;
        EXPECT_THAT(UploadMap(store.Url("/maps"), path).error, HasSubstr("isn't inside a folder for maps")) << path;
    }
}

TEST_F(HttpClientTest, SimpleRequestsReturnResponsesWithAnyStatus) {
    std::string text = "no callback";
    RunUntilDone(HttpClient::WebRequest(store.Url("/status/404"), [&](auto body) { text = body->get_text(); }));
    EXPECT_EQ(text, "This status was requested");
    // The added "!" proves that this callback ran, because text already holds the same words from
    // the request before.
    RunUntilDone(
        HttpClient::DownLoadNotice(store.Url("/status/200"), [&](std::string notice) { text = notice + "!"; }));
    EXPECT_EQ(text, "This status was requested!");
    // Without a connection the callback still runs, with an empty notice, and nothing is logged as
    // an error.
    RunUntilDone(HttpClient::DownLoadNotice("http://127.0.0.1:1/", [&](std::string notice) { text = notice; }));
    EXPECT_EQ(text, "");
    EXPECT_THAT(loggedErrors, IsEmpty());
    // An empty callback is allowed, and the routine must still finish.
    RunUntilDone(HttpClient::DownLoadNotice(store.Url("/status/200"), {}));
}

TEST_F(HttpClientTest, StreamsAreCopiedInBlocks) {
    // 5000 bytes fill two blocks of 2048, which is 4096, and leave 904 for the last one.
    std::istringstream input(std::string(5000, 'x'));
    std::vector<size_t> blocks;
    HttpClient::CopyStream(input, [&](std::string_view block) { blocks.push_back(block.size()); });
    EXPECT_THAT(blocks, ElementsAre(2048, 2048, 904));
    EXPECT_THAT(loggedLines, Contains("http client copy stream len=5000"));
}

}  // namespace
}  // namespace brawl
