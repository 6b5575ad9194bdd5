/*
 * A platform that appears and disappears on a timer. Update flips isOn at the end of a phase and
 * starts a fade routine, which gives the animation two seconds before it changes looks, position
 * and colliders. Therefore isOn runs ahead of what is visible. GetData passes isOn on, and SetData
 * starts the same fades where a different value arrives. The platforms share one
 * GhostPlatformSound.
 */
#include "game/arena/movers/GhostPlatform.h"

#include <cmath>

#include "engine/audio/AudioSource.h"
#include "engine/physics/Physics.h"
#include "engine/render/ParticleSystem.h"
#include "game/fighter/core/CharacterInformation.h"
#include "game/framework/util/Layer.h"
#include "game/netplay/MultiplayerManager.h"
#include "game/presentation/motion/CodeStateAnimation.h"

namespace brawl {

constexpr float kFadeSeconds = 2;
// While the platform is hidden, it is moved behind the plane in which the fighters move.
const Vector3 kHiddenOffset = Vector3::right * 2;

// Tests whether the center of a fighter's collider lies within the platform's bounds; merely
// touching the edge doesn't count. The x axis is ignored. Example: in a platform 1 unit high, a
// center 0.4 above the middle is inside, and 0.6 is outside. Dead fighters don't count.
bool IsFighterInside(const std::vector<Ref<Collider>>& colliders) {
    constexpr int kFighters =
        GetLayerMask({Layer::Player1, Layer::Player2, Layer::Player3, Layer::Player4, Layer::Horde});
    for (const Ref<Collider>& collider : colliders) {
        if (!collider) continue;
        engine::Bounds area = collider->get_bounds();
        for (const engine::Hit& hit : engine::Physics::OverlapCollider(collider, kFighters)) {
            auto fighter = hit.collider->get_object()->get_root()->GetComponent<CharacterInformation>();
            if (fighter && fighter->isDead) continue;
            Vector3 offset = hit.collider->get_bounds().center - area.center;
            bool isOutside = std::abs(offset.y) > area.size.y / 2 || std::abs(offset.z) > area.size.z / 2;
            if (!isOutside) return true;
        }
    }
    return false;
}

void GhostPlatform::Start() {
    anim = GetComponent<CodeStateAnimation>();
    colliders = GetComponentsInChildren<Collider>();
    for (const Ref<engine::Visual>& visual : GetComponentsInChildren<engine::Visual>())
        rends.push_back({visual, visual->sharedMaterial});
    startPosition = get_object()->get_localPosition();
    if (anim) {
        anim->dontPlayFor = 1;
        anim->state1 = startOn;
    }
    if (startOn) return TurnOn();
    TurnOff();
    SetSolid(false);
    isOn = false;
}

void GhostPlatform::Update() {
    // Stands before the host check, so that the base class is updated on clients too.
    MapInfoSyncableBase::Update();
    if (!MultiplayerManager::IsHostOrOffline()) return;
    if (startAfter > 0) {
        startAfter -= Time::get_deltaTime();
        return;
    }
    counter += Time::get_deltaTime();
    if (counter <= (isOn ? onTime : offTime)) return;
    // Starting below zero adds 3 seconds to the phase, which leaves room for the fade: an onTime
    // of 5 lasts 8 seconds.
    counter = -3;
    isOn = !isOn;
    isOn ? StartFadeIn() : StartFadeOut();
}

// --- Showing and hiding the platform

void GhostPlatform::ShowPart(const VisiblePart& part, bool isVisible) {
    if (!part.visual) return;
    if (Ref<ParticleSystem> particles = part.visual->GetComponent<ParticleSystem>())
        particles->emission = isVisible;
    else
        part.visual->sharedMaterial = isVisible ? part.onMat : offMat;
}

void GhostPlatform::TurnOn() {
    for (const VisiblePart& part : rends) ShowPart(part, true);
    get_object()->set_localPosition(startPosition);
}

void GhostPlatform::TurnOff() {
    for (const VisiblePart& part : rends) ShowPart(part, false);
    get_object()->set_localPosition(startPosition + kHiddenOffset);
}

void GhostPlatform::SetSolid(bool isSolid) {
    for (const Ref<Collider>& collider : colliders)
        if (collider) collider->set_enabled(isSolid);
}

// --- Fading in and out

void GhostPlatform::StartFadeIn() { StartFade(FadeIn()); }
void GhostPlatform::StartFadeOut() { StartFade(FadeOut()); }

void GhostPlatform::StartFade(Routine fadeRoutine) {
    // A fade that is still running must end first, or it would later overwrite the result of the
    // new one.
    changeCo.Stop();
    if (Ref<GhostPlatformSound> sound = GhostPlatformSound::get_Instance()) sound->PlaySound();
    changeCo = StartRoutine(fadeRoutine);
}

Routine GhostPlatform::FadeIn() {
    if (anim) anim->state1 = true;
    co_await Seconds{kFadeSeconds};
    // The platform returns before the check, because the check uses the current bounds of the
    // colliders. It then stays invisible until no living fighter is inside, however long that
    // takes, so that nobody gets stuck in it.
    get_object()->set_localPosition(startPosition);
    while (IsFighterInside(colliders)) co_await NextFrame{};
    TurnOn();
    SetSolid(true);
}

Routine GhostPlatform::FadeOut() {
    if (anim) anim->state1 = false;
    co_await Seconds{kFadeSeconds};
    TurnOff();
    co_await Seconds{0.1f};
    SetSolid(false);
}

// --- Synchronization in online matches

std::vector<uint8_t> GhostPlatform::GetData() { return {isOn}; }

void GhostPlatform::SetData(const std::vector<uint8_t>& data) {
    // An unchanged value is ignored, because otherwise each repeated message would restart the
    // fade.
    if (data.empty() || get_m_NetworkControl() || isOn == (data[0] == 1)) return;
    isOn = !isOn;
    isOn ? StartFadeIn() : StartFadeOut();
}

// --- GhostPlatformSound

static Ref<GhostPlatformSound> soundInstance;

Ref<GhostPlatformSound> GhostPlatformSound::get_Instance() { return soundInstance; }

void GhostPlatformSound::Created() {
    soundInstance = this;
    au = GetComponent<AudioSource>();
}

void GhostPlatformSound::Update() { counter += Time::get_deltaTime(); }

void GhostPlatformSound::PlaySound() {
    // Platforms that switch within 0.1 seconds of each other produce one sound instead of a louder
    // stack.
    if (counter < 0.1f || !au) return;
    counter = 0;
    au->PlayOneShot(au->clip);
}

}  // namespace brawl
