#pragma once
#include "game/Engine.h"

namespace brawl {

class AI;

/// A boss goes through its behaviours in turns: to a point, for a while, with events on the way.
class BossBehaviour : public Component {
public:
    enum class EventDelayType {
        Start,  ///< when the behaviour begins
        End,    ///< when its time is over
        Count   ///< after `eventDelay`
    };
    struct BehaviourEvents {
        EventDelayType eventDelayType = EventDelayType::Start;
        engine::EventList behaviourEvent;
        float eventDelay = 0;  ///< seconds
    };
    struct Behaviour {
        float timeNeededToComplete = 0;  ///< seconds, which count only near its point
        Ref<SceneObject> targetPosition;
        float distanceToPointAllowed = 2;
        int loops = 0;  ///< so often it sends the boss back to the first behaviour instead
        std::vector<BehaviourEvents> events;
        int loopPoints = 0;  ///< how often it has done so
    };
    std::vector<Behaviour> behaviours;

    void Start() override;
    void Update() override;
    void SetBehaviour();

private:
    Routine InvokeEventAfterDelay(float delay, engine::EventList event);
    void Next();

    int currentBehaviour = 0;
    float timeNeededToCompleteCounter = 0;
    Ref<AI> ai;
    Ref<SceneObject> torso;
};

}  // namespace brawl
