/*
 * Tests the canvas and its controls from the outside: each test builds elements and then checks
 * callbacks, geometry or the pixels of a picture, often after simulated input. The helpers for
 * mouse and keys run the frames that their input needs, while tests that use Input directly call
 * RunFrame themselves. Coordinates start at the lower left corner and grow to the right and
 * upwards. The pointer uses the same numbers as the elements, because window and canvas have the
 * same size.
 */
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
#include "tests/render/PictureTest.h"

namespace brawl::engine {
namespace {

/// Creates a canvas with 1280 by 720 units in a window of the same size, and simulates mouse and keyboard.
class CanvasTest : public PictureTest {
protected:
    void SetUp() override {
        PictureTest::SetUp();
        canvas = Scene::New("Canvas");
        canvas->AddComponent<Canvas>();
        events = Scene::New("Events")->AddComponent<EventSystem>();
        Input::SendMousePosition({9, 9});
        RunFrame();
    }

    /// Creates an element. `area` is relative to the lower left corner of the parent.
    Ref<Rectangle> CreateElement(Rect area, Ref<SceneObject> parent = nullptr) {
        auto rectangle = Scene::New("Element", parent ? parent : canvas)->AddComponent<Rectangle>();
        // With both anchors and the pivot in the lower left corner, anchoredPosition is the place
        // of that corner in the parent and sizeDelta is the full size, so the numbers of `area`
        // can be used directly.
        rectangle->anchorMin = rectangle->anchorMax = rectangle->pivot = {0, 0};
        rectangle->anchoredPosition = {area.x, area.y};
        rectangle->sizeDelta = {area.width, area.height};
        return rectangle;
    }

    template <class T>
    Ref<T> CreateControl(Rect area, Ref<SceneObject> parent = nullptr) {
        Ref<SceneObject> object = CreateElement(area, parent)->get_object();
        object->AddComponent<Image>();
        return object->AddComponent<T>();
    }

    static void RunFrame() {
        Loop::RunFrame();
        Renderer::StoreStateForInterpolation();
    }

    // The movement gets a frame of its own, so that the pointer has already reached its target
    // when the button goes down. A whole click thus takes three frames: move, press and release.
    void PressMouse(Vector2 position) {
        Input::SendMousePosition(position);
        RunFrame();
        Input::SendMouseButton(0, true);
        RunFrame();
    }
    void ReleaseMouse() {
        Input::SendMouseButton(0, false);
        RunFrame();
    }
    void ClickAt(Vector2 position) {
        PressMouse(position);
        ReleaseMouse();
    }
    // Press and release are in different frames, so that the key is seen as held in between.
    void PressKey(Key key) {
        Input::SendKey(key, true);
        RunFrame();
        Input::SendKey(key, false);
        RunFrame();
    }

