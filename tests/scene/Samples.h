#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/scene/Component.h"
#include "engine/scene/Original.h"
#include "engine/types/Curve.h"
#include "engine/types/EventList.h"

namespace brawl::engine::samples {

extern std::vector<std::string> callbackLog;  ///< the callbacks that have run, in order

/// A component that adds an entry to `callbackLog` for each of its callbacks.
class CallbackLogger : public Component {
public:
    void Created() override;
    void Enabled() override;
    void Start() override;
    void FixedStep() override;
    void Update() override;
    void LateUpdate() override;
    void Disabled() override;
    void Destroyed() override;
};

/// A component whose callbacks run before those of other components.
class EarlyComponent : public Component {
public:
    static constexpr int kOrder = -5;
    void Created() override;
    void Start() override;
    void Update() override;
};

class ThrowingComponent : public Component {
public:
    void Update() override;
};

/// If attached to a camera, delays each picture by 0.15 seconds, like a very slow computer. Quits after four pictures.
class SlowDrawing : public Component {
public:
    void Update() override;
    void AfterRender() override;

    static std::vector<int> framesPerPicture;  ///< number of game frames before each picture

private:
    int frames = 0;
};

struct Limb {
    Ref<Component> part;
    float strength = 1;
};

struct Plan {
    struct CallbackLogger {};  // has the same short name as the component above
    std::string name;
    Ref<SceneObject> place;
};

namespace left {
class Twin : public Component {};
}  // namespace left
namespace right {
class Twin : public Component {};
}  // namespace right

enum class Mood { Calm, Angry };

/// A component with one field of each type that a template can set.
class SCRIPT Puppet : public Component {
public:
    int age = 0;
    float height = 1;
    bool awake = false;
    std::string title;
    Mood mood = Mood::Calm;
    Vector3 home;
    Quaternion rotation;
    Color color;
    Curve curve;
    std::vector<Limb> limbs;
    std::vector<std::vector<int>> grid;
    Ref<SceneObject> friendObject;
    Ref<Puppet> friendPuppet;
    std::shared_ptr<Plan> plan;
    Original toy;
    float bedtime = 20;
    EventList onPoke;

    SCRIPT void IncreaseAge();
    SCRIPT void SetTitle(const std::string& newTitle);
    SCRIPT void SetFriendObject(Ref<CallbackLogger> componentOfFriend);
};

}  // namespace brawl::engine::samples
