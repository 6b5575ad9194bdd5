#pragma once
#include "game/Engine.h"

namespace brawl {

class CodeStateAnimation;

/// A menu that slides onto the screen and off the screen. While "state1" of its animation is true, the panel is hidden.
/// The content of a hidden panel is inactive.
class SCRIPT SlidingPanel : public Component {
public:
    void Created() override;
    void Update() override;
    SCRIPT void Show(bool isShown);

private:
    Ref<CodeStateAnimation> animation;
};

}  // namespace brawl
