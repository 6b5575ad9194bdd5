#include "game/fighter/combat/BlockAnimation.h"

#include "engine/render/LineRenderer.h"
#include "engine/render/Material.h"
#include "game/fighter/core/CharacterInformation.h"
#include "game/presentation/motion/CodeAnimation.h"

namespace brawl {

void BlockAnimation::Start() {
    anim = GetComponentInChildren<CodeAnimation>();
    char_info_ = GetComponentInParent<CharacterInformation>();
}

void BlockAnimation::Update() {
    float dt = Time::get_deltaTime();
    Ref<Material> material = char_info_ ? char_info_->GetCharMaterial() : nullptr;
    Color fighterColor = material ? material->get_color() : Color();
    if (isBlocking) {
        Show(true);
        if (!currentlyBlocking) {
            currentlyBlocking = true;
            sinceBlockStart = 0;
            if (anim) anim->Play();
        }
        if (sinceBlockStart >= 0.3f) {
            SetColor(fighterColor);
            isWhite = false;
        } else if (blinkCounter > 0.05f) {
            // Blink during the first 0.3 seconds. A punch that is blocked in this time throws the attacker back.
            blinkCounter = 0;
            isWhite = !isWhite;
            SetColor(isWhite ? Color() : fighterColor);
        }
    } else {
        SetColor(fighterColor);
        blockPower += 0.3f * dt;
        if (currentlyBlocking) blockPower -= 0.3f;
        currentlyBlocking = isWhite = false;
        Show(false);
    }
    sinceBlockStart += dt;
    blinkCounter += dt;
    blockPower = Clamp(blockPower, 0.3f, 1.5f * blockRange);
    if (isBlocking) DrawArcs(blockPower * 0.11f);  // 0.11 of a circle is 40 degrees, as in BlockHandler::BlocksHit
}

void BlockAnimation::Show(bool isShown) {
    for (const Ref<LineRenderer>& arc : {img1, img2})
        if (arc) arc->set_enabled(isShown);
}

void BlockAnimation::SetColor(Color color) {
    for (const Ref<LineRenderer>& arc : {img1, img2})
        if (arc) arc->startColor = arc->endColor = color;
}

/// Draws two arcs around the fighter, one to each side. Both start in the direction of the block. Their length is given
/// as a fraction of a full circle.
void BlockAnimation::DrawArcs(float circleFraction) {
    constexpr int kPoints = 12;
    float side = 1;
    for (const Ref<LineRenderer>& arc : {img1, img2}) {
        if (!arc) continue;
        arc->set_positionCount(kPoints);
        for (int i = 0; i < kPoints; ++i) {
            float angle = side * circleFraction * 360 * static_cast<float>(i) / (kPoints - 1);
            Vector3 point = Quaternion::AngleAxis(angle, Vector3::right) * (Vector3::forward * radius);
            arc->SetPosition(i, get_object()->TransformPoint(point));
        }
        side = -side;
    }
}

}  // namespace brawl
