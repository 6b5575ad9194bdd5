#pragma once
#include <map>
#include <string>
#include <vector>

#include "engine/canvas/Animation.h"
#include "engine/canvas/Rectangle.h"

namespace brawl::engine {

/// Plays the states of an animation, one at a time. The animation can change its own object and the objects below.
class SCRIPT Animator : public Component {
public:
    SCRIPT Ref<Animation> animation;
    SCRIPT float speed = 1;
    /// Lets the start of the animation depend on the object's z position, so that objects in a row move one after
    /// another, like grass in the wind. It is the offset per unit, as a fraction of the duration.
    float wave = 0;
    bool ignoresTimeScale = false;  ///< also plays at normal speed during slow motion and pauses, e.g. in menus

    /// Plays a state, starting at a fraction of its duration. An empty name means the animation's start state. Throws
    /// std::invalid_argument if the state doesn't exist.
    SCRIPT void Play(const std::string& state, int layer = 0, float normalizedTime = 0);
    SCRIPT void SetBool(const std::string& flag, bool to) { flags[flag] = to; }
    SCRIPT bool GetBool(const std::string& flag) const;

    SCRIPT int get_layerCount() const { return 1; }
    SCRIPT const std::string& get_stateName() const { return current; }
    /// Returns the time since the state began, divided by its duration. In a loop it also exceeds 1.
    SCRIPT float get_normalizedTime() const;
    SCRIPT bool IsPlaying(const std::string& state) const { return current == state; }

    void Enabled() override;
    void Update() override;

private:
    // A track together with the value that it changes.
    struct Binding {
        enum Kind { Position, Rotation, Size, Number } kind;
        int axis;  // 0 to 2, or 3 for all axes
        Ref<SceneObject> object;
        Ref<Component> component;
        ptrdiff_t offset;
        Curve curve;
    };
    struct TemplateValues {
        Ref<SceneObject> object;
        Ref<Rectangle> rectangle;  // set for interface elements, whose position is their `anchoredPosition`
        Vector3 position, rotation, scale;
    };

    void BindTracks(const Animation::State& state);
    void ApplyCurves(float time);
    void RunEvents(const Animation::State& state, float from, float to);
    TemplateValues& GetTemplateValues(const Ref<SceneObject>& object);

    std::string current;
    float time = 0;  // in seconds, since the state began
    std::map<std::string, bool> flags;
    std::vector<Binding> bindings;
    std::vector<TemplateValues> templateValues;  // the values from the template
};

}  // namespace brawl::engine
