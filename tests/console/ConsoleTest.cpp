/*
 * Checks the debugger's page tree, its log, command and memory pages, and some small debugging
 * helpers. Each test drives one class through its public methods and compares the visible result
 * with values worked out by hand. The page tree is tested with pages that record their calls. The
 * log page is fed through the global Log. The command page hands its text to a small Lua script,
 * which stores what it receives in a table that the test reads back. The fixtures connect these
 * global services before a test and disconnect them after it.
 */
#include <gmock/gmock.h>

#include "engine/canvas/EventSystem.h"
#include "engine/render/Mesh.h"
#include "engine/render/Texture.h"
#include "engine/scene/LiveObjects.h"
#include "engine/script/Lua.h"
#include "game/framework/boot/GameException.h"
#include "game/framework/debug/DebugExtensions.h"
#include "game/framework/debug/DebuggerComponent.h"
#include "game/framework/lua/LuaBehaviour.h"

using namespace brawl;
using namespace brawl::GameRuntime;
using engine::LiveObjects;
using engine::Log;
using engine::TypeOf;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::MatchesRegex;
using Level = engine::LogLevel;

// --- Pages of the debugger

struct RecordingPage : IDebuggerWindow {
    void Initialize(const std::vector<Ref<Object>>&) override { events += "init "; }
    void Shutdown() override { events += "shutdown "; }
    // The numbers are part of the record, so a test can tell which of several updates reached a
    // page: Update(1, 2) adds "1/2 ".
    void OnUpdate(float elapsed, float real) override { events += fmt::format("{}/{} ", elapsed, real); }
    std::string events;
};

TEST(DebuggerManager, KeepsPagesInNestedGroups) {
    auto gm = std::make_shared<RecordingPage>(), all = std::make_shared<RecordingPage>(),
         font = std::make_shared<RecordingPage>();
    {
        // The inner block ends the manager's life before the records are read, because the
        // shutdown of the pages is expected from its destruction. The shared pointers outside keep
        // the pages alive for that.
        DebuggerManager manager;
        manager.RegisterDebuggerWindow("GM", gm, {});
        manager.RegisterDebuggerWindow("Memory/All", all, {});
        manager.RegisterDebuggerWindow("Memory/Font", font, {});
        DebuggerWindowGroup& root = manager.get_DebuggerWindowRoot();
        EXPECT_THAT(root.get_DebuggerWindowNames(), ElementsAre("GM", "Memory"));
        EXPECT_EQ(root.GetDebuggerWindow("Memory/Font"), font);
        // A path must name every level from the root. "Font" lacks its group, "GM/All" and
        // "Memory/All/x" treat a page as a group, and "Memory/" has an empty last part.
        for (const char* wrong : {"", "Font", "GM/All", "Memory/", "Memory/All/x"}) {
            EXPECT_EQ(root.GetDebuggerWindow(wrong), nullptr) << wrong;
            EXPECT_FALSE(root.SelectDebuggerWindow(wrong)) << wrong;
        }
        // A refused registration must not touch the page: font's record, compared at the end,
        // holds a single "init" in spite of these five attempts.
        for (const char* wrong : {"", "GM", "GM/All", "Memory/All", "Memory/"})
            EXPECT_THROW(manager.RegisterDebuggerWindow(wrong, font, {}), GameException) << wrong;

        manager.Update(1, 2);  // the debugger is hidden, so no page is updated
        manager.set_ActiveWindow(true);
        manager.Update(1, 2);
        EXPECT_TRUE(root.SelectDebuggerWindow("Memory/Font"));
        EXPECT_EQ(root.get_SelectedWindow(), gm) << "selecting a page doesn't select its group";
        // Now both levels point to Font, so the next update reaches it alone. The page
        // "Memory/All" is never on a selected path and gets no update at all.
        EXPECT_TRUE(root.SelectDebuggerWindow("Memory"));
        manager.Update(3, 4);
    }
    EXPECT_EQ(gm->events, "init 1/2 shutdown ");
    EXPECT_EQ(all->events, "init shutdown ");
    EXPECT_EQ(font->events, "init 3/4 shutdown ");
}

// --- Log page

