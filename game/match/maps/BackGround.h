#pragma once
#include "game/Engine.h"

namespace brawl {

/// Fades in the background of a map when the map is loaded, and fades it out when FadeOut is called.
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
