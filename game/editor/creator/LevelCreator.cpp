#include "game/editor/creator/LevelCreator.h"

#include "engine/canvas/EventSystem.h"
#include "engine/console/Log.h"
#include "engine/input/Input.h"
#include "engine/physics/Physics.h"
#include "engine/render/Camera.h"
#include "engine/render/Window.h"
#include "game/arena/hazards/TreadMill.h"
#include "game/editor/creator/LevelEditorInputManager.h"
#include "game/editor/creator/WorkshopStateHandler.h"
#include "game/editor/level/ResourcesManager.h"
#include "game/framework/debug/DebugExtensions.h"
#include "game/framework/lua/CSCallback.h"
#include "game/framework/util/TimeHandler.h"

namespace brawl::LevelEditor {

using engine::Log;
using Pointer = LevelEditorInputManager;
using Tool = LevelToolsHandler::ToolState;

Ref<LevelCreator> LevelCreator::instance;

Ref<LevelCreator> LevelCreator::get_Instance() { return instance; }

void LevelCreator::Created() {
    instance = this;
    TimeHandler::pauseTime = 1;
    TimeHandler::set_managerTime(1);
    m_DragWindow->SetActive(false);
    m_DragWindowMirror = Scene::Copy(m_DragWindow);
    m_DragWindowMirror->set_name("DragWindowMirror");
}

void LevelCreator::Start() {
    m_cameraHandle.Init(m_MainCamera);
    FitGridAndFrameToView();
    m_mapFrame->SetActive(false);

    m_LevelManager = LevelManager::get_Instance();
    LevelToolsHandler& tools = LevelToolsHandler::get_Instance();
    tools.ClearActions();
    tools.AddOnMirrorAction({this, "mirror", [this] { OnMirrorStateChanged(); }});
    tools.AddOnSnapAction({this, "snap", [this] { OnSnapStateChanged(); }});
    tools.AddOnToolAction({this, "tool", [this](Tool oldTool) { OnToolChanged(oldTool); }});
    m_LevelManager->AddOnClearedAction({this, "cleared", [this] { GenerateSnapCornersFaces(); }});

    if (Ref<SceneObject> map = Scene::Find("Map")) {
        auto addMarker = [&](std::vector<Ref<SceneObject>>& markers, const char* name) {
            if (Ref<SceneObject> marker = map->Find(name)) markers.push_back(marker);
        };
        for (const char* name : {"1", "2", "3", "4"}) addMarker(m_SpawnPoints, name);
        for (const char* name : {"NPC", "LeftDoor", "RightDoor", "Flag"}) addMarker(m_npcObjects, name);
    }
    m_LevelManager->AddSpawnPointRefs(m_SpawnPoints);
    m_LevelManager->AddNpcPointRefs(m_npcObjects);
    DeleteBrush();
    CSCallback::CallIfDefined("OnLevelEditorOpened");
}

/// Leaves the editor when the player closes the game, so that scripts can store the unfinished map.
void LevelCreator::ApplicationQuitting() {
    if (instance != this) return;
    WorkshopStateHandler::ExitPlayMode();
    CSCallback::CallIfDefined("OnLevelEditorClosed");
}

void LevelCreator::Destruct() {
    LevelToolsHandler::get_Instance().Destruct();
    if (Ref<ResourcesManager> catalogue = ResourcesManager::get_Instance()) catalogue->Destruct();
    if (m_LevelManager) m_LevelManager->Destruct();
    Pointer::Destruct();
    instance = nullptr;
}

void LevelCreator::Destroyed() {
    if (m_mapFrame) m_mapFrame->Destroy();
    if (m_DragWindowMirror) Scene::Destroy(m_DragWindowMirror);
    LevelToolsHandler::get_Instance().ClearActions();
    WorkshopStateHandler::Reset();
    Pointer::SetNewInputState(true, false);
}

// --- Callbacks

void LevelCreator::AddOnMoveAction(Callback<> action) { m_OnMoveAction.Add(std::move(action)); }
void LevelCreator::AddOnMoveEndAction(Callback<> action) { m_OnMoveEndAction.Add(std::move(action)); }
void LevelCreator::AddOnDragAction(Callback<> action) { m_OnDragAction.Add(std::move(action)); }
void LevelCreator::AddOnPlaceAction(Callback<> action) { m_OnPlaceAction.Add(std::move(action)); }
void LevelCreator::AddOnRemoveAction(Callback<> action) { m_OnRemoveAction.Add(std::move(action)); }
void LevelCreator::AddOnToggleChangedAction(Callback<> action) { m_OnToggleChangedAction.Add(std::move(action)); }
void LevelCreator::AddSelectMoveStartAction(Callback<> action) { m_OnSelectMoveStartAction.Add(std::move(action)); }
void LevelCreator::AddObjectIsMaxCreateAction(Callback<std::string> action) {
    m_OnObjectIsMaxCreateAction.Add(std::move(action));
}
void LevelCreator::AddSelectObjectAction(Callback<Ref<SceneObject>> action) {
    m_OnSelectObjectAction.Add(std::move(action));
}
void LevelCreator::AddTouchScaleChangeAction(Callback<float> action) {
    m_cameraHandle.AddTouchScaleChangeAction(std::move(action));
}
void LevelCreator::SetHoldingPlaceItemFunc(std::function<bool(std::string)> mayPlaceWhileHeld) {
    IsHoldingPlaceItem = std::move(mayPlaceWhileHeld);
}
void LevelCreator::SetIsMaxCreateCount(std::function<bool(std::string)> isLimitReached) {
    IsMaxCreateCount = std::move(isLimitReached);
}

// --- View

void LevelCreator::FitGridAndFrameToView() {
    m_MapSpace = EditorCameraHandler::GetVisibleSpace(*m_MainCamera);
    MapSpace gridSpace = EditorCameraHandler::GetVisibleSpace(*m_MainCamera, 1.5f);
    if (!m_MapGrid) {
        m_MapGrid.emplace(gridSpace, static_cast<float>(m_girdSize));
        m_mapFrame.emplace(m_MapSpace);
        return;
    }
    m_MapGrid->ResetSpace(gridSpace);
    m_mapFrame->m_space = m_MapSpace;
    m_mapFrame->SetPositions(m_MapSpace.GetCornPositions(0));
}

float LevelCreator::GetTouchDistance() { return Pointer::GetTouchDistance(); }

float LevelCreator::get_startCameraSize() { return startCameraSize; }

void LevelCreator::SetScaleValue(float maxScale, float minScale, float defalutCameraSize, float scaleFactor) {
    startCameraSize = defalutCameraSize;
    m_cameraHandle.SetScaleValue(maxScale, minScale, defalutCameraSize);
    m_touchScaleFactor = scaleFactor < 1 ? static_cast<float>(engine::Window::get_width()) / 2 : scaleFactor;
    FitGridAndFrameToView();
}

float LevelCreator::get_CameraZoom() { return m_cameraHandle.get_Zoom(); }

void LevelCreator::SetCameraSize(float precent) {
    // Gamepads don't move the pointer while they press buttons, so its position doesn't matter then.
    bool mayZoom = !IsPointerOverLevel() || !engine::EventSystem::get_usesPointer();
    if (mayZoom) m_cameraHandle.SetCameraSize(precent, m_currentSelectObject);
}

bool LevelCreator::IsUsingGrid() { return m_MapGrid && m_MapGrid->get_UsingGrid(); }
bool LevelCreator::IsSnappingOrUsingGrid() {
    return LevelToolsHandler::get_Instance().get_IsSnapping() || IsUsingGrid();
}
void LevelCreator::SetGridUsing(bool active) {
    active ? m_MapGrid->Show() : m_MapGrid->Hide();
    m_CurrentSnapPosition.reset();  // because it may be a point of the grid
}
void LevelCreator::SetFrameLineActive(bool active) { m_mapFrame->SetActive(active); }
float LevelCreator::GetEditSpaceLeft() { return m_MapSpace.get_Left(); }
float LevelCreator::GetEditSpaceRight() { return m_MapSpace.get_Right(); }
float LevelCreator::GetEditSpaceTop() { return m_MapSpace.get_Top(); }
float LevelCreator::GetEditSpaceBottom() { return m_MapSpace.get_Bottom(); }

static Vector3 GetPointerPosition() {
    Vector2 at = engine::Input::get_mousePosition();
    return {at.x, at.y, 0};
}

bool LevelCreator::IsPointerOverLevel() const {
    using engine::EventSystem;
    if (EventSystem::get_isDebuggerOpen() || EventSystem::get_current()->get_isPointerOverInterface()) return false;
    Vector3 at = m_MainCamera->ScreenToViewportPoint(GetPointerPosition());
    return at.x >= 0 && at.x <= 1 && at.y >= 0 && at.y <= 1;
}

/// Returns whether the player holds or has just released a mouse button that was pressed over a panel, for example to
/// drag a slider. This must not change the level, even if the pointer has left the panel.
static bool IsDraggingFromPanel() {
    return engine::EventSystem::IsUsing(engine::MouseControl::Left) &&
           (Pointer::IsHoldingPlace() || Pointer::DidReleasedMouse());
}

/// Begins a zoom gesture when a second finger touches the screen. This cancels the ground that the first finger may
/// have begun to draw. The player can't place anything until all fingers are lifted.
void LevelCreator::UpdatePinchState() {
    if (Pointer::IsHoldingScale()) {
        if (!isPinching) {
            OnToolChanged(Tool::Dragging);
            m_lastScaleDistance = GetTouchDistance();  // Ctrl may be pressed after the mouse button
        }
        isPinching = true;
    } else if (!Pointer::IsHoldingPlace() && !Pointer::DidReleasedMouse() && engine::Input::get_touches().empty()) {
        isPinching = false;
    }
}

/// Zooms with two fingers. If nothing is selected, dragging with one finger or the mouse moves the view.
void LevelCreator::MoveCameraByGestures() {
    if (!IsPointerOverLevel()) return;
    Vector2 pointer = engine::Input::get_mousePosition();
    if (Pointer::DidScaleBegan()) {
        m_lastScaleDistance = GetTouchDistance();
        Log::Info("m_startScaleDistance={}", m_lastScaleDistance);
    } else if (Pointer::IsHoldingScale()) {
        float offset = (GetTouchDistance() - m_lastScaleDistance) / m_touchScaleFactor;
        m_lastScaleDistance = GetTouchDistance();
        if (offset != 0) m_cameraHandle.SetCameraSizeByOffset(offset, m_currentSelectObject);
    } else if (!m_currentSelectObject && LevelToolsHandler::get_Instance().get_CurrentToolState() == Tool::None &&
               Pointer::IsHoldingPlace()) {
        Vector2 moved = Pointer::DidClickPlace() ? Vector2() : pointer - m_lastMousePos;
        m_cameraHandle.CheckMovePosition({moved.x, moved.y, 0});
        m_lastMousePos = pointer;
    }
}

// --- Update

void LevelCreator::Update() {
    m_MapGrid->DrawLine(m_gridColor, m_gridDepth);
    if (WorkshopStateHandler::get_IsPlayTestingMode()) return;
    m_cameraHandle.CalCameraRect();
    if (IsDraggingFromPanel()) return;
    UpdatePinchState();
    Ref<LevelOperationHandler> history = LevelOperationHandler::get_Instance();
    if (!isPinching && history && history->get_Delete_flag() && IsPointerOverLevel()) {
        DeleteSelectObject();
        return DeleteObject();
    }
    MoveBrushToPointer();
    bool isMovingObject = !movement.get_done();
    Tool tool = LevelToolsHandler::get_Instance().get_CurrentToolState();
    bool isFingerLifted = engine::Input::get_usesFingers() && engine::Input::get_touches().empty();
    ShowBrush(tool != Tool::None && !isPinching && !isMovingObject && !isFingerLifted && !FindMovableObjectAtPointer());
    if (isPinching) return MoveCameraByGestures();
    if (isMovingObject) return;
    if (Pointer::DidClickPlace()) {
        if (!IsPointerOverLevel() || DidhitSpawnPoint()) return;
        if (!select_spawn_flag) DeleteSelectObject();
        select_spawn_flag = false;
    }
    switch (tool) {
        case Tool::Placing: PlaceObject(); break;
        case Tool::Dragging: DrawGroundWithPointer(); break;
        case Tool::WeaponPlacing: PlaceWeapon(); break;
        case Tool::None: break;
    }
    MoveCameraByGestures();
}

void LevelCreator::MoveBrushToPointer() {
    Vector3 at = m_MainCamera->ScreenToWorldPoint(GetPointerPosition());
    m_MousePosition = {0, at.y, at.z};
    ResizeGroundPreview();
    if (!m_BrushObject) return;
    bool isWeapon = LevelToolsHandler::get_Instance().get_CurrentToolState() == Tool::WeaponPlacing;
    bool isAligning = !isWeapon && IsSnappingOrUsingGrid();
    float depth = isAligning ? GetDepthInGrass(m_MousePosition) : 0;
    Vector3 to = m_MousePosition + Vector3(0, depth, 0);
    auto notify = [](const Ref<SceneObject>& brush, Vector3 pointer) {
        if (auto behaviour = brush->GetComponent<PropSpecialBehaviourBase>()) behaviour->OnPointerMoved(pointer);
    };
    notify(m_BrushObject, to);
    notify(m_MirrorBrushObject, m_MapSpace.GetMirroredPosition(to));
    // Let the item stand on the ground if the pointer or the bottom of the item is in the grass.
    float bottom = get_BrushCenterOffset().y - get_BrushExtent().y / 2;
    if (isAligning) to.y += depth > 0 ? -bottom : GetDepthInGrass(to + Vector3(0, bottom, 0));
    if (isAligning) to = GetSnappedPosition(to);
    bool touchesMirrorImage = std::abs(m_MapSpace.GetDistanceToMiddle(to)) < get_BrushCollisionExtent().z;
    if (LevelToolsHandler::get_Instance().get_IsMirroring() && touchesMirrorImage)
        to.z = m_MapSpace.m_Middle;  // place one object in the middle instead of two
    m_BrushObject->set_position(to);
    m_MirrorBrushObject->set_position(m_MapSpace.GetMirroredPosition(to));
}

// --- The brush

void LevelCreator::ShowBrush(bool isVisible) {
    if (!m_BrushObject) return;
    m_BrushObject->SetActive(isVisible);
    m_MirrorBrushObject->SetActive(isVisible && HasMirrorImage());
}

bool LevelCreator::get_IsBlocked() const {
    bool isPlacingTool = LevelToolsHandler::get_Instance().get_CurrentToolState() == Tool::Placing;
    return isPlacingTool && m_BrushObject && m_BrushObject->get_activeInHierarchy() && IsPointerOverLevel() &&
           IsBrushOverlaping();
}

int LevelCreator::GenerateNewSeed() { return Random::RangeInt(-INT_MAX, INT_MAX); }

void LevelCreator::SetSelectedGameObjectFromUI(const std::string& objectName, bool is_weapon) {
    Log::Info("SetSelectedGameMode Called From Ui: {}", objectName);
    if (!ResourcesManager::get_Instance()->GetObjectByName(objectName, false))
        return Log::Error("Could Not Find Object with name: {}", objectName);
    Log::Info("Switching selected gameobject to: {}", objectName);
    LevelToolsHandler::SetNewToolState(is_weapon                           ? Tool::WeaponPlacing
                                       : LevelObject::IsGround(objectName) ? Tool::Dragging
                                                                           : Tool::Placing);
    selectedName = objectName;
    CreateBrush();
}

/// Creates the brush, which is a preview of the object that the player is going to place, and a second one for its
/// mirror image. Ground needs no brush, because the player draws it as a rectangle.
void LevelCreator::CreateBrush() {
    for (Ref<SceneObject>* brush : {&m_BrushObject, &m_MirrorBrushObject}) {
        if (*brush) Scene::Destroy(*brush);
        *brush = nullptr;
    }
    Tool tool = LevelToolsHandler::get_Instance().get_CurrentToolState();
    if (tool == Tool::Dragging) return;
    auto make = [&](const char* name) {
        Ref<SceneObject> brush = m_LevelManager->CreatePreviewObject(selectedName);
        brush->set_position(m_MousePosition);
        brushSize = Vector3::one;
        brushCenter = {};
        if (Ref<Collider> collider = brush->GetComponentInChildren<Collider>()) {
            engine::Bounds bounds = collider->get_bounds();
            // Some objects consist of several colliders, for example the seat, the back and the wheels of a chair.
            for (Component* part : collider->get_object()->get_components())
                if (auto* other = engine::As<Collider>(part)) bounds = bounds.Union(other->get_bounds());
            Quaternion toLocal = brush->get_rotation().get_inverse();
            brushSize = toLocal * bounds.size;
            brushCenter = toLocal * (bounds.center - brush->get_position());
        }
        for (const Ref<Collider>& collider : brush->GetComponentsInChildren<Collider>(true))
            Scene::DestroyNow(collider);
        brush->set_name(name);
        if (auto behaviour = brush->GetComponent<PropSpecialBehaviourBase>()) behaviour->Begin();
        return brush;
    };
    m_BrushObject = make("BRUSHOBJECT");
    m_MirrorBrushObject = make("BRUSHOBJECT_MIRROR");
    // The mirror image of a conveyor belt runs in the opposite direction.
    if (ResourcesManager::get_Instance()->GetObjectByName(selectedName, false)->GetComponent<TreadMill>())
        m_MirrorBrushObject->set_eulerAngles({0, 180, 0});
    ShowBrush(false);  // until the next frame, in which the brush moves to the pointer
}

void LevelCreator::DeleteBrush() {
    if (m_BrushObject) Scene::Destroy(m_BrushObject);
    if (m_MirrorBrushObject) Scene::Destroy(m_MirrorBrushObject);
    m_BrushObject = m_MirrorBrushObject = nullptr;
    LevelToolsHandler::SetNewToolState(Tool::None);
}

void LevelCreator::OnWeaponBrushChanged() {}

Vector3 LevelCreator::get_BrushExtent() const {
    if (!m_BrushObject) return {};
    Vector3 rotatedSize = m_BrushObject->get_rotation() * brushSize;
    return {std::abs(rotatedSize.x), std::abs(rotatedSize.y), std::abs(rotatedSize.z)};
}

Vector3 LevelCreator::get_BrushCenterOffset() const {
    return m_BrushObject ? m_BrushObject->get_rotation() * brushCenter : Vector3();
}

Vector3 LevelCreator::get_BrushCollisionExtent() const {
    constexpr float kTolerance = 0.02f;  // allows objects to stand directly next to each other
    return get_BrushExtent() / 2 - Vector3::one * kTolerance;
}

/// Returns whether the selected item or its mirror image would touch another object.
bool LevelCreator::IsBrushOverlaping() const {
    Vector3 extent = get_BrushCollisionExtent();
    auto touchesObject = [&](Vector3 brushPosition) {
        Vector3 at = brushPosition + get_BrushCenterOffset();
        return std::ranges::any_of(engine::Physics::OverlapBox({0, at.y, at.z}, extent), [&](const engine::Hit& hit) {
            return m_LevelManager->ContainsObject(hit.collider->get_object()->get_root());
        });
    };
    return touchesObject(m_BrushObject->get_position()) ||
           (HasMirrorImage() && touchesObject(m_MirrorBrushObject->get_position()));
}

void LevelCreator::DrawBrushOutline() const {
    if (!m_BrushObject || LevelToolsHandler::get_Instance().get_CurrentToolState() != Tool::Placing) return;
    Vector3 at = m_BrushObject->get_position() + get_BrushCenterOffset();
    Color color = IsBrushOverlaping() ? Color(1, 0.4f, 0.4f) : Color(0.3f, 1, 0.6f);
    DebugExtensions::DrawBox({0, at.y, at.z}, get_BrushCollisionExtent(), {}, color);
}

// --- Placing

bool LevelCreator::IsObjectLimitReached() {
    if (m_LevelManager->IsMaxCreateCount(selectedName)) {
        m_OnObjectIsMaxCreateAction(selectedName);
        return true;
    }
    if (!IsMaxCreateCount || !IsMaxCreateCount(selectedName)) return false;
    Log::Info("IsMaxCreateCount name={}", selectedName);
    return true;
}

void LevelCreator::AddToLevel(SaveableLevelObject record, bool addMirrorImage) {
    auto first = m_LevelManager->MakeObject(record, nullptr);
    if (!first) return;
    m_LevelManager->AddNewPlacedLevelObject(first, true, false);
    Ref<SceneObject> last = first->VisibleObject;
    if (addMirrorImage) {
        record.SetPosition(m_MapSpace.GetMirroredPosition(record.GetPosition()));
        // The mirror image can have another rotation, because spikes turn away from the nearest surface.
        if (m_MirrorBrushObject) record.SetEulerAngles(m_MirrorBrushObject->get_eulerAngles());
        if (record.get_HasValidSeed()) record.PropsSeed = GenerateNewSeed();
        auto image = m_LevelManager->MakeObject(record, first);
        m_LevelManager->AddNewPlacedLevelObject(image, true, false);
        last = image->VisibleObject;
    }
    GenerateSnapCornersFaces();
    set_CurrentSelectObject(last);
}

void LevelCreator::PlaceObject() {
    bool isPlacingWhileHeld = Pointer::IsHoldingPlace() && IsHoldingPlaceItem && IsHoldingPlaceItem(selectedName);
    if (Pointer::DidClickPlace()) lastPlacePosition.reset();
    if (!Pointer::DidReleasedMouse() && !isPlacingWhileHeld) return;
    // A new object blocks its own position, so the brush snaps to the next free one. Don't place another object there
    // until the player has moved the pointer.
    constexpr float kMinDistance = 0.5f;
    if (lastPlacePosition && Distance(m_MousePosition, *lastPlacePosition) < kMinDistance) return;
    if (!m_BrushObject || !IsPointerOverLevel() || IsBrushOverlaping() || IsObjectLimitReached()) return;
    lastPlacePosition = m_MousePosition;
    SaveableLevelObject record;
    record.SetPosition(m_BrushObject->get_position());
    record.SetEulerAngles(m_BrushObject->get_eulerAngles());
    record.ObjectID = selectedName;
    AddToLevel(record, HasMirrorImage());
    m_OnPlaceAction();
}

void LevelCreator::PlaceWeapon() {
    if (!Pointer::DidReleasedMouse() || !m_BrushObject || !IsPointerOverLevel() || IsObjectLimitReached()) return;
    Vector3 at = m_BrushObject->get_position();
    std::shared_ptr<WeaponObject> last;
    auto place = [&](Vector3 position) {
        SaveableWeaponObject record;
        record.SetPosition(position);
        record.weapon_name = selectedName;
        auto weapon = m_LevelManager->MakeWeapon(record, last);
        if (!weapon) return;
        m_LevelManager->AddNewPlacedLevelWeaponObject(weapon, false);
        last = weapon;
    };
    place(at);
    if (HasMirrorImage()) place(m_MapSpace.GetMirroredPosition(at));
    if (!last) return;
    set_CurrentSelectObject(last->VisibleObject);
    m_OnPlaceAction();
}

// --- Play tests

void LevelCreator::OnPlayTestStarted() {
    ShowBrush(false);
    toolBeforeTest = LevelToolsHandler::get_Instance().get_CurrentToolState();
    m_cameraHandle.FillScreen();
    hiddenMarkers.clear();
    for (const auto* markers : {&m_SpawnPoints, &m_npcObjects})
        for (const Ref<SceneObject>& marker : *markers)
            if (marker->get_activeSelf()) {
                marker->SetActive(false);
                hiddenMarkers.push_back(marker);
            }
}

void LevelCreator::OnPlayTestEnded() {
    LevelToolsHandler::SetNewToolState(toolBeforeTest);
    for (const Ref<SceneObject>& marker : hiddenMarkers) marker->SetActive(true);
    m_cameraHandle.BackToEditorMode();
    GenerateSnapCornersFaces();
}

}  // namespace brawl::LevelEditor
