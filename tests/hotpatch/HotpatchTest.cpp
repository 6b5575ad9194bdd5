/*
 * Runs small Lua patches against game classes and protobuf messages, and checks that C++ calls
 * reach the patch and, after its release, the original code again. A test passes Lua source to
 * RunPatchModule, which signs it, stores it in the fixture and starts HotfixRunner, and the runner
 * gets it back through GetStream. The fixture also listens to the log, so that tests can check
 * both the messages of the patch system and what the Lua code prints. The state of HotfixRunner is
 * static and outlives a fixture, so a module must be released before the next one starts.
 */
#include <gmock/gmock.h>

#include <atomic>
#include <thread>

#include "common/common.pb.h"
#include "engine/assets/ContentSource.h"
#include "engine/assets/Signature.h"
#include "engine/console/Log.h"
#include "engine/scene/Loop.h"
#include "engine/scene/Routines.h"
#include "game/arena/triggers/God.h"
#include "game/framework/util/MemoryBucket.h"
#include "game/hotpatch/module/DLog.h"
#include "game/hotpatch/module/HotfixRunner.h"
#include "game/hotpatch/trial/HelloWorld.h"
#include "game/lobby/core/UmboPelLobby.h"
#include "game/social_ui/core/UmboUIPanel.h"
#include "relation/relation.pb.h"
#include "team/team.pb.h"
#include "user/user.pb.h"

using namespace brawl;
using namespace brawl::HotPatch;
using testing::AllOf;
using testing::Contains;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

namespace {

// The file holds the key as hexadecimal digits, two for each byte. Whatever follows these digits,
// such as a line break, is cut off before the conversion.
engine::SecretKey ReadSigningKey() {
    engine::SecretKey key;
    engine::FromHex(engine::ReadFile(KEY_FILE).substr(0, 2 * key.size()), key.data(), key.size());
    return key;
}

// The fixture is also the loader from which the runner gets its module. GoogleTest creates a new
// fixture for each test, so the log lines and the patched object start fresh.
class HotpatchTest : public testing::Test, public IHotfixLoad {
protected:
    HotpatchTest() {
        // Only the text of a message is kept, not its level or the third argument. The function
        // captures this, so it must be removed before the fixture is gone.
        listener = engine::Log::AddListener(
            [this](engine::LogLevel, const std::string& text, const std::string&) { lines.push_back(text); });
    }
    // The release comes first, while module and lines still exist and the listener can record what
    // a patch logs at its end. It also cleans up after tests that stop early.
    ~HotpatchTest() override {
        HotfixRunner::ReleaseAll();
        engine::Log::RemoveListener(listener);
    }
    // The path is ignored: whatever the runner asks for, it gets the current module.
    std::string GetStream(const std::string& path) override { return module; }

    void RunPatchModule(const std::string& luaCode) {
        module = engine::Sign("-- HotfixDll 1\n" + luaCode, ReadSigningKey());
        HotfixRunner::Init(this);
    }

    std::string module;
    std::vector<std::string> lines;
    int listener;
    // Without a patch, TestReturnInt and get_PValueInt both return 3. The tests use this number to
    // recognize the original methods.
    HelloWorld hello;
};

}  // namespace

