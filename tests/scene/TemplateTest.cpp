/*
 * Reads scene objects from JSON text and checks the resulting fields, references and error
 * messages. A Template keeps the objects it has read, and Scene::Copy makes the ones that a game
 * uses, so references have to be moved to the copy. The error tests use tiny files with one
 * mistake each and expect the path or the line and column of that mistake.
 */
#include "engine/scene/Template.h"

#include <fmt/format.h>
#include <gmock/gmock.h>

#include "engine/scene/Loop.h"
#include "engine/scene/Scene.h"
#include "tests/scene/Samples.h"

namespace brawl::engine::samples {
namespace {

using testing::HasSubstr;

// The path "." means the component's own object, and "arm/hand" leads to a grandchild. The second
// limb is empty and the second grid row has no numbers, so both lists must accept entries without
// content.
constexpr const char* kPuppetTemplate = R"({"objects": [{
    "name": "root", "position": [1, 2, 3], "rotation": [90, 0, 0], "scale": 2, "layer": 7, "tag": "toy",
    "components": [{
        "type": "Puppet", "age": 5, "height": 1.5, "awake": true, "title": "Mr \"X\"", "mood": "Angry",
        "home": [4, 5, 6], "rotation": [0, 90, 0], "color": "#ff8000", "curve": [[0, 0], [2, 10]],
        "limbs": [{"part": "arm", "strength": 3}, {}], "grid": [[1, 2], []],
        "friendObject": "arm/hand", "friendPuppet": ".", "plan": {"name": "escape", "place": "arm"},
        "toy": "arm/hand", "bedtime": "never",
        "onPoke": [{"target": ".", "call": "IncreaseAge"}, {"target": ".", "call": "SetTitle", "argument": "poked"}]}],
    "children": [{"name": "arm", "components": [{"type": "CallbackLogger", "enabled": false}], "children": [{"name": "hand"}]}]
}]})";

TEST(TemplateTest, SetsEveryKindOfField) {
    Template file;
    file.Read(kPuppetTemplate);
    Ref<SceneObject> copy = Scene::Copy(file.get_root());
    Ref<Puppet> puppet = copy->GetComponent<Puppet>();
    EXPECT_EQ(copy->get_name(), "root(Clone)");
    EXPECT_EQ(copy->get_layer(), 7);
    // The object is turned by 90 degrees around x, which points it down. The separate `rotation`
    // field of Puppet turns around y and points to the right.
    EXPECT_LT(Distance(copy->get_forward(), Vector3::down), 1e-5f);
    EXPECT_EQ(puppet->title, "Mr \"X\"");
    EXPECT_EQ(puppet->mood, Mood::Angry);
    EXPECT_LT(Distance(puppet->rotation * Vector3::forward, Vector3::right), 1e-5f);
    // The green part of #ff8000 is 0x80 = 128, and 128 / 255 is 0.502.
    EXPECT_NEAR(puppet->color.g, 0.5f, 0.01f);
    // Time 1 is halfway between the keys (0, 0) and (2, 10).
    EXPECT_FLOAT_EQ(puppet->curve.Evaluate(1), 5);
    ASSERT_EQ(puppet->limbs.size(), 2u);
    EXPECT_FLOAT_EQ(puppet->limbs[0].strength, 3);
    EXPECT_EQ(puppet->grid[0][1], 2);

    // References must refer to the objects of the copy, not to those of the template.
    Ref<SceneObject> arm = copy->Find("arm");
    EXPECT_EQ(puppet->friendObject, arm->Find("hand"));
    EXPECT_EQ(puppet->friendPuppet, puppet);
    // The field holds a component while the path names an object, so the component on "arm" is
    // taken.
    EXPECT_EQ(puppet->limbs[0].part, arm->GetComponent<CallbackLogger>());
    EXPECT_EQ(puppet->plan->place, arm);
    // A Plan is held by a shared pointer, but the copy needs its own one: its `place` refers to
    // the arm of the copy.
    EXPECT_NE(puppet->plan, file.get_root()->GetComponent<Puppet>()->plan);
    EXPECT_EQ(puppet->toy.get_root(), arm->Find("hand"));
    // "never" becomes a number so large that game time does not reach it.
    EXPECT_GT(puppet->bedtime, 1e38f);

    puppet->onPoke.Invoke();
    EXPECT_EQ(puppet->age, 6);
    EXPECT_EQ(puppet->title, "poked");
    // These tests have no fixture that cleans up, so the copy is removed here.
    Scene::DestroyNow(copy);
    Loop::RunFrame();
}

