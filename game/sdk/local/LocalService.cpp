#include "game/sdk/local/LocalService.h"

#include <sodium.h>

#include <exception>
#include <nlohmann/json.hpp>
#include <utility>

#include "engine/store/Json.h"
#include "engine/store/Settings.h"
#include "engine/web/WebClient.h"

namespace brawl {

using engine::Settings;

std::string LocalService::token;

void LocalService::Ask(const std::string& method, const std::string& path, const nlohmann::json& request, Done done) {
    engine::WebRequest question{.url = Settings::GetString("SdkService", "http://127.0.0.1:8091") + path,
                                .method = method};
    if (method != "GET") question.body = request.dump();
    if (!token.empty()) question.headers.emplace_back("Authorization", token);
    engine::WebClient::Shared().Start(std::move(question), [done = std::move(done)](engine::WebTransfer& answer) {
        nlohmann::json json;
        try {
            json = engine::ReadJson(answer.Body());
        } catch (const std::exception&) {
        }
        if (done) done(json.is_structured() ? answer.Status() : 0, json);
    });
}

std::string LocalService::GetDevice() {
    std::string device = Settings::GetString("SdkDevice");
    if (!device.empty()) return device;
    unsigned char bytes[16];
    randombytes_buf(bytes, sizeof bytes);
    device.resize(2 * sizeof bytes + 1);
    sodium_bin2hex(device.data(), device.size(), bytes, sizeof bytes);
    device.pop_back();
    Settings::SetString("SdkDevice", device);
    Settings::Save();
    return device;
}

}  // namespace brawl
