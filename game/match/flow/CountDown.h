#pragma once
#include "game/Engine.h"

namespace brawl::engine {
class Text;
}

namespace brawl {

/// Shows a countdown, for example before a fight: three, two, one, "Fight". It runs in real time, but stops during a
/// pause.
class CountDown : public Component {
public:
    Ref<SceneObject> obj3, obj2, obj1;
    Ref<SceneObject> objFight;
    float timePerMessage = 0.3f;
    Callback<> count_down_callback;  ///< called when the last text appears
    Ref<engine::Text> text_gui;      ///< the text of the child object "Fight"

    /// Starts the countdown. If "tip" isn't empty, it is shown at the end instead of the word "Fight".
    void Countdown(std::string tip);

private:
    Routine Count();
};

}  // namespace brawl
