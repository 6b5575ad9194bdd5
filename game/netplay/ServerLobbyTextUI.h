#pragma once
#include "game/Engine.h"

namespace brawl::engine {
class TextRenderer;
}  // namespace brawl::engine

namespace brawl {

/// What a lobby's board says while nobody has come.
class ServerLobbyTextUI : public Component {
public:
    void Created() override;
    void Enabled() override;

private:
    Ref<engine::TextRenderer> m_Text;
};

/// Stands on some templates, and does nothing.
class GoOnlineWhenTouched : public Component {};

}  // namespace brawl
