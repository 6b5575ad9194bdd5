#pragma once
#include "game/Engine.h"

namespace brawl {

class CodeAnimation;
class MapSelectionHandler;
class OptionsButton;
class PauseManager;

// Components for players who use a controller. They control which button has the focus.

/// The first button of a panel. It gets the focus when the player starts to use a controller.
class SCRIPT SelectMe : public Component {
public:
    void Created() override;
    void Update() override;
    SCRIPT void Select();

private:
    bool IsUsable();
    Routine Focus();

    Ref<PauseManager> pause;
};

/// One of the two arrows beside an option. When an arrow gets the focus, it changes the option to its next or previous
/// value, and gives the focus back to the option.
class ArrowHandler : public Component {
public:
    bool right = false;

    void Created() override;
    void Start() override;
    void Update() override;

private:
    Routine ChangeOption();

    Ref<OptionsButton> lastOptionsButton;
    Ref<CodeAnimation> codeAnim;
    Ref<PauseManager> pause;
};

/// Keeps the focus on the children of objects that have this component.
class ConstrainSelectionToChildren : public Component {
public:
    bool isActive = true;

    void Update() override;
    void Select(Ref<SceneObject> go);

private:
    Routine Focus(Ref<SceneObject> go);

    Ref<SceneObject> lastAcceptedGameObject;
};

/// A button by which players choose a weapon.
class SCRIPT GunButtonUI : public Component {
public:
    SCRIPT std::string m_WeaponName;
    SCRIPT int m_WeaponIndex = 0;

    SCRIPT void Init(const std::string& weaponName, int index, Callback<std::string, int> a);
};

}  // namespace brawl
