#pragma once
#include "game/Engine.h"

namespace brawl {

/// Lava that pours out of its source, and runs dry, in turns of five seconds. What hurts is the volume between its
/// upper and lower end, `damageCube`, stretched along its own z axis.
class LavaFlow : public Component {
public:
    bool isOn = false;      ///< before the first turn; true: it begins by running dry
    bool alwaysOn = false;  ///< never runs dry
    float target = 0;       ///< how far the picture of the lava has run
    Ref<SceneObject> damageCube, startCube, endCube, startPoint;

    void Start() override;
    void Update() override;

private:
    void Turn();
    void Run();
    void PlaceEnds(float progress);
    void Stretch();

    float counter = 5, speed = 0, currentStart = 0, currentX = 0;
    bool hasStarted = false;
    Ref<Material> mat;
    Ref<AudioSource> au;
};

}  // namespace brawl
