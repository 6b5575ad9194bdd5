#pragma once
#include <string>

#include "game/Engine.h"

namespace brawl::Umbo::Ventrel {

/// Runs the lobby client. This component still exists after the game has loaded another scene.
class UmboComponent : public Component {
public:
    /// Creates the component, or returns the existing one. "gameId" is the id of this game in the lobby.
    static Ref<UmboComponent> StartVentrel(const std::string& gameId);

    void Created() override;
    void Start() override;
    void Update() override;
    void Destroyed() override;

    /// Unloads the scene of the social interface.
    void CloseUmbo();

private:
    std::string game_id_;
    std::string sceneName = "UmboScene";
};

}  // namespace brawl::Umbo::Ventrel
