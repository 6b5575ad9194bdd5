#pragma once
#include "engine/scene/Original.h"
#include "game/Engine.h"

namespace brawl {

/// Takes over the looks of another object, so that they are drawn once: a pick-up those of its weapon. A weapon that
/// lies on a map names the weapon's file: "asset:weapons/sword".
class LooksLike : public Component {
public:
    engine::Original original;
    void Created() override;
};

/// Turns over with its parent, but never stands on its head: weapons point to both sides.
class KeepsUpright : public Component {
public:
    void LateUpdate() override;
};

}  // namespace brawl
