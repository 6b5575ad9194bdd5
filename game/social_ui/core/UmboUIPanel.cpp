/*
 * Implements the life of a panel from its template to its destruction. Init runs once and collects
 * the labels, the close button and the animator; after that, Open can run many times, each time
 * with a new argument. Hide keeps the object for another Open, while Close unregisters the panel
 * at once and lets OnClose destroy it, by default after an animation. Panels beside the main panel
 * also follow the orientation of the window in Update.
 */
#include "game/social_ui/core/UmboUIPanel.h"

#include <utility>

#include "engine/canvas/Animator.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Menu.h"
#include "engine/canvas/Text.h"
#include "engine/scene/Loop.h"
#include "game/lobby/UmboLogger.h"
#include "game/social_ui/core/UmboUIManager.h"

namespace brawl {

static const float kMainPanelX = 14;  // the distance of the main panel from the left edge

void UmboUIPanel::OnPanelUpdate() {}
void UmboUIPanel::OnOpen() {}

void UmboUIPanel::Init(const UmboUIPanelData& data) {
    PanelData = data;
    // Must run before code changes any text, because the current texts are stored as the originals
    // for translation.
    CollectLabels(*get_object());

    Ref<SceneObject> button = get_object()->Find("btn_close"), tween = get_object()->Find("tween");
    if (!button && tween) button = tween->Find("btn_close");
    Callback<> close{this, "OnClickCloseBtn", [this] { OnClickCloseBtn(); }};
    if (button) button->GetComponent<engine::Button>()->onClick.AddListener(close);
    if (auto menu = GetComponent<engine::Menu>()) menu->onBack.AddListener(close);
    // The first animator found is used, in the order panel, "tween", "bg".
    for (const Ref<SceneObject>& animated : {get_object(), tween, get_object()->Find("bg")})
        if (!panelAnimator && animated) panelAnimator = animated->GetComponent<engine::Animator>();
}

void UmboUIPanel::Open(const std::any& argument) {
    openArgument = argument;
    get_object()->SetActive(true);
    TranslateLabels();  // must happen first, because panels copy parts of themselves when they open
    OnPanelUpdate();
    OnOpen();
    // Set last, so IsOpen still returns false in OnPanelUpdate and OnOpen when the panel wasn't
    // open before.
    showState = true;
}

void UmboUIPanel::Hide() {
    showState = false;
    get_object()->SetActive(false);
}

void UmboUIPanel::Close() {
    showState = false;
    // Unregisters before the animation, so that OpenPanel creates a new panel and doesn't reuse
    // one that is about to be destroyed.
    UmboUIManager::get_Instance()->RemovePanelData(*this);
    OnClose();
}

bool UmboUIPanel::IsOpen() const { return showState; }
const std::string& UmboUIPanel::get_PanelName() const {
    if (PanelData.PanelName.empty()) throw std::logic_error("this panel wasn't opened by UmboUIManager");
    return PanelData.PanelName;
}
const std::any& UmboUIPanel::GetOpenArguments() const { return openArgument; }
void UmboUIPanel::OnClickCloseBtn() { Close(); }
void UmboUIPanel::OnClose() { CloseWithAnimation("close"); }

void UmboUIPanel::CollectLabels(const SceneObject& parent) {
    for (const Ref<SceneObject>& child : parent.get_children()) CollectLabels(*child);
    auto text = parent.GetComponent<engine::Text>();
    // Only texts on objects without children count as labels. Origin and shown start equal, so the
    // first TranslateLabels accepts each label that is still unchanged.
    if (text && parent.get_children().empty() && !text->text.empty()) labels.push_back({text, text->text, text->text});
}

void UmboUIPanel::TranslateLabels() {
    for (Label& label : labels)
        if (label.text && label.text->text == label.shown)
            label.text->text = label.shown = UmboUIManager::_T(label.origin);
}

void UmboUIPanel::CheckNotchScreen(float offsetPosition) {
    if (!UmboDeviceInfo::IsNotchscreen) return;
    UmboLogger::LogDebug("================= Notch Screen");
    // Adds to the current position, so each further call moves the panel again.
    GetComponent<engine::Rectangle>()->anchoredPosition.x += offsetPosition;
}

void UmboUIPanel::OpenBesideMainPanel() {
    // Measured once, before the panel is first moved. For example, a panel at x = 454 gets 454 -
    // 14 = 440, and above the main panel it moves to 14.
    if (distanceToMainPanel == 0)
        distanceToMainPanel = GetComponent<engine::Rectangle>()->anchoredPosition.x - kMainPanelX;
    SetAboveMainPanel(UmboUILayer::IsPortraitOrientation());
    Ref<UmboUIManager> manager = UmboUIManager::get_Instance();
    PlayAnimation(manager->HasPersonalPanel() || manager->HasMessagePanel() ? "in" : "open");
}

void UmboUIPanel::SetAboveMainPanel(bool isAbove) {
    get_object()->set_siblingIndex(isAbove ? get_object()->get_parent()->get_childCount() - 1 : 0);
    // Moves only when the state changes, so repeated calls don't add up.
    if (std::exchange(isAboveMainPanel, isAbove) != isAbove)
        GetComponent<engine::Rectangle>()->anchoredPosition.x += isAbove ? -distanceToMainPanel : distanceToMainPanel;
}

/// Moves the panel when a phone was rotated.
void UmboUIPanel::Update() {
    if (distanceToMainPanel != 0 && isAboveMainPanel != UmboUILayer::IsPortraitOrientation())
        SetAboveMainPanel(!isAboveMainPanel);
}

void UmboUIPanel::PlayAnimation(const std::string& state) {
    if (panelAnimator) engine::Loop::CallAndLogErrors(*this, "PlayAnimation", [&] { panelAnimator->Play(state); });
}

void UmboUIPanel::CloseWithAnimation(const std::string& state, float delaySeconds) {
    // An inactive or disabled panel is also destroyed at once, without an animation.
    if (!panelAnimator || !get_isActiveAndEnabled()) {
        Scene::Destroy(get_object());
        return;
    }
    // Keeps the back button from closing the panel a second time during the animation.
    if (auto menu = GetComponent<engine::Menu>()) menu->set_enabled(false);
    auto group = UmboUIManager::GetOrAddComponent<engine::CanvasGroup>(get_object());
    group->catchesPointer = group->interactable = false;
    StartRoutine(PlayClosingAnimation(state, delaySeconds));
}

// The state is passed by value because the routine continues after its caller has returned, when a
// reference could be dangling.
Routine UmboUIPanel::PlayClosingAnimation(std::string state, float delaySeconds) {
    if (delaySeconds > 0) co_await RealSeconds{delaySeconds};
    PlayAnimation(state);
    co_await RealSeconds{0.5f};
    Scene::Destroy(get_object());
}

}  // namespace brawl
