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

/// The body of an answer.
class SCRIPT DownloadHandler {
public:
    explicit DownloadHandler(std::string body);
    SCRIPT const std::string& get_data() const;
    SCRIPT const std::string& get_text() const;

private:
    std::string body;
};

/// Sends maps to the map server and fetches them, on request of the scripts, which know its addresses.
///
/// Every operation is a routine that does nothing until it is started. Callbacks get an error text, empty when all went
/// well, and the server's status code, 0 when it never answered. A status that isn't a success is an error too.
class SCRIPT HttpClient {
public:
    /// The last package that was sent stays here.
    SCRIPT static std::string get_LocalTempZipFilePath();

    /// Sends the two files of a map folder. The third value is the server's answer.
    SCRIPT static engine::Routine PostFiles(std::string https_url, std::string map_path, std::string token,
                                            engine::Callback<std::string, int64_t, std::string> callback);
    /// Fetches a map into a folder, whose old map is replaced only by a whole and sound new one.
    SCRIPT static engine::Routine DownLoadFile(std::string url, std::string path,
                                               engine::Callback<std::string, int64_t> callback);
    SCRIPT static engine::Routine DeleteFile(std::string url, std::string token,
                                             engine::Callback<std::string, int64_t> callback);
    SCRIPT static engine::Routine WebRequest(std::string url,
                                             engine::Callback<std::shared_ptr<DownloadHandler>> callback);
    SCRIPT static engine::Routine DownLoadNotice(std::string url, engine::Callback<std::string> callback);

    /// Copies in blocks of at most 2,048 bytes.
    static void CopyStream(std::istream& input, const std::function<void(std::string_view)>& output);
};

}  // namespace brawl
