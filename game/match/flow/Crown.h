#pragma once
#include "game/Engine.h"

namespace brawl {

class Controller;

/// Shows a crown on the head of the last winner. A fighter that kills the owner of the crown becomes the new owner.
class SCRIPT Crown : public Component {
public:
    Ref<SceneObject> target;             ///< the head on which the crown sits
    SCRIPT Ref<Controller> crownBarrer;  ///< the fighter that owns the crown
    int crownLevel = 0;                  ///< which of the crownLevels is shown
    std::vector<Ref<SceneObject>> crownLevels;

    void Start() override;
    void LateUpdate() override;

    SCRIPT void SetNewKing(Ref<Controller> character, bool win);
    void HideAll();

    // --- Only for external scripts and patches
    void ResetKing();
    void SetCrownLevel(int index);
    void BeKing();
    Routine ChangeOwner();
};

}  // namespace brawl
