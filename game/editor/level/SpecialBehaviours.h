#pragma once
#include "game/Engine.h"

namespace brawl::LevelEditor {

/// Stays on objects that are being edited; all other behaviour of the game is taken off them.
class SCRIPT IEditComponent : public Component {};

/// Runs while an object is the brush, and ends when it is placed.
class PropSpecialBehaviourBase : public IEditComponent {
public:
    virtual void Begin() = 0;
    virtual void Exit() = 0;
};

class EditorCollider : public PropSpecialBehaviourBase {
public:
    void Begin() override;
    void Exit() override;
};

/// Turns a spike away from the nearest surface.
class SpikeRotateFromNormal : public PropSpecialBehaviourBase {
public:
    enum class Direction { Right, Left, Up, Down };  ///< where that surface is

    bool m_IsUsing = false;
    float m_Fractor = 1;  ///< so far behind the spike it begins to look

    void Begin() override;
    void Exit() override;
    void Update() override;
    void RotateTowards(Direction direction);
    static Vector3 GetRotationForDirection(Direction direction);

private:
    int lastTurn = -1;
};

}  // namespace brawl::LevelEditor
