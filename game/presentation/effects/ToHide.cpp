/*
 * Waits, then lowers the opacity of an image until it is invisible; after that, Update does
 * nothing until Reset shows the image again.
 */
#include "game/presentation/effects/ToHide.h"

#include "engine/canvas/Image.h"

namespace brawl {

void ToHide::Created() {
    img = GetComponent<engine::Image>();
    img->color.a = 0;
}

void ToHide::Update() {
    if (img->color.a <= 0) return;
    timeToHide -= Time::get_deltaTime();
    if (timeToHide > 0) return;
    t += Time::get_deltaTime() * speed;
    // With a speed of 0.5, the fading takes 2 seconds.
    img->color.a = Clamp01(1 - t);
}

void ToHide::Reset(bool beShow, float time) {
    get_object()->SetActive(true);
    timeToHide = time;
    t = 0;
    img->color.a = beShow ? 1 : 0;
}

}  // namespace brawl
