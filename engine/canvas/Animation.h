#pragma once
#include <string>
#include <vector>

#include "engine/scene/Object.h"
#include "engine/types/Curve.h"

namespace brawl::engine {

/// What an Animator plays: states, each a handful of curves.
///
///     {"start": "closed",
///      "states": {"open": {"duration": 0.3, "loop": false, "next": "idle",
///                          "tracks": [{"path": "tween", "property": "scale", "keys": [[0, 0.6], [0.3, 1]]},
///                                     {"property": "CanvasGroup.alpha", "keys": [[0, 0], [0.1, 1]]}],
///                          "events": [{"time": 0.1, "path": "spark", "call": "Play"}]}},
///      "transitions": [{"when": "IsOpen", "is": true, "from": "closed", "to": "open"}]}
///
/// "position.x" … "position.z" and "rotation.x" … are added to where the template put the object, "scale" (and
/// "scale.x" …) multiplies its size. Any other property is a number in a component: "Image.color.a".
class SCRIPT Animation : public Asset {
public:
    struct Track {
        std::string path, property;
        Curve curve;
    };
    struct Event {
        float time = 0;
        std::string path, call, argument;
    };
    struct State {
        std::string name;
        float duration = 1;
        bool loop = false;
        std::string next;  ///< played afterwards; empty: the last picture stays
        std::vector<Track> tracks;
        std::vector<Event> events;
    };
    /// As soon as the flag has that value.
    struct Transition {
        std::string when;
        bool is = true;
        std::string from, to;  ///< `from` empty: from any state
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
