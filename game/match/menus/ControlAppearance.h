#pragma once
#include "engine/canvas/PointerEvents.h"
#include "game/Engine.h"

namespace brawl::engine {
class Animator;
class Text;
class Toggle;
}  // namespace brawl::engine

namespace brawl {

/// Plays an animation that shows whether a toggle is on or off. The animator must have the parameter "IsOn" and the
/// states "On" and "Off".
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

/// Makes the text of a button black while the button is hovered or selected, and white otherwise.
class WhiteTextOnHover : public Component, public engine::PointerHover {
public:
    static Ref<SceneObject> CURRENTLY_SELECTED;

    void Start() override;
    void Update() override;
    void OnPointerEnter(engine::PointerEventRef event) override;
    void OnPointerExit(engine::PointerEventRef event) override;
    void BeginHover();
    void EndHover();
    // These functions do the same as BeginHover and EndHover. Templates can call them when the button is selected or
    // deselected.
    void BeginSelect();
    void EndSelect();

private:
    Ref<engine::Text> m_text;
};

/// This component has no effect. It exists because some templates contain it.
class SetTextColorOnSelected : public Component {};

}  // namespace brawl
