/*
 * Steps a boss through its behaviors in a circle. Update adds up the time during which the torso
 * is near the point of the current behavior. When that time is long enough, StartNextBehaviour
 * chooses an index and SetBehaviour applies it: it clears the time, gives the AI its new
 * destination and starts the events.
 */
#include "game/fighter/opponents/BossBehaviour.h"

#include "game/fighter/body/BodyMarkers.h"
#include "game/fighter/body/HealthHandler.h"
#include "game/fighter/core/CharacterInformation.h"
#include "game/fighter/opponents/AI.h"
#include "game/fighter/opponents/BossHealth.h"

namespace brawl {

void BossBehaviour::Start() {
    if (Ref<BossHealth> bar = Scene::FindFirst<BossHealth>()) bar->AttachBoss(GetComponent<HealthHandler>());
    ai = GetComponent<AI>();
    info = GetComponent<CharacterInformation>();
    torso = FindPart<Torso>(get_object());
    if (!behaviours.empty()) SetBehaviour();
}

void BossBehaviour::SetBehaviour() {
    timeNeededToCompleteCounter = 0;
    const Behaviour& behaviour = behaviours[currentBehaviour];
    if (ai) ai->behaviourTarget = behaviour.targetPosition;
    for (const BehaviourEvents& entry : behaviour.events) {
        if (entry.eventDelayType == EventDelayType::Start) {
            entry.behaviourEvent.Invoke();
            continue;
        }
        bool atEnd = entry.eventDelayType == EventDelayType::End;
        StartRoutine(
            InvokeEventAfterDelay(atEnd ? behaviour.timeNeededToComplete : entry.eventDelay, entry.behaviourEvent));
    }
}

// Takes the event by value because the routine outlives the loop in SetBehaviour that starts it.
Routine BossBehaviour::InvokeEventAfterDelay(float delay, engine::EventList event) {
    co_await Seconds{delay};
    event.Invoke();
}

void BossBehaviour::Update() {
    if (behaviours.empty() || info->isDead) return;
    if (Time::Reached(timeNeededToCompleteCounter, behaviours[currentBehaviour].timeNeededToComplete))
        StartNextBehaviour();
    const Behaviour& behaviour = behaviours[currentBehaviour];
    // Without a point, the duration is plain elapsed time.
    bool isAtTarget = !behaviour.targetPosition || Distance(behaviour.targetPosition->get_position(),
                                                            torso->get_position()) < behaviour.distanceToPointAllowed;
    if (isAtTarget) timeNeededToCompleteCounter += Time::get_deltaTime();
}

void BossBehaviour::StartNextBehaviour() {
    currentBehaviour = (currentBehaviour + 1) % static_cast<int>(behaviours.size());
    Behaviour& next = behaviours[currentBehaviour];
    // Example with loops = 2 at index 3: the first two arrivals raise loopPoints to 1 and 2 and
    // jump back to index 0. The third one resets loopPoints and lets the behavior run. By then,
    // indices 0 to 2 have run three times, if they have no loops themselves.
    if (next.loopPoints < next.loops) {
        ++next.loopPoints;
        currentBehaviour = 0;
    } else {
        next.loopPoints = 0;
    }
    SetBehaviour();
}

}  // namespace brawl
