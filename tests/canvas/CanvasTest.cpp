#include "engine/canvas/Canvas.h"

#include "engine/canvas/Animator.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/EventSystem.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/InputField.h"
#include "engine/canvas/Layout.h"
#include "engine/canvas/Menu.h"
#include "engine/canvas/ScrollView.h"
#include "engine/canvas/Toggle.h"
#include "engine/input/ActionSet.h"
#include "engine/input/Input.h"
#include "engine/input/VirtualGamepad.h"
#include "engine/scene/Loop.h"
#include "tests/canvas/ListItem.h"
#include "tests/render/Stage.h"

namespace brawl::engine {
namespace {

/// A canvas of 1280 by 720 units on a window of the same size, and a pointer.
class CanvasTest : public Stage {
protected:
    void SetUp() override {
        Stage::SetUp();
        canvas = Scene::New("Canvas");
        canvas->AddComponent<Canvas>();
        events = Scene::New("Events")->AddComponent<EventSystem>();
        Input::SendMousePosition({9, 9});
        Frame();
    }

    /// Its lower left corner is given from the parent's.
    Ref<Rectangle> Element(Rect place, Ref<SceneObject> parent = nullptr) {
        auto rectangle = Scene::New("Element", parent ? parent : canvas)->AddComponent<Rectangle>();
        rectangle->anchorMin = rectangle->anchorMax = rectangle->pivot = {0, 0};
        rectangle->anchoredPosition = {place.x, place.y};
        rectangle->sizeDelta = {place.width, place.height};
        return rectangle;
    }

    template <class T>
    Ref<T> Control(Rect place, Ref<SceneObject> parent = nullptr) {
        Ref<SceneObject> object = Element(place, parent)->get_object();
        object->AddComponent<Image>();
        return object->AddComponent<T>();
    }

    static void Frame() {
        Loop::RunFrame();
        Renderer::Capture();
    }

    void Press(Vector2 at) {
        Input::SendMousePosition(at);
        Frame();
        Input::SendMouseButton(0, true);
        Frame();
    }
    void Release() {
        Input::SendMouseButton(0, false);
        Frame();
    }
    void Click(Vector2 at) {
        Press(at);
        Release();
    }
    void Tap(Key key) {
        Input::SendKey(key, true);
        Frame();
        Input::SendKey(key, false);
        Frame();
    }

