/*
 * Plays the states of an `Animation` on an object and its children. `Play` selects a state,
 * resolves its tracks to objects and fields once, and shows its first values. From then on,
 * `Update` takes a matching transition, advances the time, writes the curve values, runs the
 * events that were passed, and finally moves on to the next state. All states share the stored
 * initial transforms, so their offsets and factors refer to the same base.
 */
#include "engine/canvas/Animator.h"

#include <cmath>
#include <stdexcept>

#include "engine/scene/Time.h"
#include "engine/types/EventList.h"
#include "engine/types/Type.h"

namespace brawl::engine {

namespace {

float& GetAxis(Vector3& v, int axis) { return axis == 0 ? v.x : axis == 1 ? v.y : v.z; }

// Finds a number in an object by its path, for example "color.a". Returns null if there is no such number.
float* FindNumber(const Type& type, void* object, std::string_view path) {
    // Each call handles one part of the path: for "color.a", it looks for the field "color" and
    // then searches that for "a". Only a field of type float counts, so the path of an integer or
    // of a whole structure gives null.
    std::string_view first = path.substr(0, path.find('.'));
    float* found = nullptr;
    type.ForEachField(object, [&](const Field& field, void* storage) {
        if (field.name != first) return;
        if (first.size() < path.size())
            found = FindNumber(field.type(), storage, path.substr(first.size() + 1));
        else if (&field.type() == &TypeOf<float>())
            found = static_cast<float*>(storage);
    });
    return found;
}

}  // namespace

// If a state is already set, it continues where it was when the component is enabled again.
void Animator::Enabled() {
    if (!animation || !current.empty() || animation->get_start().empty()) return;
    // Shifts the start by the object's depth, so that objects in a row move like a wave. Only the
    // fraction counts: with `wave` 0.1 and z 25, the phase is 2.5 and the state starts at 0.5.
    // `floor` also brings negative phases into the range from 0 to 1: -0.25 becomes 0.75.
    float phase = wave * get_object()->get_position().z;
    Play({}, 0, phase - std::floor(phase));
}

// A flag that was never set counts as false, so it can trigger a transition whose `is` is false.
bool Animator::GetBool(const std::string& flagName) const {
    auto found = flags.find(flagName);
    return found != flags.end() && found->second;
}

// The result isn't limited to 1, because `time` keeps growing: 2.5 means the middle of the third
// round of a looping state.
float Animator::get_normalizedTime() const {
    const Animation::State* state = animation ? animation->Find(current) : nullptr;
    return state ? time / state->duration : 0;
}

// An empty name selects the start state. The second parameter is ignored. Playing the current
// state again restarts it.
void Animator::Play(const std::string& stateName, int, float normalizedTime) {
    const Animation::State* state =
        animation ? animation->Find(stateName.empty() ? animation->get_start() : stateName) : nullptr;
    if (!state) throw std::invalid_argument(get_name() + " has no animation state \"" + stateName + "\"");
    current = state->name;
    time = normalizedTime * state->duration;
    BindTracksToProperties(*state);
    // Writes the values right away, so that the object doesn't show its old pose until the next
    // `Update`.
    UpdateAnimatedProperties(state->loop ? std::fmod(time, state->duration) : time);
}

// The values are stored once per object and not replaced when another state begins. Otherwise, a
// state that starts in the middle of a movement would take the moved position as its base, and the
// object would drift away.
Animator::InitialTransform& Animator::GetOrStoreInitialTransform(const Ref<SceneObject>& object) {
    for (InitialTransform& initial : initialTransforms)
        if (initial.object == object) return initial;
    auto rectangle = object->GetComponent<Rectangle>();
    Vector3 position = object->get_localPosition();
    if (rectangle) position = {rectangle->anchoredPosition.x, rectangle->anchoredPosition.y, position.z};
    initialTransforms.push_back(
        {object, rectangle, position, object->get_localEulerAngles(), object->get_localScale()});
    return initialTransforms.back();
}

void Animator::BindTracksToProperties(const Animation::State& state) {
    // Nothing is reset here: a property that only the previous state animated keeps its last
    // value.
    bindings.clear();
    for (const Animation::Track& track : state.tracks) {
        auto fail = [&] {
            throw std::invalid_argument(get_name() + ": the animation state \"" + state.name + "\" can't change \"" +
                                        track.property + "\" of \"" + track.path +
                                        "\", because there is no such child or property");
        };
        // Axis 3 means that no single axis is selected. For a scale, this changes all three axes.
        Binding binding{Binding::Number, 3, get_object(), nullptr, 0, track.curve};
        if (!track.path.empty()) binding.object = get_object()->Find(track.path);
        if (!binding.object) fail();
        std::string_view property = track.property, first = property.substr(0, property.find('.'));
        std::string_view subproperty = first.size() < property.size() ? property.substr(first.size() + 1) : "";
        if (first == "position" || first == "rotation" || first == "scale") {
            binding.kind = first == "position"   ? Binding::Position
                           : first == "rotation" ? Binding::Rotation
                                                 : Binding::Scale;
            binding.axis = subproperty == "x" ? 0 : subproperty == "y" ? 1 : subproperty == "z" ? 2 : 3;
            if (binding.axis == 3 && binding.kind != Binding::Scale) fail();
            GetOrStoreInitialTransform(binding.object);
        } else {
            for (Component* component : binding.object->get_components()) {
                const Type& type = component->get_type();
                // Compares only the part of the type name after its last dot. If there is no dot,
                // `rfind` returns `npos`, and adding 1 gives 0, so the whole name is compared.
                if (type.name.substr(type.name.rfind('.') + 1) != first) continue;
                // The offsets of fields are relative to the whole object, which can begin before its `Component` part.
                void* wholeObject = dynamic_cast<void*>(component);
                if (float* number = FindNumber(type, wholeObject, subproperty)) {
                    binding.component = component;
                    // The offset is relative to the `Component` pointer and not to the whole
                    // object, because `UpdateAnimatedProperties` adds it to that pointer. It can
                    // be negative.
                    binding.offset = reinterpret_cast<char*>(number) - reinterpret_cast<char*>(component);
                }
                // Only the first component of a matching type is considered, even if it lacks the
                // property.
                break;
            }
            if (!binding.component) fail();
        }
        bindings.push_back(binding);
    }
}

void Animator::UpdateAnimatedProperties(float stateTime) {
    for (const Binding& binding : bindings) {
        float value = binding.curve.Evaluate(stateTime);
        if (binding.kind == Binding::Number) {
            // The component may be gone since the tracks were bound, so its reference is checked
            // each time before writing to its memory.
            if (Component* component = binding.component.get())
                *reinterpret_cast<float*>(reinterpret_cast<char*>(component) + binding.offset) = value;
            continue;
        }
        if (!binding.object) continue;
        SceneObject& object = *binding.object;
        InitialTransform& initial = GetOrStoreInitialTransform(binding.object);
        // A rectangle is moved in x and y by its anchored position. Its z takes the next branch,
        // like the position of other objects.
        if (binding.kind == Binding::Position && initial.rectangle && binding.axis < 2) {
            Vector2& position = initial.rectangle->anchoredPosition;
            (binding.axis == 0 ? position.x : position.y) = GetAxis(initial.position, binding.axis) + value;
        } else if (binding.kind == Binding::Position) {
            // Reads the current vector first, so that the other axes keep their values. The
            // animated axis is computed from the initial value: with an initial x of 10 and a
            // curve value of 2, it is 12 in each frame and doesn't add up.
            Vector3 now = object.get_localPosition();
            GetAxis(now, binding.axis) = GetAxis(initial.position, binding.axis) + value;
            object.set_localPosition(now);
        } else if (binding.kind == Binding::Rotation) {
            Vector3 now = object.get_localEulerAngles();
            GetAxis(now, binding.axis) = GetAxis(initial.rotation, binding.axis) + value;
            object.set_localEulerAngles(now);
        } else {
            Vector3 now = object.get_localScale();
            for (int axis = 0; axis < 3; ++axis)
                if (binding.axis == 3 || binding.axis == axis)
                    GetAxis(now, axis) = GetAxis(initial.scale, axis) * value;
            object.set_localScale(now);
        }
    }
}

void Animator::RunEvents(const Animation::State& state, float startTime, float endTime) {
    for (const Animation::Event& event : state.events) {
        // The start belongs to the range and the end doesn't. As the end of one frame is the start
        // of the next, an event exactly between them runs once, and an event at time 0 runs in the
        // first `Update` after `Play`.
        if (event.time < startTime || event.time >= endTime) continue;
        Ref<SceneObject> target = event.path.empty() ? get_object() : get_object()->Find(event.path);
        EventList list;
        list.calls.push_back({target, event.call, event.argument});
        list.Invoke();
    }
}

void Animator::Update() {
    if (!animation) return;
    // The first matching transition wins, and at most one is taken per update. The comparison with
    // `current` keeps a flag that stays set from restarting its state in every frame.
    for (const Animation::Transition& transition : animation->get_transitions())
        if (GetBool(transition.when) == transition.is && current != transition.to &&
            (transition.from.empty() || transition.from == current)) {
            Play(transition.to);
            break;
        }
    const Animation::State* state = animation->Find(current);
    if (!state) return;
    double lastTime = time;
    time += (ignoresTimeScale ? Time::get_unscaledDeltaTime() : Time::get_deltaTime()) * speed;
    // While the time stands still, for example at speed 0, no properties are written and no events
    // run. Transitions have already been checked above.
    if (time == lastTime) return;
    float duration = state->duration;
    UpdateAnimatedProperties(state->loop ? std::fmod(time, duration) : std::min<double>(time, duration));
    if (!state->events.empty()) {
        // Events have times within one round, so the range is moved to the round in which the
        // frame began. With a duration of 1, a frame from 2.9 to 3.1 has the loop start 2 and
        // covers 0.9 to 1.1. The second call then covers 0 to 0.1 of the new round.
        double loopStart = state->loop ? std::floor(lastTime / duration) * duration : 0;
        RunEvents(*state, lastTime - loopStart, time - loopStart);
        if (state->loop && time - loopStart >= duration) RunEvents(*state, 0, time - loopStart - duration);
    }
    // An event may have called `Play`, so the next state only follows if this one is still
    // current. It starts at 0, even if the time has passed the duration by a fraction of a frame.
    if (!state->loop && !state->next.empty() && time >= duration && current == state->name) Play(state->next);
}

}  // namespace brawl::engine