struct ConsoleTest : testing::Test {
    ConsoleTest() { console.Initialize({}); }
    // One test shuts the console down itself, so Shutdown must allow a second call.
    ~ConsoleTest() override { console.Shutdown(); }
    std::vector<int> GetMessageCounts() {
        // The getters return the result of the last count, so the count is refreshed first. The
        // tests list the numbers in this order: info, warning, error, fatal.
        console.RefreshCount();
        return {console.get_InfoCount(), console.get_WarningCount(), console.get_ErrorCount(),
                console.get_FatalCount()};
    }
    ConsoleWindow console;
};

TEST_F(ConsoleTest, CountsTheNewestMessagesByLevel) {
    Log::Write(Level::Exception, "the oldest");
    Log::Write(Level::Assert, "counts as an error");
    Log::Error("one");
    Log::Warning("two");
    // With the four messages above, this makes exactly 300, the most that the page keeps. The
    // 301st message then pushes out the oldest one, the exception, and the fatal count falls from
    // 1 to 0.
    for (int i = 0; i < 296; ++i) Log::Info("line");
    EXPECT_THAT(GetMessageCounts(), ElementsAre(296, 1, 2, 1));
    Log::Info("line 301");
    EXPECT_THAT(GetMessageCounts(), ElementsAre(297, 1, 2, 0));
    console.Clear();
    EXPECT_THAT(GetMessageCounts(), ElementsAre(0, 0, 0, 0));
    console.Shutdown();
    Log::Info("after the shutdown");
    EXPECT_THAT(GetMessageCounts(), ElementsAre(0, 0, 0, 0));
}

TEST_F(ConsoleTest, FormatsMessagesWithTimeAndColor) {
    // The time is built from local fields, with -1 letting mktime work out daylight saving, so the
    // text shows 12:34:56 in any time zone. The 7 milliseconds are added separately because tm has
    // no field for them; they also check the padding to "007".
    std::tm noon{.tm_sec = 56, .tm_min = 34, .tm_hour = 12, .tm_mday = 1, .tm_mon = 5, .tm_year = 126, .tm_isdst = -1};
    LocalTime time = LocalTime::clock::from_time_t(std::mktime(&noon)) + std::chrono::milliseconds(7);
    auto line = [&](Level level) { return console.GetLogString({time, level, "Oh", ""}); };
    EXPECT_EQ(line(Level::Info), "<color=#ffffffff>[12:34:56.007] Oh</color>");
    EXPECT_EQ(line(Level::Warning), "<color=#ffeb04ff>[12:34:56.007] Oh</color>");
    EXPECT_EQ(line(Level::Error), "<color=#ff0000ff>[12:34:56.007] Oh</color>");
    EXPECT_EQ(line(Level::Exception), "<color=#b23333ff>[12:34:56.007] Oh</color>");
    // A level outside the enum gets the default color.
    EXPECT_EQ(console.GetLogStringColor(static_cast<Level>(77)), Color32());
}

TEST(DebuggerMarkup, ReadsBoldAndColorTags) {
    Color32 white, yellow{255, 235, 4, 255}, red{255, 0, 0, 128};
    using Run = MarkupRun;
    // Bold and color are independent, so </b> may close inside a color that was opened after <b>.
    // Colors nest: the first </color> goes back from red to yellow, the second to the default. The
    // last two hex digits are alpha, 80 being 128.
    EXPECT_THAT(DebuggerMarkup::ParseMarkup("a<b>b<color=#ffeb04ff>c</b>d<color=#ff000080>e</color>f</color>g"),
                ElementsAre(Run{"a", white}, Run{"b", white, true}, Run{"c", yellow, true}, Run{"d", yellow},
                            Run{"e", red}, Run{"f", yellow}, Run{"g", white}));
    // Whatever isn't a valid tag stays in the text: an unknown tag, a color that can't be read
    // together with its closing tag, a closing tag without an opening one, and a single "<". The
    // text also stays one run and isn't split at these places.
    const std::string plain = "Ref<T> <color=nothing>x</color> </b> 1 < 2";
    EXPECT_THAT(DebuggerMarkup::ParseMarkup(plain), ElementsAre(Run{plain, white}));
}

// --- Command page

