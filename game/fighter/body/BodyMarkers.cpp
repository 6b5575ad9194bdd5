/*
 * Moves the hip's camera weight smoothly towards 0 once the fighter is dead, and towards 1
 * otherwise.
 */
#include "game/fighter/body/BodyMarkers.h"

#include "game/fighter/core/CharacterInformation.h"

namespace brawl {

void Hip::Start() { info = get_object()->get_root()->GetComponent<CharacterInformation>(); }

void Hip::Update() {
    float target = info && info->isDead ? 0 : 1;
    cameraImportance = Lerp(cameraImportance, target, 2 * Time::get_deltaTime());
}

}  // namespace brawl