// Correct and faulty annotations share one module on purpose: each mistake must be reported
// without keeping the other replacements from working.
TEST_F(HotpatchTest, ReplacesMethodsThatAreNamedInAnnotations) {
    RunPatchModule(R"(
        class("Unfinished", ReplaceType())
        local P = class("P", ReplaceType "HelloWorld")
        P:method(ReplaceFunction()) function P.get_PValueInt(self) return self and 42 end
        P:method(ReplaceFunction "__Hotfix_TestReturnInt") function P.Other() return 43 end
        P:method(ReplaceFunction("HelloWorld", "__Hotfix_TestInt")) function P.Third(...) return 44 + select("#", ...) end
        P:method(ReplaceFunction()) function P.TestRefParam(self, ref, out)
            ref.value, out.value = ref.value + 1, out.value + 8
        end
        P:method(ReplaceFunction()) function P.TestReturnFloat(self)
            local all = RefType(self)
            return all.type and all:GetField("valueFloat") * all:InvokeMethodReturn("TestReturnInt")
        end
        function P.TestReturnFoat() end
        P:method(ReplaceFunction()) P.TestNo = "no function"
        P:method(ReplaceFunction()) function P.Missing() end
        P:method(PlatformAttribute "Android", ReplaceFunction()) function P.TestFunc() end
        local Q = class("Q")
        Q:method(ReplaceFunction "HelloWorld") function Q.TestX() end
        Q:method(ReplaceFunction "LevelCreator") function Q.Update() end
        Q:holder "__Hotfix_Test"
        Q:method(ReplaceFunction "Nobody") function Q.Test() end)");
    // An annotation without a name takes the name of the function that follows it, whereas the
    // next two checks cover functions whose own names differ from the method.
    EXPECT_EQ(hello.get_PValueInt(), 42);
    EXPECT_EQ(hello.TestReturnInt(), 43);
    // The method is static, so the patch must get no arguments: 44 + 0. If an object were passed
    // along, the result would be 45.
    EXPECT_EQ(HelloWorld::TestInt(), 44);
    // The patch reads the field by reflection and then calls TestReturnInt, which is replaced as
    // well. Hence the factor is 43 and not 3.
    EXPECT_FLOAT_EQ(hello.TestReturnFloat(), 1.79f * 43);
    // The reference keeps its value on the way in, so 6 + 1 = 7. The out parameter starts at 0 for
    // the patch, whatever the caller stored there: 0 + 8 = 8, not 9.
    int ref = 6, out = 1;
    hello.TestRefParam(ref, out);
    EXPECT_EQ(ref, 7);
    EXPECT_EQ(out, 8);
    // Contains compares whole messages here, not parts of them. A change to the wording or to the
    // list of suggested overloads therefore breaks this test.
    for (const char* problem :
         {"type:P, method:TestNo is not static or is null fun!",
          "hotfixType:P, method:Missing not find srcType:HelloWorld.__Hotfix_Missing hotfix field!",
          "Is not current platform! type=P.TestFunc is not hotfix!", "type:Q, method:Test not get srcType!",
          "did you mean one of these?\nHelloWorld.__Hotfix_TestX_1(System.String)"
          "\nHelloWorld.__Hotfix_TestX_2(System.Int32,System.Int64)"
          "\nHelloWorld.__Hotfix_TestX_3(System.Int32,System.String)\nHelloWorld.__Hotfix_TestX_0()",
          "did you mean LevelEditor.LevelCreator?",
          "Q.__Hotfix_Test is nil: the class must replace this method, and it can't be a constructor or a template"})
        EXPECT_THAT(lines, Contains(problem));

    // Both checks need the original methods: ref is still 7 from the patched call, which would
    // turn it into 8.
    HotfixRunner::ReleaseAll();
    EXPECT_EQ(hello.get_PValueInt(), 3);
    hello.TestRefParam(ref, out);
    EXPECT_EQ(ref, 100);
}

