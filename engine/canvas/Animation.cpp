/*
 * Reads the states and transitions of an animation from JSON and finds states by name. `Read`
 * fills a second `Animation`, checks the names that its parts use to refer to each other, and only
 * then moves the result into this object.
 */
#include "engine/canvas/Animation.h"

#include <nlohmann/json.hpp>
#include <stdexcept>

#include "engine/store/Json.h"

namespace brawl::engine {

namespace {

using Json = nlohmann::json;

Animation::State ReadState(const std::string& name, const Json& json) {
    Animation::State state;
    state.name = name;
    state.duration = json.value("duration", state.duration);
    state.loop = json.value("loop", false);
    state.next = json.value("next", "");
    // `Animator` divides by the duration, so 0 must not get through. A state without this entry,
    // such as "closed": {}, lasts 1 second and passes.
    if (state.duration <= 0) throw std::runtime_error("the state \"" + name + "\" needs a \"duration\" above 0");
    for (const Json& track : json.value("tracks", Json::array())) {
        std::vector<Curve::Key> keys;
        // A key is a pair such as [0.3, 1]. `at` throws if an element is missing.
        for (const Json& key : track.at("keys")) keys.push_back({key.at(0), key.at(1)});
        state.tracks.push_back({track.value("path", ""), track.at("property"), Curve(std::move(keys))});
    }
    for (const Json& event : json.value("events", Json::array()))
        state.events.push_back(
            {event.at("time"), event.value("path", ""), event.at("call"), event.value("argument", "")});
    return state;
}

}  // namespace

void Animation::Read(std::string_view bytes) {
    Json json = ReadJson(bytes);
    Animation fresh;  // keeps the old states if the new file is invalid
    for (const auto& [name, state] : json.at("states").items()) fresh.states.push_back(ReadState(name, state));
    fresh.start = json.value("start", "");
    for (const Json& entry : json.value("transitions", Json::array()))
        fresh.transitions.push_back(
            {entry.at("when"), entry.value("is", true), entry.value("from", ""), entry.at("to")});
    // An empty name isn't looked up, because it is a valid choice: no start state, no next state,
    // or a transition from any state.
    auto checkStateExists = [&](const std::string& name) {
        if (!name.empty() && !fresh.Find(name))
            throw std::runtime_error("there is no state \"" + name +
                                     "\", but \"start\", \"next\" or \"transitions\" refers to it");
    };
    // These checks have to wait until all states are read, because a state can refer to one that
    // comes later.
    checkStateExists(fresh.start);
    for (const State& state : fresh.states) checkStateExists(state.next);
    for (const Transition& transition : fresh.transitions) {
        checkStateExists(transition.from);
        checkStateExists(transition.to);
    }
    start = std::move(fresh.start);
    states = std::move(fresh.states);
    transitions = std::move(fresh.transitions);
}

// The result points into `states`, so it must not be used after another `Read`.
const Animation::State* Animation::Find(std::string_view name) const {
    for (const State& state : states)
        if (state.name == name) return &state;
    return nullptr;
}

}  // namespace brawl::engine
