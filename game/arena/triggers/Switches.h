#pragma once
#include "game/Engine.h"

namespace brawl {

// Components that switch parts of an arena on and off: at the beginning, by chance, or when an event says so.

/// Shows an object once the first frame is over, when everything else knows its place.
class EnableAfterFrame : public Component {
public:
    Ref<SceneObject> obj;
    void Start() override;

private:
    Routine Show();
};

/// Shows everything below that is marked with `EnableOnAwake`.
class EnableAll : public Component {
public:
    void Created() override;
};
class EnableOnAwake : public Component {};

class EnableObjectsOnAwake : public Component {
public:
    std::vector<Ref<SceneObject>> objects;
    void Created() override;
};

/// For events.
class EnableComponent : public Component {
public:
    Ref<Component> component;  ///< in a template, the first one of the object named
    void Enable();
    void Disable();
};

/// For events.
class EnableObjectEvent : public Component {
public:
    Ref<SceneObject> obj;
    void Enable();
    void Disable();
};

/// Not in online matches, or there only on the host.
class DisableIfNetwork : public Component {
public:
    bool mDisableIfClientOnly = false;
    void Enabled() override;
    void Check();
};

/// Shows about one child in ten, and others after 10 to 19 seconds.
class SetRandomEnabledObjects : public Component {
public:
    float counter = 10;  ///< seconds until the next change
    void Update() override;
    void ChangeMode();
};

}  // namespace brawl
