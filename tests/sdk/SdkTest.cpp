/*
 * Tests how the game talks to its SDK: answers that become script calls, records and their JSON
 * form, masking of logs, secrets, tokens, error reports, HTTP requests and declared Java classes.
 * The fixture SdkTest replaces the script side with Lua functions that only write down their names
 * and arguments. A test posts an answer as a message, runs one frame and compares the recorded
 * text. Settings, products, the Lua environment and the login token are shared by the whole
 * process, so the order of steps matters and several tests clean up after themselves.
 */
#include <gmock/gmock.h>
#include <httplib.h>

#include <nlohmann/json.hpp>
#include <thread>

#include "engine/console/Log.h"
#include "engine/scene/Application.h"
#include "engine/scene/Loop.h"
#include "engine/scene/Message.h"
#include "engine/script/Lua.h"
#include "engine/store/Json.h"
#include "engine/store/Settings.h"
#include "game/Engine.h"
#include "game/framework/lua/LuaBehaviour.h"
#include "game/netplay/wire/Cly2SvoRpc.h"
#include "game/sdk/DeviceInfo.h"
#include "game/sdk/Faultwren.h"
#include "game/sdk/JavaClass.h"
#include "game/sdk/SdkV3d.h"
#include "game/sdk/SdkV3dCallbackMessage.h"
#include "game/sdk/StrictJson.h"
#include "game/sdk/TovakitHttp.h"
#include "game/sdk/local/LocalService.h"
#include "game/sdk/manager/SDKManager.h"
#include "game/sdk/records/QoOrderInfo.h"
#include "game/sdk/records/SocialRecords.h"
#include "servers/sdk/AccountToken.h"
#include "tests/TemporaryFolder.h"

using namespace brawl;
using namespace brawl::Tovakit::Ventrel3d;
using engine::ReadJson;
using testing::HasSubstr;
using testing::Not;

namespace {

/// Each test starts scripts that store the names of their called functions in the Lua variable "calledFunctions".
class SdkTest : public testing::Test {
protected:
    SdkTest() {
        LuaBehaviour::SetLuaEnv(&scripts);
        // The number given to Table is the position of the first argument to record. With 2, the
        // first argument is left out; with 1, all are written. An object with a nickname is
        // recorded as that nickname, other objects and tables by their length, so a call looks
        // like "OnQueryFriendListCall 7 list of 2; ".
        scripts.Run(R"(
            calledFunctions = ""
            local function Text(value)
                if type(value) == "userdata" and value.nickname then return value.nickname end
                if type(value) == "userdata" or type(value) == "table" then return "list of " .. #value end
                return tostring(value)
            end
            local function Table(first, ...)
                local functions = {}
                for _, name in ipairs {...} do
                    functions[name] = function(...)
                        calledFunctions = calledFunctions .. name
                        for i = first, select("#", ...) do calledFunctions = calledFunctions .. " " .. Text((select(i, ...))) end
                        calledFunctions = calledFunctions .. "; "
                    end
                end
                return functions
            end
            SDKCallbackManager = Table(2, "SDKCallback_FinishInit", "SDKCallback_LoginDone", "SDKCallback_LoginOutDone",
                                       "SDKCallback_GetAutoLoginValue")
            CSharpCallLuaManager = Table(2, "QuestionCallBack")
            cly2svo = Table(2, "OnPaySuccess")
            CSCallback = Table(1, "OnOrderCheckResultCall", "OnQueryFriendListCall", "OnQueryFriendListInGameCall",
                               "OnQueryAvailablesInviteesCall", "OnQueryMyAccountCall", "OnShareResultCall",
                               "OnProtocolFinishCall", "OnQuerySkuDetailsFinished", "OnAdEvent", "genToken", "gmDestroy")
        )");
        Cly2SvoRpc::get_Instance().Init();
        const auto manager = SDKManager::get_Instance()->get_object();
        // The manager can outlive a single test, so the component is added only if it is missing.
        // A second one could handle the same answer again and double the recorded calls.
        if (!manager->GetComponent<SdkV3dCallbackMessage>()) manager->AddComponent<SdkV3dCallbackMessage>();
    }
    // The environment is set as a pointer to a member of this fixture. It must be cleared here,
    // because the member is destroyed right after this body.
    ~SdkTest() override { LuaBehaviour::SetLuaEnv(nullptr); }