    Ref<SceneObject> canvas;
    Ref<EventSystem> events;
};

TEST_F(CanvasTest, AnchorsPositionAndStretchElements) {
    struct Case {
        const char* why;
        Vector2 low, high, pivot, position, size;
        Rect wanted;
    } cases[] = {
        {"in the middle", {0.5f, 0.5f}, {0.5f, 0.5f}, {0.5f, 0.5f}, {10, 0}, {100, 40}, {600, 340, 100, 40}},
        {"upper right", {1, 1}, {1, 1}, {1, 1}, {-20, -10}, {200, 100}, {1060, 610, 200, 100}},
        {"filling with a margin", {0, 0}, {1, 1}, {0.5f, 0.5f}, {0, 0}, {-40, -20}, {20, 10, 1240, 700}},
        {"a strip at the bottom", {0, 0}, {1, 0}, {0.5f, 0}, {0, 5}, {0, 30}, {0, 5, 1280, 30}},
    };
    auto element = Element({});
    for (const Case& now : cases) {
        element->anchorMin = now.low, element->anchorMax = now.high, element->pivot = now.pivot;
        element->anchoredPosition = now.position, element->sizeDelta = now.size;
        Frame();
        auto corners = element->get_worldCorners();
        EXPECT_NEAR(corners[0].x, now.wanted.x, 0.01f) << now.why;
        EXPECT_NEAR(corners[0].y, now.wanted.y, 0.01f) << now.why;
        EXPECT_NEAR(corners[2].x, now.wanted.x + now.wanted.width, 0.01f) << now.why;
        EXPECT_NEAR(corners[2].y, now.wanted.y + now.wanted.height, 0.01f) << now.why;
    }
}

TEST_F(CanvasTest, MovedElementsKeepTheirPosition) {
    auto element = Element({100, 100, 50, 50});
    Frame();
    element->get_object()->set_position({300, 200, 0});
    Frame();
    EXPECT_NEAR(element->anchoredPosition.x, 300, 0.01f);
    EXPECT_NEAR(element->anchoredPosition.y, 200, 0.01f);
    EXPECT_NEAR(element->get_object()->get_position().x, 300, 0.01f);
}

TEST_F(CanvasTest, ClicksReachTheTopmostButton) {
    int behind = 0, before = 0;
    auto back = Control<Button>({100, 100, 200, 100}), front = Control<Button>({200, 100, 200, 100});
    back->onClick.AddListener([&] { ++behind; });
    front->onClick.AddListener([&] { ++before; });
    Click({250, 150});
    EXPECT_EQ(behind, 0);
    EXPECT_EQ(before, 1);
    Click({150, 150});
    EXPECT_EQ(behind, 1);

    Press({150, 150});
    Input::SendMousePosition({350, 150});
    Frame();
    Release();
    EXPECT_EQ(behind + before, 2) << "released elsewhere";
    front->interactable = false;
    Click({250, 150});
    EXPECT_EQ(behind + before, 2) << "a button that is off still covers";
    canvas->AddComponent<CanvasGroup>()->interactable = false;
    Click({150, 150});
    EXPECT_EQ(behind + before, 2) << "the group is off";
}

TEST_F(CanvasTest, ButtonsCanDestroyThemselvesWhenClicked) {
    auto button = Control<Button>({100, 100, 200, 100});
    int told = 0;
    button->onClick.AddListener([&] { Scene::DestroyNow(button->get_object()); });
    button->onClick.AddListener([&] { ++told; });
    Click({150, 150});
    EXPECT_FALSE(button);
    Click({150, 150});
    EXPECT_LE(told, 1);
}

TEST_F(CanvasTest, ArrowsMoveTheSelectionAndReturnConfirms) {
    canvas->AddComponent<Menu>();
    std::string clicked;
    const char* names[] = {"upper left", "upper right", "lower left"};
    Vector2 places[] = {{100, 300}, {400, 300}, {100, 100}};
    std::vector<Ref<Button>> buttons;
    for (int i = 0; i < 3; ++i) {
        buttons.push_back(Control<Button>({places[i].x, places[i].y, 200, 100}));
        buttons[i]->onClick.AddListener([&, i] { clicked = names[i]; });
    }
    auto confirm = [&](Key key) {
        Tap(key);
        Tap(Key::Return);
        return clicked;
    };
    EXPECT_EQ(confirm(Key::DownArrow), "upper left") << "the first one, wherever the arrow points";
    EXPECT_EQ(confirm(Key::RightArrow), "upper right");
    EXPECT_EQ(confirm(Key::LeftArrow), "upper left");
    EXPECT_EQ(confirm(Key::DownArrow), "lower left");
    EXPECT_EQ(confirm(Key::DownArrow), "lower left") << "nothing further down";
    Input::SendKey(Key::LeftShift, true);
    EXPECT_EQ(confirm(Key::Tab), "upper left");
    Input::SendKey(Key::LeftShift, false);
    EXPECT_EQ(confirm(Key::Tab), "lower left");
}

TEST_F(CanvasTest, ArrowsChangeTheValueOfAButton) {
    canvas->AddComponent<Menu>();
    Ref<Button> button = Control<Button>({100, 100, 200, 100});
    Control<Button>({400, 100, 200, 100});
    int value = 0;
    button->onValueStep.Add([&](int step) { value += step; });
    button->Select();
    Tap(Key::RightArrow);
    Tap(Key::RightArrow);
    EXPECT_EQ(value, 2);
    Tap(Key::LeftArrow);
    EXPECT_EQ(value, 1);
}

// In a fight the same keys run and jump.
TEST_F(CanvasTest, KeysSelectOnlyControlsInTheOpenMenu) {
    int clicks = 0, backs = 0;
    auto popIn = Control<Button>({100, 500, 100, 50});
    popIn->onClick.AddListener([&] { ++clicks; });
    auto panel = Element({100, 100, 400, 300})->get_object();
    Control<Button>({0, 2000, 100, 50}, panel);
    Control<Button>({0, 100, 100, 50}, panel)->get_object()->AddComponent<CanvasGroup>()->alpha = 0;
    Control<Button>({0, 200, 100, 50}, panel)->pointersOnly = true;
    auto shown = Control<Button>({0, 0, 100, 50}, panel);
    auto press = [&] {
        Tap(Key::UpArrow);
        Tap(Key::Return);
        return events->get_selected();
    };
    EXPECT_FALSE(press());
    Click({150, 520});
    EXPECT_EQ(clicks, 1);
    Tap(Key::Space);
    EXPECT_EQ(clicks, 1) << "a jump after the click";
    auto menu = panel->AddComponent<Menu>();
    menu->onBack.AddListener([&] { ++backs; });
    EXPECT_EQ(press(), shown->get_object());
    EXPECT_EQ(press(), shown->get_object());
    Tap(Key::Escape);
    EXPECT_EQ(backs, 1);
    EXPECT_EQ(clicks, 1);
}

TEST_F(CanvasTest, TextFieldsOutsideTheMenuReceiveTypedText) {
    auto list = Element({0, 0, 400, 600})->get_object(), page = Element({500, 0, 400, 600})->get_object();
    auto field = Control<InputField>({100, 300, 200, 40}, list);
    int searches = 0, clicks = 0, backs = 0;
    field->onSubmit.Add([&] { ++searches; });
    list->AddComponent<Menu>();
    Click({200, 320});
    Control<Button>({100, 100, 200, 40}, page)->onClick.AddListener([&] { ++clicks; });
    page->AddComponent<Menu>()->onBack.AddListener([&] { ++backs; });
    EXPECT_FALSE(field->get_isFocused()) << "a menu that opens takes the keyboard";

    Click({200, 320});
    Input::SendText("Ada");
    Frame();
    Tap(Key::LeftArrow);
    Tap(Key::Return);
    EXPECT_EQ(searches, 1);
    EXPECT_TRUE(field->get_isFocused());
    Tap(Key::Escape);
    EXPECT_EQ(backs, 1);
    Tap(Key::DownArrow);
    Tap(Key::Return);
    EXPECT_EQ(clicks, 1) << "down leads into the menu";
}

TEST_F(CanvasTest, ListsScrollToTheSelectedControl) {
    auto list = Control<ScrollView>({100, 100, 200, 200});
    list->get_object()->AddComponent<Mask>();
    list->content = Element({0, -300, 200, 500}, list->get_object());
    std::vector<Ref<SceneObject>> rows;
    for (int i = 0; i < 10; ++i)
        rows.push_back(Control<Button>({0, 450.f - i * 50, 200, 50}, list->content->get_object())->get_object());
    auto beside = Control<Button>({400, 100, 50, 50})->get_object();
    canvas->AddComponent<Menu>();
    Frame();
    auto isInSight = [&](int row) {
        return list->GetComponent<Rectangle>()->Contains(Vector2(200, rows[row]->get_position().y + 25));
    };
    for (int i = 0; i < 10; ++i) {
        Tap(Key::DownArrow);
        EXPECT_EQ(events->get_selected(), rows[i]);
        EXPECT_TRUE(isInSight(i));
    }
    for (int chosen : {0, 9}) {
        events->set_selected(rows[chosen]);
        EXPECT_TRUE(isInSight(chosen)) << "chosen by the program for who uses keys";
    }
    Tap(Key::RightArrow);
    EXPECT_EQ(events->get_selected(), beside);
    Tap(Key::LeftArrow);
    EXPECT_EQ(events->get_selected(), rows[9]) << "from outside only rows in sight are reached";
}

TEST_F(CanvasTest, InputUsedByTheInterfaceDoesNotControlTheGame) {
    struct Player : ActionSet {
        std::shared_ptr<Action> jump = CreateAction("Jump");
        Player() { Bind(*jump, {Key::A, Key::Return, MouseControl::Left}); }
    } player;
    int jumps = 0;
    auto count = [&] { jumps += player.jump->get_wasPressed(); };
    auto tap = [&](Key key) {
        for (bool down : {true, false}) {
            Input::SendKey(key, down);
            Frame();
            count();
        }
        return std::exchange(jumps, 0);
    };
    EXPECT_EQ(tap(Key::A), 1);
    auto field = Control<InputField>({100, 100, 300, 40});
    field->Select();
    EXPECT_EQ(tap(Key::A), 0);
    events->set_selected(nullptr);
    EXPECT_EQ(tap(Key::A), 1);

    auto menu = canvas->AddComponent<Menu>();
    field->Select();
    menu->set_enabled(false);
    EXPECT_EQ(tap(Key::A), 1) << "nobody types into a menu that has closed";
    menu->set_enabled(true);
    auto close = Control<Button>({100, 300, 100, 50});
    close->onClick.AddListener([&] { menu->set_enabled(false); });
    close->Select();
    Frame();
    EXPECT_EQ(tap(Key::Return), 0) << "closes the menu";
    EXPECT_FALSE(menu->get_enabled());
    EXPECT_EQ(tap(Key::Return), 1);

    Press({150, 320});
    EXPECT_FALSE(player.jump->get_isHeld());
    Release();
    Press({800, 320});
    Input::SendMousePosition({150, 320});
    Frame();
    EXPECT_TRUE(player.jump->get_isHeld()) << "pressed beside the interface";
    Release();
}

TEST_F(CanvasTest, OnlyOneToggleOfAGroupIsOn) {
    auto group = canvas->AddComponent<ToggleGroup>();
    auto one = Control<Toggle>({0, 0, 50, 50}), other = Control<Toggle>({100, 0, 50, 50});
    std::string heard;
    one->AddListener([&](bool on) { heard += on ? "1 on " : "1 off "; });
    other->AddListener([&](bool on) { heard += on ? "2 on " : "2 off "; });
    for (auto toggle : {one, other}) {
        toggle->group = group;
        toggle->SetIsOnWithoutNotify(false);
    }
    one->set_isOn(true);
    Click({125, 25});
    EXPECT_TRUE(other->get_isOn());
    EXPECT_FALSE(one->get_isOn());
    Click({125, 25});
    EXPECT_TRUE(other->get_isOn()) << "the last one can't be switched off by hand";
    EXPECT_EQ(heard, "1 on 1 off 2 on ");
    group->SetAllOff();
    EXPECT_FALSE(group->get_active());
}

TEST_F(CanvasTest, LayoutsArrangeTheirChildren) {
    auto list = Element({100, 100, 200, 400});
    auto layout = list->get_object()->AddComponent<VerticalLayout>();
    layout->spacing = 10;
    layout->padding = {5, 5, 5, 20};
    layout->controlsWidth = layout->expandsWidth = true;
    auto first = Element({0, 0, 50, 60}, list->get_object()), second = Element({0, 0, 50, 60}, list->get_object());
    Frame();
    EXPECT_NEAR(first->get_worldCorners()[1].y, 480, 0.01f);
    EXPECT_NEAR(second->get_worldCorners()[1].y, 410, 0.01f);
    EXPECT_NEAR(second->get_worldCorners()[0].x, 105, 0.01f);
    EXPECT_NEAR(second->get_width(), 190, 0.01f);
    first->get_object()->SetActive(false);
    Frame();
    EXPECT_NEAR(second->get_worldCorners()[1].y, 480, 0.01f) << "moves up";

    auto table = Element({400, 100, 230, 50});
    auto grid = table->get_object()->AddComponent<GridLayout>();
    grid->cellSize = {100, 50};
    grid->spacing = {10, 10};
    table->get_object()->AddComponent<ContentFitter>();
    std::vector<Ref<Rectangle>> cells;
    for (int i = 0; i < 5; ++i) cells.push_back(Element({}, table->get_object()));
    Frame();
    EXPECT_NEAR(table->get_height(), 170, 0.01f) << "three rows of two";
    EXPECT_NEAR(cells[3]->get_worldCorners()[0].x - cells[0]->get_worldCorners()[0].x, 110, 0.01f);
    EXPECT_NEAR(cells[3]->get_worldCorners()[0].y - cells[0]->get_worldCorners()[0].y, -60, 0.01f);
}

TEST_F(CanvasTest, ImagesKeepTheirAspectRatio) {
    struct Case {
        AspectFitter::Mode mode;
        Vector2 wanted;
    } cases[] = {{AspectFitter::Mode::InsideParent, {400, 200}},
                 {AspectFitter::Mode::AroundParent, {600, 300}},
                 {AspectFitter::Mode::WidthDecides, {400, 200}},
                 {AspectFitter::Mode::HeightDecides, {140, 70}}};
    auto frame = Element({0, 0, 400, 300});
    auto element = Element({}, frame->get_object());
    auto fitter = element->get_object()->AddComponent<AspectFitter>();
    fitter->aspect = 2;
    for (const Case& now : cases) {
        element->sizeDelta = {400, 70};
        fitter->mode = now.mode;
        Frame();
        EXPECT_EQ(element->get_size(), now.wanted) << static_cast<int>(now.mode);
    }
}

TEST_F(CanvasTest, ListsCanBeDraggedAndSpringBack) {
    auto view = Control<ScrollView>({100, 100, 200, 200});
    auto content = Element({0, 0, 200, 500}, view->get_object());
    content->anchorMin = content->anchorMax = content->pivot = {0, 1};
    content->anchoredPosition = {};
    view->content = content;
    view->inertia = false;
    Frame();
    EXPECT_NEAR(view->get_verticalNormalizedPosition(), 1, 0.001f);
    Press({200, 150});
    Input::SendMousePosition({200, 250});
    Frame();
    EXPECT_NEAR(content->anchoredPosition.y, 100, 0.5f);
    Input::SendMousePosition({200, 700});
    Frame();
    EXPECT_LT(view->get_verticalNormalizedPosition(), 0) << "pulled past the end";
    EXPECT_LT(content->anchoredPosition.y, 500) << "but not as far as the pointer";
    Release();
    for (int i = 0; i < 60; ++i) Frame();
    EXPECT_NEAR(view->get_verticalNormalizedPosition(), 0, 0.001f);
    view->set_verticalNormalizedPosition(0.5f);
    EXPECT_NEAR(content->anchoredPosition.y, 150, 0.5f);
    Input::SendMousePosition({200, 200});
    Input::SendWheel({0, 1});
    Frame();
    EXPECT_NEAR(content->anchoredPosition.y, 110, 0.5f) << "towards the beginning";
}

TEST_F(CanvasTest, ItemsCanPassADragToTheirList) {
    auto list = Control<ScrollView>({100, 100, 200, 200});
    auto content = Element({0, 0, 200, 500}, list->get_object());
    list->content = content;
    list->elastic = list->inertia = false;
    auto item = Control<ListItem>({0, 0, 200, 500}, content->get_object());
    item->list = list;
    Press({200, 250});
    EXPECT_EQ(item->heard, "potential ");
    for (float y : {200.f, 150.f, 140.f}) {
        Input::SendMousePosition({200, y});
        Frame();
    }
    EXPECT_NEAR(content->anchoredPosition.y, -110, 0.5f);
    Release();
    EXPECT_EQ(item->heard, "potential begin ");
}

TEST_F(CanvasTest, SeveralFingersCanPressAtTheSameTime) {
    auto view = Control<ScrollView>({100, 100, 200, 200});
    auto content = Element({0, 0, 50, 50}, view->get_object());
    view->content = content;
    view->bounded = view->inertia = false;
    auto button = Control<Button>({600, 100, 100, 100});
    int clicks = 0;
    button->onClick.AddListener([&] { ++clicks; });
    Frame();

    Input::SendTouch(1, TouchPhase::Began, {650, 150});
    Frame();
    Input::SendTouch(2, TouchPhase::Began, {150, 150});
    Frame();
    Input::SendTouch(2, TouchPhase::Moved, {150, 190});
    Frame();
    EXPECT_NEAR(content->anchoredPosition.y, 40, 0.5f) << "the second finger drags while the first one presses";
    Input::SendTouch(1, TouchPhase::Ended, {650, 150});
    Frame();
    EXPECT_EQ(clicks, 1);
    Input::SendTouch(2, TouchPhase::Moved, {150, 160});
    Frame();
    EXPECT_NEAR(content->anchoredPosition.y, 10, 0.5f);
    Input::SendTouch(2, TouchPhase::Ended, {150, 160});
    Frame();
}

TEST_F(CanvasTest, SmallFingerMovementsStillClick) {
    auto view = Control<ScrollView>({100, 100, 200, 200});
    view->content = Element({0, 0, 200, 500}, view->get_object());
    auto button = view->content->get_object()->AddComponent<Button>();
    view->content->get_object()->AddComponent<Image>();
    int clicks = 0;
    button->onClick.AddListener([&] { ++clicks; });
    Frame();
    for (const auto& [way, expected] : {std::pair{12.f, 1}, {30.f, 0}}) {
        clicks = 0;
        Input::SendTouch(1, TouchPhase::Began, {200, 200});
        Frame();
        Input::SendTouch(1, TouchPhase::Moved, {200, 200 + way});
        Frame();
        Input::SendTouch(1, TouchPhase::Ended, {200, 200 + way});
        Frame();
        Frame();
        EXPECT_EQ(clicks, expected) << way;
    }
}

TEST_F(CanvasTest, TypingReplacesTheSelectedText) {
    auto field = Control<InputField>({100, 100, 300, 40});
    field->label = Element({0, 0, 300, 40}, field->get_object())->get_object()->AddComponent<Text>();
    field->Select();
    auto with = [&](Key held, Key key) {
        Input::SendKey(held, true);
        Tap(key);
        Input::SendKey(held, false);
        Frame();
    };
    auto type = [&](const char* text) {
        Input::SendText(text);
        Frame();
    };
    type("Guest 1");
    with(Key::LeftControl, Key::A);
    type("Ada");
    EXPECT_EQ(field->get_text(), "Ada");
    with(Key::LeftShift, Key::LeftArrow);
    type("e");
    EXPECT_EQ(field->get_text(), "Ade");
    with(Key::LeftControl, Key::A);
    Tap(Key::Home);
    Tap(Key::Delete);
    EXPECT_EQ(field->get_text(), "de") << "nothing is marked any more";
    Click({200, 120});
    Click({200, 120});
    Tap(Key::Backspace);
    EXPECT_EQ(field->get_text(), "");
}

TEST_F(CanvasTest, BackspaceDeletesOneLetterBeforeItRepeats) {
    auto field = Control<InputField>({100, 100, 300, 40});
    field->Select();
    field->set_text("Noodles");
    Input::SendKey(Key::Backspace, true);
    for (int i = 0; i < 6; ++i) Frame();  // as long as a finger stays there
    EXPECT_EQ(field->get_text(), "Noodle");
    for (int i = 0; i < 50; ++i) Frame();
    EXPECT_EQ(field->get_text(), "");
    Input::SendKey(Key::Backspace, false);
}

TEST_F(CanvasTest, TextShrinksBeforeWordsAreBroken) {
    auto label = Element({100, 100, 90, 60})->get_object()->AddComponent<Text>();
    label->text = "Unfollowing";
    label->fontSize = 20;
    EXPECT_EQ(label->get_lineCount(), 2);
    label->shrinksToFit = true;
    EXPECT_EQ(label->get_lineCount(), 1);
}

TEST_F(CanvasTest, TheRightStickScrollsListsWithoutControls) {
    auto view = Control<ScrollView>({100, 100, 200, 200});
    view->content = Element({0, 0, 200, 500}, view->get_object());
    view->get_object()->AddComponent<Menu>();
    VirtualGamepad pad;
    Frame();
    view->set_verticalNormalizedPosition(1);
    pad.SetRightStick({0, -1});
    for (int i = 0; i < 10; ++i) Frame();
    EXPECT_LT(view->get_verticalNormalizedPosition(), 0.9f);
}

TEST_F(CanvasTest, TextFieldsReceiveTypedText) {
    auto field = Control<InputField>({100, 100, 300, 40});
    auto label = Element({0, 0, 300, 40}, field->get_object());
    field->label = label->get_object()->AddComponent<Text>();
    field->characterLimit = 6;
    std::string ended;
    field->onEndEdit.Add([&](std::string text) { ended = text; });
    Input::SendText("x");
    Frame();
    EXPECT_EQ(field->get_text(), "") << "not selected yet";
    Click({200, 120});
    Input::SendText("Grüße!!");
    Frame();
    EXPECT_EQ(field->get_text(), "Grüße!");
    Tap(Key::LeftArrow);
    Tap(Key::LeftArrow);
    Tap(Key::Backspace);
    EXPECT_EQ(field->get_text(), "Grüe!") << "a character of two bytes goes as one";
    EXPECT_EQ(field->label->get_text(), "Grüe!");
    Tap(Key::Return);
    EXPECT_EQ(ended, "Grüe!");
    EXPECT_FALSE(field->get_isFocused());
}

TEST_F(CanvasTest, LongLinesShowThePartAroundTheCaret) {
    auto field = Control<InputField>({100, 100, 100, 40});
    field->label = Element({0, 0, 100, 40}, field->get_object())->get_object()->AddComponent<Text>();
    field->Select();
    Input::SendText("from the beginning to the end");
    Frame();
    const std::string& shown = field->label->text;
    EXPECT_TRUE(shown.ends_with("the end")) << shown;
    EXPECT_LE(field->label->get_layout().get_size().x, 100);
    Tap(Key::Home);
    EXPECT_TRUE(shown.starts_with("from")) << shown;
    EXPECT_LE(field->label->get_layout().get_size().x, 100);

    Input::SendComposition("ni");
    Frame();
    EXPECT_TRUE(shown.starts_with("nifrom")) << shown;
    EXPECT_TRUE(field->get_text().starts_with("from")) << "not typed yet";
    Input::SendText("\u4f60");
    Frame();
    EXPECT_TRUE(field->get_text().starts_with("\u4f60from"));

    // A flag, an accent put on, a family, a coloured thumb: one letter each
    for (const char* letter :
         {"\U0001F1E9\U0001F1EA", "e\u0301", "\U0001F468\u200D\U0001F467", "\U0001F44D\U0001F3FD"}) {
        field->set_text(std::string("\U0001F1EB\U0001F1F7") + letter);
        Tap(Key::Backspace);
        EXPECT_EQ(field->get_text(), "\U0001F1EB\U0001F1F7") << letter;
    }
}

TEST_F(CanvasTest, SpeechBubblesFitTheirTextImmediately) {
    auto list = Element({100, 100, 300, 500});
    auto column = list->get_object()->AddComponent<VerticalLayout>();
    column->controlsWidth = column->expandsWidth = column->controlsHeight = true;
    auto bubble = Element({0, 0, 10, 10}, list->get_object());
    auto inside = bubble->get_object()->AddComponent<VerticalLayout>();
    inside->controlsWidth = inside->expandsWidth = inside->controlsHeight = true;
    inside->padding = {10, 10, 10, 10};
    auto text = Element({0, 0, 10, 10}, bubble->get_object())->get_object()->AddComponent<Text>();
    text->text = "Words enough for several lines in a bubble that is no wider than the list";
    Canvas::UpdateLayout(list);
    float height = bubble->get_height();
    EXPECT_NEAR(height, text->get_preferredSize().y + 20, 0.5f);
    Canvas::UpdateLayout(list);
    EXPECT_EQ(bubble->get_height(), height);
}

TEST_F(CanvasTest, AnimationsChangeStateWithTheirFlags) {
    Animation animation;
    animation.Read(R"({"start": "closed", "states": {
        "closed": {"duration": 1},
        "open": {"duration": 0.1, "next": "wide", "tracks": [
            {"path": "Element", "property": "position.x", "keys": [[0, 0], [0.1, 50]]},
            {"path": "Element", "property": "Image.color.a", "keys": [[0, 0], [0.1, 1]]}]},
        "wide": {"duration": 0.2, "loop": true, "tracks": [{"property": "scale", "keys": [[0, 2]]}],
                 "events": [{"time": 0.1, "path": "Element/Element", "call": "Click"}]}},
        "transitions": [{"when": "isOpen", "from": "closed", "to": "open"},
                        {"when": "isOpen", "is": false, "to": "closed"}]})");
    auto panel = Element({200, 200, 100, 100});
    auto image = Control<Button>({10, 10, 50, 50}, panel->get_object())->GetComponent<Image>();
    int clicks = 0;
    Control<Button>({0, 0, 5, 5}, image->get_object())->onClick.AddListener([&] { ++clicks; });
    auto animator = panel->get_object()->AddComponent<Animator>();
    animator->animation = &animation;
    animator->Play("");
    Frame();
    EXPECT_EQ(animator->get_stateName(), "closed");
    animator->SetBool("isOpen", true);
    Frame();
    EXPECT_LT(image->color.a, 0.5f);
    for (int i = 0; i < 4; ++i) Frame();
    EXPECT_NEAR(image->get_rectangle()->get_worldCorners()[0].x, 260, 0.01f) << "50 beside its own place";
    EXPECT_FLOAT_EQ(image->color.a, 1);
    for (int i = 0; i < 21; ++i) Frame();
    EXPECT_TRUE(animator->IsPlaying("wide"));
    EXPECT_FLOAT_EQ(panel->get_object()->get_localScale().x, 2);
    EXPECT_EQ(clicks, 2) << "once a round";
    EXPECT_GT(animator->get_normalizedTime(), 1);
    animator->SetBool("isOpen", false);
    Frame();
    EXPECT_TRUE(animator->IsPlaying("closed"));
    EXPECT_THROW(animator->Play("ajar"), std::invalid_argument);
}

