#pragma once
#include "game/Engine.h"

namespace brawl {

class CharacterInformation;
class Controller;
class HealthHandler;

/// Gives a fighter a look: the eyes follow its aim, blink, widen when it is hurt, and cross out when it is dead.
class Face : public Component {
public:
    Ref<SceneObject> head;  ///< the body part that carries the face
    std::vector<Ref<SceneObject>> eyes;
    std::vector<Ref<SceneObject>> pupils;
    Ref<SceneObject> closedEyes;  ///< lids, for a blink
    Ref<SceneObject> deadEyes;
    float turn = 0.09f;  ///< how far the face sits towards where the fighter looks
    float pupilReach = 0.04f;

    void Start() override;
    void LateUpdate() override;

private:
    bool Blinks();

    Ref<Controller> controller;
    Ref<CharacterInformation> info;
    Ref<HealthHandler> health;
    float untilBlink = 0;
};

}  // namespace brawl