    /// Sends an answer of the SDK to the game, and returns the calls of script functions that it causes.
    std::string SendAnswerAndGetCalls(const std::string& json) {
        // Emptying the variable first keeps calls of earlier answers out of the result. The frame
        // has to run before the variable is read, so that the posted message has been handled by
        // then.
        scripts.Run("calledFunctions = ''");
        engine::Message::Post("SDKManager", "OnSdkMsgCallback", json);
        engine::Loop::RunFrame();
        return scripts.get_globals().Get<std::string>("calledFunctions");
    }

    engine::Lua scripts;
};

// The additional fields are inserted directly after the number of the status and inside "data", so
// they must begin with a comma, as in ", \"signature\": null". The count is deliberately a text,
// "3", which the records must read as a number.
std::string CreateOrderAnswer(OrderStatus orderStatus, const std::string& moreFields = "") {
    return R"({"callbackType": "OnOrderCheck", "code": 0, "data": {"orderId": "o1", "sdkOrderId": "", "pid": "hat",
               "orderDesc": "", "orderErrReason": "why", "orderEtc": "", "productCurrentPrice": 0.5, "productCount": "3",
               "orderStatus": )" +
           std::to_string(static_cast<int>(orderStatus)) + moreFields + "}}";
}

}  // namespace

TEST_F(SdkTest, AllKindsOfAnswersArePassedToTheScripts) {
    // The data is inserted as it stands, so it must be a complete JSON value: a text needs its own
    // quotes, while null, true and 3 have none. The code 7 should reappear in those script calls
    // that pass it on.
    const auto plain = [](const char* type, const char* data) {
        return std::string(R"({"code": 7, "callbackType": ")") + type + R"(", "data": )" + data + "}";
    };
    // This is a JSON list inside a JSON string, so it has to be parsed a second time. The empty
    // second account still counts, hence "list of 2".
    const std::string accounts = R"("[{\"nickname\": \"Bo\", \"inGame\": \"TRUE\"}, {}]")";
    // An empty expectation means that no recorded function may be called. Type names are
    // case-sensitive: "onLogoutDone" reaches the scripts, but "OnLogoutDone" doesn't. For OnShare,
    // null data means false and an empty text means true. The field "methodId" selects the
    // function for OnExtendFuncCall. Orders that are being checked or were accepted also cause
    // OnPaySuccess, but an order with a check error doesn't.
    const std::pair<std::string, const char*> cases[] = {
        {plain("OnFinishInit", R"("ready")"), "SDKCallback_FinishInit 7 ready; "},
        {plain("OnLoginDone", R"("in")"), "SDKCallback_LoginDone 7 in; "},
        {plain("onLogoutDone", R"("out")"), "SDKCallback_LoginOutDone 7 out; "},
        {plain("OnLogoutDone", R"("out")"), ""},
        {plain("OnLeaveSdk", R"("")"), ""},
        {plain("OnContinue", R"("")"), ""},
        {plain("OnQueryFriendList", accounts.c_str()), "OnQueryFriendListCall 7 list of 2; "},
        {plain("OnQueryFriendListInGame", accounts.c_str()), "OnQueryFriendListInGameCall 7 list of 2; "},
        {plain("OnQueryAvailablesInvitees", R"("[]")"), "OnQueryAvailablesInviteesCall 7 list of 0; "},
        {plain("OnQueryMyAccount", R"("{\"nickname\": \"Ada\"}")"), "OnQueryMyAccountCall 7 Ada; "},
        {plain("OnApplyFriend", "1"), ""},
        {plain("OnIsDarenUpdated", "true"), ""},
        {plain("OnQueryRank", "null"), ""},
        {plain("OnShare", "null"), "OnShareResultCall 7 false; "},
        {plain("OnShare", R"("")"), "OnShareResultCall 7 true; "},
        {plain("OnWebViewNativeCall", R"("{\"action\": \"finish\"}")"), "QuestionCallBack true; "},
        {plain("OnProtocolFinish", "3"), "OnProtocolFinishCall 7 3; "},
        {plain("OnQuerySkuDetails", R"("[]")"), "OnQuerySkuDetailsFinished []; "},
        {plain("OnAdEvent", R"("")"), ""},
        {plain("OnExtendFuncCall", R"("{\"methodId\": \"onAdClosed\"}")"), R"(OnAdEvent {"methodId": "onAdClosed"}; )"},
        {plain("OnExtendFuncCall", R"("{\"methodId\": \"genToken\"}")"), R"(genToken {"methodId": "genToken"}; )"},
        {plain("OnExtendFuncCall", R"("{\"methodId\": \"onWebClose\"}")"), R"(gmDestroy {"methodId": "onWebClose"}; )"},
        {plain("OnExtendFuncCall", R"("{\"methodId\": \"shouldAutoLogin\", \"result\": true}")"),
         "SDKCallback_GetAutoLoginValue; "},
        {CreateOrderAnswer(OrderStatus::OS_SDK_CHECKING), "OnOrderCheckResultCall 0 1 why; OnPaySuccess 0; "},
        {CreateOrderAnswer(OrderStatus::OS_SDK_CHECK_OK), "OnOrderCheckResultCall 0 2 why; OnPaySuccess 0; "},
        {CreateOrderAnswer(OrderStatus::OS_SDK_CHECK_ERR), "OnOrderCheckResultCall 0 3 why; "},
    };
    for (const auto& [answer, calledFunctions] : cases)
        EXPECT_EQ(SendAnswerAndGetCalls(answer), calledFunctions) << answer;

    // The effect of this answer is visible in DeviceInfo and not in the recorded calls, so the
    // returned text is ignored.
    SendAnswerAndGetCalls(plain("OnExtendFuncCall", R"("{\"methodId\": \"getCutoutInfo\", \"hasCutout\": true}")"));
    EXPECT_TRUE(DeviceInfo::get_isNotchscreen());
}

TEST_F(SdkTest, AnInvalidAnswerDoesNotAffectTheNextOne) {
    // Types are not converted: OnProtocolFinish refuses "3" and true as data, and its code may be
    // neither a text nor a fraction nor 18446744073709551615, which exceeds a signed 64-bit
    // integer. OnFinishInit needs a text, and an order needs more than its id.
    for (const char* wrong :
         {"no JSON", "{}", R"({"callbackType": "OnProtocolFinish", "code": 0, "data": "3"})",
          R"({"callbackType": "OnProtocolFinish", "code": 0, "data": true})",
          R"({"callbackType": "OnProtocolFinish", "code": "0", "data": 3})",
          R"({"callbackType": "OnProtocolFinish", "code": 0.5, "data": 3})",
          R"({"callbackType": "OnProtocolFinish", "code": 18446744073709551615, "data": 3})",
          R"({"callbackType": "OnFinishInit", "code": 0, "data": 3})", R"({"callbackType": "OnFinishInit", "code": 0})",
          R"({"callbackType": "OnOrderCheck", "code": 0, "data": {"orderId": "o1"}})"}) {
        EXPECT_EQ(SendAnswerAndGetCalls(wrong), "") << wrong;
        // A valid answer follows each wrong one, to prove that the failure left no message or
        // state behind that stops later answers.
        EXPECT_EQ(SendAnswerAndGetCalls(R"({"callbackType": "OnProtocolFinish", "code": 0, "data": 3})"),
                  "OnProtocolFinishCall 0 3; ");
    }
}

TEST(SdkRecords, AreConvertedToAndFromJson) {
    // The whole text is compared, so the order of the fields counts as well as the defaults, such
    // as a price of -1.0 and a count of 1.
    EXPECT_EQ(QoOrderInfo().ToJsonData(),
              R"({"orderId":"","sdkOrderId":"","pid":"","productCurrentPrice":-1.0,"productCount":1,"orderDesc":"",)"
              R"("orderStatus":0,"orderErrReason":"","orderEtc":"","signature":"","orderChannel":"",)"
              R"("transactionReceipt":"","userData":"","serverid":""})");
    ShareInfo share;
    share.toUserList = {"a", "b"};
    // The list is written as a string that contains JSON, not as a JSON array, which is why its
    // quotes are escaped.
    EXPECT_THAT(share.ToJsonData(), HasSubstr(R"("toUserList":"[\"a\",\"b\"]")"));
    // Reading is more lenient for orders: the count "3" becomes the number 3, and a null signature
    // is accepted.
    const QoOrderInfo order =
        QoOrderInfo::FromJsonData(ReadJson(CreateOrderAnswer(OrderStatus{7}, R"(, "signature": null)")).at("data"));
    EXPECT_EQ(order.productCount, 3);
    EXPECT_EQ(NameOf(order.orderStatus), "OS_WRONG_PRODUCT_ID");
}

TEST(SdkRecords, ProductsCanBeRegisteredOnlyOnce) {
    SdkV3d::regProduct("scarf", "A scarf", 1, 10);
    EXPECT_TRUE(QoOrderInfo::hasProduct("scarf"));
    EXPECT_THROW(SdkV3d::regProduct("scarf", "A scarf", 1, 10), std::runtime_error);
    // The registry must be emptied before the same id can be registered again. The new product has
    // one id for another shop, which the next check counts.
    QoOrderInfo::RemoveAllProducts();
    SdkV3d::regProduct("scarf", "A scarf", 1, 10, {{"elsewhere", "scarf-1"}});
    EXPECT_EQ(QoOrderInfo::getProduct("scarf")->sdkPids.size(), 1u);
}

TEST(SdkLog, ContainsNoSecrets) {
    // The token and the receipt are in JSON within a string, the latter also inside a list, so
    // masking the outer fields alone would let them through. "SESSION" tests a key in capitals.
    // The name must survive, or the log would be useless.
    const std::string masked = StrictJson::MaskSecrets(
        R"({"data": "{\"token\": \"SECRET\", \"list\": [{\"transactionReceipt\": \"SECRET\"}]}", "userData": "SECRET",
            "SESSION": "SECRET", "signature": "SECRET", "name": "Ada"})");
    EXPECT_THAT(masked, Not(HasSubstr("SECRET")));
    EXPECT_THAT(masked, HasSubstr("Ada"));
    // Text that can't be parsed must not be logged unchanged either.
    EXPECT_THAT(StrictJson::MaskSecrets("SECRET {"), Not(HasSubstr("SECRET")));
}

TEST(SdkSecrets, EachServiceGetsADifferentSecret) {
    using engine::Settings;
    // The address is the same for both services, so only the certificate can cause the difference
    // between their secrets.
    const auto getSecrets = [](const char* certificate) {
        Settings::SetString("Friends Address", "192.168.0.9");
        Settings::SetString("Friends Certificate", certificate);
        return std::pair(LocalService::GetInstallationSecret(), LocalService::GetOldAccountProof());
    };
    Settings::SetString("SdkDevice", "the old secret for all services");
    const auto home = getSecrets("home"), visited = getSecrets("visited");
    // Asking for "home" again after "visited" shows that the result depends on the settings and
    // not on the number or order of calls.
    EXPECT_EQ(getSecrets("home"), home) << "the secret must not change, or the player loses the account";
    EXPECT_NE(home.first, visited.first);
    EXPECT_NE(home.second, visited.second);
    // The certificate is still "home" at this point, so a different secret proves that the address
    // matters too.
    Settings::DeleteKey("Friends Address");
    EXPECT_NE(LocalService::GetInstallationSecret(), home.first);
}

TEST(SdkRequests, DeeplyNestedJsonIsRefused) {
    // The brackets match, so this is well-formed JSON and only its depth can be the reason for the
    // refusal.
    const std::string opening(65'000, '['), closing(65'000, ']');
    EXPECT_THROW(static_cast<void>(ReadJson(opening + closing)), nlohmann::json::exception);
}

TEST(SdkTokens, AreAcceptedWhileTheirAccountIsSignedIn) {
    const TemporaryFolder folder("sdk_test_tokens");
    TokenIssuer issuer(folder);
    TokenVerifier verifier(folder / "token.pub");
    const std::string token = issuer.IssueToken({"a1", "Ada", std::numeric_limits<int32_t>::max()});
    // One token is accepted, refused and accepted again as its account joins, leaves and rejoins
    // the set. The verifier isn't created anew, so it has to notice each change that the issuer
    // makes.
    for (const std::set<std::string>& accounts : {std::set<std::string>{"a1", "b2"}, {"b2"}, {"a1"}}) {
        issuer.SetAcceptedAccounts(accounts);
        EXPECT_EQ(verifier.Verify(token).has_value(), accounts.contains("a1"));
    }
}

TEST(SdkTokens, AreOnlyAcceptedUntilTheKeyIsReplaced) {
    const TemporaryFolder folder("sdk_test_keys");
    // The verifier is created before there is a key, so it must cope with a missing file and find
    // the key later.
    TokenVerifier verifier(folder / "token.pub");
    std::string token;
    for (int key = 1; key <= 2; ++key) {
        std::filesystem::remove(folder / "token.key");
        TokenIssuer issuer(folder);  // creates a new key
        issuer.SetTokensAccepted("a1", true);
        // In the first round the token is still empty. In the second it was signed with the key
        // that has just been replaced, and the same verifier must now refuse it.
        EXPECT_FALSE(verifier.Verify(token)) << "somebody may have stolen the old key";
        token = issuer.IssueToken({"a1", "Ada", std::numeric_limits<int32_t>::max()});
        EXPECT_TRUE(verifier.Verify(token));
    }
    // Only the public key is deleted, so the verifier has to go on with the one it read before.
    std::filesystem::remove(folder / "token.pub");
    EXPECT_TRUE(verifier.Verify(token)) << "players must stay signed in while the server can't open the file";
}

TEST(SdkReports, TheSameErrorIsReportedOnlyOnce) {
    const auto folder = std::filesystem::path(engine::Application::get_persistentPath()) / "reports";
    // The folder is created first because iterating over a missing one throws. The difference
    // between two counts is used, as reports of earlier runs may be there.
    const auto count = [&] {
        std::filesystem::create_directories(folder);
        return std::distance(std::filesystem::directory_iterator(folder), {});
    };
    const auto before = count();
    Faultwren::startWren4CS();
    // The warning must not produce a report, and the three equal errors must produce a single one,
    // so the count rises by exactly one.
    engine::Log::Warning("The sun is rather low");
    for (int i = 0; i < 3; ++i) engine::Log::Error("The moon fell down");
    Wren4CS::stop();
    EXPECT_EQ(count(), before + 1);
}

TEST(SdkHttp, PostWaitsForTheAnswer) {
    httplib::Server server;
    server.Post("/", [](const httplib::Request& request, httplib::Response& response) {
        // The error status 418 shows that Post returns the body whatever the status is here,
        // rather than throwing. The body repeats the content type and the request, so both are
        // checked at once.
        response.status = 418;
        response.set_content(request.get_header_value("Content-Type") + " " + request.body, "text/plain");
    });
    const int port = server.bind_to_any_port("127.0.0.1");
    // The port is bound before the thread starts, because its number is needed for the address.
    std::thread serving([&] { server.listen_after_bind(); });
    const std::string address = "http://127.0.0.1:" + std::to_string(port) + "/";
    EXPECT_EQ(Tovakit::http::Post(address, "{}"), "application/json {}");
    server.stop();
    serving.join();
    // With the server stopped and its thread finished, nobody listens on the port, and the failed
    // connection must be reported as an exception.
    EXPECT_THROW(Tovakit::http::Post(address, "{}"), std::runtime_error);
}

TEST_F(SdkTest, LoginRenamesTheAccountOnlyIfThePlayerHasChosenANewName) {
    httplib::Server server;
    server.set_keep_alive_max_count(1);  // otherwise, stop() waits for open connections
    // The server's thread writes this text, and the test reads it only after join(), so no lock is
    // needed.
    std::string sentNames;
    server.Post("/login", [&](const httplib::Request& request, httplib::Response& response) {
        const auto login = ReadJson(request.body);
        sentNames += login.value("name", "") + "/" + login.value("nameForNewAccount", "") + "; ";
        response.set_content(R"({"aid": "g1", "name": "Bo", "token": "t"})", "application/json");
    });
    const int port = server.bind_to_any_port("127.0.0.1");
    std::thread serving([&] { server.listen_after_bind(); });
    engine::Settings::SetString("SdkService", "http://127.0.0.1:" + std::to_string(port));
    // The empty name stands for a login without a new choice. It sends no "name", but still offers
    // the remembered "Bo" in case an account must be created. "Cleo" is a new choice, so both
    // fields carry it, although the server has answered "Bo".
    for (const char* chosenName : {"Bo", "", "Cleo"}) {
        if (*chosenName) SdkV3d::setPropStr("USR_NAME", chosenName);
        // The token doubles as the sign that the login has finished. If it weren't cleared, the
        // loop below would end at once in the second round.
        LocalService::token.clear();
        SdkV3d::qoLogin();
        // The login completes while frames run, so the test has to run them itself. The deadline
        // keeps a failed login from hanging it.
        const auto deadline = std::chrono::steady_clock::now() + std::chrono::seconds(10);
        while (LocalService::token.empty() && std::chrono::steady_clock::now() < deadline) engine::Loop::RunFrame();
    }
    LocalService::token.clear();
    // These settings would otherwise lead later tests to the stopped server or give them a
    // remembered name.
    for (const char* key : {"SdkService", "SdkName"}) engine::Settings::DeleteKey(key);
    server.stop();
    serving.join();
    EXPECT_EQ(sentNames, "Bo/Bo; /Bo; Cleo/Cleo; ");
}

TEST(JavaClass, FindsMethodsByTheExactTypesOfTheirArguments) {
    // Both variants of "buy" share a name and differ only in their parameters, so a call must be
    // matched by the number and types of its arguments.
    JavaClass::DeclareClass("test.Shop",
                            JavaMethods()
                                .Add("buy", [](std::string what, int count) { return what + std::to_string(count); })
                                .Add("buy", [](std::string what) { return what; })
                                .Add("fail", []() -> int { throw std::runtime_error("sold out"); }));
    const JavaClass shop("test.Shop");
    EXPECT_EQ(std::get<std::string>(shop.Call("buy", {"hat", 2})), "hat2");
    EXPECT_EQ(std::get<std::string>(shop.Call("buy", {"hat"})), "hat");
    // C++ would turn true into 1, but here a bool doesn't match an int, so no variant fits.
    EXPECT_THROW(shop.Call("buy", {"hat", true}), JavaError);
    EXPECT_THROW(shop.Call("sell"), JavaError);
    EXPECT_THROW(JavaClass("test.Nobody"), JavaError);
    // An exception from the method itself passes through Call to the caller.
    EXPECT_THROW(shop.Call("fail"), std::runtime_error);
}
