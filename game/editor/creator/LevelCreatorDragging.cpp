#include "engine/console/Log.h"
#include "game/editor/creator/LevelCreator.h"
#include "game/editor/creator/LevelEditorInputManager.h"
#include "game/editor/level/ResourcesManager.h"

namespace brawl::LevelEditor {

using engine::Log;
using Pointer = LevelEditorInputManager;
using Tool = LevelToolsHandler::ToolState;

constexpr float kPreviewDepth = 2;  // x position of the preview, behind all objects

void LevelCreator::DrawGroundWithPointer() {
    if (Pointer::DidClickPlace() && IsPointerOverLevel() && !IsObjectLimitReached()) BeginDrawingGround();
    if (Pointer::DidReleasedMouse()) FinishDrawingGround();
}

void LevelCreator::BeginDrawingGround() {
    ResourcesManager& catalogue = *ResourcesManager::get_Instance();
    auto createIfMissing = [&](Ref<SceneObject>& grass, const char* name) {
        if (grass) return;
        grass = catalogue.GetGroundObject();
        grass->set_name(name);
    };
    createIfMissing(m_DragGroundObject, "DragGround");
    createIfMissing(m_DragGroundObjectMirror, "DragGroundMirror");
    m_BeginDragPosition = AlignDrawnGround({m_MousePosition});
    for (const Ref<SceneObject>& preview : {m_DragWindow, m_DragWindowMirror}) catalogue.UpdateThemeMaterial(preview);
    for (const Ref<SceneObject>& grass : {m_DragGroundObject, m_DragGroundObjectMirror})
        catalogue.UpdateGroundMaterial(grass);
    Log::Info("Begin Drag");
    ResizeGroundPreview();
}

/// Returns the position of the pointer, but aligns both coordinates with other objects near these corners of the
/// ground. They are aligned separately, so that a block fits between two others.
Vector3 LevelCreator::AlignDrawnGround(const std::vector<Vector3>& corners) {
    Vector3 aligned = m_MousePosition;
    if (!IsSnappingOrUsingGrid()) return aligned;
    for (Vector3 corner : corners) {
        auto found = FindSnapPosition({{corner.z, corner.y}});
        if (!found) continue;
        Vector2 target = found->face.Face.Vec_A;
        SnapAxis axis = found->face.GetAxis();
        if (corner.z == m_MousePosition.z && axis != SnapAxis::XAxis) aligned.z = target.x;
        if (corner.y == m_MousePosition.y && axis != SnapAxis::YAxis) aligned.y = target.y;
    }
    return aligned;
}

/// Returns whether ground of this size can be placed.
static bool IsLargeEnough(Vector3 size) {
    constexpr float kMinSize = 0.5f;
    return std::abs(size.y) >= kMinSize && std::abs(size.z) >= kMinSize;
}

/// Returns the ground that would be placed if the player released the pointer now.
LevelCreator::DrawnGround LevelCreator::GetDrawnGround() {
    Vector3 begin = *m_BeginDragPosition, pointer = m_MousePosition;
    Vector3 end = AlignDrawnGround({{0, begin.y, pointer.z}, {0, pointer.y, begin.z}, pointer});
    bool mirrors = LevelToolsHandler::get_Instance().get_IsMirroring();
    if (!mirrors || !m_MapSpace.IsOnDifferentSides(begin, end)) return {begin, end, mirrors};
    // Place one symmetrical block instead of two.
    bool endIsFarther = std::abs(m_MapSpace.GetDistanceToMiddle(begin)) < std::abs(m_MapSpace.GetDistanceToMiddle(end));
    (endIsFarther ? begin : end).z = m_MapSpace.GetMirroredPosition(endIsFarther ? end : begin).z;
    return {begin, end, false};
}

/// Updates the preview, which is a rectangle with a layer of grass at its top.
void LevelCreator::ResizeGroundPreview() {
    if (!m_BeginDragPosition) return;
    auto [begin, end, hasMirrorImage] = GetDrawnGround();
    Vector3 size = begin - end, middle = (begin + end) / 2;
    float height = std::abs(size.y), width = std::abs(size.z);
    auto show = [&](const Ref<SceneObject>& preview, const Ref<SceneObject>& grass, Vector3 at, bool isVisible) {
        preview->SetActive(isVisible);
        preview->set_position({kPreviewDepth, at.y, at.z});
        preview->set_localScale({1, height, width});
        grass->SetActive(isVisible);
        float grassHeight = grass->get_localScale().y;
        grass->set_position({kPreviewDepth - 1, at.y + (height - grassHeight) / 2, at.z});
        grass->set_localScale({1, grassHeight, width});
    };
    show(m_DragWindow, m_DragGroundObject, middle, IsLargeEnough(size));
    show(m_DragWindowMirror, m_DragGroundObjectMirror, m_MapSpace.GetMirroredPosition(middle),
         IsLargeEnough(size) && hasMirrorImage);
}

void LevelCreator::FinishDrawingGround() {
    if (!m_BeginDragPosition) return;
    constexpr float kBlockDepth = 2;
    auto [begin, end, hasMirrorImage] = GetDrawnGround();
    if (begin != *m_BeginDragPosition) Log::Info("Extended to right side!");
    OnToolChanged(Tool::Dragging);
    Vector3 size{kBlockDepth, begin.y - end.y, begin.z - end.z};
    if (!IsLargeEnough(size)) return;
    SaveableLevelObject block;
    block.SetPosition(begin - size / 2);
    block.SetLocalScale(size);
    block.ObjectID = selectedName;
    block.PropsSeed = GenerateNewSeed();
    AddToLevel(block, hasMirrorImage);
    m_OnDragAction();
}

/// Called when the player changes the tool, with the old tool. Cancels the ground that is being drawn.
void LevelCreator::OnToolChanged(Tool oldTool) {
    if (oldTool != Tool::Dragging) return;
    m_BeginDragPosition.reset();
    for (const Ref<SceneObject>& shown :
         {m_DragWindow, m_DragWindowMirror, m_DragGroundObject, m_DragGroundObjectMirror})
        if (shown) shown->SetActive(false);
}

}  // namespace brawl::LevelEditor
