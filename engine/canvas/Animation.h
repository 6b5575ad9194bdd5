#pragma once
#include <string>
#include <vector>

#include "engine/scene/Object.h"
#include "engine/types/Curve.h"

namespace brawl::engine {

/// The states that an Animator can play. Each state animates properties of objects with curves.
///
///     {"start": "closed",
///      "states": {"closed": {}, "idle": {},
///                 "open": {"duration": 0.3, "loop": false, "next": "idle",
///                          "tracks": [{"path": "tween", "property": "scale", "keys": [[0, 0.6], [0.3, 1]]},
///                                     {"property": "CanvasGroup.alpha", "keys": [[0, 0], [0.1, 1]]}],
///                          "events": [{"time": 0.1, "path": "spark", "call": "Play"}]}},
///      "transitions": [{"when": "IsOpen", "is": true, "from": "closed", "to": "open"}]}
///
/// A "path" leads from the animator's object to the child object that is animated or called. Without a path, it is the
/// animator's own object. All times are in seconds.
///
/// A track can change these properties:
/// - "position.x" to "position.z" and "rotation.x" to "rotation.z" are added to the values before the first animation.
/// - "scale" and "scale.x" to "scale.z" are multiplied by the scale before the first animation.
/// - Any other property is the path of a number in a component, for example "Image.color.a".
class SCRIPT Animation : public Asset {
public:
    struct Track {
        std::string path, property;
        Curve curve;
    };
    /// Calls the function `call` of an object when the state has played for `time` seconds.
    struct Event {
        float time = 0;
        std::string path, call, argument;
    };
    struct State {
        std::string name;
        float duration = 1;
        bool loop = false;
        std::string next;  ///< the state to play afterwards; if empty, the last frame stays visible
        std::vector<Track> tracks;
        std::vector<Event> events;
    };
    /// An automatic change to another state. It happens as soon as the flag `when` has the value `is`.
    struct Transition {
        std::string when;
        bool is = true;
        std::string from, to;  ///< an empty `from` means any state
    };

    void Read(std::string_view bytes) override;

    const State* Find(std::string_view name) const;
    const std::string& get_start() const { return start; }
    const std::vector<Transition>& get_transitions() const { return transitions; }

private:
    std::string start;
    std::vector<State> states;
    std::vector<Transition> transitions;
};

}  // namespace brawl::engine