    Ref<SceneObject> canvas;
    Ref<EventSystem> events;
};

TEST_F(CanvasTest, AnchorsPositionAndStretchElements) {
    // If the anchors differ, `size` is added to the distance between them: the margin gives 1280 -
    // 40 = 1240 by 720 - 20 = 700. With equal anchors, it is the size itself. At the upper right,
    // the pivot is at 1280 - 20 = 1260 and 720 - 10 = 710, so the lower left corner is at 1060,
    // 610.
    struct Case {
        const char* description;
        Vector2 lowerAnchor, upperAnchor, pivot, position, size;
        Rect expected;
    } cases[] = {
        {"in the middle", {0.5f, 0.5f}, {0.5f, 0.5f}, {0.5f, 0.5f}, {10, 0}, {100, 40}, {600, 340, 100, 40}},
        {"upper right", {1, 1}, {1, 1}, {1, 1}, {-20, -10}, {200, 100}, {1060, 610, 200, 100}},
        {"filling with a margin", {0, 0}, {1, 1}, {0.5f, 0.5f}, {0, 0}, {-40, -20}, {20, 10, 1240, 700}},
        {"a strip at the bottom", {0, 0}, {1, 0}, {0.5f, 0}, {0, 5}, {0, 30}, {0, 5, 1280, 30}},
    };
    auto element = CreateElement({});
    for (const Case& testCase : cases) {
        element->anchorMin = testCase.lowerAnchor, element->anchorMax = testCase.upperAnchor,
        element->pivot = testCase.pivot;
        element->anchoredPosition = testCase.position, element->sizeDelta = testCase.size;
        RunFrame();
        auto corners = element->get_worldCorners();
        EXPECT_NEAR(corners[0].x, testCase.expected.x, 0.01f) << testCase.description;
        EXPECT_NEAR(corners[0].y, testCase.expected.y, 0.01f) << testCase.description;
        EXPECT_NEAR(corners[2].x, testCase.expected.x + testCase.expected.width, 0.01f) << testCase.description;
        EXPECT_NEAR(corners[2].y, testCase.expected.y + testCase.expected.height, 0.01f) << testCase.description;
    }
}

TEST_F(CanvasTest, MovedElementsKeepTheirPosition) {
    auto element = CreateElement({100, 100, 50, 50});
    RunFrame();
    // Moves the object and not its rectangle. The next frame must take the new place over into
    // anchoredPosition instead of putting the object back to 100, 100.
    element->get_object()->set_position({300, 200, 0});
    RunFrame();
    EXPECT_NEAR(element->anchoredPosition.x, 300, 0.01f);
    EXPECT_NEAR(element->anchoredPosition.y, 200, 0.01f);
    EXPECT_NEAR(element->get_object()->get_position().x, 300, 0.01f);
}

TEST_F(CanvasTest, ClicksReachTheTopmostButton) {
    int backClicks = 0, frontClicks = 0;
    // The buttons overlap between x = 200 and x = 300. The front one is created later and lies on
    // top, so a click at 250 belongs to it, while a click at 150 can only reach the back one.
    auto back = CreateControl<Button>({100, 100, 200, 100}), front = CreateControl<Button>({200, 100, 200, 100});
    back->onClick.AddListener([&] { ++backClicks; });
    front->onClick.AddListener([&] { ++frontClicks; });
    ClickAt({250, 150});
    EXPECT_EQ(backClicks, 0);
    EXPECT_EQ(frontClicks, 1);
    ClickAt({150, 150});
    EXPECT_EQ(backClicks, 1);

    PressMouse({150, 150});
    Input::SendMousePosition({350, 150});
    RunFrame();
    ReleaseMouse();
    EXPECT_EQ(backClicks + frontClicks, 2) << "releasing the mouse on another element must not click";
    front->interactable = false;
    ClickAt({250, 150});
    EXPECT_EQ(backClicks + frontClicks, 2) << "a disabled button must still cover the one behind it";
    canvas->AddComponent<CanvasGroup>()->interactable = false;
    ClickAt({150, 150});
    EXPECT_EQ(backClicks + frontClicks, 2) << "a disabled group must disable its buttons";
}

TEST_F(CanvasTest, DoubleClicksDontPressControlsThatHaveJustAppeared) {
    int backClicks = 0;
    auto back = CreateControl<Button>({100, 100, 200, 100}), front = CreateControl<Button>({100, 100, 200, 100});
    back->onClick.AddListener([&] { ++backClicks; });
    front->onClick.AddListener([&] { front->get_object()->SetActive(false); });
    // The first click hides the front button. The second one follows at once at the same place,
    // where the back button is now uncovered, and must be ignored.
    ClickAt({200, 150});
    ClickAt({200, 150});
    EXPECT_EQ(backClicks, 0);
    // After 30 frames, the back button no longer counts as new. The next three clicks are just as
    // fast, so speed alone must not block a click.
    for (int i = 0; i < 30; ++i) RunFrame();
    for (int i = 0; i < 3; ++i) ClickAt({200, 150});
    EXPECT_EQ(backClicks, 3) << "fast clicks on the same control must all count";
}

TEST_F(CanvasTest, ClicksReachTheCanvasThatIsDrawnOnTop) {
    Ref<SceneObject> otherCanvas = Scene::New("Other canvas");
    otherCanvas->AddComponent<Canvas>();
    auto red = CreateControl<Button>({0, 0, 1280, 720}), green = CreateControl<Button>({0, 0, 1280, 720}, otherCanvas);
    red->GetComponent<Image>()->color = {1, 0, 0};
    green->GetComponent<Image>()->color = {0, 1, 0};
    // Drawing and hit testing must agree about the order, so both are checked.
    auto expectOnTop = [&](const Ref<Button>& button, const char* color) {
        RunFrame();
        EXPECT_EQ(GetColorName(TakePicture().GetPixel(50, 50)), color);
        EXPECT_EQ(Canvas::FindElementAt({100, 100}), button->get_object());
    };
    expectOnTop(green, "green");
    // With equal sorting orders, the canvas that was activated last is on top, so switching it off
    // and on brings it to the front.
    canvas->SetActive(false);
    canvas->SetActive(true);
    expectOnTop(red, "red");
    otherCanvas->GetComponent<Canvas>()->sortingOrder = 1;
    expectOnTop(green, "green");
}

TEST_F(CanvasTest, ButtonsCanDestroyThemselvesWhenClicked) {
    auto button = CreateControl<Button>({100, 100, 200, 100});
    int callCount = 0;
    button->onClick.AddListener([&] { Scene::DestroyNow(button->get_object()); });
    button->onClick.AddListener([&] { ++callCount; });
    ClickAt({150, 150});
    EXPECT_FALSE(button);
    ClickAt({150, 150});
    // Leaves open whether the second listener still runs after the first one has destroyed the
    // button. A count of 2 would mean that the second click still reached it.
    EXPECT_LE(callCount, 1);
}

TEST_F(CanvasTest, ArrowsMoveTheSelectionAndReturnConfirms) {
    canvas->AddComponent<Menu>();
    std::string clicked;
    const char* names[] = {"upper left", "upper right", "lower left"};
    Vector2 places[] = {{100, 300}, {400, 300}, {100, 100}};
    std::vector<Ref<Button>> buttons;
    for (int i = 0; i < 3; ++i) {
        buttons.push_back(CreateControl<Button>({places[i].x, places[i].y, 200, 100}));
        buttons[i]->onClick.AddListener([&, i] { clicked = names[i]; });
    }
    auto confirm = [&](Key key) {
        PressKey(key);
        PressKey(Key::Return);
        return clicked;
    };
    EXPECT_EQ(confirm(Key::DownArrow), "upper left") << "the first key press must select the first control";
    EXPECT_EQ(confirm(Key::RightArrow), "upper right");
    EXPECT_EQ(confirm(Key::LeftArrow), "upper left");
    EXPECT_EQ(confirm(Key::DownArrow), "lower left");
    EXPECT_EQ(confirm(Key::DownArrow), "lower left") << "the selection must stay if there is no control below";
    // Tab moves like the down arrow here, and Shift with Tab like the up arrow: both go between
    // the two buttons on the left and leave out the upper right one, although it was created
    // between them.
    Input::SendKey(Key::LeftShift, true);
    EXPECT_EQ(confirm(Key::Tab), "upper left");
    Input::SendKey(Key::LeftShift, false);
    EXPECT_EQ(confirm(Key::Tab), "lower left");
}

TEST_F(CanvasTest, MenusIgnoreADirectionUntilItIsReleased) {
    // The key goes down before the menu exists, so the menu never sees the press itself.
    Input::SendKey(Key::DownArrow, true);
    RunFrame();
    canvas->AddComponent<Menu>();
    Ref<Button> upper = CreateControl<Button>({100, 300, 200, 100}),
                lower = CreateControl<Button>({100, 100, 200, 100});
    upper->Select();
    for (int i = 0; i < 30; ++i) RunFrame();
    EXPECT_EQ(events->get_selected(), upper->get_object()) << "the key was already held when the menu opened";
    Input::SendKey(Key::DownArrow, false);
    RunFrame();
    PressKey(Key::DownArrow);
    EXPECT_EQ(events->get_selected(), lower->get_object());
}

TEST_F(CanvasTest, TheSelectionStaysInTheRowOfAHiddenButton) {
    canvas->AddComponent<Menu>();
    CreateControl<Button>({100, 500, 200, 50});  // the topmost control
    // The row is a button itself and the parent of the button that will hide. The selection must
    // go to this parent and not to the topmost control, where the first arrow key starts.
    Ref<SceneObject> row = CreateControl<Button>({100, 100, 400, 50})->get_object();
    Ref<Button> follow = CreateControl<Button>({300, 0, 100, 50}, row);
    follow->onClick.AddListener([&] { follow->get_object()->SetActive(false); });
    PressKey(Key::DownArrow);  // selects the topmost control
    follow->Select();
    PressKey(Key::Return);
    RunFrame();
    EXPECT_FALSE(follow->get_object()->get_activeSelf());
    EXPECT_EQ(events->get_selected(), row);
}

TEST_F(CanvasTest, ArrowsChangeTheValueOfAButton) {
    canvas->AddComponent<Menu>();
    Ref<Button> button = CreateControl<Button>({100, 100, 200, 100});
    // Gives the right arrow a place to go. As the first button listens to value steps, the arrow
    // must change its value and not move the selection.
    CreateControl<Button>({400, 100, 200, 100});
    int value = 0;
    button->onValueStep.Add([&](int step) { value += step; });
    button->Select();
    PressKey(Key::RightArrow);
    PressKey(Key::RightArrow);
    EXPECT_EQ(value, 2);
    PressKey(Key::LeftArrow);
    EXPECT_EQ(value, 1);
}

// While no menu is open, the arrow keys, Space and Return must not select or click controls, because they control the
// fighter.
TEST_F(CanvasTest, KeysSelectOnlyControlsInTheOpenMenu) {
    int clicks = 0, backs = 0;
    // Lies outside of the panel that becomes the menu later, so keys must not click it.
    auto popIn = CreateControl<Button>({100, 500, 100, 50});
    popIn->onClick.AddListener([&] { ++clicks; });
    auto panel = CreateElement({100, 100, 400, 300})->get_object();
    // The keys must skip the three controls above the visible one: one lies far outside of the
    // canvas, at y = 2100, one is transparent, and one is only for pointers.
    CreateControl<Button>({0, 2000, 100, 50}, panel);
    CreateControl<Button>({0, 100, 100, 50}, panel)->get_object()->AddComponent<CanvasGroup>()->alpha = 0;
    CreateControl<Button>({0, 200, 100, 50}, panel)->pointersOnly = true;
    auto shown = CreateControl<Button>({0, 0, 100, 50}, panel);
    auto press = [&] {
        PressKey(Key::UpArrow);
        PressKey(Key::Return);
        return events->get_selected();
    };
    EXPECT_FALSE(press());
    ClickAt({150, 520});
    EXPECT_EQ(clicks, 1);
    PressKey(Key::Space);
    EXPECT_EQ(clicks, 1) << "without a menu, the space bar must not click a button";
    auto menu = panel->AddComponent<Menu>();
    menu->onBack.AddListener([&] { ++backs; });
    EXPECT_EQ(press(), shown->get_object());
    EXPECT_EQ(press(), shown->get_object());
    PressKey(Key::Escape);
    EXPECT_EQ(backs, 1);
    EXPECT_EQ(clicks, 1);
}

TEST_F(CanvasTest, TextFieldsOutsideTheMenuReceiveTypedText) {
    auto list = CreateElement({0, 0, 400, 600})->get_object(), page = CreateElement({500, 0, 400, 600})->get_object();
    auto field = CreateControl<InputField>({100, 300, 200, 40}, list);
    int searches = 0, clicks = 0, backs = 0;
    field->onSubmit.Add([&] { ++searches; });
    list->AddComponent<Menu>();
    ClickAt({200, 320});
    CreateControl<Button>({100, 100, 200, 40}, page)->onClick.AddListener([&] { ++clicks; });
    page->AddComponent<Menu>()->onBack.AddListener([&] { ++backs; });
    EXPECT_FALSE(field->get_isFocused()) << "an opened menu must deselect the text fields outside of it";

    ClickAt({200, 320});
    Input::SendText("Ada");
    RunFrame();
    // While the field has the focus, the left arrow and Return belong to it: Return submits the
    // text, and neither key may lead to a click on the button of the page.
    PressKey(Key::LeftArrow);
    PressKey(Key::Return);
    EXPECT_EQ(searches, 1);
    EXPECT_TRUE(field->get_isFocused());
    // Escape and the down arrow reach the menu even from a focused field, so the player can leave
    // it without the mouse.
    PressKey(Key::Escape);
    EXPECT_EQ(backs, 1);
    PressKey(Key::DownArrow);
    PressKey(Key::Return);
    EXPECT_EQ(clicks, 1) << "the down key must select a control in the menu";
}

TEST_F(CanvasTest, ListsScrollToTheSelectedControl) {
    auto list = CreateControl<ScrollView>({100, 100, 200, 200});
    list->get_object()->AddComponent<Mask>();
    // The content starts level with the top of the list, since 500 - 300 = 200. Rows 0 to 3 are
    // visible. The middle of row 4 is at 75, below the list's lower edge at 100, so the list has
    // to scroll from there on.
    list->content = CreateElement({0, -300, 200, 500}, list->get_object());
    std::vector<Ref<SceneObject>> rows;
    for (int i = 0; i < 10; ++i)
        rows.push_back(CreateControl<Button>({0, 450.f - i * 50, 200, 50}, list->content->get_object())->get_object());
    auto beside = CreateControl<Button>({400, 100, 50, 50})->get_object();
    canvas->AddComponent<Menu>();
    RunFrame();
    auto isInSight = [&](int row) {
        return list->GetComponent<Rectangle>()->Contains(Vector2(200, rows[row]->get_position().y + 25));
    };
    for (int i = 0; i < 10; ++i) {
        PressKey(Key::DownArrow);
        EXPECT_EQ(events->get_selected(), rows[i]);
        EXPECT_TRUE(isInSight(i));
    }
    for (int chosen : {0, 9}) {
        // No frame runs before the check, so the list must scroll as soon as the selection
        // changes.
        events->set_selected(rows[chosen]);
        EXPECT_TRUE(isInSight(chosen)) << "the list must scroll to a control that the game has selected";
    }
    PressKey(Key::RightArrow);
    EXPECT_EQ(events->get_selected(), beside);
    PressKey(Key::LeftArrow);
    EXPECT_EQ(events->get_selected(), rows[9]) << "the left key must select a visible row";
}

TEST_F(CanvasTest, InputUsedByTheInterfaceDoesNotControlTheGame) {
    struct Player : ActionSet {
        std::shared_ptr<Action> jump = CreateAction("Jump");
        Player() { Bind(*jump, {Key::A, Key::Return, MouseControl::Left}); }
    } player;
    int jumps = 0;
    // Counts after the press and after the release, so a tap gives 1 only if the press is reported
    // in a single frame.
    auto count = [&] { jumps += player.jump->get_wasPressed(); };
    auto tap = [&](Key key) {
        for (bool down : {true, false}) {
            Input::SendKey(key, down);
            RunFrame();
            count();
        }
        return std::exchange(jumps, 0);
    };
    EXPECT_EQ(tap(Key::A), 1);
    auto field = CreateControl<InputField>({100, 100, 300, 40});
    field->Select();
    EXPECT_EQ(tap(Key::A), 0);
    events->set_selected(nullptr);
    EXPECT_EQ(tap(Key::A), 1);

    auto menu = canvas->AddComponent<Menu>();
    // The field is still selected when its menu closes, but must stop taking keys from the game.
    field->Select();
    menu->set_enabled(false);
    EXPECT_EQ(tap(Key::A), 1) << "a closed menu must not use the keyboard";
    menu->set_enabled(true);
    auto close = CreateControl<Button>({100, 300, 100, 50});
    // Return clicks this button, which closes the menu during the same key press. The game may
    // react to Return only when it is pressed again.
    close->onClick.AddListener([&] { menu->set_enabled(false); });
    close->Select();
    RunFrame();
    EXPECT_EQ(tap(Key::Return), 0) << "the key press that closes the menu must not reach the game";
    EXPECT_FALSE(menu->get_enabled());
    EXPECT_EQ(tap(Key::Return), 1);

    // The place where a press begins decides who gets it. This one starts on the button and stays
    // with the interface. The next one starts beside it and stays with the game, even when the
    // pointer moves onto the button.
    PressMouse({150, 320});
    EXPECT_FALSE(player.jump->get_isHeld());
    ReleaseMouse();
    PressMouse({800, 320});
    Input::SendMousePosition({150, 320});
    RunFrame();
    EXPECT_TRUE(player.jump->get_isHeld()) << "a press beside the interface must reach the game";
    ReleaseMouse();
}

TEST_F(CanvasTest, OnlyOneToggleOfAGroupIsOn) {
    auto group = canvas->AddComponent<ToggleGroup>();
    auto first = CreateControl<Toggle>({0, 0, 50, 50}), second = CreateControl<Toggle>({100, 0, 50, 50});
    std::string changes;
    first->AddListener([&](bool on) { changes += on ? "1 on " : "1 off "; });
    second->AddListener([&](bool on) { changes += on ? "2 on " : "2 off "; });
    for (auto toggle : {first, second}) {
        toggle->group = group;
        // Switches both toggles off without calling the listeners, so that `changes` records only
        // what follows.
        toggle->SetIsOnWithoutNotify(false);
    }
    first->set_isOn(true);
    ClickAt({125, 25});
    EXPECT_TRUE(second->get_isOn());
    EXPECT_FALSE(first->get_isOn());
    ClickAt({125, 25});
    EXPECT_TRUE(second->get_isOn()) << "the player must not be able to switch off the last toggle";
    // The old toggle must report its change before the new one. The second click on the active
    // toggle adds nothing.
    EXPECT_EQ(changes, "1 on 1 off 2 on ");
    group->SetAllOff();
    EXPECT_FALSE(group->get_active());
}

TEST_F(CanvasTest, LayoutsArrangeTheirChildren) {
    auto list = CreateElement({100, 100, 200, 400});
    auto layout = list->get_object()->AddComponent<VerticalLayout>();
    layout->spacing = 10;
    // The last number is the padding at the top: 100 + 400 - 20 = 480 is the upper edge of the
    // first element. The second one begins 60 units of height and 10 of spacing lower, at 410. Its
    // width is 200 - 5 - 5 = 190.
    layout->padding = {5, 5, 5, 20};
    layout->controlsWidth = layout->expandsWidth = true;
    auto first = CreateElement({0, 0, 50, 60}, list->get_object()),
         second = CreateElement({0, 0, 50, 60}, list->get_object());
    RunFrame();
    EXPECT_NEAR(first->get_worldCorners()[1].y, 480, 0.01f);
    EXPECT_NEAR(second->get_worldCorners()[1].y, 410, 0.01f);
    EXPECT_NEAR(second->get_worldCorners()[0].x, 105, 0.01f);
    EXPECT_NEAR(second->get_width(), 190, 0.01f);
    first->get_object()->SetActive(false);
    RunFrame();
    EXPECT_NEAR(second->get_worldCorners()[1].y, 480, 0.01f)
        << "the second element must take the place of the inactive one";

    auto table = CreateElement({400, 100, 230, 50});
    // Two cells and a gap need 210 of the 230 units, so a third one doesn't fit. Five cells fill
    // three rows, which are 3 * 50 + 2 * 10 = 170 high. Cell 3 is the second one in the second
    // row: 110 units to the right of cell 0 and 60 below it.
    auto grid = table->get_object()->AddComponent<GridLayout>();
    grid->cellSize = {100, 50};
    grid->spacing = {10, 10};
    table->get_object()->AddComponent<ContentFitter>();
    std::vector<Ref<Rectangle>> cells;
    for (int i = 0; i < 5; ++i) cells.push_back(CreateElement({}, table->get_object()));
    RunFrame();
    EXPECT_NEAR(table->get_height(), 170, 0.01f) << "the grid must have three rows";
    EXPECT_NEAR(cells[3]->get_worldCorners()[0].x - cells[0]->get_worldCorners()[0].x, 110, 0.01f);
    EXPECT_NEAR(cells[3]->get_worldCorners()[0].y - cells[0]->get_worldCorners()[0].y, -60, 0.01f);
}

TEST_F(CanvasTest, ImagesKeepTheirAspectRatio) {
    struct Case {
        AspectFitter::Mode mode;
        Vector2 expectedSize;
    } cases[] = {{AspectFitter::Mode::InsideParent, {400, 200}},
                 {AspectFitter::Mode::AroundParent, {600, 300}},
                 {AspectFitter::Mode::WidthDecides, {400, 200}},
                 {AspectFitter::Mode::HeightDecides, {140, 70}}};
    auto frame = CreateElement({0, 0, 400, 300});
    auto element = CreateElement({}, frame->get_object());
    auto fitter = element->get_object()->AddComponent<AspectFitter>();
    // Twice as wide as high. In the frame of 400 by 300, the largest size that fits is 400 by 200,
    // and the smallest one that covers the frame is 600 by 300.
    fitter->aspect = 2;
    for (const Case& testCase : cases) {
        // Sets the size again, because the previous mode has changed it. The last two modes start
        // from it: the width 400 gives the height 200, and the height 70 gives the width 140.
        element->sizeDelta = {400, 70};
        fitter->mode = testCase.mode;
        RunFrame();
        EXPECT_EQ(element->get_size(), testCase.expectedSize) << static_cast<int>(testCase.mode);
    }
}

TEST_F(CanvasTest, ListsCanBeDraggedAndSpringBack) {
    auto view = CreateControl<ScrollView>({100, 100, 200, 200});
    auto content = CreateElement({0, 0, 200, 500}, view->get_object());
    // Fixed at the upper left corner, the content's y is the distance scrolled from the beginning,
    // from 0 to 500 - 200 = 300. The normalized position goes the other way, from 1 to 0.
    content->anchorMin = content->anchorMax = content->pivot = {0, 1};
    content->anchoredPosition = {};
    view->content = content;
    view->inertia = false;
    RunFrame();
    EXPECT_NEAR(view->get_verticalNormalizedPosition(), 1, 0.001f);
    PressMouse({200, 150});
    Input::SendMousePosition({200, 250});
    RunFrame();
    EXPECT_NEAR(content->anchoredPosition.y, 100, 0.5f);
    // The pointer is now 550 units above the start of the drag, far past the end at 300. The
    // content must follow beyond 300, but stay below 500.
    Input::SendMousePosition({200, 700});
    RunFrame();
    EXPECT_LT(view->get_verticalNormalizedPosition(), 0) << "the player must be able to drag the content past its end";
    EXPECT_LT(content->anchoredPosition.y, 500) << "past its end, the content must move more slowly than the pointer";
    ReleaseMouse();
    for (int i = 0; i < 60; ++i) RunFrame();
    EXPECT_NEAR(view->get_verticalNormalizedPosition(), 0, 0.001f);
    view->set_verticalNormalizedPosition(0.5f);
    // Half of 300 is 150. The wheel step below goes back by 40 units, to 110.
    EXPECT_NEAR(content->anchoredPosition.y, 150, 0.5f);
    Input::SendMousePosition({200, 200});
    Input::SendWheel({0, 1});
    RunFrame();
    EXPECT_NEAR(content->anchoredPosition.y, 110, 0.5f) << "the mouse wheel must scroll towards the beginning";
}

TEST_F(CanvasTest, ItemsCanPassADragToTheirList) {
    auto list = CreateControl<ScrollView>({100, 100, 200, 200});
    auto content = CreateElement({0, 0, 200, 500}, list->get_object());
    list->content = content;
    // Without elasticity and inertia, the content moves exactly as far as the pointer, here 250 -
    // 140 = 110 units downwards.
    list->elastic = list->inertia = false;
    auto item = CreateControl<ListItem>({0, 0, 200, 500}, content->get_object());
    item->list = list;
    PressMouse({200, 250});
    EXPECT_EQ(item->receivedEvents, "press ");
    for (float y : {200.f, 150.f, 140.f}) {
        Input::SendMousePosition({200, y});
        RunFrame();
    }
    EXPECT_NEAR(content->anchoredPosition.y, -110, 0.5f);
    ReleaseMouse();
    EXPECT_EQ(item->receivedEvents, "press begin ");
}

TEST_F(CanvasTest, SeveralFingersCanPressAtTheSameTime) {
    auto view = CreateControl<ScrollView>({100, 100, 200, 200});
    auto content = CreateElement({0, 0, 50, 50}, view->get_object());
    view->content = content;
    // The content is smaller than the list. Without bounds, it can follow the finger freely: from
    // 150 to 190 is 40.
    view->bounded = view->inertia = false;
    auto button = CreateControl<Button>({600, 100, 100, 100});
    int clicks = 0;
    button->onClick.AddListener([&] { ++clicks; });
    RunFrame();

    Input::SendTouch(1, TouchPhase::Began, {650, 150});
    RunFrame();
    Input::SendTouch(2, TouchPhase::Began, {150, 150});
    RunFrame();
    Input::SendTouch(2, TouchPhase::Moved, {150, 190});
    RunFrame();
    EXPECT_NEAR(content->anchoredPosition.y, 40, 0.5f)
        << "one finger must be able to drag while another one presses a button";
    Input::SendTouch(1, TouchPhase::Ended, {650, 150});
    RunFrame();
    EXPECT_EQ(clicks, 1);
    // The second finger must keep its drag after the first one was lifted. The distance still
    // counts from its start at 150, so 160 gives 10.
    Input::SendTouch(2, TouchPhase::Moved, {150, 160});
    RunFrame();
    EXPECT_NEAR(content->anchoredPosition.y, 10, 0.5f);
    Input::SendTouch(2, TouchPhase::Ended, {150, 160});
    RunFrame();
}

TEST_F(CanvasTest, SmallFingerMovementsStillClick) {
    auto view = CreateControl<ScrollView>({100, 100, 200, 200});
    view->content = CreateElement({0, 0, 200, 500}, view->get_object());
    auto button = view->content->get_object()->AddComponent<Button>();
    view->content->get_object()->AddComponent<Image>();
    int clicks = 0;
    button->onClick.AddListener([&] { ++clicks; });
    RunFrame();
    // The button fills the content of a list, so a finger on it can mean a click or a drag. After
    // 12 units the release must still click, after 30 units it must not.
    for (const auto& [way, expected] : {std::pair{12.f, 1}, {30.f, 0}}) {
        clicks = 0;
        Input::SendTouch(1, TouchPhase::Began, {200, 200});
        RunFrame();
        Input::SendTouch(1, TouchPhase::Moved, {200, 200 + way});
        RunFrame();
        Input::SendTouch(1, TouchPhase::Ended, {200, 200 + way});
        RunFrame();
        RunFrame();
        EXPECT_EQ(clicks, expected) << way;
    }
}

TEST_F(CanvasTest, TypingReplacesTheSelectedText) {
    auto field = CreateControl<InputField>({100, 100, 300, 40});
    field->label = CreateElement({0, 0, 300, 40}, field->get_object())->get_object()->AddComponent<Text>();
    field->Select();
    auto with = [&](Key held, Key key) {
        Input::SendKey(held, true);
        PressKey(key);
        Input::SendKey(held, false);
        RunFrame();
    };
    auto type = [&](const char* text) {
        Input::SendText(text);
        RunFrame();
    };
    type("Guest 1");
    with(Key::LeftControl, Key::A);
    type("Ada");
    EXPECT_EQ(field->get_text(), "Ada");
    with(Key::LeftShift, Key::LeftArrow);
    type("e");
    EXPECT_EQ(field->get_text(), "Ade");
    with(Key::LeftControl, Key::A);
    // If everything was still selected, Delete would leave an empty text instead of "de".
    PressKey(Key::Home);
    PressKey(Key::Delete);
    EXPECT_EQ(field->get_text(), "de") << "moving the caret must cancel the selection";
    // Two fast clicks select the word, so a single Backspace removes both letters.
    ClickAt({200, 120});
    ClickAt({200, 120});
    PressKey(Key::Backspace);
    EXPECT_EQ(field->get_text(), "");
}

TEST_F(CanvasTest, TheLeftArrowKeyMovesForwardInHebrewTexts) {
    auto field = CreateControl<InputField>({100, 100, 300, 40});
    field->label = CreateElement({0, 0, 300, 40}, field->get_object())->get_object()->AddComponent<Text>();
    field->Select();
    field->set_text("אב");
    // In Hebrew text, Home goes to the right end, where reading begins, and the left arrow moves
    // past the first letter.
    PressKey(Key::Home);
    PressKey(Key::LeftArrow);
    Input::SendText("x");
    RunFrame();
    EXPECT_EQ(field->get_text(), "אxב");

    // For some time, the visible part of these texts contains only words in the other language. This must not change
    // the meaning of the arrow keys.
    field->set_text("אב This Hebrew sentence with English words is much longer than its field גד");
    // The text has 75 letters and spaces, so 76 presses are enough to bring the caret from the end
    // to the beginning. As the text begins in Hebrew, the right arrow goes backwards, also through
    // the English words.
    for (int i = 0; i < 76; ++i) PressKey(Key::RightArrow);
    Input::SendText("x");
    RunFrame();
    EXPECT_TRUE(field->get_text().starts_with("xאב This")) << field->get_text();
    field->set_text("This sentence אב גד הו זח טי כל מנ סע פצ קר שת אב גד הו זח טי כל מנ סע פצ קר שת");
    PressKey(Key::Home);
    // This text begins in English, so the right arrow goes forward. From the beginning, its 79
    // letters and spaces need exactly 79 presses.
    for (int i = 0; i < 79; ++i) PressKey(Key::RightArrow);
    Input::SendText("x");
    RunFrame();
    EXPECT_TRUE(field->get_text().ends_with("שתx")) << field->get_text();
}

TEST_F(CanvasTest, TheSelectionCoversHebrewAndEnglishWords) {
    auto field = CreateControl<InputField>({100, 100, 300, 40});
    field->label = CreateElement({0, 0, 300, 40}, field->get_object())->get_object()->AddComponent<Text>();
    field->Select();
    // Two of the texts mix both directions, so their letters aren't displayed in the order in
    // which they are stored. The selection must still be as wide as the whole line.
    for (const char* text : {"ab cd", "אב", "אב cd", "ab גד"}) {
        field->set_text(text);
        field->SelectAll();
        RunFrame();
        auto box = field->label->get_object()->Find("Selection")->GetComponent<Rectangle>();
        EXPECT_NEAR(box->get_width(), field->label->get_layout().get_size().x, 0.01f) << text;
    }
}

TEST_F(CanvasTest, SentencesThatBeginWithAHebrewNameAreReadInTheDirectionOfTheLanguage) {
    auto label = CreateElement({100, 100, 300, 40})->get_object()->AddComponent<Text>();
    label->text = "דוד wins!";  // each Hebrew letter has two bytes
    for (const char* language : {"en", "he"}) {
        Font::set_language(language);
        const TextLayout& layout = label->get_layout();
        // Position 0 is the start of the name, and position 7 is the w, after three letters of two
        // bytes and a space. In English the name is to the left of the w, in Hebrew to the right.
        EXPECT_EQ(layout.GetCursorPosition(0).x < layout.GetCursorPosition(7).x, language == std::string("en"))
            << language;
    }
    // The language is shared by all fonts. The loop ends with Hebrew, which could change the tests
    // that run later.
    Font::set_language("en");
}

TEST_F(CanvasTest, BackspaceDeletesOneLetterBeforeItRepeats) {
    auto field = CreateControl<InputField>({100, 100, 300, 40});
    field->Select();
    field->set_text("Noodles");
    Input::SendKey(Key::Backspace, true);
    for (int i = 0; i < 6; ++i) RunFrame();  // the duration of a normal key press
    EXPECT_EQ(field->get_text(), "Noodle");
    for (int i = 0; i < 50; ++i) RunFrame();
    EXPECT_EQ(field->get_text(), "");
    Input::SendKey(Key::Backspace, false);
}

TEST_F(CanvasTest, TextShrinksBeforeWordsAreBroken) {
    auto label = CreateElement({100, 100, 90, 60})->get_object()->AddComponent<Text>();
    label->text = "Unfollowing";
    label->fontSize = 20;
    // At size 20, the word is too wide for 90 units and is broken into two lines.
    EXPECT_EQ(label->get_lineCount(), 2);
    label->shrinksToFit = true;
    EXPECT_EQ(label->get_lineCount(), 1);
}

TEST_F(CanvasTest, TheRightStickScrollsListsWithoutControls) {
    auto view = CreateControl<ScrollView>({100, 100, 200, 200});
    view->content = CreateElement({0, 0, 200, 500}, view->get_object());
    view->get_object()->AddComponent<Menu>();
    VirtualGamepad pad;
    RunFrame();
    // Starts at the beginning. With 300 units to scroll, 0.9 means that the stick must move the
    // list by more than 30 units in ten frames.
    view->set_verticalNormalizedPosition(1);
    pad.SetRightStick({0, -1});
    for (int i = 0; i < 10; ++i) RunFrame();
    EXPECT_LT(view->get_verticalNormalizedPosition(), 0.9f);
}

TEST_F(CanvasTest, TextFieldsReceiveTypedText) {
    auto field = CreateControl<InputField>({100, 100, 300, 40});
    auto label = CreateElement({0, 0, 300, 40}, field->get_object());
    field->label = label->get_object()->AddComponent<Text>();
    // The limit counts characters and not bytes: "Grüße!" has six characters but eight bytes, so
    // just the second exclamation mark is dropped.
    field->characterLimit = 6;
    std::string ended;
    field->onEndEdit.Add([&](std::string text) { ended = text; });
    Input::SendText("x");
    RunFrame();
    EXPECT_EQ(field->get_text(), "") << "a field that isn't selected must ignore typed text";
    ClickAt({200, 120});
    Input::SendText("Grüße!!");
    RunFrame();
    EXPECT_EQ(field->get_text(), "Grüße!");
    // Moves the caret between ß and e, so that Backspace meets a character of two bytes.
    PressKey(Key::LeftArrow);
    PressKey(Key::LeftArrow);
    PressKey(Key::Backspace);
    EXPECT_EQ(field->get_text(), "Grüe!") << "Backspace must delete both bytes of a character";
    EXPECT_EQ(field->label->get_text(), "Grüe!");
    PressKey(Key::Return);
    EXPECT_EQ(ended, "Grüe!");
    EXPECT_FALSE(field->get_isFocused());
}

TEST_F(CanvasTest, LongLinesShowThePartAroundTheCaret) {
    auto field = CreateControl<InputField>({100, 100, 100, 40});
    field->label = CreateElement({0, 0, 100, 40}, field->get_object())->get_object()->AddComponent<Text>();
    field->Select();
    Input::SendText("from the beginning to the end");
    RunFrame();
    const std::string& shown = field->label->text;
    EXPECT_TRUE(shown.ends_with("the end")) << shown;
    EXPECT_LE(field->label->get_layout().get_size().x, 100);
    PressKey(Key::Home);
    EXPECT_TRUE(shown.starts_with("from")) << shown;
    EXPECT_LE(field->label->get_layout().get_size().x, 100);

    // Simulates an input method that is still composing. The label shows the letters at the caret,
    // but the field's text must wait until the finished character replaces them.
    Input::SendUnfinishedText("ni");
    RunFrame();
    EXPECT_TRUE(shown.starts_with("nifrom")) << shown;
    EXPECT_TRUE(field->get_text().starts_with("from"))
        << "the field must not contain text that is still being composed";
    Input::SendText("\u4f60");
    RunFrame();
    EXPECT_TRUE(field->get_text().starts_with("\u4f60from"));

    // Backspace must delete each of the following as a single letter: a flag, a letter with an accent, a family emoji,
    // and a thumb with a skin color.
    for (const char* letter :
         {"\U0001F1E9\U0001F1EA", "e\u0301", "\U0001F468\u200D\U0001F467", "\U0001F44D\U0001F3FD"}) {
        // The text before the letter is a flag too. Two flags in a row are four code points, of
        // which Backspace must remove just the last two.
        field->set_text(std::string("\U0001F1EB\U0001F1F7") + letter);
        PressKey(Key::Backspace);
        EXPECT_EQ(field->get_text(), "\U0001F1EB\U0001F1F7") << letter;
    }
    // A consonant with two marks. Here, Backspace removes the last mark and not the whole group.
    field->set_text("\u0e17\u0e35\u0e48");
    PressKey(Key::Backspace);
    EXPECT_EQ(field->get_text(), "\u0e17\u0e35") << "Thai players correct single marks";
}

TEST_F(CanvasTest, UnfinishedTextStaysInItsField) {
    auto name = CreateControl<InputField>({100, 100, 100, 40}), match = CreateControl<InputField>({100, 200, 100, 40});
    name->Select();
    Input::SendUnfinishedText("\ud55c");
    RunFrame();
    ClickAt({110, 120});
    EXPECT_EQ(name->get_text(), "\ud55c") << "a click must not move the unfinished syllable";
    Input::SendUnfinishedText("\uae00");
    RunFrame();
    // The syllable was begun in the first field, so its text must go there, although the second
    // field is selected when it arrives.
    match->Select();
    Input::SendText("\uae00");  // some input methods send the text after the field was deselected
    RunFrame();
    EXPECT_EQ(name->get_text(), "\ud55c\uae00");
    EXPECT_EQ(match->get_text(), "");
    // Now a syllable is begun in the second field, which is then hidden. The text that arrives
    // afterwards must be dropped.
    Input::SendUnfinishedText("\uae00");
    RunFrame();
    match->get_object()->SetActive(false);
    name->Select();
    Input::SendText("\uae00");
    RunFrame();
    EXPECT_EQ(name->get_text(), "\ud55c\uae00") << "the text of a field that was hidden must not move to another one";
}

TEST_F(CanvasTest, SpeechBubblesFitTheirTextImmediately) {
    auto list = CreateElement({100, 100, 300, 500});
    auto column = list->get_object()->AddComponent<VerticalLayout>();
    column->controlsWidth = column->expandsWidth = column->controlsHeight = true;
    auto bubble = CreateElement({0, 0, 10, 10}, list->get_object());
    auto inside = bubble->get_object()->AddComponent<VerticalLayout>();
    inside->controlsWidth = inside->expandsWidth = inside->controlsHeight = true;
    inside->padding = {10, 10, 10, 10};
    auto text = CreateElement({0, 0, 10, 10}, bubble->get_object())->get_object()->AddComponent<Text>();
    text->text = "Words enough for several lines in a bubble that is no wider than the list";
    // The width goes down from the list through the bubble to the text, which then breaks its
    // lines, and the resulting height goes back up. A single call must do both, without a frame.
    Canvas::UpdateLayout(list);
    float height = bubble->get_height();
    EXPECT_NEAR(height, text->get_preferredSize().y + 20, 0.5f);
    Canvas::UpdateLayout(list);
    EXPECT_EQ(bubble->get_height(), height);
}

TEST_F(CanvasTest, AnimationsChangeStateWithTheirFlags) {
    Animation animation;
    // The paths work because CreateElement names its objects "Element": "Element" is the image,
    // "Element/Element" is the button inside it, and a track without a path changes the panel
    // itself.
    animation.Read(R"({"start": "closed", "states": {
        "closed": {"duration": 1},
        "open": {"duration": 0.1, "next": "wide", "tracks": [
            {"path": "Element", "property": "position.x", "keys": [[0, 0], [0.1, 50]]},
            {"path": "Element", "property": "Image.color.a", "keys": [[0, 0], [0.1, 1]]}]},
        "wide": {"duration": 0.2, "loop": true, "tracks": [{"property": "scale", "keys": [[0, 2]]}],
                 "events": [{"time": 0.1, "path": "Element/Element", "call": "Click"}]}},
        "transitions": [{"when": "isOpen", "from": "closed", "to": "open"},
                        {"when": "isOpen", "is": false, "to": "closed"}]})");
    auto panel = CreateElement({200, 200, 100, 100});
    auto image = CreateControl<Button>({10, 10, 50, 50}, panel->get_object())->GetComponent<Image>();
    int clicks = 0;
    CreateControl<Button>({0, 0, 5, 5}, image->get_object())->onClick.AddListener([&] { ++clicks; });
    auto animator = panel->get_object()->AddComponent<Animator>();
    animator->animation = &animation;
    animator->Play("");
    RunFrame();
    EXPECT_EQ(animator->get_stateName(), "closed");
    animator->SetBool("isOpen", true);
    RunFrame();
    EXPECT_LT(image->color.a, 0.5f);
    // With frames of 0.02 s, this completes the 0.1 s of "open". The element is then at 200 + 10 +
    // 50 = 260, since the track is added to its own position.
    for (int i = 0; i < 4; ++i) RunFrame();
    EXPECT_NEAR(image->get_rectangle()->get_worldCorners()[0].x, 260, 0.01f)
        << "the animation must move the element by 50 units";
    EXPECT_FLOAT_EQ(image->color.a, 1);
    // These frames last 0.42 s, enough for two rounds of "wide" with 0.2 s each. The event is due
    // at 0.1 s and again at 0.3 s.
    for (int i = 0; i < 21; ++i) RunFrame();
    EXPECT_TRUE(animator->IsPlaying("wide"));
    EXPECT_FLOAT_EQ(panel->get_object()->get_localScale().x, 2);
    EXPECT_EQ(clicks, 2) << "the event must be called once in each repetition";
    EXPECT_GT(animator->get_normalizedTime(), 1);
    animator->SetBool("isOpen", false);
    RunFrame();
    EXPECT_TRUE(animator->IsPlaying("closed"));
    EXPECT_THROW(animator->Play("ajar"), std::invalid_argument);
}

