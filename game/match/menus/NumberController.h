#pragma once
#include "game/Engine.h"

namespace brawl::engine {
class Text;
}  // namespace brawl::engine

namespace brawl {

/// Shows a number with separators between the thousands, such as 1,000,000.
class SCRIPT NumberController : public Component {
public:
    SCRIPT int number = 0;
    SCRIPT std::string split = ",";
    Ref<engine::Text> textComponent;

    void Update() override;
};

}  // namespace brawl
