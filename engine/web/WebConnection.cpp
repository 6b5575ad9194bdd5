/*
 * Wraps libcurl's handles in classes that free them. A WebAddress owns a parsed URL, and an
 * invalid one has a null handle, so its parts are empty. A Connection owns the easy handle, the
 * header list and the address of one transfer. `Run` adds it to a multi handle, and `Stop` or the
 * destructor takes it out again.
 */
#include "engine/web/WebConnection.h"

#include <arpa/inet.h>

#include <new>
#include <utility>

namespace brawl::engine {

WebAddress::WebAddress(const std::string& url) : handle(curl_url()) {
    if (!handle) throw std::bad_alloc();
    // c_str() ends at the first zero byte, so libcurl would parse only the text before it. An
    // address without a scheme, such as "example.org/map", is invalid, too.
    if (url.find('\0') != std::string::npos || curl_url_set(handle, CURLUPART_URL, url.c_str(), 0) != CURLUE_OK) {
        curl_url_cleanup(std::exchange(handle, nullptr));
    }
}

WebAddress::WebAddress(WebAddress&& other) noexcept : handle(std::exchange(other.handle, nullptr)) {}

WebAddress& WebAddress::operator=(WebAddress&& other) noexcept {
    std::swap(handle, other.handle);
    return *this;
}

WebAddress::~WebAddress() { curl_url_cleanup(handle); }

bool WebAddress::IsValid() const { return handle != nullptr; }
std::string WebAddress::Scheme() const { return GetPart(CURLUPART_SCHEME); }
std::string WebAddress::Host() const { return GetPart(CURLUPART_HOST); }
CURLU* WebAddress::GetCurlHandle() const { return handle; }

bool WebAddress::IsThisComputer() const {
    std::string host = Host();
    in_addr address{};
    if (inet_pton(AF_INET, host.c_str(), &address) == 1) return (ntohl(address.s_addr) >> 24) == 127;
    return host == "localhost" || host == "[::1]";
}

std::string WebAddress::GetPart(CURLUPart part) const {
    char* text = nullptr;
    if (!handle || curl_url_get(handle, part, &text, 0) != CURLUE_OK) return {};
    std::string result = text;
    curl_free(text);
    return result;
}

WebTransfer::Connection::Connection() : easy(curl_easy_init()) {
    if (!easy) throw std::bad_alloc();
}

WebTransfer::Connection::~Connection() {
    // The easy handle must leave the multi handle before it is freed. The header list is freed
    // last, because the easy handle refers to it.
    Stop();
    curl_easy_cleanup(easy);
    curl_slist_free_all(headers);
}

void WebTransfer::Connection::Run(CURLM* client) {
    multi = client;
    curl_multi_add_handle(multi, easy);
}

void WebTransfer::Connection::Stop() {
    // Clears `multi` first, so a second call, such as the one in the destructor, does nothing.
    if (multi) curl_multi_remove_handle(std::exchange(multi, nullptr), easy);
}

void WebTransfer::Connection::AddHeader(const std::string& line) {
    curl_slist* longer = curl_slist_append(headers, line.c_str());
    // On failure the old list is still in `headers`, and the destructor frees it.
    if (!longer) throw std::bad_alloc();
    headers = longer;
}

}  // namespace brawl::engine