TEST_F(CanvasTest, ImagesShowTheirFillAmount) {
    // An image that is half filled to the right is red on its left side. Filling around goes
    // clockwise from the top: 0.25 covers the upper right quarter, and 0.75 leaves out just the
    // upper left one. `Whole` ignores the amount.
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
    auto image = CreateElement({0, 0, 1280, 720})->get_object()->AddComponent<Image>();
    image->color = {1, 0, 0};
    RunFrame();
    for (Ref<Sprite> shown : {Ref<Sprite>(), Ref<Sprite>(&sprite)})
        for (const Case& now : cases) {
            image->sprite = shown;
            image->fill = now.fill;
            image->fillAmount = now.amount;
            Picture picture = TakePicture();
            std::string where = std::to_string(static_cast<int>(now.fill)) + " by " + std::to_string(now.amount);
            EXPECT_EQ(GetColorName(picture.GetPixel(50, 75)), now.upperLeft) << where;
            EXPECT_EQ(GetColorName(picture.GetPixel(150, 75)), now.upperRight) << where;
            EXPECT_EQ(GetColorName(picture.GetPixel(150, 25)), now.lowerRight) << where;
            EXPECT_EQ(GetColorName(picture.GetPixel(50, 25)), now.lowerLeft) << where;
        }
}

