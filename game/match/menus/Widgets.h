#pragma once
#include "engine/canvas/EventSystem.h"
#include "engine/canvas/PointerEvents.h"
#include "game/Engine.h"

namespace brawl {

namespace engine {
class Animator;
class Text;
class TextRenderer;
class Toggle;
}  // namespace engine

class CodeStateAnimation;

// Small things that stand on elements of the interface.

/// Opens a group of animations one after another, and closes them the other way round.
class SCRIPT AnimationSequence : public Component {
public:
    std::vector<Ref<CodeStateAnimation>> stateAnimations;
    std::vector<float> delayBeforePlayingEvent;               ///< real seconds, one for each, to open
    std::vector<float> delayBeforePlayingEventWhenReturning;  ///< to close
    SCRIPT bool selectedState = true;                         ///< closed

    void Update() override;
    SCRIPT void Play();
    SCRIPT void Play(bool stateToSet);

private:
    Routine Open();
    Routine Close();

    bool isPlaying = false, currentState = true;
};

/// Tells a short press from a long one.
class SCRIPT UIEvent : public Component, public engine::PointerPress, public engine::PointerClick {
public:
    static float PressDelayTime;  ///< real seconds from which on a press is long
    SCRIPT engine::EventList onClick, onDown, onUp, onPressStart, onPressEnd;
    SCRIPT engine::EventList onLongPress;  ///< in every frame of it

    void Update() override;
    void OnPointerDown(engine::PointerEventRef event) override;
    void OnPointerUp(engine::PointerEventRef event) override;
    void OnPointerClick(engine::PointerEventRef event) override;

private:
    bool m_isDown = false, m_isLongPress = false;
    float m_lastPointerDownTime = 0;
};

/// Switches a camera on soon after the player touches anything, or after 6.5 seconds.
class UICameraActive : public Component {
public:
    Ref<Camera> mCamera;

    void Start() override;
    void Update() override;

private:
    Routine SwitchOn(float delay);

    int frames = 0;
    bool anyInput = false, waiting = false;
};

/// A picture that fades away after a while.
class SCRIPT ToHide : public Component {
public:
    SCRIPT float timeToHide = 3;
    SCRIPT float speed = 0.5f;  ///< of the fading, per second

    void Created() override;
    void Update() override;
    SCRIPT void Reset(bool beShow, float time);

private:
    float t = 0;
    Ref<engine::Image> img;
};

/// Shows a toggle's state by an animation with the flag "IsOn" and the states "On" and "Off".
class SCRIPT ToggleAnimation : public Component {
public:
    Ref<engine::Animator> myAnimator;
    Ref<engine::Toggle> toggle;

    void Start() override;
    SCRIPT bool get_IsOn();
    SCRIPT void set_IsOn(bool to);

private:
    bool on = true;
};

/// The words of a button, white at rest and black on the light of the pointer.
class WhiteTextOnHover : public Component, public engine::PointerHover {
public:
    static Ref<SceneObject> CURRENTLY_SELECTED;

    void Start() override;
    void Update() override;
    void OnPointerEnter(engine::PointerEventRef event) override;
    void OnPointerExit(engine::PointerEventRef event) override;
    void BeginHover();
    void EndHover();

private:
    Ref<engine::Text> m_text;
};

/// Writes a number with a sign between its thousands.
class SCRIPT NumberController : public Component {
public:
    SCRIPT int number = 0;
    SCRIPT std::string split = ",";
    Ref<engine::Text> textComponent;

    void Update() override;
};

/// What a lobby's board says while nobody has come.
class ServerLobbyTextUI : public Component {
public:
    void Created() override;
    void Enabled() override;

private:
    Ref<engine::TextRenderer> m_Text;
};

// Stand on some templates, and do nothing.

class AnyInputEvent : public Component {
public:
    engine::EventList anyInputEvent;
};
class GoOnlineWhenTouched : public Component {};
class SetTextColorOnSelected : public Component {};

/// An event system that is found by its class and tells what its pointers do.
class ExtendedInputModule : public engine::EventSystem {
public:
    static engine::PointerEventRef GetPointerEventData(int pointerId);
    void Created() override;
};

}  // namespace brawl
