#pragma once
#include "engine/canvas/PointerEvents.h"
#include "game/Engine.h"

namespace brawl::engine {
class Animator;
class Text;
class Toggle;
}  // namespace brawl::engine

namespace brawl {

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
    // The same for event lists of what is selected by keys
    void BeginSelect();
    void EndSelect();

private:
    Ref<engine::Text> m_text;
};

/// Stands on some templates, and does nothing.
class SetTextColorOnSelected : public Component {};

}  // namespace brawl