struct GMWindowTest : testing::Test {
    GMWindowTest() {
        LuaBehaviour::SetLuaEnv(&lua);
        // The handler raises its error before it stores the command, so "bad" never appears in the
        // table.
        lua.Run(R"(received = {}
            GMConsole = {OnReceiveMsg = function(self, command)
                if command == "bad" then error("a typing error") end
                received[#received + 1] = command
            end})");
    }
    // This runs before the member lua is destroyed, so LuaBehaviour is never left with a pointer
    // to a dead environment.
    ~GMWindowTest() override { LuaBehaviour::SetLuaEnv(nullptr); }
    void EnterCommand(const std::string& text) {
        window.set_Input(text);
        window.Enter();
    }
    std::vector<std::string> GetOutputLines() {
        std::vector<std::string> lines;
        for (const auto& node : window.get_Output()) lines.push_back(node.InfoContent);
        return lines;
    }
    std::string GetReceivedCommands() { return lua.Load("return table.concat(received, '|')").Call<std::string>(); }

    engine::Lua lua;
    GMWindow window;
};

TEST_F(GMWindowTest, RunsCommandsAfterDrawing) {
    // The output and the script get the trimmed text, while the history keeps it exactly as typed.
    EnterCommand("  heal 3\n");
    EXPECT_THAT(GetOutputLines(), ElementsAre("heal 3"));
    EXPECT_THAT(window.get_History(), ElementsAre("  heal 3\n"));
    EXPECT_EQ(window.get_Input(), "");
    EXPECT_EQ(GetReceivedCommands(), "") << "no command runs while the page is drawn";
    EnterCommand("bad");
    EnterCommand("after it");
    // The error ends this call after "heal 3" has run. The failed command must have left the queue
    // by then, and "after it" must still be in it, or the second call would throw again or lose a
    // command.
    EXPECT_THROW(window.RunQueuedCommands(), engine::ScriptError);
    window.RunQueuedCommands();
    EXPECT_EQ(GetReceivedCommands(), "heal 3|after it");

    // Text of only white space is not a command: it stays in the input field and adds nothing to
    // the output or the history. The three entries are the earlier commands, including the one
    // that failed.
    EnterCommand(" \n ");
    EXPECT_EQ(window.get_Input(), " \n ");
    window.AddToOutput("\t ");
    EXPECT_EQ(GetOutputLines().size(), 3u);
    EXPECT_EQ(window.get_History().size(), 3u);
}

TEST_F(GMWindowTest, BrowsesTheCommandHistory) {
    window.SelectLast();
    window.SelectNext();
    EXPECT_EQ(window.get_Input(), "");
    // A command equal to the one just before it is stored once, so the second "B" is dropped. The
    // last "A" is kept, because "B" stands between it and the first.
    for (const char* command : {"A", "B", "B", "A"}) EnterCommand(command);
    EXPECT_THAT(window.get_History(), ElementsAre("A", "B", "A"));
    EnterCommand("C");

    std::string seen;
    // The history is A, B, A, C. Five steps back show C, A, B, A and again A, as browsing stops at
    // the oldest entry. Five steps forward show B, A, C and then C twice, as it stops at the
    // newest.
    for (char step : std::string("<<<<<>>>>>")) {
        step == '<' ? window.SelectLast() : window.SelectNext();
        seen += window.get_Input();
    }
    EXPECT_EQ(seen, "CABAABACCC");
    EnterCommand("D");
    window.SelectNext();
    EXPECT_EQ(window.get_Input(), "") << "a new command ends the browsing";
}

TEST_F(GMWindowTest, KeepsTheNewestHundredLines) {
    // These are 101 different commands, so "0" drops out of both lists. Clear then empties the
    // output but leaves the history for browsing.
    for (int i = 0; i <= 100; ++i) EnterCommand(std::to_string(i));
    EXPECT_EQ(GetOutputLines().size(), 100u);
    EXPECT_EQ(GetOutputLines().front(), "1");
    EXPECT_EQ(window.get_History().size(), 100u);
    EXPECT_EQ(window.get_History().back(), "100");
    window.Clear();
    EXPECT_EQ(GetOutputLines().size(), 0u);
    EXPECT_EQ(window.get_History().size(), 100u);
}

// --- Memory page

TEST(MemoryInfoWindow, FormatsSizes) {
    // Units grow by 1024, and only whole bytes are shown without decimals. TB is the largest unit,
    // so 3 * 2^50 bytes become 3072 TB. The casts come before the shifts because the results don't
    // fit in an int.
    const std::pair<int64_t, const char*> cases[] = {{0, "0 Bytes"},
                                                     {1023, "1023 Bytes"},
                                                     {1024, "1.00 KB"},
                                                     {1536, "1.50 KB"},
                                                     {1048576, "1.00 MB"},
                                                     {int64_t(5) << 30, "5.00 GB"},
                                                     {int64_t(1) << 40, "1.00 TB"},
                                                     {int64_t(3) << 50, "3072.00 TB"}};
    for (auto [size, text] : cases) EXPECT_EQ(MemoryInfoWindow::GetSizeString(size), text);
}

TEST(MemoryInfoWindow, SortsRowsAndHighlightsDuplicates) {
    MemoryInfoWindow window(TypeOf<engine::Texture>());
    EXPECT_EQ(window.GetSummary(), "<b>Please take sample for Texture first.</b>");
    window.SetSamples({{"b", "Texture", 1024}, {"small", "Texture", 1}});
    // The sizes add up to 1025 bytes, shown as 1.00 KB. The time of the sample changes with each
    // run, so only its shape is compared.
    EXPECT_THAT(window.GetSummary(), MatchesRegex("<b>2 Textures \\(1.00 KB\\) obtained at ....-..-.. ..:..:...</b>"));
    window.SetSamples({{"b", "Texture", 1024},
                       {"a", "Texture", 1024},
                       {"b", "Sprite", 1024},
                       {"b", "Texture", 1024},
                       {"z", "Texture", 4096},
                       {"b", "Texture", 1024}});
    // Rows are ordered by size from large to small, then by type, then by name, which is why "b"
    // of type Sprite precedes "a" of type Texture. Of the three equal rows the first is unmarked
    // and the other two are marked as duplicates, giving 2 * 1024 bytes in the summary.
    EXPECT_THAT(
        window.get_Samples(),
        ElementsAre(MemoryInfoWindow::Sample{"z", "Texture", 4096}, MemoryInfoWindow::Sample{"b", "Sprite", 1024},
                    MemoryInfoWindow::Sample{"a", "Texture", 1024}, MemoryInfoWindow::Sample{"b", "Texture", 1024},
                    MemoryInfoWindow::Sample{"b", "Texture", 1024, true},
                    MemoryInfoWindow::Sample{"b", "Texture", 1024, true}));
    EXPECT_THAT(window.GetSummary(), HasSubstr(", while 2 Textures (2.00 KB) might be duplicated.</b>"));
}

TEST(MemoryInfoWindow, ListsExistingObjects) {
    MemoryInfoWindow objects(TypeOf<SceneObject>()), components(TypeOf<Component>());
    Ref<SceneObject> parent = Scene::New("Parent"), child = Scene::New("Child", parent);
    child->AddComponent<engine::EventSystem>();
    parent->SetActive(false);
    objects.TakeSample();
    components.TakeSample();
    // Inactive objects count too. The exact number also requires that no scene object is left over
    // from an earlier test.
    EXPECT_EQ(objects.get_Samples().size(), 2u);
    // ASSERT stops the test here if the list is empty, since the next lines read its first row.
    // Sampling by the base type finds derived components, and the row shows the real class and the
    // name of the owning object.
    ASSERT_EQ(components.get_Samples().size(), 1u);
    EXPECT_EQ(components.get_Samples()[0].Name, "Child");
    EXPECT_EQ(components.get_Samples()[0].Type, "EventSystem");
    EXPECT_GE(components.get_Samples()[0].Size, static_cast<int64_t>(sizeof(engine::EventSystem)));
    Scene::DestroyNow(parent);
    // Destroying the parent removes the child as well, and neither is listed although the local
    // references still exist.
    objects.TakeSample();
    EXPECT_EQ(objects.get_Samples().size(), 0u);
}

TEST(LiveObjects, MemoryUsageIncludesTheDataOfAnObject) {
    engine::Mesh mesh;
    size_t empty = LiveObjects::GetMemoryUsage(mesh);
    EXPECT_GE(empty, sizeof mesh);
    mesh.parts.resize(2);
    mesh.parts[1].outline.resize(3);
    mesh.parts[1].outline[2].resize(10);
    // The data is nested three vectors deep, and the elements of each level must be counted. The
    // size of the empty mesh is subtracted out by using it as the base.
    EXPECT_EQ(LiveObjects::GetMemoryUsage(mesh), empty + 2 * sizeof(engine::Mesh::Part) +
                                                     3 * sizeof(engine::Mesh::Corner) +
                                                     10 * sizeof(engine::Mesh::BoneWeight));
}

// --- Other classes

TEST(DebuggerComponent, IsEnabledOnlyForDevelopersByDefault) {
    using Type = DebuggerActiveWindowType;
    EXPECT_TRUE(DebuggerComponent::IsEnabledAtStart(Type::Auto, true));
    EXPECT_FALSE(DebuggerComponent::IsEnabledAtStart(Type::Auto, false));
    // Open and Close ignore the developer flag; only Auto follows it.
    for (bool isDeveloper : {false, true}) {
        EXPECT_TRUE(DebuggerComponent::IsEnabledAtStart(Type::Open, isDeveloper));
        EXPECT_FALSE(DebuggerComponent::IsEnabledAtStart(Type::Close, isDeveloper));
    }
}

TEST(FpsCounter, MeasuresRealTimeInIntervals) {
    FpsCounter counter(0.5f);
    counter.Update(0, 0.02f);  // the first frame already gives a result
    EXPECT_FLOAT_EQ(counter.get_CurrentFps(), 50);
    // Four frames add up to 0.4 s, less than the interval, so the old rate stays. The fifth
    // completes it: 5 frames in 0.5 s give 10. The first argument, 9, must have no influence.
    for (int i = 0; i < 4; ++i) counter.Update(9, 0.1f);
    EXPECT_FLOAT_EQ(counter.get_CurrentFps(), 50);
    counter.Update(9, 0.1f);
    EXPECT_NEAR(counter.get_CurrentFps(), 10, 0.01);
    // An interval of 0 is refused and the old one stays. A valid new interval also resets the
    // measured rate.
    counter.set_UpdateInterval(0);
    EXPECT_FLOAT_EQ(counter.get_UpdateInterval(), 0.5f);
    counter.set_UpdateInterval(2);
    EXPECT_FLOAT_EQ(counter.get_CurrentFps(), 0);
    counter.Update(0, 0);
    EXPECT_FLOAT_EQ(counter.get_CurrentFps(), 0) << "the rate is 0 if no time has passed";
}

TEST(DebugExtensions, CalculatesAllCornersOfABox) {
    DebugExtensions::Box box({10, 0, 0}, {1, 2, 3});
    // Back is +z, top is +y and left is -x here. The local corner leaves out the center, while the
    // others add it: 10 + 1 = 11 and 10 - 1 = 9.
    EXPECT_EQ(box.get_localBackTopLeft(), Vector3(-1, 2, 3));
    EXPECT_EQ(box.get_backTopRight(), Vector3(11, 2, 3));
    EXPECT_EQ(box.get_frontBottomLeft(), Vector3(9, -2, -3));
    box.Rotate(Quaternion::AngleAxis(90, Vector3::up));
    // A quarter turn about the up axis takes (x, y, z) to (z, y, -x), so (-1, 2, 3) becomes (3, 2,
    // 1). Rotations leave small rounding errors, hence the tolerance.
    EXPECT_LT(Distance(box.get_localBackTopLeft(), Vector3(3, 2, 1)), 1e-5f);
    // The direction is normalized before it is scaled by the distance; otherwise the result would
    // be (0, 0, 10).
    EXPECT_EQ(DebugExtensions::CastCenterOnCollision({}, {0, 0, 5}, 2), Vector3(0, 0, 2));
    EXPECT_LT(
        Distance(DebugExtensions::RotatePointAroundPivot({2, 0, 0}, {1, 0, 0}, Quaternion::AngleAxis(180, Vector3::up)),
                 Vector3::zero),
        1e-5f);
}
