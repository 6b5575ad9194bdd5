/*
 * Runs one HTTP transfer at a time and hands its bytes to the download manager. ReceiveBytes
 * collects them as they arrive, and Update empties that buffer and decides between progress,
 * completion and error. A new download cancels the one before it.
 */
#include "game/framework/resources/DownloadAgentHelper.h"

#include <algorithm>
#include <limits>
#include <utility>

#include "engine/web/WebClient.h"
#include "game/framework/boot/Log.h"

namespace brawl::GameRuntime {

void DefaultDownloadAgentHelper::Download(const std::string& uri, std::any) { StartDownload(uri, 0, ""); }

void DefaultDownloadAgentHelper::Download(const std::string& uri, int firstByte, std::any) {
    // A range such as "100-" has no end, so it asks for the rest of the file.
    StartDownload(uri, firstByte, std::to_string(firstByte) + "-");
}

void DefaultDownloadAgentHelper::Download(const std::string& uri, int firstByte, int lastByte, std::any) {
    StartDownload(uri, firstByte, std::to_string(firstByte) + "-" + std::to_string(lastByte));
}

/// Requests a part of a file, for example "100-199", or the whole file if "byteRange" is empty. If the server sends the
/// whole file instead, the bytes before "firstByte" are skipped.
void DefaultDownloadAgentHelper::StartDownload(const std::string& uri, int firstByte, std::string byteRange) {
    if (DownloadAgentHelperUpdate.get_empty() || DownloadAgentHelperComplete.get_empty() ||
        DownloadAgentHelperError.get_empty())
        return Log::Fatal("Download agent helper handler is invalid.");
    Reset();
    bytesToSkip = firstByte;
    request = engine::WebClient::Shared().Start({
        .url = uri,
        .range = std::move(byteRange),
        .onData = [this](std::string_view data) { ReceiveBytes(data); },
        .timeoutSeconds = 0,  // the download manager has its own limit
    });
}

void DefaultDownloadAgentHelper::ReceiveBytes(std::string_view data) {
    // 206 means that the server kept to the range, so nothing is skipped. With 200 and firstByte
    // 100, chunks of 60 bytes lose 60 and then 40, so storing begins inside the second one. Bodies
    // of other answers are dropped.
    if (request->Status() == 206) bytesToSkip = 0;
    if (request->Status() != 206 && request->Status() != 200) return;
    size_t skippedBytes = std::min(size_t(bytesToSkip), data.size());
    bytesToSkip -= int(skippedBytes);
    received += data.substr(skippedBytes);
}

void DefaultDownloadAgentHelper::Update() {
    if (!request) return;
    bool done = request->IsDone();
    // Counts only the bytes kept from this request, without those before firstByte.
    int length =
        int(std::min<int64_t>(std::numeric_limits<int>::max(), last_downloaded_size_ + int64_t(received.size())));
    std::string bytes = std::exchange(received, {});
    if (!done) {
        if (length > std::exchange(last_downloaded_size_, length))
            DownloadAgentHelperUpdate({length, std::move(bytes)});
        return;
    }
    auto finished = std::exchange(request, nullptr);  // prevents that the end is reported twice
    if (!finished->Error().empty() || !finished->Succeeded()) {
        // Hands over the last bytes before the error, so that the manager can keep them for the
        // next try.
        if (!bytes.empty()) DownloadAgentHelperUpdate({length, std::move(bytes)});
        return DownloadAgentHelperError(
            {finished->Error().empty() ? finished->StatusLine() : finished->Error(), finished->Status()});
    }
    DownloadAgentHelperComplete({length, std::move(bytes)});
}

// Cancels without calling a listener. bytesToSkip isn't touched, so StartDownload sets it after
// this call.
void DefaultDownloadAgentHelper::Reset() {
    if (request) request->Cancel();
    request = nullptr;
    received.clear();
    last_downloaded_size_ = 0;
}

void DefaultDownloadAgentHelper::Destroyed() { Reset(); }

}  // namespace brawl::GameRuntime