TEST_F(CanvasTest, ImagesShowTheirFillAmount) {
    struct Case {
        Image::Fill fill;
        float amount;
        const char *upperLeft, *upperRight, *lowerRight, *lowerLeft;
    } cases[] = {{Image::Fill::Whole, 0.5f, "red", "red", "red", "red"},
                 {Image::Fill::Right, 0.5f, "red", "white", "white", "red"},
                 {Image::Fill::Left, 0.5f, "white", "red", "red", "white"},
                 {Image::Fill::Up, 0.5f, "white", "white", "red", "red"},
                 {Image::Fill::Around, 0.25f, "white", "red", "white", "white"},
                 {Image::Fill::Around, 0.75f, "white", "red", "red", "red"},
                 {Image::Fill::Around, 0, "white", "white", "white", "white"}};
    Texture texture{Picture(4, 4)};
    Sprite sprite{&texture};
    auto image = Element({0, 0, 1280, 720})->get_object()->AddComponent<Image>();
    image->color = {1, 0, 0};
    Frame();
    for (Ref<Sprite> shown : {Ref<Sprite>(), Ref<Sprite>(&sprite)})
        for (const Case& now : cases) {
            image->sprite = shown;
            image->fill = now.fill;
            image->fillAmount = now.amount;
            Picture picture = Look();
            std::string where = std::to_string(static_cast<int>(now.fill)) + " by " + std::to_string(now.amount);
            EXPECT_EQ(Name(picture.GetPixel(50, 75)), now.upperLeft) << where;
            EXPECT_EQ(Name(picture.GetPixel(150, 75)), now.upperRight) << where;
            EXPECT_EQ(Name(picture.GetPixel(150, 25)), now.lowerRight) << where;
            EXPECT_EQ(Name(picture.GetPixel(50, 25)), now.lowerLeft) << where;
        }
}