TEST_F(CanvasTest, TextNotifiesListenersOfLayoutChanges) {
    auto text = CreateElement({0, 0, 100, 50})->get_object()->AddComponent<Text>();
    int callCount = 0;
    text->onLayoutChanged.Add([&] { ++callCount; });
    RunFrame();
    RunFrame();
    EXPECT_EQ(callCount, 0);
    text->text = "Fight";
    RunFrame();
    EXPECT_EQ(callCount, 1);
    // A new width changes the layout as well, but must be reported once and not in both frames.
    text->get_rectangle()->sizeDelta.x = 50;
    RunFrame();
    RunFrame();
    EXPECT_EQ(callCount, 2);
}

TEST_F(CanvasTest, MasksHideElementsAndBlockThePointer) {
    // The window covers the left half of the canvas, while the button reaches across the whole
    // width. Beyond x = 640, the button must neither be drawn nor found by the pointer.
    auto window = CreateElement({0, 0, 640, 720});
    window->get_object()->AddComponent<Mask>();
    auto button = CreateControl<Button>({0, 0, 1280, 720}, window->get_object());
    button->GetComponent<Image>()->color = {1, 0, 0};
    RunFrame();
    Picture picture = TakePicture();
    EXPECT_EQ(GetColorName(picture.GetPixel(50, 50)), "red");
    EXPECT_EQ(GetColorName(picture.GetPixel(150, 50)), "white");
    EXPECT_EQ(Canvas::FindElementAt({100, 100}), button->get_object());
    EXPECT_FALSE(Canvas::FindElementAt({900, 100}));
}

}  // namespace
}  // namespace brawl::engine
