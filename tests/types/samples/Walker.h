#pragma once
#include <map>

#include "engine/scene/Component.h"
#include "engine/types/Callback.h"
#include "engine/types/Curve.h"

namespace brawl::samples {

class Leg;  // declared, but never defined

enum class Gait : uint8_t { Stand, Walk, Run = 10 };

struct Step {
    float length = 1;
    Gait gait = Gait::Walk;
    std::vector<std::string> sounds;
};

class Luggage {
public:
    Luggage();
    int weight;
};

class Carrier {
public:
    virtual ~Carrier() = default;
    virtual int GetTotalWeight(int luggageWeight) = 0;
};

/// A component with a field of each type that templates can set.
class SCRIPT Walker : public engine::Component, public Carrier {
public:
    enum Side { Left, Right = -2 };
    struct Foot {
        static constexpr int kToeCount = 5;
        explicit Foot(Side side = Left, int toeCount = kToeCount);
        Side side;
        int toeCount;
    };

    static constexpr int kOrder = -7;
    static int count;
    static constexpr float kDefaultSpeed = 3.5f;

    bool awake = false;
    uint8_t smallNumber = 0;
    int64_t largeNumber = 0;
    double preciseNumber = 0;
    std::string title;
    Gait gait = Gait::Stand;
    Step step;
    Foot foot;
    engine::Vector3 goal;
    engine::Curve curve;
    engine::Ref<engine::SceneObject> home;
    engine::Ref<Carrier> helper;
    engine::Ref<Leg> leg;
    std::shared_ptr<Luggage> luggage;
    std::vector<bool> flags;
    std::vector<std::vector<Step>> plans;
    std::vector<engine::Ref<Walker>> friends;
    std::vector<std::shared_ptr<Luggage>> storedLuggage;
    engine::Callback<int, const std::string&> onStep;
    std::function<engine::Vector3(float)> route;
    engine::CallbackList<int> listeners;
    std::map<std::string, int> notes;
    int steps[3] = {};
    std::unique_ptr<int> uncopyable;

    void Update() override;
    void Start() override;
    int GetTotalWeight(int luggageWeight) override;

    SCRIPT
    float GetWalkedDistance(float seconds, float speed = kDefaultSpeed, Side side = Right, engine::Vector3 start = {});
    void TakeLuggage(std::unique_ptr<Luggage> newLuggage, engine::Callback<int, const std::string&> onTaken,
                     engine::Component* giver);
    SCRIPT
    std::string get_label() const;
    SCRIPT
    void set_label(std::string newLabel);
    SCRIPT
    const std::vector<std::vector<Step>>& get_plans() const;
    SCRIPT
    void MeasureVector(engine::Vector3 vector, out<float> length, int& callCount) const;
    SCRIPT
    std::vector<engine::Ref<Walker>> AppendSelf(std::vector<engine::Ref<Walker>> walkers,
                                                engine::Callback<int> onCounted);

private:
    std::string label;
    void StumbleOver(Leg& obstacle);
};

/// A component that overrides more callbacks than its base class.
class Runner : public Walker {
public:
    void LateUpdate() override;
    void Update() override;
};

}  // namespace brawl::samples
