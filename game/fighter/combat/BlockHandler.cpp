/*
 * Raises and lowers a fighter's guard and tests whether a hit meets it. The body is heavier from
 * StartBlock() until EndBlock(). Update() passes the block state to BlockAnimation and takes back
 * the power that sets the covered angle, so BlocksHit() works with values from the latest
 * Update().
 */
#include "game/fighter/combat/BlockHandler.h"

#include "engine/audio/AudioClip.h"
#include "engine/physics/ConstantForce.h"
#include "engine/physics/Rigidbody.h"
#include "engine/render/ParticleSystem.h"
#include "game/fighter/body/BodyMarkers.h"
#include "game/fighter/body/BodyPart.h"
#include "game/fighter/combat/BlockAnimation.h"
#include "game/fighter/combat/Fighting.h"
#include "game/fighter/core/Controller.h"
#include "game/presentation/camera/ScreenshakeHandler.h"
#include "game/presentation/sound/AudioManager.h"

namespace brawl {

void BlockHandler::Start() {
    target = FindPart<AimTarget>(get_object());
    fighting = GetComponent<Fighting>();
    anim = GetComponentInChildren<BlockAnimation>();
    Ref<SceneObject> effect = FindPart<BlockParticle>(get_object());
    if (!effect) return;
    blockPart = effect->GetComponent<ParticleSystem>();
    if (effect->get_childCount() > 0) blockPart2 = effect->GetChild(0)->GetComponent<ParticleSystem>();
}

void BlockHandler::Update() {
    c += Time::get_deltaTime();
    sinceBlockStart += Time::get_deltaTime();
    blockAngle = target->get_forward();
    if (!anim) return;
    anim->isBlocking = isBlocking;
    blockForce = anim->blockPower;
}

void BlockHandler::StartBlock() {
    constexpr float kSecondsBetweenBlocks = 0.3f;
    bool isNotStarted = !fighting;  // the player may press the button before Start() has been called
    // "c" restarts only when a block begins, so the 0.3 seconds count from the start of the last
    // block, not from its end.
    if (isBlocking || isNotStarted || fighting->counter < 0 || c < kSecondsBetweenBlocks) return;
    c = 0;
    sinceBlockStart = 0;
    isBlocking = true;
    ScreenshakeHandler::Shake(target->get_forward() * 0.02f);
    AudioManager::PlayFrom(get_object(), clips);
    ScaleBodyWeight(weight_scale);
}

void BlockHandler::EndBlock() {
    // The masses must be restored before isBlocking is cleared, because ScaleBodyWeight() does
    // nothing without a block. Calling this without a block is therefore harmless.
    ScaleBodyWeight(1);
    defualt_weights_.clear();
    isBlocking = false;
}

void BlockHandler::ScaleBodyWeight(float scale) {
    if (!isBlocking) return;
    // The usual masses are read once per block, before the first scaling. Reading them again later
    // would store the increased masses as the usual ones.
    if (defualt_weights_.empty())
        for (const Ref<BodyPart>& part : GetComponentsInChildren<BodyPart>())
            if (Ref<Rigidbody> rig = part->GetComponent<Rigidbody>()) defualt_weights_.push_back({rig, rig->mass});
    for (const auto& [rig, weight] : defualt_weights_) {
        if (!rig) continue;
        // The factor is relative to the current mass. With a usual mass of 2 and a scale of 10, it
        // is 10 at the start, and 2 * 1 / 20 = 0.1 at the end, which also returns the foot force
        // to its old value.
        float factor = weight * scale / rig->mass;
        rig->mass *= factor;
        // Also scale the force that presses the feet onto the ground. Otherwise, the heavier body would bounce.
        if (Ref<engine::ConstantForce> footForce = rig->GetComponent<engine::ConstantForce>())
            footForce->force *= factor;
    }
}

float BlockHandler::GetProtectedScale() { return isBlocking ? protect_scale : 1; }

bool BlockHandler::BlocksHit(Vector3 hitDirection) {
    constexpr float kDegrees = 40;
    // The block direction is negated because a hit from the front moves against it. At a
    // blockForce of 0.3, the limit is 12 degrees to either side.
    return isBlocking && Angle(-blockAngle, hitDirection) < blockForce * kDegrees;
}

void BlockHandler::DoBlock() {
    if (blockPart2) blockPart2->Play();
    if (blockPart) blockPart->Play();
    AudioManager::PlayFrom(get_object(), blockConnectClips);
    Ref<Controller> self = GetComponent<Controller>();
    if (self && self->get_HasControl())
        self->GetMemoryBucket(EMemoryBucketType::Transient)
            .Put<BlockData>("BlockData", {self, Time::get_timeSinceLevelLoad()});
}

}  // namespace brawl
