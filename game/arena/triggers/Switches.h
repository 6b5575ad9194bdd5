#pragma once
#include "game/netplay/props/MapInfoSyncableBase.h"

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

/// Shows one to three of its candidates. Online the host draws, and the others show the same.
class EnableObjectsPerPlayer : public MapInfoSyncableBase {
public:
    std::vector<Ref<SceneObject>> objects;

    void Created() override;
    void Start() override;
    std::vector<uint8_t> GetData() override;
    void SetData(const std::vector<uint8_t>& data) override;
    /// The length of the object's name as a check, then three numbers of candidates.
    void RecieveMapInfo(const std::vector<uint8_t>& data);

private:
    std::vector<uint8_t> shown;
};

/// Shows an object after a while, and may ask the scripts for the player's own fighter.
class EnableObject : public Component {
public:
    bool createPlayer = false;
    float delayTime = 1;  ///< real seconds before the player comes
    float delay = 0;      ///< real seconds before `go` is shown
    Ref<SceneObject> go;

    void Start() override;

private:
    Routine CreatePlayer();
    Routine EnableObj();
};

/// An opening that is seen once. Whoever comes back finds it gone, and the music playing.
class DisableIfPlayed : public Component {
public:
    static bool hasPlayed;

    void Start() override;
    void Disabled() override;
};

}  // namespace brawl
