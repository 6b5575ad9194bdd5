/*
 * Tests the tables, text lookup and scrollable list of the social screens. The list tests build a
 * small scene, send mouse input and run frames by hand, because input and layout take effect as
 * frames pass. NumberedItems writes the number of an item into its cell, and ExpectCorrectCells
 * compares these numbers with the range that the list reports. This reveals cells that were reused
 * without new data, as well as lists that create too many cells.
 */
#include "engine/canvas/Canvas.h"
#include "engine/canvas/EventSystem.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Layout.h"
#include "engine/canvas/Text.h"
#include "engine/input/Input.h"
#include "engine/scene/Loop.h"
#include "game/social_ui/core/Flag.h"
#include "game/social_ui/core/Lang.h"
#include "game/social_ui/core/UmboTool.h"
#include "game/social_ui/list/UmboLoopScrollRect.h"
#include "tests/render/PictureTest.h"

namespace brawl {
namespace {

using engine::Input;
using engine::Loop;
using engine::Rectangle;

// --- Tables with nations, portraits and texts

TEST(SocialTablesTest, NationAndPortraitNamesMatchStoredProfiles) {
    std::map<std::string, int> continents;
    for (const FlagItem& item : Flag::get_Data()) ++continents[item.continent];
    // The matcher allows no further groups, so an entry with a misspelled continent fails the test
    // too. The counts add up to 196.
    EXPECT_THAT(continents, testing::UnorderedElementsAre(testing::Pair("亚洲", 45), testing::Pair("欧洲", 45),
                                                          testing::Pair("美洲", 35), testing::Pair("大洋洲", 14),
                                                          testing::Pair("非洲", 53), testing::Pair("其他", 2),
                                                          testing::Pair("俄罗斯", 1), testing::Pair("土耳其", 1)));
    EXPECT_TRUE(Flag::Find("EI Salvador"));
    EXPECT_FALSE(Flag::Find("El Salvador"));
    ASSERT_EQ(Icon::get_Data().size(), 28);
    EXPECT_EQ(Icon::get_Data().back().name, "img_touxiang_b13");
}

TEST(SocialTablesTest, WideCharactersCountMoreInNames) {
    EXPECT_EQ(UmboTool::GetCharLength("abc"), 3);
    // A Chinese character counts as 2, so this is 1 + 1 + 2 + 1 = 5. It isn't the length in UTF-8,
    // which would be 6 bytes.
    EXPECT_EQ(UmboTool::GetCharLength("ab你c"), 5);
    EXPECT_EQ(UmboTool::GetCharLength("😀"), 4);
    EXPECT_EQ(UmboTool::GetCharLength(""), 0);
}

TEST(SocialTablesTest, TranslatesByKeyAndByChineseText) {
    UmboI18N texts;
    LangItem friends, found;
    friends.zh_Hans = "好友", friends.en = "Friends";
    found.zh_Hans = "发现{0}", found.en = "Found {0}";
    texts.set_Language("en");
    texts.SetConfigData({{1, friends}, {3, found}});
    EXPECT_EQ(texts.GetText("好友"), "Friends");
    // A text that is already in the chosen language comes back unchanged.
    EXPECT_EQ(texts.GetText("Friends"), "Friends");
    EXPECT_EQ(texts.GetTextFormatByKey(3, {"Bo"}), "Found Bo");
    // An unknown key gives an empty text instead of an error.
    EXPECT_EQ(texts.GetTextFormatByKey(58, {}), "");
    EXPECT_EQ(UmboI18N::GetColumnName(3), "zh_Hant");
    EXPECT_EQ(UmboI18N::GetColumnName(13), "en");
}

// --- The scrollable list

/// The data of a test list, in which each cell shows the number of its item.
class NumberedItems : public UmboLoopScrollData {
public:
    void ProvideData(const Ref<SceneObject>& cell, int32_t index) override {
        cell->GetComponent<engine::Text>()->text = std::to_string(index);
    }
};

class LoopListTest : public engine::PictureTest {
protected:
    void SetUp() override {
        PictureTest::SetUp();
        canvas = Scene::New("Canvas");
        canvas->AddComponent<engine::Canvas>();
        Scene::New("Events")->AddComponent<engine::EventSystem>();

        Ref<SceneObject> view = Scene::New("View", canvas);
        view->AddComponent<Rectangle>()->sizeDelta = {400, 500};
        view->AddComponent<engine::Image>();
        Ref<SceneObject> content = Scene::New("Content", view);
        auto place = content->AddComponent<Rectangle>();
        // The content hangs from the upper edge of the view, takes its full width and grows
        // downwards. Its height starts at zero and is left to the fitter.
        place->anchorMin = {0, 1}, place->anchorMax = {1, 1}, place->pivot = {0.5f, 1}, place->sizeDelta = {};
        // With cells 66 high, an item takes 66 + 7 = 73 units. Six cells cover 431 units and seven
        // cover 504, so at least seven are needed to fill the view of 500.
        content->AddComponent<engine::VerticalLayout>()->spacing = 7;
        content->AddComponent<engine::ContentFitter>();
        Ref<SceneObject> cell = Scene::New("Cell", content);
        cell->AddComponent<Rectangle>()->sizeDelta = {380, 66};
        cell->AddComponent<engine::Text>();

        list = view->AddComponent<UmboLoopScrollRect>();
        list->horizontal = false;
        list->scrollSensitivity = 40;
        list->content = place;
        list->dataSource = std::make_shared<NumberedItems>();
        list->prefabSource = std::make_shared<UmboLoopScrollObject>();
        list->prefabSource->InitPool(cell, content, 5);
        // The pointer rests on the middle of the view, so that wheel input reaches the list.
        Input::SendMousePosition({640, 360});
        Loop::RunFrame();
    }

