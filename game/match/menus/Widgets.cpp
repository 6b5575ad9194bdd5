/*
 * Implements small, independent components for menus, most of which adjust an image, a text or an
 * animation on their own object. Several only record a request when called and act on it in
 * Update, so the effect can come later than the call.
 */
#include "game/match/menus/Widgets.h"

#include "engine/canvas/Animator.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Text.h"
#include "engine/canvas/Toggle.h"
#include "engine/input/Input.h"
#include "engine/render/Camera.h"
#include "engine/render/TextRenderer.h"
#include "game/netplay/MatchmakingHandler.h"
#include "game/presentation/motion/CodeStateAnimation.h"

namespace brawl {

using engine::EventSystem, engine::PointerEventRef;

// --- AnimationSequence

void AnimationSequence::Update() {
    // Play only records the wanted state. A change during a running sequence waits until that
    // sequence ends, and two toggles in the meantime cancel each other out.
    if (!isPlaying && selectedState != currentState) StartRoutine(selectedState ? Close() : Open());
}

void AnimationSequence::Play() { selectedState = !selectedState; }
void AnimationSequence::Play(bool stateToSet) { selectedState = stateToSet; }

// A missing delay counts as 0, so the lists of delays may be shorter than the list of animations.
static float At(const std::vector<float>& delays, size_t i) { return i < delays.size() ? delays[i] : 0; }

Routine AnimationSequence::Open() {
    isPlaying = true;
    currentState = false;
    for (size_t i = 0; i < stateAnimations.size(); ++i) {
        co_await RealSeconds{At(delayBeforePlayingEvent, i)};
        if (stateAnimations[i]) stateAnimations[i]->state1 = false;
    }
    // Keeps isPlaying set for another 0.3 seconds after the last animation has started, which
    // holds back the opposite sequence.
    co_await RealSeconds{0.3f};
    isPlaying = false;
}

Routine AnimationSequence::Close() {
    isPlaying = currentState = true;
    // Runs backwards, so the animation that opened last closes first. The index is compared before
    // it is decreased, which ends the loop after element 0 although size_t can't be negative.
    for (size_t i = stateAnimations.size(); i-- > 0;) {
        co_await RealSeconds{At(delayBeforePlayingEventWhenReturning, i)};
        if (stateAnimations[i]) stateAnimations[i]->Switch();
    }
    co_await RealSeconds{0.3f};
    isPlaying = false;
}

// --- UIEvent

float UIEvent::PressDelayTime = 0.2f;

void UIEvent::OnPointerDown(PointerEventRef) {
    m_isDown = true;
    m_isLongPress = false;
    m_lastPointerDownTime = 0;
    onDown.Invoke();
}

void UIEvent::Update() {
    if (!m_isDown) return;
    // With a delay of 0.2 and frames of 0.06 seconds, the fourth update reaches 0.24 and calls
    // onPressStart. onLongPress follows from the fifth update on.
    if (m_isLongPress) return onLongPress.Invoke();
    m_lastPointerDownTime += Time::get_unscaledDeltaTime();
    if (m_lastPointerDownTime < PressDelayTime) return;
    m_isLongPress = true;
    onPressStart.Invoke();
}

void UIEvent::OnPointerUp(PointerEventRef) {
    m_isDown = false;
    // Clears the flag before the listeners run. After a long press, onPressEnd comes before onUp.
    if (std::exchange(m_isLongPress, false)) onPressEnd.Invoke();
    onUp.Invoke();
}

void UIEvent::OnPointerClick(PointerEventRef) {
    if (m_lastPointerDownTime < PressDelayTime) onClick.Invoke();
}

// --- UICameraActive

void UICameraActive::Start() { StartRoutine(SwitchOn(6.5f)); }

Routine UICameraActive::SwitchOn(float delay) {
    co_await RealSeconds{delay};
    if (mCamera) mCamera->set_enabled(true);
    set_enabled(false);
    // Also cancels the other timer: Start's delay of 6.5 seconds and the shorter one after an
    // input can run at the same time.
    StopRoutines();
}

void UICameraActive::Update() {
    if (engine::Input::get_anyHeld() && !waiting) anyInput = true;
    // An earlier input is remembered and takes effect once the frame counter has passed 5.
    // "waiting" prevents a second short timer.
    if (anyInput && frames > 5) {
        anyInput = false;
        waiting = true;
        StartRoutine(SwitchOn(0.7f));
    }
    ++frames;
}

// --- ToHide

void ToHide::Created() {
    img = GetComponent<engine::Image>();
    img->color.a = 0;
}

void ToHide::Update() {
    // An invisible image needs no work. Because Created sets alpha to 0, nothing happens until
    // Reset shows the image.
    if (img->color.a <= 0) return;
    timeToHide -= Time::get_deltaTime();
    if (timeToHide > 0) return;
    // The fade takes 1 / speed seconds, for example half a second at speed 2.
    t += Time::get_deltaTime() * speed;
    img->color.a = Clamp01(1 - t);
}

void ToHide::Reset(bool beShow, float time) {
    get_object()->SetActive(true);
    timeToHide = time;
    t = 0;
    img->color.a = beShow ? 1 : 0;
}

// --- ToggleAnimation

void ToggleAnimation::Start() { set_IsOn(toggle->get_isOn()); }
bool ToggleAnimation::get_IsOn() { return on; }

void ToggleAnimation::set_IsOn(bool to) {
    on = to;
    myAnimator->SetBool("IsOn", on);
    myAnimator->Play(on ? "On" : "Off");
}

// --- WhiteTextOnHover

Ref<SceneObject> WhiteTextOnHover::CURRENTLY_SELECTED;

void WhiteTextOnHover::Start() { m_text = GetComponentInChildren<engine::Text>(); }

// Checks the state in every frame, so a button selected without the pointer also gets the dark
// text.
void WhiteTextOnHover::Update() {
    Ref<EventSystem> events = EventSystem::get_current();
    if (!events) return;
    if (events->IsHovered(get_object()) || events->get_selected() == get_object())
        BeginHover();
    else
        EndHover();
}

void WhiteTextOnHover::OnPointerEnter(PointerEventRef) { BeginHover(); }
void WhiteTextOnHover::OnPointerExit(PointerEventRef) {
    if (CURRENTLY_SELECTED != get_object()) EndHover();
}
void WhiteTextOnHover::BeginHover() {
    if (m_text) m_text->color = Color(0, 0, 0);
}
void WhiteTextOnHover::EndHover() {
    if (m_text) m_text->color = Color(1, 1, 1);
}

// --- NumberController

void NumberController::Update() {
    if (!textComponent) textComponent = GetComponent<engine::Text>();
    if (!textComponent) return;
    std::string text = std::to_string(number);
    // Inserts separators from the right, one before each group of three digits: 1234567 is split
    // at 4 and then at 1. For negative numbers, "first" skips the minus sign, so -123 gets no
    // separator after it.
    for (size_t at = text.size(), first = number < 0 ? 1 : 0; at > first + 3;) text.insert(at -= 3, split);
    textComponent->text = text;
}

// --- ServerLobbyTextUI

void ServerLobbyTextUI::Created() { m_Text = GetComponent<engine::TextRenderer>(); }

void ServerLobbyTextUI::Enabled() {
    bool isPublic = MatchmakingHandler::get_LobbyType() == ELobbyType::Public;
    m_Text->text = isPublic ? "WAITING FOR PLAYERS" : "INVITE YOUR FRIENDS THROUGH STEAM";
}

// --- ExtendedInputModule

static Ref<ExtendedInputModule> inputModule;

void ExtendedInputModule::Created() { inputModule = this; }

PointerEventRef ExtendedInputModule::GetPointerEventData(int pointerId) {
    // Returns null as long as no module has been created.
    return inputModule ? inputModule->FindPointer(pointerId) : nullptr;
}

}  // namespace brawl
