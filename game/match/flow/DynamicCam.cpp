#include "game/match/flow/DynamicCam.h"

#include "engine/render/Camera.h"
#include "game/fighter/body/BodyMarkers.h"
#include "game/fighter/core/CharacterInformation.h"
#include "game/match/flow/GameManager.h"

namespace brawl {

constexpr float kMaxSize = 10;               // half of the maximum height of the visible area, in units
constexpr float kDistance = -5;              // x coordinate of the camera
constexpr float kHalfFighterHeight = 1.25f;  // with some space above the head

void DynamicCam::Start() { cam = GetComponentInChildren<Camera>(); }

void DynamicCam::Update() {
    std::vector<Ref<Hip>> hips = Scene::FindAll<Hip>();
    if (hips.size() <= 1) return;
    float spread = 0;
    for (const Ref<Hip>& a : hips)
        for (const Ref<Hip>& b : hips)
            spread = std::max(spread, Distance(a->get_object()->get_position() * a->cameraImportance,
                                               b->get_object()->get_position() * b->cameraImportance));
    float size = GameManager::inFight ? spread / 5 + 5 : kMaxSize;
    // On high maps, this size can be too small for a fighter who stands far above or below the others. Use the height
    // of the ground instead of the fighter's own height, so that the camera doesn't react to jumps and falls.
    for (const Ref<Hip>& hip : hips) {
        if (!hip->info || hip->info->isDead) continue;
        float centerOfFighter = hip->info->landPosition.y + kHalfFighterHeight;
        size = std::max(size, std::abs(centerOfFighter - get_object()->get_position().y) + kHalfFighterHeight);
    }
    cam->orthographicSize = Lerp(cam->orthographicSize, std::min(size, kMaxSize), 2 * Time::get_deltaTime());
}

void DynamicCam::FixedStep() {
    SceneObject& rig = *get_object();
    Vector3 target;
    if (GameManager::inFight) {
        float followFactor = cameraAllowedMovement.Evaluate(cam->orthographicSize), importance = 0;
        for (const Ref<Hip>& hip : Scene::FindAll<Hip>()) {
            target += (hip->get_object()->get_position() - Vector3::up) * (followFactor * hip->cameraImportance);
            importance += hip->cameraImportance;
        }
        if (importance > 0) target = target / importance;
    }
    Vector3 position = rig.get_localPosition();  // local coordinates, because the parent object moves to the next map
    rig.set_localPosition(Lerp(Vector3(kDistance, position.y, position.z), Vector3(kDistance, target.y, target.z),
                               2 * Time::get_fixedDeltaTime()));
}

void CameraColor::Start() { cam = GetComponent<Camera>(); }

void CameraColor::Update() {
    if (currentColor < 0 || currentColor >= static_cast<int>(colors.size())) return;
    cam->backgroundColor = Lerp(cam->backgroundColor, colors[currentColor], 5 * Time::get_deltaTime());
}

}  // namespace brawl