    /// Checks that each cell shows the right item, and that there aren't too many cells.
    void ExpectCorrectCells() {
        Ref<SceneObject> cells = list->content->get_object();
        // The end of the range is exclusive. A failed ASSERT leaves only this function, and the
        // calling test goes on.
        ASSERT_EQ(cells->get_childCount(), list->get_itemTypeEnd() - list->get_itemTypeStart());
        for (int i = 0; i < cells->get_childCount(); ++i)
            ASSERT_EQ(cells->GetChild(i)->GetComponent<engine::Text>()->text,
                      std::to_string(list->get_itemTypeStart() + i));
        // This is twice the seven cells that fill the view, so a list that keeps adding cells
        // instead of reusing them fails.
        ASSERT_LE(cells->get_childCount(), 14);
    }

    /// Drags the list by this distance and releases it while it moves.
    void DragAndRelease(float distance) {
        // The path is centred on the view: a distance of 400 leads from 160 to 560, which stays
        // between the view's edges at 110 and 610.
        Input::SendMousePosition({640, 360 - distance / 2});
        Loop::RunFrame();
        Input::SendMouseButton(0, true);
        for (int step = 1; step <= 4; ++step) {
            // Each step gets its own frame, so the list sees a steady movement and not one jump.
            Loop::RunFrame();
            Input::SendMousePosition({640, 360 - distance / 2 + distance * static_cast<float>(step) / 4});
        }
        Loop::RunFrame();
        Input::SendMouseButton(0, false);
        Loop::RunFrame();
    }

