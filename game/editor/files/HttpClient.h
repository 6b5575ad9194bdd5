#pragma once

#include <cstdint>
#include <functional>
#include <istream>
#include <memory>
#include <string>
#include <string_view>

#include "engine/scene/Routine.h"
#include "engine/types/Callback.h"

namespace brawl {

/// The body of an HTTP response.
class SCRIPT DownloadHandler {
public:
    explicit DownloadHandler(std::string body);
    SCRIPT const std::string& get_data() const;
    SCRIPT const std::string& get_text() const;

private:
    std::string body;
};

/// Uploads maps to the map server, and downloads or deletes them. Scripts call these functions with the server's
/// address.
///
/// Functions that send a request return a routine, which the caller must start. Most callbacks get an error message and
/// the HTTP status code. The message is empty if the request succeeded. The status code is 0 if the server didn't
/// answer. All status codes except 200 to 299 count as errors.
class SCRIPT HttpClient {
public:
    /// Returns the path of a zip file with the map that was uploaded last.
    SCRIPT static std::string get_LocalTempZipFilePath();

    /// Uploads the level and the picture from a map folder. The third value for the callback is the text of the
    /// response.
    SCRIPT static engine::Routine PostFiles(std::string https_url, std::string mapPath, std::string token,
                                            engine::Callback<std::string, int64_t, std::string> callback);
    /// Downloads a map into a folder. Replaces the map in this folder only if the new one is complete and valid.
    SCRIPT static engine::Routine DownLoadFile(std::string url, std::string path,
                                               engine::Callback<std::string, int64_t> callback);
    SCRIPT static engine::Routine DeleteFile(std::string url, std::string token,
                                             engine::Callback<std::string, int64_t> callback);
    /// Requests a URL. The callback gets the body of the response, which is empty if the server didn't answer.
    SCRIPT static engine::Routine WebRequest(std::string url,
                                             engine::Callback<std::shared_ptr<DownloadHandler>> callback);
    /// Downloads a text for the players. The callback gets an empty text if the server didn't answer.
    SCRIPT static engine::Routine DownLoadNotice(std::string url, engine::Callback<std::string> callback);

    /// Reads all of `input`, and passes it to `output` in blocks of at most 2,048 bytes.
    static void CopyStream(std::istream& input, const std::function<void(std::string_view)>& output);
};

}  // namespace brawl
