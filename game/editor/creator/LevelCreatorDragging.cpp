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
    m_BeginDragPosition.x = kPreviewDepth;
    m_IsDragging = true;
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
        const SnapPosition& snap = found->position;
        if (corner.z == m_MousePosition.z && snap.Axis != SnapAxis::XAxis) aligned.z = snap.Point.z;
        if (corner.y == m_MousePosition.y && snap.Axis != SnapAxis::YAxis) aligned.y = snap.Point.y;
    }
    return aligned;
}

/// Returns whether ground of this size can be placed.
static bool IsLargeEnough(Vector3 size) {
    constexpr float kMinSize = 0.5f;
    return std::abs(size.y) >= kMinSize && std::abs(size.z) >= kMinSize;
}

/// Updates the preview, which is a rectangle with a layer of grass at its top.
void LevelCreator::ResizeGroundPreview() {
    if (!m_IsDragging) return;
    Vector3 pointer = m_MousePosition, begin = m_BeginDragPosition;
    m_EndDragPosition = AlignDrawnGround({{0, begin.y, pointer.z}, {0, pointer.y, begin.z}, pointer});
    m_EndDragPosition.x = kPreviewDepth;
    Vector3 size = m_BeginDragPosition - m_EndDragPosition;
    Vector3 middle = (m_BeginDragPosition + m_EndDragPosition) / 2;
    bool mirrors = LevelToolsHandler::get_Instance().get_IsMirroring(), isLargeEnough = IsLargeEnough(size);
    auto show = [&](const Ref<SceneObject>& preview, const Ref<SceneObject>& grass, Vector3 at, bool isVisible) {
        preview->SetActive(isVisible);
        preview->set_position(at);
        preview->set_localScale({1, std::abs(size.y), std::abs(size.z)});
        grass->SetActive(isVisible);
        float grassHeight = grass->get_localScale().y;
        grass->set_position({kPreviewDepth - 1, at.y + (std::abs(size.y) - grassHeight) / 2, at.z});
        grass->set_localScale({1, grassHeight, std::abs(size.z)});
    };
    show(m_DragWindow, m_DragGroundObject, middle, isLargeEnough);
    show(m_DragWindowMirror, m_DragGroundObjectMirror, m_MapSpace.GetMirroredPosition(middle),
         mirrors && isLargeEnough);
}

void LevelCreator::FinishDrawingGround() {
    if (!m_IsDragging) return;
    OnToolChanged(Tool::Dragging);
    constexpr float kBlockDepth = 2;
    Vector3 start = m_BeginDragPosition, end = m_EndDragPosition;
    bool mirrors = LevelToolsHandler::get_Instance().get_IsMirroring();
    if (mirrors && m_MapSpace.IsOnDifferentSides(start, end)) {  // place one symmetrical block instead of two
        bool endIsFarther =
            std::abs(m_MapSpace.GetDistanceToMiddle(start)) < std::abs(m_MapSpace.GetDistanceToMiddle(end));
        if (endIsFarther) Log::Info("Extended to right side!");
        (endIsFarther ? start : end).z = m_MapSpace.GetMirroredPosition(endIsFarther ? end : start).z;
        mirrors = false;
    }
    Vector3 size{kBlockDepth, start.y - end.y, start.z - end.z};
    if (!IsLargeEnough(size)) return;
    SaveableLevelObject block;
    block.SetPosition(start - size / 2);
    block.SetLocalScale(size);
    block.ObjectID = selectedName;
    block.PropsSeed = GenerateNewSeed();
    AddToLevel(block, mirrors);
    m_OnDragAction();
}

/// Called when the player changes the tool, with the old tool. Cancels the ground that is being drawn.
void LevelCreator::OnToolChanged(Tool oldTool) {
    if (oldTool != Tool::Dragging) return;
    m_IsDragging = false;
    for (const Ref<SceneObject>& shown :
         {m_DragWindow, m_DragWindowMirror, m_DragGroundObject, m_DragGroundObjectMirror})
        if (shown) shown->SetActive(false);
}

}  // namespace brawl::LevelEditor