// The local number counts the calls: they add 10 + 1, 11 + 1 and 12 + 1 to the original result of
// 3. The third call releases the module while its own function is still running, and must
// nevertheless finish and return 13 + 3.
TEST_F(HotpatchTest, ReplacesSingleMethodsAndRemovesItself) {
    RunPatchModule(R"(
        local P = class("P", ReplaceType "HelloWorld")
        local number = 10
        function P.TestReturnInt(self)
            if number == 12 then HotfixRunner.ReleaseAll() end
            number = number + 1
            return number + P.original:Invoke(self)
        end
        P.original = HotfixFieldObject("HelloWorld", "TestReturnInt", P)
        HotfixFieldObject(game.HealthHandler, "Nothing", P)
        HotfixFieldObject("HelloWorld", "__Hotfix_TestInt", P, "Missing")
        DLog.LogWarningFormat("{0} of {1}", 1, P.original and 2))");
    // The name was given without a prefix, but the message shows the complete name of the field
    // that was looked up.
    EXPECT_THAT(lines, Contains("type field:HealthHandler.__Hotfix_Nothing not find!"));
    EXPECT_THAT(lines, Contains("HelloWorld.TestInt Replace P.Missing"));
    EXPECT_THAT(lines, Contains("1 of 2"));
    EXPECT_EQ(hello.TestReturnInt(), 11 + 3);
    EXPECT_EQ(hello.TestReturnInt(), 12 + 3);
    EXPECT_EQ(hello.TestReturnInt(), 13 + 3);
    // The release within the third call has also removed the Lua environment, not only the
    // replacements.
    EXPECT_EQ(HotfixRunner::get_appdomain(), nullptr);
    HotfixRunner::Init(this);  // the first module has removed itself, so that another one can start
    HotfixRunner::ReleaseAll();
    EXPECT_EQ(hello.TestReturnInt(), 3);
}

