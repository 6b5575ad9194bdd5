#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/scene/Component.h"
#include "engine/scene/Original.h"
#include "engine/types/Curve.h"
#include "engine/types/EventList.h"

namespace brawl::engine::samples {

extern std::vector<std::string> diary;  ///< what happened, in order

/// Writes down every callback, under its object's name.
class Witness : public Component {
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

/// Comes before everybody else.
class Early : public Component {
public:
    static constexpr int Order = -5;
    void Created() override;
    void Start() override;
    void Update() override;
};

class Faulty : public Component {
public:
    void Update() override;
};

struct Limb {
    Ref<Component> part;
    float strength = 1;
};

struct Plan {
    struct Witness {};  // takes nothing from the component of that name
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

/// One field of each kind that a template can fill.
class SCRIPT Puppet : public Component {
public:
    int age = 0;
    float height = 1;
    bool awake = false;
    std::string title;
    Mood mood = Mood::Calm;
    Vector3 home;
    Quaternion turn;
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

    SCRIPT void Grow();
    SCRIPT void Rename(const std::string& to);
    SCRIPT void Follow(Ref<Witness> whom);
};

}  // namespace brawl::engine::samples
