#pragma once
#include "game/Engine.h"

namespace brawl::engine {
class Text;
}  // namespace brawl::engine

namespace brawl {

/// Writes a number with a sign between its thousands.
class SCRIPT NumberController : public Component {
public:
    SCRIPT int number = 0;
    SCRIPT std::string split = ",";
    Ref<engine::Text> textComponent;

    void Update() override;
};

}  // namespace brawl
