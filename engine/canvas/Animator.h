#pragma once
#include <map>
#include <string>
#include <vector>

#include "engine/canvas/Animation.h"
#include "engine/canvas/Rectangle.h"

namespace brawl::engine {

/// Moves its object and those below it by the curves of an animation, one state at a time.
class SCRIPT Animator : public Component {
public:
    SCRIPT Ref<Animation> animation;
    SCRIPT float speed = 1;
    /// Share of the duration by which it is ahead of one that stands a unit to the right: a row of them moves like
    /// grass in the wind, not in step.
    float wave = 0;
    bool ignoresTimeScale = false;  ///< goes on in slow motion and pauses: menus

    /// From its beginning, or from a share of its duration. An empty name means the start state. Throws when there is
    /// no such state.
    SCRIPT void Play(const std::string& state, int layer = 0, float normalizedTime = 0);
    SCRIPT void SetBool(const std::string& flag, bool to) { flags[flag] = to; }
    SCRIPT bool GetBool(const std::string& flag) const;

    SCRIPT int get_layerCount() const { return 1; }
    SCRIPT const std::string& get_stateName() const { return current; }
    /// Durations since the state began; runs on past 1.
    SCRIPT float get_normalizedTime() const;
    SCRIPT bool IsPlaying(const std::string& state) const { return current == state; }

    void Enabled() override;
    void Update() override;

private:
    // A track that has found what it moves.
    struct Binding {
        enum Kind { Position, Rotation, Size, Number } kind;
        int axis;  // 0 to 2; 3 = all
        Ref<SceneObject> object;
        Ref<Component> component;
        ptrdiff_t offset;
        Curve curve;
    };
    struct Rest {
        Ref<SceneObject> object;
        Ref<Rectangle> rectangle;  // of interface elements, which are placed by it
        Vector3 position, rotation, scale;
    };

    void Bind(const Animation::State& state);
    void Show(float time);
    void RunEvents(const Animation::State& state, float from, float to);
    Rest& RestOf(const Ref<SceneObject>& object);

    std::string current;
    float time = 0;  // since the state began
    std::map<std::string, bool> flags;
    std::vector<Binding> bindings;
    std::vector<Rest> rests;  // where the template put the objects
};

}  // namespace brawl::engine