TEST_F(CanvasTest, TextNotifiesListenersOfLayoutChanges) {
    auto text = Element({0, 0, 100, 50})->get_object()->AddComponent<Text>();
    int told = 0;
    text->onLayoutChanged.Add([&] { ++told; });
    Frame();
    Frame();
    EXPECT_EQ(told, 0);
    text->text = "Fight";
    Frame();
    EXPECT_EQ(told, 1);
    text->get_rectangle()->sizeDelta.x = 50;
    Frame();
    Frame();
    EXPECT_EQ(told, 2);
}

TEST_F(CanvasTest, MasksHideElementsAndBlockThePointer) {
    auto window = Element({0, 0, 640, 720});
    window->get_object()->AddComponent<Mask>();
    auto button = Control<Button>({0, 0, 1280, 720}, window->get_object());
    button->GetComponent<Image>()->color = {1, 0, 0};
    Frame();
    Picture picture = Look();
    EXPECT_EQ(Name(picture.GetPixel(50, 50)), "red");
    EXPECT_EQ(Name(picture.GetPixel(150, 50)), "white");
    EXPECT_EQ(Canvas::FindElementAt({100, 100}), button->get_object());
    EXPECT_FALSE(Canvas::FindElementAt({900, 100}));
}

}  // namespace
}  // namespace brawl::engine
