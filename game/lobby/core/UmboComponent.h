#pragma once
#include <string>

#include "game/Engine.h"

namespace brawl::Umbo::Ventrel {

/// Keeps the lobby client running, whatever scene is played.
class UmboComponent : public Component {
public:
    /// gid is this game's id in the lobby. There is one component, also after the framework was started again.
    static Ref<UmboComponent> StartVentrel(const std::string& gid);

    void Created() override;
    void Start() override;
    void Update() override;
    void Destroyed() override;

    /// Closes the scene of the social interface.
    void CloseUmbo();

private:
    std::string game_id_;
    std::string sceneName = "UmboScene";
};

}  // namespace brawl::Umbo::Ventrel
