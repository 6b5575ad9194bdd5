#pragma once
#include "game/Engine.h"

namespace brawl::LevelEditor {

/// Base class for components that objects keep in the editor. The editor removes all other game components from them.
class SCRIPT IEditComponent : public Component {};

/// Draws a block of ground in front of all blocks with a higher top. Otherwise, the dark lower end of a hill could
/// cover the ground below.
class GroundDepth : public IEditComponent {
public:
    void LateUpdate() override;
};

/// A behavior of the brush, the preview of the object that the player is going to place. `Begin` is called when the
/// brush is created, and `Exit` when the object is placed.
class PropSpecialBehaviourBase : public IEditComponent {
public:
    virtual void Begin() = 0;
    virtual void Exit() = 0;
    /// Called in every frame before the brush snaps to other objects.
    virtual void OnPointerMoved(Vector3 position);
};

/// This component has no effect. Templates can contain it.
class EditorCollider : public PropSpecialBehaviourBase {
public:
    void Begin() override;
    void Exit() override;
};

/// Rotates a spike so that it points away from the surface that is closest to the pointer. This must not depend on the
/// position of the spike, because the position to which a spike snaps depends on its rotation.
class SpikeRotateFromNormal : public PropSpecialBehaviourBase {
public:
    /// Direction from the spike to the surface. `Right` is +z, which is on the left side of the screen.
    enum class Direction { Right, Left, Up, Down };

    bool m_IsUsing = false;
    float m_Fractor = 1;  ///< distance behind the pointer at which the search for surfaces begins

    void Begin() override;
    void Exit() override;
    void OnPointerMoved(Vector3 position) override;
    void RotateTowards(Direction direction);
    static Vector3 GetRotationForDirection(Direction direction);
};

}  // namespace brawl::LevelEditor
