#pragma once
#include "game/Engine.h"

namespace brawl {

/// Takes over the looks of another object: a pick-up those of its weapon, so that they are drawn once.
class LooksLike : public Component {
public:
    Ref<SceneObject> original;
    void Created() override;
};

/// Turns over with its parent, but never stands on its head: weapons point to both sides.
class KeepsUpright : public Component {
public:
    void LateUpdate() override;
};

}  // namespace brawl
