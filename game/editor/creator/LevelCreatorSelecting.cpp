#include "engine/input/Input.h"
#include "engine/physics/Physics.h"
#include "engine/render/Camera.h"
#include "engine/render/Window.h"
#include "game/editor/creator/LevelCreator.h"
#include "game/editor/creator/LevelEditorInputManager.h"
#include "game/framework/util/Layer.h"

namespace brawl::LevelEditor {

using Pointer = LevelEditorInputManager;

// --- Selection. Objects on the layer "dontShowInEditor" are drawn with an outline.

Ref<SceneObject> LevelCreator::get_CurrentSelectObject() { return m_currentSelectObject; }

void LevelCreator::set_CurrentSelectObject(Ref<SceneObject> to) {
    for (const auto& [object, layer] : originalLayers)
        if (object) object->set_layer(layer);
    originalLayers.clear();
    m_currentSelectObject = to;
    std::function<void(const Ref<SceneObject>&)> selectWithChildren = [&](const Ref<SceneObject>& object) {
        originalLayers.emplace_back(object, object->get_layer());
        object->set_layer(GetLayerNumber(Layer::dontShowInEditor));
        for (const Ref<SceneObject>& child : object->get_children()) selectWithChildren(child);
    };
    m_OnSelectObjectAction(to);
    if (m_currentSelectObject) selectWithChildren(m_currentSelectObject);
}

void LevelCreator::DeleteSelectObject() { set_CurrentSelectObject(nullptr); }

void LevelCreator::SelectSpawn(int index) {
    if (index < 0 || index >= static_cast<int>(m_SpawnPoints.size())) return;
    set_CurrentSelectObject(m_SpawnPoints[index]);
    select_spawn_flag = true;
}

void LevelCreator::SelectNpc(const std::string& name) {
    for (const Ref<SceneObject>& npc : m_npcObjects) {
        if (npc->get_name() != name) continue;
        set_CurrentSelectObject(npc);
        select_spawn_flag = true;
        return;
    }
}

// --- Moving

bool LevelCreator::IsGround(const PickedObject& object) const {
    auto placed = m_LevelManager->GetLevelObjectByHashCode(object.object->get_instanceId());
    return placed && LevelObject::IsGround(placed->Id);
}

static bool Contains(const std::vector<Ref<SceneObject>>& list, const Ref<SceneObject>& object) {
    return std::ranges::find(list, object) != list.end();
}

/// Returns the object at this position, if any. Prefers other objects to ground, because ground can be closer to the
/// camera than the objects on it.
std::optional<LevelCreator::PickedObject> LevelCreator::FindObjectAt(Vector3 position) const {
    auto identify = [&](const Ref<SceneObject>& touched) -> std::optional<PickedObject> {
        Ref<SceneObject> root = touched->get_root();
        int id = touched->get_instanceId();
        if (Contains(m_SpawnPoints, touched)) return PickedObject{touched, ObjectType::kPlayer, id};
        if (Contains(m_npcObjects, touched)) return PickedObject{touched, ObjectType::kNpc, id};
        if (auto object = m_LevelManager->GetLevelObjectByHashCode(root->get_instanceId()))
            return PickedObject{root, ObjectType::kObject, object->HashCode};
        if (auto weapon = m_LevelManager->GetWeaponObjectByHashCode(root->get_instanceId()))
            return PickedObject{root, ObjectType::kWeapon, weapon->HashCode};
        return {};
    };
    std::optional<PickedObject> ground;
    Vector3 from{m_MainCamera->get_object()->get_position().x, position.y, position.z};
    for (const engine::Hit& hit : engine::Physics::RaycastAll(from, Vector3::right)) {
        auto found = identify(hit.collider->get_object());
        if (found && !IsGround(*found)) return found;
        if (!ground) ground = found;
    }
    return ground;
}

std::optional<LevelCreator::PickedObject> LevelCreator::FindMovableObjectAtPointer() const {
    auto found = FindObjectAt(m_MousePosition);
    bool isToolActive = LevelToolsHandler::get_Instance().get_CurrentToolState() != LevelToolsHandler::ToolState::None;
    return found && isToolActive && IsGround(*found) ? std::nullopt : found;
}

bool LevelCreator::DidhitSpawnPoint() {
    auto pressed = FindMovableObjectAtPointer();
    if (!pressed) return false;
    if (pressed->object != m_currentSelectObject) set_CurrentSelectObject(pressed->object);
    if (pressed->kind == ObjectType::kPlayer || pressed->kind == ObjectType::kNpc) select_spawn_flag = true;
    movement = StartRoutine(BeginMoveSpawnPoint(*pressed));
    return true;
}

/// Moves the object with the pointer until the player releases it. The markers of spawn points and NPCs are drawn in
/// front of other objects, and can't leave the visible area.
Routine LevelCreator::BeginMoveSpawnPoint(PickedObject picked) {
    constexpr float kMarkerDepth = -5;
    bool isMarker = picked.kind == ObjectType::kPlayer || picked.kind == ObjectType::kNpc;
    if (m_OnSelectMoveStartAction.get_empty())
        DeleteBrush();
    else
        m_OnSelectMoveStartAction();

    Vector3 start = picked.object->get_position(), pointerStart = m_MousePosition, to = start;
    start.x = to.x = isMarker ? kMarkerDepth : 0;
    // Smaller movements don't count, because a player who only wants to select the object doesn't hold the pointer
    // still. The unit is a pixel in a window with a height of 720 pixels.
    const float minDragDistance = engine::Input::get_usesFingers() ? 16 : 3;
    Vector2 pressPosition = engine::Input::get_mousePosition();
    bool isDragging = false;
    do {
        if (!picked.object) {  // It was deleted. Wait for the release, which would otherwise place a new object.
            co_await NextFrame{};
            continue;
        }
        float distance = (engine::Input::get_mousePosition() - pressPosition).get_magnitude();
        if (distance * 720 > minDragDistance * static_cast<float>(engine::Window::get_height())) isDragging = true;
        if (isDragging && IsPointerOverLevel()) {
            Vector3 newPosition = start + m_MousePosition - pointerStart;
            bool isVisible = newPosition.z < m_MapSpace.get_Left() && newPosition.z > m_MapSpace.get_Right() &&
                             newPosition.y > m_MapSpace.get_Bottom() && newPosition.y < m_MapSpace.get_Top();
            if (isVisible || !isMarker) to = newPosition;
        }
        picked.object->set_position(to);
        m_OnMoveAction();
        co_await NextFrame{};
    } while (Pointer::IsHoldingPlace() && !isPinching);
    if (!picked.object) co_return;
    if (to != start) {  // A click without a movement can't be undone, because players don't expect it.
        LevelOperationHandler::OperationCommand command(LevelOperationHandler::OperationCommandType::kMoveObject,
                                                        picked.kind, picked.hashCode);
        command.position = start;
        command.next_position = to;
        LevelOperationHandler::get_Instance()->Execute(command, true);
        LevelOperationHandler::get_Instance()->AddCommand(command);
    }
    m_OnMoveEndAction();
}

// --- Deleting

void LevelCreator::DeleteObject() {
    if (!Pointer::DidReleasedMouse()) return;
    Vector3 at = m_MainCamera->ScreenToWorldPoint(
        {engine::Input::get_mousePosition().x, engine::Input::get_mousePosition().y, 0});
    m_MousePosition = {0, at.y, at.z};
    if (auto pressed = FindObjectAt(m_MousePosition)) RemoveSelectObject(pressed->object);
}

/// Removes an object from the level, but not the markers of spawn points and NPCs. Players can only move those.
void LevelCreator::RemoveSelectObject(Ref<SceneObject> object) {
    if (Contains(m_SpawnPoints, object) || Contains(m_npcObjects, object)) return;
    bool removed = m_LevelManager->RemovePlacedLevelObject(object, false);
    GenerateSnapCornersFaces();
    if (!removed) return;
    DeleteSelectObject();
    m_OnRemoveAction();
}

void LevelCreator::RemoveCurrentSelectedObject() {
    if (m_currentSelectObject) RemoveSelectObject(m_currentSelectObject);
}

}  // namespace brawl::LevelEditor
