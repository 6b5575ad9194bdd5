#pragma once
#include "game/netplay/props/MapInfoSyncableBase.h"

namespace brawl::engine {
class Visual;
}

namespace brawl {

class CodeStateAnimation;

/// Returns whether a living fighter is inside one of these colliders, which may be disabled. They must not become solid
/// then, because the fighter would be stuck. Body parts whose center is outside a collider don't count, because the
/// collider pushes them away.
bool IsFighterInside(const std::vector<Ref<Collider>>& colliders);

/// A platform that disappears and comes back again and again. It remains solid for about two seconds after it began to
/// fade out. It becomes solid again when no fighter is inside.
class GhostPlatform : public MapInfoSyncableBase {
public:
    Ref<Material> offMat;  ///< material of the platform while it is hidden
    /// Seconds for which the platform remains visible (onTime) and hidden (offTime). After the first change, both times
    /// are 3 seconds longer.
    float onTime = 0;
    float offTime = 0;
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
    struct VisiblePart {
        Ref<engine::Visual> visual;
        Ref<Material> onMat;
    };
    void ShowPart(const VisiblePart& part, bool isVisible);
    void SetSolid(bool isSolid);
    void StartFade(Routine fadeRoutine);
    Routine FadeIn();
    Routine FadeOut();

    bool isOn = true;
    std::vector<VisiblePart> rends;
    std::vector<Ref<Collider>> colliders;
    Ref<CodeStateAnimation> anim;
    Vector3 startPosition;
    Routine changeCo;  // fades the platform in or out
};

/// Plays the sound of fading platforms. If several platforms fade at the same time, the sound is played only once.
class GhostPlatformSound : public Component {
public:
    static Ref<GhostPlatformSound> get_Instance();
    void Created() override;
    void Update() override;
    void PlaySound();

private:
    Ref<AudioSource> au;
    float counter = 0;  // seconds since the last sound
};

}  // namespace brawl
