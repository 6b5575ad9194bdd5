#pragma once
#include "game/Engine.h"

namespace brawl {

class Controller;

/// Sits on the head of whoever won last, and passes to whoever kills its bearer.
class SCRIPT Crown : public Component {
public:
    Ref<SceneObject> target;             ///< the head below it
    SCRIPT Ref<Controller> crownBarrer;  ///< who wears it
    int crownLevel = 0;                  ///< which of the displays is shown
    std::vector<Ref<SceneObject>> crownLevels;

    void Start() override;
    void LateUpdate() override;

    SCRIPT void SetNewKing(Ref<Controller> character, bool win);
    void HideAll();
    void ResetKing();
    void SetCrownLevel(int index);
    void BeKing();
    Routine ChangeOwner();
};

}  // namespace brawl
