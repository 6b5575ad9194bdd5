/*
 * Checks a request, configures libcurl for it, and collects the answer. A refused request is done
 * right after construction, with an error and without a connection. Otherwise libcurl passes the
 * answer to `ReceiveHeader` and `TryReceiveData` while the transfer runs, and `Finish` records the
 * result. An error that was stored while data arrived takes priority over libcurl's own message.
 */
#include "engine/web/WebTransfer.h"

#include <algorithm>

#include "engine/web/WebConnection.h"

namespace brawl::engine {

namespace {

bool EqualsIgnoringCase(std::string_view a, std::string_view b) {
    // Changes only ASCII letters, so the result doesn't depend on the system's language.
    auto lower = [](char c) { return c >= 'A' && c <= 'Z' ? char(c + 32) : c; };
    return std::ranges::equal(a, b, {}, lower, lower);
}

std::string_view Trim(std::string_view text) {
    constexpr std::string_view kSpaces = " \t\r\n";
    size_t first = text.find_first_not_of(kSpaces);
    // Without this check, substr would throw for a text that is empty or has only spaces.
    if (first == std::string_view::npos) return {};
    return text.substr(first, text.find_last_not_of(kSpaces) - first + 1);
}

bool HasHeader(const WebRequest& request, std::string_view name) {
    return std::ranges::any_of(request.headers,
                               [&](const auto& header) { return EqualsIgnoringCase(header.first, name); });
}

// The names match in any case, so "cookie" counts, too.
bool CarriesSecrets(const WebRequest& request) {
    return HasHeader(request, "Authorization") || HasHeader(request, "Cookie");
}

// A line break would start another header line in the request. A zero byte would cut the line
// short, because `AddHeader` passes it on as a C string.
bool IsValidHeader(const std::pair<std::string, std::string>& header) {
    // The length is given because the text contains a zero byte. Without it, the view would end
    // after "\r\n".
    constexpr std::string_view kForbiddenCharacters("\r\n\0", 3);
    return !header.first.empty() && header.first.find_first_of(kForbiddenCharacters) == std::string::npos &&
           header.second.find_first_of(kForbiddenCharacters) == std::string::npos;
}

}  // namespace

// libcurl gets pointers to this object and to the body of the stored request, so both must stay in
// place while the transfer runs.
WebTransfer::WebTransfer(WebRequest request, Callback onDone) : request(std::move(request)), onDone(std::move(onDone)) {
    SetUpCurl();
}

// Defined here because the header only declares Connection, and unique_ptr needs the complete type
// to delete it.
WebTransfer::~WebTransfer() = default;

// All checks come before the connection is created, so a refused request never reaches libcurl.
// The order of the options matters where libcurl keeps a pointer instead of a copy.
void WebTransfer::SetUpCurl() {
    WebAddress address(request.url);
    if (!address.IsValid()) return Fail("Invalid web address: " + request.url);
    if (address.Scheme() == "file" ? !request.allowLocalFiles
                                   : address.Scheme() != "http" && address.Scheme() != "https") {
        return Fail("Refused to open " + request.url + ": only http and https addresses are allowed");
    }
    if (CarriesSecrets(request) && request.acceptAnyCertificate)
        return Fail("Refused to send a secret, because the server's certificate isn't checked");
    if (CarriesSecrets(request) && address.Scheme() != "https" && !address.IsThisComputer()) {
        return Fail("Refused to send a secret over an unencrypted connection to " + address.Host());
    }
    if (!std::ranges::all_of(request.headers, IsValidHeader)) return Fail("A request header contains a line break");

    connection = std::make_unique<Connection>();
    CURL* curl = connection->easy;
    // Lets code that only has the curl handle find this transfer.
    curl_easy_setopt(curl, CURLOPT_PRIVATE, this);
    curl_easy_setopt(curl, CURLOPT_CURLU, address.GetCurlHandle());
    // libcurl keeps using the URL handle that was set above. The move gives its ownership to the
    // connection without changing the pointer, so it lives as long as the transfer.
    connection->address = std::move(address);
    const auto known = certificatesByHost.find(connection->address.Host());
    // Don't use the player's proxy for servers on this computer or of a friend, because it often can't reach them. A
    // friend's server has a stored certificate. Before this is stored, the game accepts any certificate.
    const bool isFriendsServer = known != certificatesByHost.end() || request.acceptAnyCertificate;
    if (connection->address.IsThisComputer() || isFriendsServer) curl_easy_setopt(curl, CURLOPT_NOPROXY, "*");
    curl_easy_setopt(curl, CURLOPT_PROTOCOLS_STR, request.allowLocalFiles ? "http,https,file" : "http,https");
    // A redirect can't lead to a local file, even if the request itself may open one.
    curl_easy_setopt(curl, CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
    if (known != certificatesByHost.end()) {
        // libcurl copies the certificate, so the map may change later.
        curl_blob certificate{known->second.data(), known->second.size(), CURL_BLOB_COPY};
        curl_easy_setopt(curl, CURLOPT_CAINFO_BLOB, &certificate);
        // Don't accept certificates from known authorities for this host.
        curl_easy_setopt(curl, CURLOPT_CAPATH, nullptr);
        // The name in the certificate may differ from the host, because here the stored
        // certificate itself identifies the server.
        curl_easy_setopt(curl, CURLOPT_SSL_VERIFYHOST, 0L);
    }
    if (request.acceptAnyCertificate) {
        curl_easy_setopt(curl, CURLOPT_SSL_VERIFYPEER, 0L);
        curl_easy_setopt(curl, CURLOPT_SSL_VERIFYHOST, 0L);
    }
    // Keeps libcurl from using signals, which would affect the whole process and its other
    // threads.
    curl_easy_setopt(curl, CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(curl, CURLOPT_QUICK_EXIT, 1L);  // cancelling doesn't wait for a name server that doesn't answer
    curl_easy_setopt(curl, CURLOPT_ERRORBUFFER, connection->errorText);
    curl_easy_setopt(curl, CURLOPT_CONNECTTIMEOUT, long(request.timeoutSeconds));
    // Only a stalled transfer fails, not a long one: with a timeout of 30, it ends after 30
    // seconds at less than 1 byte per second.
    curl_easy_setopt(curl, CURLOPT_LOW_SPEED_LIMIT, 1L);
    curl_easy_setopt(curl, CURLOPT_LOW_SPEED_TIME, long(request.timeoutSeconds));
    // 256 KiB, because the buffer is only emptied once per frame.
    curl_easy_setopt(curl, CURLOPT_BUFFERSIZE, 256L << 10);
    curl_easy_setopt(curl, CURLOPT_UPLOAD_BUFFERSIZE, 256L << 10);

    if (request.method == "GET") {
        // Follow redirects only for GET. If the answer to an upload is a redirect, the server hasn't stored the data.
        curl_easy_setopt(curl, CURLOPT_FOLLOWLOCATION, 1L);
        curl_easy_setopt(curl, CURLOPT_MAXREDIRS, 10L);
    } else {
        if (request.method == "POST" || request.method == "PUT") {
            // Also used for PUT, because it makes libcurl send the body from memory.
            // CURLOPT_CUSTOMREQUEST below then puts the real method into the request.
            curl_easy_setopt(curl, CURLOPT_POST, 1L);
            // With an explicit size, the body may contain zero bytes. libcurl doesn't copy the
            // data, so `request.body` must not change during the transfer.
            curl_easy_setopt(curl, CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(request.body.size()));
            curl_easy_setopt(curl, CURLOPT_POSTFIELDS, request.body.data());
            connection->AddHeader("Expect:");  // sends the body immediately, without waiting for "100 Continue"
            // Otherwise libcurl would declare the body to be form data.
            if (!HasHeader(request, "Content-Type")) connection->AddHeader("Content-Type: application/octet-stream");
        }
        // The method name alone isn't enough: libcurl would wait for a body that the answer to
        // HEAD never has.
        if (request.method == "HEAD") curl_easy_setopt(curl, CURLOPT_NOBODY, 1L);
        curl_easy_setopt(curl, CURLOPT_CUSTOMREQUEST, request.method.c_str());
    }
    // A server that supports ranges answers with 206, and one that ignores them sends everything
    // with 200. `Succeeded` accepts both, so a caller that resumes a download has to check
    // `Status`.
    if (!request.range.empty()) curl_easy_setopt(curl, CURLOPT_RANGE, request.range.c_str());
    for (const auto& [name, value] : request.headers) {
        // libcurl expects "Name;" for a header without a value.
        connection->AddHeader(value.empty() ? name + ";" : name + ": " + value);
    }
    // Comes after the last `AddHeader`, because the first one changes `headers` from null to the
    // start of the list. libcurl doesn't copy the list.
    curl_easy_setopt(curl, CURLOPT_HTTPHEADER, connection->headers);

    curl_easy_setopt(curl, CURLOPT_WRITEDATA, this);
    // The plus sign turns the lambda into a plain function pointer, which a C function with
    // variable arguments needs. The unnamed size is always 1, so the next parameter is the number
    // of bytes.
    curl_easy_setopt(
        curl, CURLOPT_WRITEFUNCTION, +[](char* data, size_t, size_t size, void* self) -> size_t {
            return static_cast<WebTransfer*>(self)->TryReceiveData({data, size}) ? size : CURL_WRITEFUNC_ERROR;
        });
    curl_easy_setopt(curl, CURLOPT_HEADERDATA, this);
    curl_easy_setopt(
        curl, CURLOPT_HEADERFUNCTION, +[](char* data, size_t, size_t size, void* self) -> size_t {
            static_cast<WebTransfer*>(self)->ReceiveHeader({data, size});
            return size;
        });
}

// Returning false makes libcurl end the transfer with a write error. `bytesReceived` also counts
// data that goes to `onData` and isn't stored.
bool WebTransfer::TryReceiveData(std::string_view data) {
    if (done) return false;  // the transfer was cancelled while data was arriving
    bytesReceived += data.size();
    if (request.onData) {
        // An exception must not pass through libcurl's C code, so its text becomes the error of
        // the transfer.
        try {
            request.onData(data);
            return true;
        } catch (const std::exception& problem) {
            error = problem.what();
            return false;
        }
    }
    // Subtracts instead of adding, so the sum can't overflow. With a limit of 1000 and 900 bytes
    // stored, 100 more fit, but 101 end the transfer.
    if (data.size() > request.maxBodyBytes - body.size()) {
        error = "The answer is larger than " + std::to_string(request.maxBodyBytes) + " bytes";
        return false;
    }
    body.append(data);
    return true;
}

void WebTransfer::ReceiveHeader(std::string_view line) {
    if (line.starts_with("HTTP/")) {  // after a redirect, the headers of the new answer replace the old ones
        headers.clear();
        statusLine = Trim(line);
        long code = 0;
        curl_easy_getinfo(connection->easy, CURLINFO_RESPONSE_CODE, &code);
        status = int(code);
        return;
    }
    size_t colon = line.find(':');
    if (colon != std::string_view::npos)
        headers.emplace_back(Trim(line.substr(0, colon)), Trim(line.substr(colon + 1)));
}

void WebTransfer::Finish(int curlResult) {
    done = true;
    hasUnexpectedCertificate = curlResult == CURLE_PEER_FAILED_VERIFICATION;
    if (curlResult == CURLE_OK) {
        // A local file has no HTTP status. 200 lets `Succeeded` treat it like a page.
        if (connection->address.Scheme() == "file") status = 200;
    } else if (error.empty()) {
        // Keeps a message from `TryReceiveData`, because libcurl would only report a write error.
        // If libcurl wrote no details, the general text for the code is used.
        error = connection->errorText[0] ? connection->errorText : curl_easy_strerror(CURLcode(curlResult));
    }
}

// Works without a connection and doesn't call the callback.
void WebTransfer::Fail(std::string reason) {
    error = std::move(reason);
    done = true;
}

const WebRequest& WebTransfer::Request() const { return request; }
bool WebTransfer::IsDone() const { return done; }
bool WebTransfer::Succeeded() const { return done && error.empty() && status >= 200 && status <= 299; }
const std::string& WebTransfer::Error() const { return error; }
bool WebTransfer::HasUnexpectedCertificate() const { return hasUnexpectedCertificate; }
int WebTransfer::Status() const { return status; }
const std::string& WebTransfer::StatusLine() const { return statusLine; }
const std::string& WebTransfer::Body() const { return body; }
// Moves the text out without copying it, so don't rely on `Body` afterwards.
std::string WebTransfer::TakeBody() { return std::move(body); }
uint64_t WebTransfer::BytesReceived() const { return bytesReceived; }

// If a header occurs several times, this returns the first. The view points into `headers`, so it
// becomes invalid when a redirect's new answer clears them or the transfer is destroyed.
std::string_view WebTransfer::Header(std::string_view name) const {
    auto found =
        std::ranges::find_if(headers, [&](const auto& header) { return EqualsIgnoringCase(header.first, name); });
    return found == headers.end() ? std::string_view() : std::string_view(found->second);
}

uint64_t WebTransfer::BytesExpected() const {
    curl_off_t length = -1;
    // libcurl reports -1 for an unknown size. A refused request has no connection, and `length`
    // keeps its -1. Both give 0.
    if (connection) curl_easy_getinfo(connection->easy, CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &length);
    return length < 0 ? 0 : uint64_t(length);
}

uint64_t WebTransfer::BytesSent() const {
    curl_off_t sent = 0;
    if (connection) curl_easy_getinfo(connection->easy, CURLINFO_SIZE_UPLOAD_T, &sent);
    return uint64_t(sent);
}

void WebTransfer::Cancel() {
    // Also drops the callback of a transfer that is already done, but keeps its result. For a
    // running one, `done` makes `TryReceiveData` reject the next data.
    onDone = {};
    if (!done) Fail("Cancelled");
}

}  // namespace brawl::engine
