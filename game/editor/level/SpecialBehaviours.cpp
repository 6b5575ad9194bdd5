#include "game/editor/level/SpecialBehaviours.h"

#include "engine/console/Log.h"
#include "engine/physics/Physics.h"

namespace brawl::LevelEditor {

void GroundDepth::LateUpdate() {
    constexpr float kDepthPerHeight = 0.001f;  // so small that it only changes the order of drawing
    Vector3 position = get_object()->get_position();
    float top = position.y + std::abs(get_object()->get_localScale().y) / 2, depth = top * kDepthPerHeight;
    if (position.x != depth) get_object()->set_position({depth, position.y, position.z});
}

void PropSpecialBehaviourBase::OnPointerMoved(Vector3) {}

void EditorCollider::Begin() {}
void EditorCollider::Exit() {}

void SpikeRotateFromNormal::Begin() { m_IsUsing = true; }
void SpikeRotateFromNormal::Exit() { Scene::Destroy(this); }

static bool IsSpike(const Collider& collider) {
    std::string name = collider.get_object()->get_root()->get_name();
    for (char& letter : name) letter = static_cast<char>(std::tolower(static_cast<unsigned char>(letter)));
    return name.find("spike") != std::string::npos;
}

void SpikeRotateFromNormal::OnPointerMoved(Vector3 at) {
    if (!m_IsUsing) return;
    constexpr float kMaxDistance = 2;
    static constexpr const char* kNames[] = {"Right", "Left", "Up", "Down"};
    const Vector3 directions[] = {Vector3::forward, Vector3::back, Vector3::up, Vector3::down};
    float nearest = std::numeric_limits<float>::infinity();
    int closest = 0;
    for (int i = 0; i < 4; ++i) {
        engine::Hit hit;
        if (!engine::Physics::Raycast(at - directions[i] * m_Fractor, directions[i], hit) || IsSpike(*hit.collider))
            continue;
        // Compare the distances from the pointer. The search begins behind the pointer, so that it also finds the
        // surface of ground if the pointer is slightly below this surface. But then, it also finds the far side of a
        // thin plank.
        float distance = m_Fractor + std::abs(hit.distance - m_Fractor);
        if (distance < nearest) nearest = distance, closest = i;
    }
    auto direction = static_cast<Direction>(closest);
    bool isTurned = get_object()->get_rotation() == Quaternion::Euler(GetRotationForDirection(direction));
    if (nearest > kMaxDistance || isTurned) return;
    RotateTowards(direction);
    engine::Log::Info("ClosestDirection: {} Dis: {}", kNames[closest], nearest);
}

void SpikeRotateFromNormal::RotateTowards(Direction direction) {
    get_object()->set_eulerAngles(GetRotationForDirection(direction));
}

Vector3 SpikeRotateFromNormal::GetRotationForDirection(Direction direction) {
    switch (direction) {
        case Direction::Right: return {180, 0, 0};
        case Direction::Up: return {90, 0, 0};
        case Direction::Down: return {270, 0, 0};
        default: return {};
    }
}

}  // namespace brawl::LevelEditor
