/*
 * Pins, turns or varies scene objects, each component on its own. The pinning ones set the
 * transform again on every frame, while the random ones draw once, in Created or Start.
 * ChangePlaneOrder waits in Update until its flag is set.
 */
#include "game/presentation/motion/SmallComponents.h"

#include "engine/console/Log.h"
#include "engine/render/Visual.h"

namespace brawl {

void NoRotation::LateUpdate() { get_object()->set_rotation({}); }
void OrigoMeBro::LateUpdate() { get_object()->set_position({}); }
void Billboard::LateUpdate() { get_object()->set_rotation(Quaternion::LookRotation(Vector3::left)); }

// Places the object at once, so that it doesn't stay at its old position until the first
// LateUpdate.
void SetWorldPosition::Created() { LateUpdate(); }
void SetWorldPosition::LateUpdate() { get_object()->set_position(worldPosition); }

void PostionTracer::Update() {
    if (!target || !tracer) return;
    Vector3 to = target->get_position();
    tracer->set_position({isFixtX ? fixX : to.x, isFixY ? fixY : to.y, isFixZ ? fixZ : to.z});
}

void RandomValue::Created() { value = Random::Range(min, max); }

void RandomScale::Created() {
    get_object()->set_localScale(get_object()->get_localScale() * curve.Evaluate(Random::Range(min, max)));
}

void RandomVariation::Start() {
    SceneObject& self = *get_object();
    self.set_localScale(self.get_localScale() * Random::Range(1 - scaleRange, 1 + scaleRange));
    self.Rotate({0, 0, Random::Range(-rotationRange, rotationRange)});
    // The two offsets are drawn separately; x stays as it is.
    float up = Random::Range(-positionRange, positionRange), aside = Random::Range(-positionRange, positionRange);
    self.set_position(self.get_position() + Vector3(0, up, aside));
}

void ChangePlaneOrder::Update() {
    if (!run) return;
    // Cleared first, so one request sorts once and not on every frame.
    run = false;
    Ref<engine::Visual> visual = GetComponent<engine::Visual>();
    visual->sortingLayerName = orderName;
    visual->sortingOrder = orderLayer;
    engine::Log::Info("改变成功");
}

}  // namespace brawl
