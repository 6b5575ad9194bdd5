#include "game/framework/util/SceneMarkers.h"

namespace brawl {

void RemoveAfterSeconds::Update() {
    time -= Time::get_deltaTime();
    if (time < 0) Scene::Destroy(get_object());
}

void RemoveOffScreen::Update() {
    counter += Time::get_deltaTime();
    // Keep the object while the time stands still, because GameManager may then move the map and the camera aside.
    if (counter < 3 || Time::get_deltaTime() == 0) return;
    Vector3 position = get_object()->get_position();
    if (std::abs(position.z) > 19 || position.y < -11.5f) Scene::Destroy(get_object());
}

void RemoveOnLevelChange::DestroyMarkedObjects() {
    for (const Ref<RemoveOnLevelChange>& marked : Scene::FindAll<RemoveOnLevelChange>())
        Scene::Destroy(marked->get_object());
}

}  // namespace brawl
