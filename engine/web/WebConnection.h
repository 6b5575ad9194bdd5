#pragma once

// Internal classes of the web client that use libcurl. Only for use in this folder.

#include <curl/curl.h>

#include <map>
#include <string>

#include "engine/web/WebTransfer.h"

namespace brawl::engine {

/// The parts of a web address. Uses the same parser as the download itself. Otherwise an attacker could write an
/// address that passes a check but is opened in a different way.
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
    bool IsThisComputer() const;
    CURLU* GetCurlHandle() const;

private:
    std::string GetPart(CURLUPart part) const;

    CURLU* handle = nullptr;
};

/// The only accepted certificates of some servers, by host name.
extern std::map<std::string, std::string> certificatesByHost;

struct WebTransfer::Connection {
    Connection();
    ~Connection();
    void AddHeader(const std::string& line);
    void Run(CURLM* client);
    void Stop();

    CURL* easy;
    CURLM* multi = nullptr;  // null if the transfer isn't running
    curl_slist* headers = nullptr;
    WebAddress address;
    char errorText[CURL_ERROR_SIZE] = {};
};

}  // namespace brawl::engine