    Ref<SceneObject> canvas;
    Ref<UmboLoopScrollRect> list;
};

TEST_F(LoopListTest, ScrollsAThousandItemsByDraggingInBothDirections) {
    list->SetTotalCount(1000, false);
    ExpectCorrectCells();
    for (float distance : {400.f, -400.f}) {
        int flings = 0;
        auto hasReachedEnd = [&] {
            return distance > 0 ? list->get_itemTypeEnd() == 1000 : list->get_itemTypeStart() == 0;
        };
        // The limit ends the loop if the list gets stuck. The check after it then fails, as 500
        // isn't below 300.
        for (; !hasReachedEnd() && flings < 500; ++flings) {
            DragAndRelease(distance);
            // The cells are checked in every frame while the list glides, since a wrong cell may
            // be visible only briefly.
            for (int frame = 0; frame < 25; ++frame) {
                Loop::RunFrame();
                ExpectCorrectCells();
            }
        }
        EXPECT_LT(flings, 300);
        for (int frame = 0; frame < 100; ++frame) Loop::RunFrame();  // the list returns from beyond its edge
        EXPECT_NEAR(list->get_normalizedPosition().y, distance > 0 ? 1 : 0, 0.001f);
    }
}

TEST_F(LoopListTest, ScrollingFillsAListWhoseTemplateSetsTheNumberOfItems) {
    // Setting the field directly creates no cells, unlike SetTotalCount, so the first scrolling
    // has to do it.
    list->totalCount = 50;
    Input::SendWheel({0, -1});
    Loop::RunFrame();
    EXPECT_GT(list->get_itemTypeEnd(), 0);
    ExpectCorrectCells();
}

TEST_F(LoopListTest, KeepsItsPositionWhenTheNumberOfItemsChanges) {
    list->SetTotalCount(100, false);
    for (int notch = 0; notch < 30; ++notch) {
        Input::SendWheel({0, -1});
        Loop::RunFrame();
    }
    int first = list->get_itemTypeStart();
    // The list must have left its beginning, or an unchanged position would prove nothing.
    EXPECT_GT(first, 5);
    list->ChangeCountWithoutScrolling(120);
    Loop::RunFrame();
    EXPECT_EQ(list->get_itemTypeStart(), first);
    ExpectCorrectCells();
    auto scrollToEnd = [this] {
        for (int notch = 0; notch < 300; ++notch) {
            Input::SendWheel({0, -1});
            Loop::RunFrame();
        }
    };
    scrollToEnd();
    first = list->get_itemTypeStart();
    list->ChangeCountWithoutScrolling(140);  // the next page was loaded
    Loop::RunFrame();
    // The list may move on to the new items, but it must not jump back.
    EXPECT_GE(list->get_itemTypeStart(), first);
    scrollToEnd();
    EXPECT_EQ(list->get_itemTypeEnd(), 140);
    ExpectCorrectCells();
    Ref<SceneObject> selected = list->content->get_object()->GetChild(0);
    engine::EventSystem::get_current()->set_selected(selected);
    // The count falls from 140 to 136 with no frame in between, while the end of the list is
    // shown. Earlier items must fill the gap, and the selected cell must stay in use.
    for (int count = 139; count > 135; --count) list->ChangeCountWithoutScrolling(count);
    Loop::RunFrame();
    EXPECT_GE(list->content->get_object()->get_childCount(), 7) << "the cells fill the view";
    EXPECT_EQ(engine::EventSystem::get_current()->get_selected(), selected);
    ExpectCorrectCells();
    // Three items can't fill the view, so there must be exactly three cells. Growing to 40
    // afterwards must fill it again without any scrolling.
    list->SetTotalCount(3, false);
    Loop::RunFrame();
    EXPECT_EQ(list->content->get_object()->get_childCount(), 3);
    ExpectCorrectCells();
    list->ChangeCountWithoutScrolling(40);
    Loop::RunFrame();
    EXPECT_GE(list->content->get_object()->get_childCount(), 7) << "the cells fill the view";
    ExpectCorrectCells();
    list->SetTotalCount(0, false);
    Loop::RunFrame();
    ExpectCorrectCells();
}

TEST_F(LoopListTest, ScrollsToAnItem) {
    list->SetTotalCount(1000, false);
    list->SrollToCell(300, 2000);
    // Item 300 begins 300 * 73 = 21,900 units below the start, so the movement needs many frames.
    for (int frame = 0; frame < 1500; ++frame) Loop::RunFrame();
    ExpectCorrectCells();
    // Children are counted from the first item that has a cell: if that is 298, item 300 is child
    // 2.
    Ref<SceneObject> cell = list->content->get_object()->GetChild(300 - list->get_itemTypeStart());
    auto corners = cell->GetComponent<Rectangle>()->get_worldCorners();
    EXPECT_NEAR(corners[1].y, 360 + 250, 1) << "the item is at the upper edge of the view";
}

TEST_F(LoopListTest, AReversedListBeginsAtItsLastItem) {
    // The using declaration makes the inherited method accessible. The pointer taken from it still
    // belongs to the base class, so it can be called on a list that isn't an Access.
    struct Access : UmboLoopScrollRect {
        using UmboLoopScrollRect::get_hidden;
    };
    list->reverseDirection = true;
    // A reversed list hangs from the lower edge and grows upwards.
    list->content->anchorMin.y = list->content->anchorMax.y = list->content->pivot.y = 0;
    list->SetTotalCount(1000, false);
    Loop::RunFrame();
    EXPECT_EQ(list->get_itemTypeEnd(), 1000);
    auto hidden = (list.get()->*&Access::get_hidden)();
    // 1000 items take about 73,000 units, of which the view shows 500. Nearly all the rest must be
    // above, and nothing below.
    EXPECT_GT(hidden.above, 50'000);
    EXPECT_NEAR(hidden.below, 0, 1);
}

}  // namespace
}  // namespace brawl
