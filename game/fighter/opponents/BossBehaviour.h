#pragma once
#include "game/Engine.h"

namespace brawl {

class AI;
class CharacterInformation;

/// Makes a boss repeat a list of behaviors until it dies. In each behavior, the boss goes to a point, stays there for
/// some time, and triggers events.
class BossBehaviour : public Component {
public:
    enum class EventDelayType {
        Start,  ///< when the behavior starts
        End,    ///< "timeNeededToComplete" seconds after the start, even if the boss hasn't reached its point yet
        Count   ///< after "eventDelay"
    };
    struct BehaviourEvents {
        EventDelayType eventDelayType = EventDelayType::Start;
        engine::EventList behaviourEvent;
        float eventDelay = 0;  ///< in seconds
    };
    struct Behaviour {
        float timeNeededToComplete = 0;  ///< duration in seconds; only the time near targetPosition counts
        Ref<SceneObject> targetPosition;
        float distanceToPointAllowed = 2;
        int loops = 0;  ///< before this behavior, the boss repeats all earlier ones this many times
        std::vector<BehaviourEvents> events;
        int loopPoints = 0;  ///< number of repetitions so far
    };
    std::vector<Behaviour> behaviours;

    void Start() override;
    void Update() override;
    void SetBehaviour();

private:
    Routine InvokeEventAfterDelay(float delay, engine::EventList event);
    void StartNextBehaviour();

    int currentBehaviour = 0;
    float timeNeededToCompleteCounter = 0;
    Ref<AI> ai;
    Ref<CharacterInformation> info;
    Ref<SceneObject> torso;
};

}  // namespace brawl
