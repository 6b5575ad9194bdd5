#pragma once
#include "game/Engine.h"

namespace brawl {

class CodeAnimation;
class MapSelectionHandler;
class OptionsButton;
class PauseManager;

// What keeps a controller's focus where it is of use.

/// The button that a panel begins with. It takes the focus when somebody takes up a controller.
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

/// One of the two arrows beside the focused option. A push to the side focuses it; it passes the focus back and moves
/// the option on.
class ArrowHandler : public Component {
public:
    bool right = false;

    void Created() override;
    void Start() override;
    void Update() override;

private:
    Routine MoveOn();

    Ref<OptionsButton> lastOptionsButton;
    Ref<CodeAnimation> codeAnim;
    Ref<PauseManager> pause;
};

/// The focus stays inside groups that carry one of these.
class ConstrainSelectionToChildren : public Component {
public:
    bool isActive = true;

    void Update() override;
    void Select(Ref<SceneObject> go);

private:
    Routine Focus(Ref<SceneObject> go);

    Ref<SceneObject> lastAcceptedGameObject;
};

/// A button that tells which weapon it stands for.
class SCRIPT GunButtonUI : public Component {
public:
    SCRIPT std::string m_WeaponName;
    SCRIPT int m_WeaponIndex = 0;

    SCRIPT void Init(const std::string& weaponName, int index, Callback<std::string, int> a);
};

}  // namespace brawl
