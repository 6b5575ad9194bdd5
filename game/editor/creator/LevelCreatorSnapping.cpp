#include "engine/physics/Collider.h"
#include "game/editor/creator/LevelCreator.h"

namespace brawl::LevelEditor {

using Tool = LevelToolsHandler::ToolState;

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
        for (Vector2 corner : {left, right}) snapGeometry.corners.push_back({{corner, corner}, SnapMask::Drag});
        snapGeometry.faces.push_back({{left, right}, SnapMask::Drag});
    }
    isSnapGeometryOutdated = false;
    return snapGeometry;
}

// --- Snapping

std::optional<SnapPosition> LevelCreator::FindSnapPosition(const std::vector<Vector2>& corners) {
    if (IsUsingGrid()) {
        std::vector<SnapFace> gridPoints;
        for (Vector2 corner : corners) {
            Vector2 closest = m_MapGrid->GetClosestPoint(corner);
            gridPoints.push_back({{closest, closest}});
        }
        return FindClosestFace(gridPoints, corners, SnapMask::None);
    }
    bool isDrawingGround = LevelToolsHandler::get_Instance().get_CurrentToolState() == Tool::Dragging;
    return GetSnapGeometry().FindClosest(corners, isDrawingGround ? SnapMask::Drag : SnapMask::Corner);
}

/// If this position is in the grass of some ground, returns its distance from the surface. Otherwise returns 0.
float LevelCreator::GetDepthInGrass(Vector3 position) const {
    constexpr float kGrassHeight = 0.5f;
    auto ground = FindObjectAt(position);
    if (!ground || !IsGround(*ground)) return 0;
    float top = ground->object->get_position().y + std::abs(ground->object->get_lossyScale().y) / 2;
    float depth = top - position.y;
    return depth < kGrassHeight ? depth : 0;
}

/// Returns the position near `start` at which the brush touches another object or a point of the grid. Returns `start`
/// if there is none.
Vector3 LevelCreator::GetSnappedPosition(Vector3 start) {
    Vector3 center = start + get_BrushCenterOffset(), extent = get_BrushExtent() / 2;
    std::vector<Vector2> corners;
    for (float y : {extent.y, -extent.y})
        for (float z : {-extent.z, extent.z}) corners.push_back({center.z + z, center.y + y});
    auto closest = FindSnapPosition(corners);
    // The brush can't stay inside another object, for example inside the one that was just placed.
    bool isStillHeld = m_CurrentSnapPosition && !IsUsingGrid() && !IsBrushOverlaping() &&
                       m_CurrentSnapPosition->IsStillHeld(corners, closest);
    if (!isStillHeld) m_CurrentSnapPosition = closest;
    Vector2 offset = m_CurrentSnapPosition ? m_CurrentSnapPosition->GetOffset(corners) : Vector2();
    return start + Vector3(0, offset.y, offset.x);
}

void LevelCreator::OnSnapStateChanged() {
    m_CurrentSnapPosition.reset();
    m_OnToggleChangedAction();
}

// --- Mirroring

/// Returns whether the selected item would be placed together with its mirror image.
bool LevelCreator::HasMirrorImage() const {
    constexpr float kMinMirrorDistance = 0.5f;
    return m_BrushObject && LevelToolsHandler::get_Instance().get_IsMirroring() &&
           std::abs(m_MapSpace.GetDistanceToMiddle(m_BrushObject->get_position())) >= kMinMirrorDistance;
}

void LevelCreator::OnMirrorStateChanged() { m_OnToggleChangedAction(); }

}  // namespace brawl::LevelEditor
