#pragma once
#include <map>
#include <string>
#include <vector>

#include "engine/canvas/Animation.h"
#include "engine/canvas/Rectangle.h"

namespace brawl::engine {

/// Plays the states of an animation, one at a time. The animation can change the animator's object and all objects
/// below it.
class SCRIPT Animator : public Component {
public:
    SCRIPT Ref<Animation> animation;
    SCRIPT float speed = 1;
    /// Makes objects in a row move one after another, like grass in the wind. Each object begins at a different point
    /// of the animation, which depends on its z position. The unit is a fraction of the animation's duration per unit
    /// of distance.
    float wave = 0;
    bool ignoresTimeScale = false;  ///< also plays at normal speed during slow motion and pauses, e.g. in menus

    /// Plays a state of the animation. An empty name means the start state. `normalizedTime` is the time at which to
    /// begin, as a fraction of the state's duration. `layer` is ignored, because an animator has only one layer. Throws
    /// std::invalid_argument if the state doesn't exist.
    SCRIPT void Play(const std::string& stateName, int layer = 0, float normalizedTime = 0);
    SCRIPT void SetBool(const std::string& flagName, bool value) { flags[flagName] = value; }
    SCRIPT bool GetBool(const std::string& flagName) const;

    SCRIPT int get_layerCount() const { return 1; }
    SCRIPT const std::string& get_stateName() const { return current; }
    /// Returns the time since the state began, as a fraction of the state's duration. The result is greater than 1 if
    /// the state repeats or has ended.
    SCRIPT float get_normalizedTime() const;
    SCRIPT bool IsPlaying(const std::string& state) const { return current == state; }

    void Enabled() override;
    void Update() override;

private:
    // A track of the animation and the value that it changes.
    struct Binding {
        enum Kind { Position, Rotation, Scale, Number } kind;
        int axis;  // 0 to 2, or 3 for all axes
        Ref<SceneObject> object;
        Ref<Component> component;
        ptrdiff_t offset;
        Curve curve;
    };
    struct InitialTransform {
        Ref<SceneObject> object;
        Ref<Rectangle> rectangle;  // only for interface elements, which use `anchoredPosition`
        Vector3 position, rotation, scale;
    };

    void BindTracksToProperties(const Animation::State& state);
    void UpdateAnimatedProperties(float stateTime);
    void RunEvents(const Animation::State& state, float startTime, float endTime);
    InitialTransform& GetOrStoreInitialTransform(const Ref<SceneObject>& object);

    std::string current;
    double time = 0;  // in seconds, since the state began
    std::map<std::string, bool> flags;
    std::vector<Binding> bindings;
    std::vector<InitialTransform> initialTransforms;  // the position, rotation and scale before the animation
};

}  // namespace brawl::engine
