#pragma once
#include "engine/scene/Original.h"
#include "game/Engine.h"

namespace brawl {

/// Copies the visible parts of a weapon to its pick-up, so that templates define them only once. A pick-up that is part
/// of a map refers to the weapon's file, for example "asset:weapons/sword".
class LooksLike : public Component {
public:
    engine::Original original;
    void Created() override;
};

/// Keeps a weapon upright when a fighter points it to the other side. If the parent object is upside down, this object
/// is rotated by 180 degrees.
class KeepsUpright : public Component {
public:
    void LateUpdate() override;
};

}  // namespace brawl
