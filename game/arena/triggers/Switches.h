#pragma once
#include "game/netplay/props/MapInfoSyncableBase.h"

namespace brawl {

// Components that show and hide parts of an arena: at the start, at random, or when an event list calls them.

/// Shows an object at the end of the first frame, when all other objects have their initial positions.
class EnableAfterFrame : public Component {
public:
    Ref<SceneObject> obj;
    void Start() override;

private:
    Routine WaitAndShowObject();
};

/// Shows all child objects that have the component EnableOnAwake.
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

/// Enables or disables another component when an event list calls "Enable" or "Disable".
class EnableComponent : public Component {
public:
    Ref<Component> component;  ///< templates name an object; its first component is used
    void Enable();
    void Disable();
};

/// Shows or hides an object when an event list calls "Enable" or "Disable".
class EnableObjectEvent : public Component {
public:
    Ref<SceneObject> obj;
    void Enable();
    void Disable();
};

/// Hides its object in online matches.
class DisableIfNetwork : public Component {
public:
    bool mDisableIfClientOnly = false;  ///< true: the host still shows the object
    void Enabled() override;
    void Check();
};

/// Shows a random selection of its child objects, about one in ten. The selection changes every 10 to 19 seconds.
class SetRandomEnabledObjects : public Component {
public:
    float counter = 10;  ///< seconds until the next change
    void Update() override;
    void ChangeMode();
};

/// Shows one to three randomly chosen objects. In an online match, the host chooses, and all devices show the same
/// objects.
class EnableObjectsPerPlayer : public MapInfoSyncableBase {
public:
    std::vector<Ref<SceneObject>> objects;

    void Created() override;
    void Start() override;
    std::vector<uint8_t> GetData() override;
    void SetData(const std::vector<uint8_t>& data) override;
    /// Shows the chosen objects. "data" contains the length of this object's name, which must match, and then three
    /// indexes of "objects".
    void RecieveMapInfo(const std::vector<uint8_t>& data);

private:
    std::vector<uint8_t> shown;
};

/// Shows an object after a delay. Can also tell the scripts to create the local player's fighter.
class EnableObject : public Component {
public:
    bool createPlayer = false;
    float delayTime = 1;  ///< real seconds until the fighter is created
    float delay = 0;      ///< real seconds until "go" is shown
    Ref<SceneObject> go;

    void Start() override;

private:
    Routine CreatePlayer();
    Routine EnableObj();
};

/// Shows an intro only once. When the scene is loaded again, the intro is hidden, and the music starts immediately.
class DisableIfPlayed : public Component {
public:
    static bool hasPlayed;

    void Start() override;
    void Disabled() override;
};

}  // namespace brawl