// The snippets release the module at three moments: while its main code still runs, in Init and in
// Release. Each is appended after the replacement of TestReturnInt, so that there is something to
// undo.
TEST_F(HotpatchTest, CanRemoveItselfWhileItStartsAndEnds) {
    for (const char* code : {"HotfixRunner.ReleaseAll()", "function P.Init() HotfixRunner.ReleaseAll() end",
                             "function P.Release() HotfixRunner.ReleaseAll() end"}) {
        RunPatchModule(std::string(R"(
            local P = class("HotfixDll.HotMain", ReplaceType "HelloWorld")
            P:method(ReplaceFunction()) function P.TestReturnInt() return 5 end
            )") + code);
        // If the module has already removed itself, this call finds nothing to do. With the third
        // snippet it is the outer call, during which Release calls ReleaseAll again.
        HotfixRunner::ReleaseAll();
        EXPECT_EQ(hello.TestReturnInt(), 3) << code;
    }
}

// The functions that replace overloads usually have the same name, too.
TEST_F(HotpatchTest, FunctionsWithTheSameNameReplaceDifferentMethods) {
    // The second P.Number overwrites the first in the Lua table, so each annotation must be tied
    // to the function that is defined right after it, not to a name that is looked up later.
    // NoReplacement has no annotation and must not inherit the previous one.
    RunPatchModule(R"(
        local P = class("P", ReplaceType "HelloWorld")
        P:method(ReplaceFunction "__Hotfix_TestReturnInt") function P.Number() return 5 end
        P:method(ReplaceFunction "__Hotfix_get_PValueInt") function P.Number() return 6 end
        function P.NoReplacement() return 7 end)");
    EXPECT_EQ(hello.TestReturnInt(), 5);
    EXPECT_EQ(hello.get_PValueInt(), 6);
}

// The Lua routine yields before it logs, so starting it prints nothing. Each ContinueRoutines then
// runs the loop once.
TEST_F(HotpatchTest, ReplacedCoroutinesCanUseTheirArgumentsUntilTheyAreStopped) {
    RunPatchModule(R"(
        local G = class("G", ReplaceType "God")
        G:method(ReplaceFunction()) function G.PlayDialogues(self, lines)
            return Routine(function()
                while true do coroutine.yield() DLog.Log(lines[1].texts) end
            end)
        end)");
    God god;
    // The list of dialogues is a temporary that is gone after this line, but the routine reads it
    // later. The patch must therefore own a copy.
    Routine speech = god.PlayDialogues({{"Hello"}}, {});
    engine::Routines::Start(speech, nullptr);
    HotfixRunner::get_appdomain()->get_lua().ContinueRoutines();
    EXPECT_EQ(lines.back(), "Hello");
    // The log is emptied after the stop, so that any new line would prove that the routine still
    // runs.
    speech.Stop();
    lines.clear();
    HotfixRunner::get_appdomain()->get_lua().ContinueRoutines();
    EXPECT_THAT(lines, IsEmpty());
}

// The patch gets the original routine without starting it. Its first wait therefore fails, and
// pcall turns the error into the logged message. Then it starts the original and waits for it,
// while a second routine reports in each round whether the original is done.
TEST_F(HotpatchTest, ReplacedCoroutinesStopTheOriginalForWhichTheyWait) {
    RunPatchModule(R"(
        local G = class("G", ReplaceType "God")
        G:holder "__Hotfix_PlayDialogues"
        G:method(ReplaceFunction()) function G.PlayDialogues(self, ...)
            local original = G.__Hotfix_PlayDialogues:Invoke(self, ...)
            startRoutine(function() while true do coroutine.yield() DLog.Log(original.done) end end)
            return Routine(function()
                DLog.Log(select(2, pcall(wait, original)))
                wait(self:StartRoutine(original))
            end)
        end)");
    Routine speech = engine::Scene::New("god")->AddComponent<God>()->PlayDialogues({}, {});
    engine::Routines::Start(speech, nullptr);
    // The second routine yields before its first report, so the message of the failed wait is
    // still the last line.
    EXPECT_THAT(lines.back(), HasSubstr("this routine hasn't started"));
    HotfixRunner::get_appdomain()->get_lua().ContinueRoutines();
    EXPECT_EQ(lines.back(), "false");
    // Only the outer routine is stopped here. The report changes from false to true because this
    // must also stop the original for which it waits.
    speech.Stop();
    HotfixRunner::get_appdomain()->get_lua().ContinueRoutines();
    EXPECT_EQ(lines.back(), "true");
}

TEST_F(HotpatchTest, ErrorsInReplacedCoroutinesReachTheCaller) {
    RunPatchModule(R"(
        local G = class("G", ReplaceType "God")
        G:method(ReplaceFunction()) function G.PlayDialogues()
            return Routine(function() error "on purpose" end)
        end)");
    God god;
    // The coroutine uses the captured variables through this lambda object, so the object needs a
    // name and must live as long as the routine.
    auto callPatchedCoroutine = [&]() -> Routine {
        co_await god.PlayDialogues({}, {});
        ADD_FAILURE() << "the caller continues after the error";
    };
    engine::Routines::Start(callPatchedCoroutine(), nullptr);
    // The error is logged at once when the routine starts. The waiting caller learns of it in the
    // next frame, and must end there instead of running on.
    EXPECT_THAT(lines, Contains(HasSubstr("on purpose")));
    engine::Routines::Resume(engine::Wait::Frame);
    EXPECT_THAT(lines.back(), HasSubstr("the patch of this coroutine has failed"));
}

// A template gets all its arguments in one list: the object, the first argument, and then places
// for the results. For ref = 21, Lua evaluates the right side first, so list[3] becomes 21 and
// list[4] becomes 2, the length before the assignment. Then list[2] becomes 42, which is also
// returned.
TEST_F(HotpatchTest, ReplacesMethodTemplatesForAllTypes) {
    RunPatchModule(R"(
        local T = class("T", ReplaceType "TestTemplate")
        T:method(ReplaceFunction()) function T.TestResult(list)
            list[3], list[4] = list[2], #list -- the object, refValue
            list[2] = list[2] * 2
            if list[2] == 0 then HotfixRunner.ReleaseAll() end
            return list[2]
        end)");
    TestTemplate test;
    int ref = 21, value = 0, count = 0;
    EXPECT_EQ(test.TestResult(ref, value, count), 42);
    EXPECT_EQ(ref, 42);
    EXPECT_EQ(value, 21);
    EXPECT_EQ(count, 2);
    // The same Lua function serves another type: 1.5 * 2 = 3.
    float real = 1.5f, other = 0;
    EXPECT_EQ(test.TestResult(real, other, count), 3);

    int zero = 0;
    EXPECT_EQ(test.TestResult(zero, value, count), 0);  // the patch removes itself, but this call still uses it
    EXPECT_EQ(count, 2);
    // The original returns 0 as well, so only count tells the two apart: 2 comes from the patch,
    // 1000 from the original.
    EXPECT_EQ(test.TestResult(ref, value, count), 0);
    EXPECT_EQ(count, 1000);
}

// Copy is replaced by annotation and Take by a direct call of ReplaceField. In both cases one Lua
// function must serve the template for all types.
TEST_F(HotpatchTest, ReplacesTheMethodTemplatesOfMemoryBucket) {
    RunPatchModule(R"(
        local M = class("M", ReplaceType "MemoryBucket")
        M:method(ReplaceFunction()) function M.Copy(list) return list[2] == "kills" and 7 or nil end
        HotfixRunner.ReplaceField("MemoryBucket", "__Hotfix_Take", function() return 8 end))");
    EXPECT_THAT(lines, Contains("hotfix method=M.Copy replace source field=MemoryBucket.__Hotfix_Copy!"));
    MemoryBucket bucket;
    bucket.Put("kills", 1);
    bucket.Put("deaths", 2);
    EXPECT_EQ(bucket.Copy<int>("kills").GetValue(0), 7);
    // The patch returns nil for every name except "kills", and nil becomes a result that isn't
    // set, although the bucket contains 2.
    EXPECT_FALSE(bucket.Copy<int>("deaths").IsSet());
    EXPECT_EQ(bucket.Take<int>("deaths").GetValue(0), 8);
    HotfixRunner::ReleaseAll();
    // The stored 1 appears again, because the patch answered without changing the bucket.
    EXPECT_EQ(bucket.Copy<int>("kills").GetValue(0), 1);
}

// Patches can also replace the accessors of lobby messages, although the protobuf compiler generates these classes.
TEST_F(HotpatchTest, ReplacesMembersOfLobbyMessages) {
    // The holder line gives the patch access to the original setter, which it calls with a changed
    // value. Assigning self.GameId in this function would call the replaced setter again. The
    // patch of the constructor sets MaxUser, on which the text of get_TeamId depends.
    RunPatchModule(R"(
        local T = class("T", ReplaceType "Common.Team")
        T:holder "__Hotfix_set_GameId"
        T:method(ReplaceFunction()) function T.get_TeamId(self) return "team of " .. self.MaxUser end
        T:method(ReplaceFunction()) function T.set_GameId(self, id) T.__Hotfix_set_GameId:Invoke(self, id .. "!") end
        T:method(ReplaceFunction()) function T.get_Members(self) return {"Ann", "Bob", self.LeaderAid} end
        T:method(ReplaceFunction "_c__Hotfix_ctor_0") function T.Make(self) self.MaxUser = 4 end
        local C = class("C", ReplaceType "Common.ClientInfo")
        C:method(ReplaceFunction()) function C.get_Relation(self)
            local relation = RefType "Common.Relation"
            relation:SetProperty("Relation_", 3)
            return relation:get_Instance()
        end
        local F = class("F", ReplaceType "Relation.GetFollowResponseData")
        F:holder "__Hotfix_get_Users"
        F:method(ReplaceFunction()) function F.get_Users(self)
            local users, friend = F.__Hotfix_get_Users:Invoke(self), RefType "Common.ClientInfo":get_Instance()
            friend.Name = "friend of " .. users[1].Name
            users[#users + 1] = friend
            return users
        end)");
    common::Team team;
    team.set_gameid("brawl");
    team.set_leaderaid("Cleo");
    EXPECT_EQ(team.maxuser(), 4);
    EXPECT_EQ(team.teamid(), "team of 4");
    EXPECT_EQ(team.gameid(), "brawl!");
    // Strings are returned by reference. The two results differ, \"team of 4\" and \"team of 2\",
    // so the second call would be noticed if it overwrote the first.
    common::Team smaller;
    smaller.set_maxuser(2);
    EXPECT_NE(team.teamid(), smaller.teamid()) << "the first result is still valid after the second call";
    EXPECT_THAT(team.members(), testing::ElementsAre("Ann", "Bob", "Cleo"));
    // The message has no relation of its own. The patch creates one by reflection, and it must
    // stay valid after the getter has returned.
    EXPECT_EQ(common::ClientInfo().relation().relation(), 3);
    relation::GetFollowResponseData follows;
    follows.add_users()->set_name("Dora");
    // Only one user is stored, and the getter of the patch adds the second one.
    ASSERT_EQ(follows.users().size(), 2);
    EXPECT_EQ(follows.users()[1].name(), "friend of Dora");
    // No one has set the id of this team, so the serialized text can only come from the replaced
    // getter.
    common::Team sent;
    ASSERT_TRUE(sent.ParseFromString(team.SerializeAsString()));
    team::C_GET_TEAM received;
    // The length is given explicitly, because the text contains a zero byte at which it would
    // otherwise end.
    ASSERT_TRUE(received.ParseFromString({"\x12\x00", 2}));  // contains an empty team
    EXPECT_EQ(received.team().maxuser(), 4) << "the parser calls the replaced constructor";

    // The copy has received the id as ordinary data and keeps it. The first team never stored one,
    // so its id and its members are empty again.
    HotfixRunner::ReleaseAll();
    EXPECT_EQ(sent.teamid(), "team of 4") << "sending a message uses the replaced accessors, too";
    EXPECT_EQ(team.teamid(), "");
    EXPECT_EQ(common::Team().maxuser(), 0);
    EXPECT_THAT(team.members(), IsEmpty());
}

// If a field contains no message, its getter returns an empty one that all messages share. Patches must not change it.
TEST_F(HotpatchTest, MissingLobbyMessagesAreNil) {
    RunPatchModule(R"(
        local R = class("R", ReplaceType "User.C_GET_USER_RESPONSE")
        R:holder "__Hotfix_get_ClientInfo"
        R:method(ReplaceFunction()) function R.get_ClientInfo(self)
            local info = R.__Hotfix_get_ClientInfo:Invoke(self)
            return info and info.Name ~= "hidden" and info or nil
        end
        local C = class("C", ReplaceType "Common.ClientInfo")
        C:holder "__Hotfix_get_Name"
        C:method(ReplaceFunction()) function C.get_Name(self)
            self.Icon = "changed"
            return C.__Hotfix_get_Name:Invoke(self)
        end)");
    // The checks compare addresses, because an equal but separate message would not show that the
    // shared one was returned.
    const common::ClientInfo& missing = common::ClientInfo::default_instance();
    user::C_GET_USER_RESPONSE reply;
    EXPECT_EQ(&reply.client_info(), &missing);
    // Now the field contains a message, so the patch gets an object instead of nil and passes it
    // on.
    reply.mutable_client_info()->set_name("Ann");
    EXPECT_EQ(reply.client_info().name(), "Ann");
    // The message exists, but the patch returns nil. C++ can't get a null reference, so it must
    // get the shared empty message.
    reply.mutable_client_info()->set_name("hidden");
    EXPECT_EQ(&reply.client_info(), &missing);
    // The patch of get_Name tries to write an icon into every message that is read. Both texts
    // must stay empty in the shared one.
    EXPECT_EQ(missing.name() + missing.icon(), "");
}

// The call passes through both patches: the first one writes the name and calls the original,
// which calls the callback, whose patch logs the name. The original is static, so nil takes the
// place of the object.
TEST_F(HotpatchTest, ReplacedMethodsCanUseLobbyMessages) {
    RunPatchModule(R"(
        local L = class("L", ReplaceType "UmboPelLobby")
        L:holder "__Hotfix_OnPelLobbyServerGetUser"
        L:method(ReplaceFunction()) function L.OnPelLobbyServerGetUser(reply, id)
            reply.ClientInfo.Name = "Ann"
            L.__Hotfix_OnPelLobbyServerGetUser:Invoke(nil, reply, id)
        end
        local C = class("C", ReplaceType "UmboPelLobbyCallback")
        C:method(ReplaceFunction()) function C.OnPelLobbyGetUser(reply) DLog.Log(reply.ClientInfo.Name) end
        C:method(ReplaceFunction()) function C.OnPelLobbyLogin(info) DLog.Log(tostring(info)) end
        C:method(ReplaceFunction()) function C.OnPelLobbyQueryUser(users) DLog.Log(users[#users].Name) end)");
    user::C_GET_USER_RESPONSE reply;
    // This creates the inner message. Without it, ClientInfo would be nil in Lua and the patch
    // couldn't set a name.
    reply.mutable_client_info();
    UmboPelLobby::OnPelLobbyServerGetUser(&reply, 0);
    EXPECT_EQ(lines.back(), "Ann");
    // A null pointer must arrive as nil, not as an object without content.
    UmboPelLobbyCallback::OnPelLobbyLogin(nullptr);
    EXPECT_EQ(lines.back(), "nil");
    user::C_QUERY_USER found;
    found.add_users()->set_name("Bob");
    UmboPelLobbyCallback::OnPelLobbyQueryUser(found.users());
    EXPECT_EQ(lines.back(), "Bob");
}

// The counter selects a different answer for each call: nil, a text instead of a number, then an
// error. From the fourth call on there is no answer left, so the original runs: 3 + 1 = 4.
TEST_F(HotpatchTest, ErrorsReachTheCallerAndDontAffectLaterCalls) {
    RunPatchModule(R"(
        local answers = {function() return nil end, function() return "three" end, function() error "on purpose" end}
        local calls = 0
        local P = class("P", ReplaceType "HelloWorld")
        P:holder "__Hotfix_TestReturnInt"
        P:method(ReplaceFunction()) function P.TestReturnInt(self)
            calls = calls + 1
            if answers[calls] then return answers[calls]() end
            return P.__Hotfix_TestReturnInt:Invoke(self) + 1
        end
        local T = class("T", ReplaceType "Common.Team")
        T:method(ReplaceFunction()) function T.get_TeamId(self) local forgottenReturn = self.GameId end
        local U = class("U", ReplaceType "UmboUIPanel")
        U:holder "__Hotfix_get_PanelName"
        U:method(ReplaceFunction())
        function U.get_PanelName(self) return U.__Hotfix_get_PanelName:Invoke(self) end)");
    EXPECT_THROW(hello.TestReturnInt(), engine::NullReference);
    EXPECT_THROW(hello.TestReturnInt(), std::invalid_argument);
    EXPECT_THROW(hello.TestReturnInt(), engine::ScriptError);
    EXPECT_EQ(hello.TestReturnInt(), 4);
    EXPECT_EQ(hello.TestReturnInt(), 4);
    // A function without a return statement counts as one that returns nil.
    EXPECT_THROW(common::Team().teamid(), engine::NullReference);
    // Here the exception starts in C++, passes through the Lua function and must reach the caller
    // as a std::logic_error.
    EXPECT_THROW(UmboUIPanel().get_PanelName(), std::logic_error) << "error of the original method";
}

// While a patch calls the original method, this method isn't replaced. Other threads can call it at the same time.
TEST_F(HotpatchTest, OtherThreadsRunTheOriginalMethod) {
    // The patch adds 1 to the original, so the result shows which of the two has run. The thread
    // that started the module must get 4 each time, the other thread 3.
    RunPatchModule(R"(
        local P = class("P", ReplaceType "HelloWorld")
        P:holder "__Hotfix_TestReturnInt"
        P:method(ReplaceFunction())
        function P.TestReturnInt(self) return P.__Hotfix_TestReturnInt:Invoke(self) + 1 end)");
    std::atomic<bool> isDone = false;
    std::thread other([&] {
        while (!isDone) ASSERT_EQ(hello.TestReturnInt(), 3);
    });
    // The many calls make it likely that the other thread calls the method just while the patch is
    // inside the original.
    for (int i = 0; i < 100'000; ++i) ASSERT_EQ(hello.TestReturnInt(), 4);
    isDone = true;
    other.join();
}

TEST_F(HotpatchTest, RejectsUnsignedAndInvalidModules) {
    const std::string text = "-- HotfixDll 1\nclass('P')";
    const engine::SecretKey key = ReadSigningKey();
    engine::SecretKey other = key;
    // One changed bit makes a different key of the right size, so the signature is well formed but
    // doesn't match.
    other[3] ^= 1;
    // The cases are a module without a signature, one signed with another key, one with a
    // character changed after signing, and one that is signed correctly but lacks the header.
    const struct {
        std::string bytes;
        const char* reason;
    } cases[] = {
        {text, "it is not signed"},
        {engine::Sign(text, other), "signature is wrong"},
        {engine::Sign(text, key).replace(20, 1, "x"), "signature is wrong"},
        {engine::Sign("class('P')", key), "isn't a patch module"},
    };
    for (const auto& [bytes, reason] : cases) {
        lines.clear();
        // The bytes are stored directly, since RunPatchModule would add a header and a valid
        // signature.
        module = bytes;
        HotfixRunner::Init(this);
        EXPECT_THAT(lines, Contains(HasSubstr(reason)));
        EXPECT_EQ(hello.TestReturnInt(), 3);
        HotfixRunner::ReleaseAll();
    }
}

TEST_F(HotpatchTest, ExplainsMistakesInTheCode) {
    const struct {
        const char *code, *reason;
    } cases[] = {
        {"this is no Lua", "HotfixDll:2"},
        {"io.open('/etc/passwd')", "global 'io'"},
        {"class('P', AutoCallMethod)", "HotfixDll:2: only annotations"},
        {"class('P').method(ReplaceFunction())", "HotfixDll:2: write a colon"},
        {"class('P').holder('__Hotfix_Test')", "HotfixDll:2: write a colon"},
    };
    for (const auto& [code, reason] : cases) {
        lines.clear();
        RunPatchModule(code);
        EXPECT_THAT(lines, Contains(HasSubstr(reason)));
        HotfixRunner::ReleaseAll();
    }
}

TEST_F(HotpatchTest, LogMessagesContainTheLineInThePatch) {
    // Log prints its text unchanged, even with braces, while LogFormat inserts arguments by
    // number: {1} is 'a' and {0} is 'b'.
    RunPatchModule("EngineLog.Log('{0} as it is')\nEngineLog.LogFormat('{1} {0}', 'b', 'a')\nEngineLog.Assert(1 == 1)");
    EXPECT_THAT(lines, Contains(AllOf(HasSubstr("[HotPatch]{0} as it is\nStackTrance:"), HasSubstr("HotfixDll:2"))));
    EXPECT_THAT(lines, Contains(HasSubstr("[HotPatch]a b\n")));
    EXPECT_THAT(lines, Contains(HasSubstr("[HotPatch]True\n")));
}

// DLog.Set(nil) silences DLog but not EngineLog, and setting DLog again brings its messages back.
// The last one also shows that values other than text can be logged.
TEST_F(HotpatchTest, CanDisableTheLogOfThePatchSystemOnly) {
    RunPatchModule(
        "DLog.Set(nil) DLog.Log('hidden') EngineLog.Log('from the patch') DLog.Set(DLog) DLog.Log(engine.Vector2())");
    EXPECT_THAT(lines, Not(Contains("hidden")));
    EXPECT_THAT(lines, Contains(HasSubstr("[HotPatch]from the patch\n")));
    EXPECT_THAT(lines, Contains("engine.Vector2(0, 0)"));
}
