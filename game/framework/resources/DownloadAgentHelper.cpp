#include "game/framework/resources/DownloadAgentHelper.h"

#include <algorithm>
#include <limits>
#include <utility>

#include "engine/web/WebClient.h"
#include "game/framework/boot/Log.h"

namespace brawl::GameRuntime {

void DefaultDownloadAgentHelper::Download(const std::string& uri, std::any) { Begin(uri, 0, ""); }

void DefaultDownloadAgentHelper::Download(const std::string& uri, int from, std::any) {
    Begin(uri, from, std::to_string(from) + "-");
}

void DefaultDownloadAgentHelper::Download(const std::string& uri, int from, int to, std::any) {
    Begin(uri, from, std::to_string(from) + "-" + std::to_string(to));
}

void DefaultDownloadAgentHelper::Begin(const std::string& uri, int from, std::string range) {
    if (DownloadAgentHelperUpdate.get_empty() || DownloadAgentHelperComplete.get_empty() ||
        DownloadAgentHelperError.get_empty())
        return Log::Fatal("Download agent helper handler is invalid.");
    Reset();
    skip = from;
    request = engine::WebClient::Shared().Start(
        {.url = uri, .range = std::move(range), .onData = [this](std::string_view data) { Receive(data); }});
}

void DefaultDownloadAgentHelper::Receive(std::string_view data) {
    if (request->Status() == 206) skip = 0;
    if (request->Status() != 206 && request->Status() != 200) return;
    size_t unwanted = std::min(size_t(skip), data.size());
    skip -= int(unwanted);
    received += data.substr(unwanted);
}

void DefaultDownloadAgentHelper::Update() {
    if (!request) return;
    bool done = request->IsDone();
    int length =
        int(std::min<int64_t>(std::numeric_limits<int>::max(), last_downloaded_size_ + int64_t(received.size())));
    std::string bytes = std::exchange(received, {});
    if (!done) {
        if (length > std::exchange(last_downloaded_size_, length))
            DownloadAgentHelperUpdate({length, std::move(bytes)});
        return;
    }
    auto answer = std::exchange(request, nullptr);  // the end of the download is reported only once
    if (!answer->Error().empty() || !answer->Succeeded()) {
        if (!bytes.empty()) DownloadAgentHelperUpdate({length, std::move(bytes)});
        return DownloadAgentHelperError({answer->Error().empty() ? answer->StatusLine() : answer->Error()});
    }
    DownloadAgentHelperComplete({length, std::move(bytes)});
}

void DefaultDownloadAgentHelper::Reset() {
    if (request) request->Cancel();
    request = nullptr;
    received.clear();
    last_downloaded_size_ = 0;
}

void DefaultDownloadAgentHelper::Destroyed() { Reset(); }

}  // namespace brawl::GameRuntime
