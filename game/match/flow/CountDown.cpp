/*
 * Sets the final text, then runs a routine that activates the numbers and "Fight" in turn and
 * calls the callback.
 */
#include "game/match/flow/CountDown.h"

#include "engine/canvas/Text.h"
#include "game/framework/util/TimeHandler.h"

namespace brawl {

void CountDown::Countdown(std::string tip) {
    Ref<SceneObject> fight = get_object()->Find("Fight");
    text_gui = fight ? fight->GetComponent<engine::Text>() : nullptr;
    if (text_gui) text_gui->set_text(tip.empty() ? "Fight" : tip);
    StartRoutine(Count());
}

Routine CountDown::Count() {
    for (int i = 0; i < 3; ++i) co_await NextFrame{};
    // A missing number still takes its time, so with 0.3 seconds each, "Fight" follows after about
    // 0.9 unpaused seconds.
    for (const Ref<SceneObject>& number : {obj3, obj2, obj1}) {
        if (number) number->SetActive(true);
        co_await TimeHandler::WaitUnpausedSeconds(timePerMessage);
    }
    if (objFight) objFight->SetActive(true);
    count_down_callback();
}

}  // namespace brawl
