#pragma once
#include "game/netplay/props/MapInfoSyncableBase.h"

namespace brawl::engine {
class Visual;
}

namespace brawl {

class CodeStateAnimation;

/// Fades away and comes back, in turns. It stays solid for two seconds after it began to fade, and comes back only once
/// nobody is inside.
class GhostPlatform : public MapInfoSyncableBase {
public:
    Ref<Material> offMat;  ///< worn while it is gone
    float onTime = 0;      ///< seconds that it stays, and 3 more from the second time on
    float offTime = 0;     ///< seconds that it is away, and 3 more
    float startAfter = 0;
    bool startOn = true;
    float counter = 0;

    void Start() override;
    void Update() override;
    std::vector<uint8_t> GetData() override;
    void SetData(const std::vector<uint8_t>& data) override;

    void TurnOn();
    void TurnOff();
    void StartFadeIn();
    void StartFadeOut();

private:
    struct Look {
        Ref<engine::Visual> visual;
        Ref<Material> onMat;
    };
    void Wear(const Look& look, bool on);
    bool IsSomethingInside();
    void SetSolid(bool to);
    void Fade(Routine how);
    Routine FadeIn();
    Routine FadeOut();

    bool isOn = true;
    std::vector<Look> rends;
    std::vector<Ref<Collider>> colliders;
    Ref<CodeStateAnimation> anim;
    Vector3 startPosition;
    Routine changeCo;  // the fading in progress
};

/// One sound for all platforms that fade at once.
class GhostPlatformSound : public Component {
public:
    static Ref<GhostPlatformSound> get_Instance();
    void Created() override;
    void Update() override;
    void PlaySound();

private:
    Ref<AudioSource> au;
    float counter = 0;  // seconds since the last one
};

}  // namespace brawl