TEST(TemplateTest, ReferencesPreferObjectsInTheSameBranch) {
    constexpr std::string_view kTrap = R"({"name": "trap", "children": [{"name": "fuse"}],
        "components": [{"type": "Puppet", "friendObject": "trap/fuse", "friendPuppet": "trap"}]})";
    Template file;
    // Doubled braces become single ones in fmt, and each {} is replaced with a trap. Both branches
    // thus have the same names, and a search from the root would lead both traps to the first
    // fuse.
    file.Read(fmt::format(R"({{"objects": [{{"name": "root", "children": [{}, {}]}}]}})", kTrap, kTrap));
    for (const Ref<SceneObject>& trap : file.get_root()->get_children()) {
        EXPECT_EQ(trap->GetComponent<Puppet>()->friendObject, trap->GetChild(0));
        EXPECT_EQ(trap->GetComponent<Puppet>()->friendPuppet, trap->GetComponent<Puppet>());
    }
}

TEST(TemplateTest, ErrorsContainThePosition) {
    struct Case {
        const char *component, *message;
    };
    for (const Case& c : {
             // "Pupet" and "agee" are close to real names and get a suggestion; "tail" is not, so
             // the fields are listed instead. Positions in lists count from 1, which makes the
             // second limb "limbs.2".
             Case{R"("type": "Pupet")", "root/Pupet: there is no such component; did you mean \"Puppet\"?"},
             Case{R"("type": "Twin")", "root/Twin: several classes have this name: engine.samples."},
             Case{R"("type": "Puppet", "agee": 1)", "root/Puppet.agee: unknown field; did you mean \"age\"?"},
             Case{R"("type": "Puppet", "tail": 1)", "root/Puppet.tail: unknown field; the fields are age, height"},
             Case{R"("type": "Puppet", "age": "old")", "root/Puppet.age: expected a whole number"},
             Case{R"("type": "Puppet", "mood": "Sad")", "root/Puppet.mood: \"Sad\" is not one of Calm, Angry"},
             Case{R"("type": "Puppet", "limbs": [{}, {"part": "leg"}])",
                  "root/Puppet.limbs.2.part: there is no object"},
             Case{R"("type": "Puppet", "friendPuppet": "arm")", "root/Puppet.friendPuppet: \"arm\" has no"},
             Case{R"("type": "Puppet", "home": [1, 2, 3, 4])", "root/Puppet.home: expected at most 3 values"},
         }) {
        Template file;
        // The child "arm" exists but has no components, so the case with "friendPuppet" fails
        // because of the class and not because of the path.
        std::string text = R"({"objects": [{"name": "root", "components": [{)" + std::string(c.component) +
                           R"(}], "children": [{"name": "arm"}]}]})";
        try {
            file.Read(text);
            ADD_FAILURE() << "no error for " << c.component;
        } catch (const std::exception& error) {
            EXPECT_THAT(error.what(), HasSubstr(c.message));
        }
    }
}

TEST(TemplateTest, ErrorsNameTheWrongEntry) {
    for (auto [text, message] : {
             std::pair{R"({"objects": [{"name": "crate", "position": ["x"]}]})",
                       R"(crate.position: expected a number, not "x")"},
             std::pair{R"({"objects": [{"name": "crate", "componets": []}]})",
                       R"(crate: unknown entry "componets"; did you mean "components"?)"},
             std::pair{"{}", R"(the file must contain a list "objects")"},
         })
        EXPECT_THAT([text = text] { Template().Read(text); },
                    testing::ThrowsMessage<std::exception>(testing::StrEq(message)));
}

TEST(TemplateTest, SyntaxErrorsMentionMissingCommas) {
    // The first position is the end of the word "tag", which fills columns 1 to 5 of its line. In
    // the last text, column 14 is the final brace.
    for (auto [text, message] : {
             std::pair{"{\"objects\": [{\"name\": \"a\"\n\"tag\": \"b\"}]}",
                       "line 2, column 5: is a comma missing before this?"},
             std::pair{"{\"objects\": [{\"name\": \"a\"},\n]}",
                       "line 2, column 1: is there a comma too many before this?"},
             std::pair{"{\"objects\": [{", "line 1, column 14: unexpected end of input"},
         })
        EXPECT_THAT([text = text] { Template().Read(text); },
                    testing::ThrowsMessage<std::exception>(HasSubstr(message)));
}

TEST(TemplateTest, AnInvalidFileKeepsTheOldObjects) {
    Template file;
    file.Read(kPuppetTemplate);
    // Read must not replace its objects before the new text has proved valid, so the old root is
    // still there after the exception.
    EXPECT_ANY_THROW(file.Read("{\"objects\": [{"));
    EXPECT_EQ(file.get_root()->get_name(), "root");
}

}  // namespace
}  // namespace brawl::engine::samples
