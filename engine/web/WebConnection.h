#pragma once

// What the web client keeps of libcurl for each transfer; not for use outside this folder.

#include <curl/curl.h>

#include <map>
#include <string>

#include "engine/web/WebTransfer.h"

namespace brawl::engine {

/// An address taken apart by the same code that will open it, so that a check can't be talked round.
class WebAddress {
public:
    WebAddress() = default;
    explicit WebAddress(const std::string& url);
    WebAddress(WebAddress&& other) noexcept;
    WebAddress& operator=(WebAddress&& other) noexcept;
    ~WebAddress();

    bool IsValid() const;
    std::string Scheme() const;
    std::string Host() const;
    bool IsThisMachine() const;
    CURLU* Handle() const;

private:
    std::string Part(CURLUPart part) const;

    CURLU* handle = nullptr;
};

/// Of the hosts that WebClient::Know was told of, by name.
extern std::map<std::string, std::string> knownCertificates;

struct WebTransfer::Connection {
    Connection();
    ~Connection();
    void AddHeader(const std::string& line);
    void Run(CURLM* client);
    void Stop();

    CURL* easy;
    CURLM* multi = nullptr;  // while it runs
    curl_slist* headers = nullptr;
    WebAddress address;
    char errorText[CURL_ERROR_SIZE] = {};
};

}  // namespace brawl::engine
