#pragma once
#include "game/Engine.h"

namespace brawl::engine {
class Rectangle;
}

namespace brawl {

/// Moves or scales its object between two states. Set "state1" to true for state 1, and to false for state 2. If it
/// changes during an animation, the new animation starts after the current one.
class SCRIPT CodeStateAnimation : public Component {
public:
    enum class AnimationType { Position, Scale };

    AnimationType animationType = AnimationType::Position;
    SCRIPT bool state1 = true;
    bool rectScale = true;            ///< true: changes the size of an interface element instead of its scale
    bool scaleWithTimeScale = false;  ///< false: interface elements are also animated while the game is paused
    bool useX = true, useY = true, useZ = true;
    Curve curve;           ///< movement to state 1
    float duration = 1;    ///< in seconds
    float multiplier = 1;  ///< factor for the values of the curve
    Curve curve2;          ///< movement to state 2
    float duration2 = 1;
    float multiplier2 = 1;

    void Start() override;
    void Update() override;
    void Disabled() override;
    void Switch();
    SCRIPT bool get_isAnimating();
    /// Returns whether the object has reached the state that "state1" requests.
    SCRIPT bool get_hasArrived();

    SCRIPT float dontPlayFor = 0;  ///< seconds for which changes of "state1" don't move the object

private:
    Routine Animate(bool toState1);
    Vector3 GetPositionOrScale();
    void SetPositionOrScale(Vector3 value);
    void MoveOrScaleObject(float curveValue, bool addInitialValue);

    Ref<engine::Rectangle> rectTrans;
    Vector3 base;  // initial position, scale or size
    bool isAnimating = false;
    bool isState1 = true;
};

/// Shows a sequence of pictures in an image.
class SequenceAnim : public Component {
public:
    std::vector<Ref<engine::Sprite>> arr;  ///< the pictures
    bool loop = false;
    float intervar = 0.3f;  ///< real seconds for which each picture is shown
    float start_time = 0;   ///< real seconds before the first picture

    void Created() override;
    void Enabled() override;
    void Disabled() override;

private:
    Routine Play();
    Ref<engine::Image> image;
};

}  // namespace brawl
