#include "game/sdk/TovakitHttp.h"

#include <chrono>
#include <stdexcept>
#include <thread>

#include "engine/console/Log.h"
#include "engine/web/WebClient.h"

namespace brawl::Tovakit {

std::string http::Post(const std::string& url, const std::string& json) {
    engine::WebClient client;
    const auto answer =
        client.Start({.url = url, .method = "POST", .headers = {{"Content-Type", "application/json"}}, .body = json});
    while (!answer->IsDone()) {
        client.Update();
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    if (answer->Status() == 0) {
        engine::Log::Warning("连接服务器失败!");
        throw std::runtime_error(answer->Error());
    }
    return answer->Body();
}

}  // namespace brawl::Tovakit
