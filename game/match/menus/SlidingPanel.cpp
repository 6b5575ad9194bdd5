/*
 * Slides a menu in and out by switching its animation, and keeps the content active until a hidden
 * panel has finished moving.
 */
#include "game/match/menus/SlidingPanel.h"

#include "engine/canvas/Menu.h"
#include "game/presentation/motion/CodeStateAnimation.h"

namespace brawl {

void SlidingPanel::Created() { animation = GetComponent<CodeStateAnimation>(); }

void SlidingPanel::Update() {
    if (animation->state1 && animation->get_hasArrived()) get_object()->GetChild(0)->SetActive(false);
}

void SlidingPanel::Show(bool isShown) {
    animation->state1 = !isShown;
    if (isShown) get_object()->GetChild(0)->SetActive(true);
    // Hiding disables the menu immediately, while its content is still sliding out.
    GetComponent<engine::Menu>()->set_enabled(isShown);
}

}  // namespace brawl
