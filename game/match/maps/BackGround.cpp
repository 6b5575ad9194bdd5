/*
 * Fades the sprites below this object in and out. Start stores their colors and makes them
 * transparent, and LateUpdate then moves them towards the stored color, or towards alpha 0 after
 * FadeOut.
 */
#include "game/match/maps/BackGround.h"

#include "engine/render/SpriteRenderer.h"
#include "game/match/flow/GameManager.h"

namespace brawl {

void BackGround::Start() {
    sprites = GetComponentsInChildren<engine::SpriteRenderer>();
    for (const Ref<engine::SpriteRenderer>& sprite : sprites) {
        startColors.push_back(sprite->color);
        sprite->color.a = 0;
    }
}

void BackGround::LateUpdate() {
    // At 60 frames per second this is 0.05, so each frame covers 5% of the remaining distance and
    // the fade slows down towards its end.
    float fraction = 3 * Time::get_deltaTime();
    for (size_t i = 0; i < sprites.size(); ++i) {
        Color target = startColors[i];
        if (leaving) target.a = 0;
        if (sprites[i]) sprites[i]->color = Lerp(sprites[i]->color, target, fraction);
    }
    if (!GameManager::stillInMenu) get_object()->set_position({15, 0, 0});
}

void BackGround::FadeOut() { leaving = true; }

}  // namespace brawl
