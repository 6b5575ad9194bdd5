#include "engine/web/WebClient.h"

#include <new>

#include "engine/web/WebConnection.h"

namespace brawl::engine {

std::map<std::string, std::string> certificatesByHost;

void WebClient::AcceptOnlyCertificate(const std::string& host, const std::string& certificate) {
    certificatesByHost[host] = certificate;
}

WebClient::WebClient() {
    static const CURLcode ready = curl_global_init(CURL_GLOBAL_DEFAULT);
    multi = ready == CURLE_OK ? curl_multi_init() : nullptr;
    if (!multi) throw std::bad_alloc();
}

WebClient::~WebClient() {
    for (auto& transfer : transfers) {
        transfer->Cancel();
        if (transfer->connection) transfer->connection->Stop();
    }
    curl_multi_cleanup(multi);
}

WebClient& WebClient::Shared() {
    static WebClient client;
    return client;
}

std::shared_ptr<WebTransfer> WebClient::Start(WebRequest request, WebTransfer::Callback onDone) {
    std::shared_ptr<WebTransfer> transfer(new WebTransfer(std::move(request), std::move(onDone)));
    if (!transfer->done) transfer->connection->Run(multi);
    transfers.push_back(transfer);
    return transfer;
}

void WebClient::Update() {
    int runningCount = 0;
    curl_multi_perform(multi, &runningCount);

    int messagesLeft = 0;
    while (CURLMsg* message = curl_multi_info_read(multi, &messagesLeft)) {
        if (message->msg != CURLMSG_DONE) continue;
        WebTransfer* transfer = nullptr;
        curl_easy_getinfo(message->easy_handle, CURLINFO_PRIVATE, &transfer);
        transfer->Finish(message->data.result);
    }
    RunCallbacksOfFinishedTransfers();
}

void WebClient::RunCallbacksOfFinishedTransfers() {
    // Callbacks may start and cancel transfers. New transfers are added to the end of the list and finish in the next
    // update. If a callback throws, the remaining callbacks are also called in the next update.
    size_t next = 0;
    for (size_t remaining = transfers.size(); remaining > 0; remaining--) {
        if (!transfers[next]->done) {
            next++;
            continue;
        }
        std::shared_ptr<WebTransfer> transfer = transfers[next];
        transfers.erase(transfers.begin() + long(next));
        if (transfer->connection) transfer->connection->Stop();
        if (auto onDone = std::exchange(transfer->onDone, {})) onDone(*transfer);
    }
}

}  // namespace brawl::engine
