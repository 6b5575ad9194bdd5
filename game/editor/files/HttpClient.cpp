/*
 * Moves maps between the player's folders and a web server as zip archives, and fetches plain
 * texts. Each routine starts its request through Send, is suspended until the transfer is done,
 * and then calls its callback once. An upload packs the folder before it sends anything, and a
 * download is checked before it is written. Exceptions from packing and unpacking become error
 * messages for the callback.
 */
#include "game/editor/files/HttpClient.h"

#include <filesystem>
#include <sstream>
#include <stdexcept>

#include "engine/console/Log.h"
#include "engine/render/Picture.h"
#include "engine/scene/Application.h"
#include "engine/store/AtomicFile.h"
#include "engine/store/SafePath.h"
#include "engine/web/WebClient.h"
#include "game/editor/files/LevelFile.h"
#include "game/editor/files/MapPackage.h"
#include "game/editor/files/Utility.h"

namespace brawl {

using engine::Log;
using engine::Routine;
using engine::WebTransfer;
using LevelEditor::Utility;

namespace {

// 10 * 1,048,576 = 10,485,760 bytes. Send sets this limit for every request here, including those
// for texts.
constexpr size_t kMaxPackageBytes = size_t{10} << 20;

using Response = std::shared_ptr<WebTransfer>;

Response Send(engine::WebRequest request) {
    request.maxBodyBytes = kMaxPackageBytes;
    return engine::WebClient::Shared().Start(std::move(request));
}

// The lambda holds its own shared pointer, so the transfer stays alive while the routine waits.
engine::Until UntilFinished(const Response& response) {
    auto isFinished = [response] { return response->IsDone(); };
    return engine::Until{isFinished};
}

/// Returns the error message for a finished request, or an empty text if it succeeded.
std::string GetErrorMessage(const WebTransfer& response) {
    // A server can answer with a failure, such as 404, without a transfer error. Error() is empty
    // then, so the status line becomes the message. Without it, the callers would take the empty
    // text for success.
    if (!response.Error().empty() || response.Succeeded()) return response.Error();
    return response.StatusLine();
}

/// Packs the files of a map folder into a zip archive and returns its bytes. Also stores the archive on the disk.
std::string PackFolder(const std::string& path) {
    // ReadFile throws if one of the files is missing or has more than 4 MiB, its default limit.
    // PostFiles then sends nothing.
    std::filesystem::path folder = Utility::GetValidatedMapFolder(path);
    std::string package = LevelEditor::PackMap({.level = LevelEditor::ReadFile(folder / Utility::binFileName),
                                                .picture = LevelEditor::ReadFile(folder / Utility::pngFileName)});
    engine::ReplaceFile(HttpClient::get_LocalTempZipFilePath(), package);
    return package;
}

/// Unpacks a downloaded map into its folder. A map consists of a level file and a picture. Both are checked before any
/// old file is replaced.
void UnpackMapInto(const std::string& path, const std::string& package) {
    // The folder must be at least two levels below the player's files. Otherwise, a map could overwrite one of the main
    // folders.
    auto folder = engine::ResolvePathBelow(engine::Application::get_persistentPath(),
                                           path.empty() ? path : std::filesystem::absolute(path).string(), 2);
    if (!folder) throw std::runtime_error("\"" + path + "\" isn't inside a folder for maps");
    LevelEditor::MapPackage map = LevelEditor::UnpackMap(package);
    // Decoding is only a check. The result is dropped, and the downloaded bytes are written
    // unchanged.
    engine::Picture::Decode(map.picture, LevelEditor::kMaxPictureSize);  // throws if the picture is damaged

    auto writeFile = [](engine::AtomicFile& file, std::string bytes) {
        std::istringstream stream(std::move(bytes));
        HttpClient::CopyStream(stream, [&](std::string_view block) { file.Write(block); });
        file.Sync();
    };
    Utility::CreateAndFillMapFolder(*folder, [&] {
        engine::AtomicFile picture(*folder / Utility::pngFileName);
        engine::AtomicFile level(*folder / Utility::binFileName);
        writeFile(picture, std::move(map.picture));
        writeFile(level, std::move(map.level));
        // Both files are completely written and synced before the first Commit, so an error while
        // writing, such as a full disk, leaves the old map in place.
        picture.Commit();
        level.Commit();
    });
}

}  // namespace

DownloadHandler::DownloadHandler(std::string body) : body(std::move(body)) {}
const std::string& DownloadHandler::get_data() const { return body; }
const std::string& DownloadHandler::get_text() const { return body; }

std::string HttpClient::get_LocalTempZipFilePath() { return engine::Application::get_persistentPath() + "/tmp.zip"; }

// The parameters are values and not references, because the routine still needs them after it was
// suspended, when the caller's own strings may be gone.
Routine HttpClient::PostFiles(std::string https_url, std::string mapPath, std::string token,
                              engine::Callback<std::string, int64_t, std::string> callback) {
    std::string package, error;
    try {
        package = PackFolder(mapPath);
    } catch (const std::exception& problem) {
        error = problem.what();
    }
    // Stays null if packing failed. The callback then gets status 0 and an empty text along with
    // the message.
    Response response;
    if (error.empty()) {
        response = Send({.url = https_url, .method = "POST", .headers = {{"Authorization", token}}, .body = package});
        co_await UntilFinished(response);
        error = GetErrorMessage(*response);
    }
    // Taken even if the server reported an error, so that the callback can read the server's
    // answer.
    std::string text = response ? response->TakeBody() : std::string();
    if (error.empty()) {
        Log::Info("error:{}, text:{}", error, text);
    } else {
        Log::Error("www error={}, url={}", error, https_url);
    }
    callback(error, response ? response->Status() : 0, text);
}

Routine HttpClient::DownLoadFile(std::string url, std::string path, engine::Callback<std::string, int64_t> callback) {
    Response response = Send({.url = url});
    co_await UntilFinished(response);
    std::string error = GetErrorMessage(*response);
    if (error.empty()) {
        Log::Info("{}", response->Status());
        Log::Warning("下载完成，文件path={}, 大小={}", path, response->Body().size());
        // If unpacking fails, the callback gets a message together with a successful status such
        // as 200. Callers must therefore check the message and not the status.
        try {
            UnpackMapInto(path, response->Body());
        } catch (const std::exception& problem) {
            error = problem.what();
        }
    }
    if (!error.empty()) Log::Error("{}", error);
    callback(error, response->Status());
}

// The header name is in lower case here, but HTTP ignores case in header names, so it means the
// same as in PostFiles.
Routine HttpClient::DeleteFile(std::string url, std::string token, engine::Callback<std::string, int64_t> callback) {
    Response response = Send({.url = url, .method = "DELETE", .headers = {{"authorization", token}}});
    co_await UntilFinished(response);
    std::string error = GetErrorMessage(*response);
    if (!error.empty()) Log::Error("{}", error);
    callback(error, response->Status());
}

// Looks only at Error() and not at the status, so the body of a 404 answer also reaches the
// callback.
Routine HttpClient::WebRequest(std::string url, engine::Callback<std::shared_ptr<DownloadHandler>> callback) {
    Response response = Send({.url = url});
    co_await UntilFinished(response);
    if (!response->Error().empty()) Log::Info("{}", response->Error());
    callback(std::make_shared<DownloadHandler>(response->TakeBody()));
}

Routine HttpClient::DownLoadNotice(std::string url, engine::Callback<std::string> callback) {
    Response response = Send({.url = url});
    co_await UntilFinished(response);
    if (!response->Error().empty()) Log::Info("{}", response->Error());
    std::string text = response->TakeBody();
    callback(text);
    Log::Info("======================== text = {}", text);
}

void HttpClient::CopyStream(std::istream& input, const std::function<void(std::string_view)>& output) {
    char block[2048];
    size_t total = 0;
    // The last read usually fails because it gets less than a full block, so the loop tests the
    // number of bytes and not the stream. 5,000 bytes arrive as 2,048, 2,048 and 904, and the next
    // read gets 0 and ends the loop. The buffer is reused, so `output` must not keep the view.
    while (input.read(block, sizeof(block)), input.gcount() > 0) {
        output({block, size_t(input.gcount())});
        total += size_t(input.gcount());
    }
    Log::Warning("http client copy stream len={}", total);
}

}  // namespace brawl
