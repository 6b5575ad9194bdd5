#pragma once
#include "game/Engine.h"

namespace brawl::engine {
class Text;
}

namespace brawl {

/// Three, two, one, fight: shows one object after another, in real time, but for pauses. Each of them hides by its own
/// means.
class CountDown : public Component {
public:
    Ref<SceneObject> obj3, obj2, obj1;
    Ref<SceneObject> objFight;
    float timePerMessage = 0.3f;
    Callback<> count_down_callback;  ///< when the fight begins
    Ref<engine::Text> text_gui;      ///< of the child "Fight"

    /// What the last object reads; "Fight" when the tip is empty.
    void Countdown(std::string tip);

private:
    Routine Count();
};

}  // namespace brawl
