#include "engine/physics/Collider.h"
#include "game/editor/creator/LevelCreator.h"
#include "game/editor/creator/LevelEditorInputManager.h"

namespace brawl::LevelEditor {

using Tool = LevelToolsHandler::ToolState;

constexpr float kReleaseDistance = 1;       // pointer distance at which the brush leaves a corner; twice for faces
constexpr float kMinMirrorDistance = 0.5f;  // distance to the mirror line at which the mirror image disappears

static Vector2 ToPlanePoint(Vector3 point) { return {point.z, point.y}; }

// --- Snap positions

void LevelCreator::GenerateSnapCornersFaces() { isSnapGeometryOutdated = true; }

const SnapGeometry& LevelCreator::GetSnapGeometry() {
    if (!isSnapGeometryOutdated) return snapGeometry;
    snapGeometry = {};
    for (const auto& placed : m_LevelManager->get_PlacedLevelObjects()) {
        if (!placed->ObjectProperties.GenerateSnapFaces || !placed->VisibleObject) continue;
        Ref<Collider> collider = placed->VisibleObject->GetComponentInChildren<Collider>();
        engine::Bounds bounds = collider ? collider->get_bounds() : engine::Bounds{{}, Vector3::one};
        // Objects snap to the top of the ground's collider, but new ground snaps to the top of the block itself.
        bool isGround = placed->get_HasVegetation();
        snapGeometry.AddBox(bounds.center, bounds.size, isGround ? SnapMask::Corner : SnapMask::None);
        if (!isGround) continue;
        Vector3 size = placed->VisibleObject->get_lossyScale(), at = placed->VisibleObject->get_position();
        float top = at.y + std::abs(size.y) / 2, half = std::abs(size.z) / 2;
        Vector2 left{at.z - half, top}, right{at.z + half, top};
        snapGeometry.corners.insert(snapGeometry.corners.end(), {{left, SnapMask::Drag}, {right, SnapMask::Drag}});
        snapGeometry.faces.push_back({{left, right}, SnapMask::Drag});
    }
    isSnapGeometryOutdated = false;
    return snapGeometry;
}

// --- Snapping

/// Returns the corners of the object that the player is placing. They can snap to other objects.
std::vector<Vector2> LevelCreator::GetSnappingPoints() const {
    if (!m_BrushObject || LevelToolsHandler::get_Instance().get_CurrentToolState() != Tool::Placing) return {};
    Vector2 at = ToPlanePoint(m_MousePosition + get_BrushCenterOffset());
    Vector3 size = get_BrushExtent();
    float z = size.z / 2, y = size.y / 2;
    return {{at.x - z, at.y + y}, {at.x + z, at.y + y}, {at.x - z, at.y - y}, {at.x + z, at.y - y}};
}

std::optional<SnapGeometry::SnapResult> LevelCreator::FindSnapPosition(const std::vector<Vector2>& snappingPoints) {
    bool isDrawingGround = LevelToolsHandler::get_Instance().get_CurrentToolState() == Tool::Dragging;
    // While the player paints with crates, each new crate aligns with the corners of the others. Otherwise, trembling
    // of the hand would cause steps in the wall.
    bool isPainting = !isDrawingGround && LevelEditorInputManager::IsHoldingPlace() && lastPlacePosition;
    return GetSnapGeometry().FindClosest(snappingPoints, isDrawingGround ? SnapMask::Drag : SnapMask::Corner,
                                         IsUsingGrid() ? &m_MapGrid->GridPositions : nullptr, isPainting);
}

/// If the pointer is slightly below the surface of the ground, returns how far the brush must move up to stand on the
/// ground. Otherwise returns 0.
float LevelCreator::GetOffsetToStandOnGround() const {
    constexpr float kGrassHeight = 0.5f;
    if (!m_BrushObject) return 0;
    auto ground = FindObjectAtPointer();
    if (!ground || !IsGround(*ground)) return 0;
    float top = ground->object->get_position().y + std::abs(ground->object->get_lossyScale().y) / 2;
    float depth = top - m_MousePosition.y;
    return depth < kGrassHeight ? depth + get_BrushExtent().y / 2 - get_BrushCenterOffset().y : 0;
}

/// Moves the brush to a snap position. Returns false if there is none near the pointer.
bool LevelCreator::HandleSnapping() {
    if (m_IsSnapping && TryKeepSnapPosition()) return true;
    EndSnap();
    auto found = FindSnapPosition(GetSnappingPoints());
    if (!found) return false;
    SnapPosition& snap = found->position;
    Vector3 offset = m_MousePosition - Vector3(0, found->snappingPoint.y, found->snappingPoint.x);
    snap.Point = snap.Point + offset;
    snap.SetNewDiff(offset);
    BeginSnap(snap);
    return true;
}

/// Moves the brush to its current snap position. Returns false if the brush must leave this position.
bool LevelCreator::TryKeepSnapPosition() {
    if (IsUsingGrid() || !m_BrushObject) return false;
    if (IsBrushOverlaping()) return false;  // for example with the object that was just placed
    if (m_CurrentSnapPosition.HasReachedThreshold(m_MousePosition, kReleaseDistance)) return false;
    // Spikes turn away from the nearest surface. They must then snap again, because they need a different distance from
    // it. In a corner, the new position could turn them back, so the pointer must move before the next time.
    constexpr float kMinTurnDistance = 0.25f;
    bool hasTurned = m_BrushObject->get_rotation() != snapRotation;
    if (hasTurned && Distance(m_MousePosition, lastTurnPosition) > kMinTurnDistance) {
        lastTurnPosition = m_MousePosition;
        return false;
    }
    MoveBrush(m_CurrentSnapPosition.Point);
    auto other = FindSnapPosition(GetSnappingPoints());
    if (!other) return true;
    // A corner replaces a face. Another position of the same type must be closer by this distance, so that the brush
    // doesn't jump back and forth when the hand trembles.
    constexpr float kMinDifference = 0.05f;
    if (other->position.Type != m_CurrentSnapPosition.Type) return other->position.Type == SnapType::Face;
    return other->distance > Distance(m_MousePosition, m_CurrentSnapPosition.Point) - kMinDifference;
}

void LevelCreator::BeginSnap(const SnapPosition& snap) {
    m_IsSnapping = true;
    m_CurrentSnapPosition = snap;
    snapRotation = m_BrushObject->get_rotation();
    MoveBrush(snap.Point);
}

void LevelCreator::EndSnap() { m_IsSnapping = false; }

void LevelCreator::OnSnapStateChanged() {
    if (!LevelToolsHandler::get_Instance().get_IsSnapping()) EndSnap();
    m_OnToggleChangedAction();
}

// --- Mirroring

Vector3 LevelCreator::GetMirroredPosition(Vector3 position) {
    if (m_MirrorBrushObject)
        m_MirrorBrushObject->SetActive(std::abs(m_MapSpace.GetDistanceToMiddle(position)) >= kMinMirrorDistance);
    return m_MapSpace.GetMirroredPosition(position);
}

void LevelCreator::OnMirrorStateChanged() {
    bool mirrors = LevelToolsHandler::get_Instance().get_IsMirroring();
    if (m_MirrorBrushObject) m_MirrorBrushObject->SetActive(mirrors);
    MoveBrushToPointer();
    m_OnToggleChangedAction();
}

}  // namespace brawl::LevelEditor
