#pragma once
#include "game/Engine.h"

namespace brawl::engine {
class TextRenderer;
}  // namespace brawl::engine

namespace brawl {

/// Shows a text on the board of an empty lobby.
class ServerLobbyTextUI : public Component {
public:
    void Created() override;
    void Enabled() override;

private:
    Ref<engine::TextRenderer> m_Text;
};

/// Does nothing, but some templates contain this component.
class GoOnlineWhenTouched : public Component {};

}  // namespace brawl
