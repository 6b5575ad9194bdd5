#pragma once
#include "game/Engine.h"

namespace brawl::engine {
class Rectangle;
}

namespace brawl {

/// Moves or scales its object between two states, with a curve for each way. Whoever wants the other state sets
/// `state1`; a change during an animation waits for its end.
class SCRIPT CodeStateAnimation : public Component {
public:
    enum class AnimationType { Position, Scale };

    AnimationType animationType = AnimationType::Position;
    SCRIPT bool state1 = true;
    bool rectScale = true;            ///< of an interface element the size, not the object's scale
    bool scaleWithTimeScale = false;  ///< otherwise an interface element moves on in a pause
    bool useX = true, useY = true, useZ = true;
    Curve curve;           ///< the way to state 1, over 0 to 1
    float duration = 1;    ///< seconds
    float multiplier = 1;  ///< of the curve's values
    Curve curve2;          ///< the way to state 2
    float duration2 = 1;
    float multiplier2 = 1;

    void Start() override;
    void Update() override;
    void Disabled() override;
    void Switch();
    SCRIPT bool get_isAnimating();
    /// It stands still in the state that was asked for.
    SCRIPT bool get_hasArrived();

    SCRIPT float dontPlayFor = 0;  ///< so long changes happen at once

private:
    Routine Animate(bool toState1);
    Vector3 Read();
    void Write(Vector3 value);
    void Show(float value, bool addBase);

    Ref<engine::Rectangle> rectTrans;
    Vector3 base;
    bool isAnimating = false;
    bool isState1 = true;
};

/// Flips through pictures on an interface image.
class SequenceAnim : public Component {
public:
    std::vector<Ref<engine::Sprite>> arr;
    bool loop = false;
    float intervar = 0.3f;
    float start_time = 0;

    void Created() override;
    void Enabled() override;
    void Disabled() override;

private:
    Routine Play();
    Ref<engine::Image> image;
};

/// Fades a map's background in when it comes, and out when it goes.
class SCRIPT BackGround : public Component {
public:
    void Start() override;
    void LateUpdate() override;
    SCRIPT void FadeOut();

private:
    std::vector<Ref<engine::SpriteRenderer>> sprites;
    std::vector<Color> startColors;
    bool leaving = false;
};

}  // namespace brawl
