#pragma once
#include "game/Engine.h"

namespace brawl {

/// Lava that starts or stops flowing every five seconds. "damageCube" is the part that hurts fighters. It is stretched
/// along its z axis, so that it reaches from the upper to the lower end of the lava.
class LavaFlow : public Component {
public:
    bool isOn = false;      ///< true: begins with flowing lava, which stops; false: begins without lava
    bool alwaysOn = false;  ///< true: only the first change happens, so lava that has started to flow never stops
    float target = 0;       ///< texture offset towards which the lava moves
    Ref<SceneObject> damageCube;
    Ref<SceneObject> startCube, endCube;  ///< moved to the upper and the lower end of the lava
    Ref<SceneObject> startPoint;          ///< where the lava comes out

    /// Returns the size of the drop that hangs at the source, from 0 to 1. It grows before the lava begins to fall, and
    /// shrinks before the flow ends.
    float get_dropSize() const;

    void Start() override;
    void Update() override;

    // --- Only for external scripts and patches
    void Sync();  ///< does nothing

private:
    void ToggleFlow();
    void ScrollTexture();
    void MoveUpperAndLowerEnd(float flowProgress);
    void UpdateDamageArea();

    float counter = 5;       // seconds since the flow last started or stopped
    float speed = 0;         // speed at which the texture moves
    float currentStart = 0;  // texture offset when the flow last started or stopped
    float currentX = 0;      // current texture offset
    float dropSize = 0;
    bool hasStarted = false;
    Ref<Material> mat;
    Ref<AudioSource> au;
};

}  // namespace brawl
