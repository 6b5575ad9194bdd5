#pragma once
#include "game/Engine.h"

namespace brawl {

class CharacterInformation;
class Controller;
class HealthHandler;

/// Animates the face of a fighter. The eyes follow the aim and blink. They widen when the fighter is hurt, and become
/// crosses when it dies.
class Face : public Component {
public:
    Ref<SceneObject> head;  ///< the body part that carries the face
    std::vector<Ref<SceneObject>> eyes;
    std::vector<Ref<SceneObject>> pupils;
    Ref<SceneObject> closedEyes;  ///< shown while the fighter blinks
    Ref<SceneObject> deadEyes;
    float turn = 0.09f;        ///< offset of the face in the direction in which the fighter looks
    float pupilReach = 0.04f;  ///< maximum offset of the pupils

    void Start() override;
    void LateUpdate() override;

private:
    bool UpdateBlinkTimer();

    Ref<Controller> controller;
    Ref<CharacterInformation> info;
    Ref<HealthHandler> health;
    float untilBlink = 0;  // seconds until the eyes close; negative while they are closed
};

}  // namespace brawl
