#pragma once
#include "game/Engine.h"

namespace brawl::engine {
class Button;
}

namespace brawl {

class CodeAnimation;
class MapSelectionHandler;
class PauseManager;

// Most of these components control which button has the focus. Only players who use a gamepad or the arrow keys need
// them.

/// Marks the first button of a panel. This button gets the focus when a player with a gamepad opens the panel.
class SCRIPT SelectMe : public Component {
public:
    void Created() override;
    SCRIPT void Select();

private:
    Routine MoveFocusToThisButton();

    Ref<PauseManager> pause;
};

/// One of the two arrows beside the last focused button that shows a value, for example an option. When the player
/// clicks the right arrow, it selects the next value. The left arrow selects the previous value. Then the arrow gives
/// the focus back to the button.
class ArrowHandler : public Component {
public:
    bool right = false;  ///< true for the right arrow

    void Created() override;
    void Start() override;
    void Update() override;

private:
    Routine SelectValueInArrowDirection();

    Ref<engine::Button> lastOptionsButton;
    Ref<CodeAnimation> codeAnim;
    Ref<PauseManager> pause;
};

/// Prevents the focus from leaving the children of this object. If another object gets the focus, the last focused
/// child gets it back.
class ConstrainSelectionToChildren : public Component {
public:
    bool isActive = true;

    void Update() override;
    void Select(Ref<SceneObject> go);

private:
    Routine MoveFocusTo(Ref<SceneObject> go);

    Ref<SceneObject> lastAcceptedGameObject;
};

/// A button with which a player chooses a weapon.
class SCRIPT GunButtonUI : public Component {
public:
    SCRIPT std::string m_WeaponName;
    SCRIPT int m_WeaponIndex = 0;

    SCRIPT void Init(const std::string& weaponName, int index, Callback<std::string, int> onChosen);
};

}  // namespace brawl
