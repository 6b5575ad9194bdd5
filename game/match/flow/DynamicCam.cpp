#include "game/match/flow/DynamicCam.h"

#include "engine/render/Camera.h"
#include "game/fighter/body/BodyMarkers.h"
#include "game/match/flow/GameManager.h"

namespace brawl {

constexpr float kMaxSize = 10;   // half of the maximum height of the visible area, in units
constexpr float kDistance = -5;  // x coordinate of the camera

void DynamicCam::Start() { cam = GetComponentInChildren<Camera>(); }

void DynamicCam::Update() {
    std::vector<Ref<Hip>> hips = Scene::FindAll<Hip>();
    if (hips.size() <= 1) return;
    float spread = 0;
    for (const Ref<Hip>& a : hips)
        for (const Ref<Hip>& b : hips)
            spread = std::max(spread, Distance(a->get_object()->get_position() * a->cameraImportance,
                                               b->get_object()->get_position() * b->cameraImportance));
    float size = GameManager::inFight ? Clamp(spread / 5 + 5, 0, kMaxSize) : kMaxSize;
    cam->orthographicSize = Lerp(cam->orthographicSize, size, 2 * Time::get_deltaTime());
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
