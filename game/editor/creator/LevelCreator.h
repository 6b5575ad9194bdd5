#pragma once
#include <optional>

#include "game/editor/creator/EditorCameraHandler.h"
#include "game/editor/creator/LevelToolsHandler.h"
#include "game/editor/creator/Snapping.h"
#include "game/editor/level/LevelManager.h"

namespace brawl::LevelEditor {

/// Turns the pointer into changes of the level. The chosen item follows it as a brush; a click places a copy, a drag
/// moves what lies there, and ground is drawn as a rectangle.
class SCRIPT LevelCreator : public Component {
public:
    SCRIPT static Ref<LevelCreator> get_Instance();

    SCRIPT int m_girdSize = 1;
    SCRIPT Color m_gridColor;
    SCRIPT float m_gridDepth = 20;
    SCRIPT Ref<Camera> m_MainCamera;
    Ref<SceneObject> m_DragWindow;  ///< a box of one unit, shown while ground is drawn

    void Created() override;
    void Start() override;
    void Update() override;
    void ApplicationQuitting() override;
    void Destroyed() override;
    SCRIPT void Destruct();

    // --- What scripts hear of, and are asked
    SCRIPT void AddOnMoveAction(Callback<> action);
    SCRIPT void AddOnMoveEndAction(Callback<> action);
    SCRIPT void AddOnDragAction(Callback<> action);
    SCRIPT void AddOnPlaceAction(Callback<> action);
    SCRIPT void AddOnRemoveAction(Callback<> action);
    SCRIPT void AddOnToggleChangedAction(Callback<> action);
    SCRIPT void AddSelectMoveStartAction(Callback<> action);
    SCRIPT void AddObjectIsMaxCreateAction(Callback<std::string> action);
    SCRIPT void AddSelectObjectAction(Callback<Ref<SceneObject>> action);
    SCRIPT void AddTouchScaleChangeAction(Callback<float> action);
    SCRIPT void SetHoldingPlaceItemFunc(std::function<bool(std::string)> mayPlaceWhileHeld);
    SCRIPT void SetIsMaxCreateCount(std::function<bool(std::string)> refuses);

    // --- View
    SCRIPT static float GetTouchDistance();  ///< pixels between two fingers
    SCRIPT float get_startCameraSize();
    SCRIPT void SetScaleValue(float maxScale, float minScale, float defalutCameraSize, float scaleFactor);
    SCRIPT void SetCameraSize(float precent);
    SCRIPT bool IsUsingGrid();
    SCRIPT void SetGridUsing(bool active);
    SCRIPT void SetFrameLineActive(bool active);
    SCRIPT float GetEditSpaceLeft();
    SCRIPT float GetEditSpaceRight();
    SCRIPT float GetEditSpaceTop();
    SCRIPT float GetEditSpaceBottom();

    // --- Placing
    SCRIPT static int GenerateNewSeed();
    SCRIPT void SetSelectedGameObjectFromUI(const std::string& objectName, bool is_weapon);
    SCRIPT void DeleteBrush();
    /// Until the next frame, in which it is seen wherever a press would place it.
    void ShowBrush(bool seen);
    /// The brush is seen, but can't be placed there: it touches another thing.
    SCRIPT bool get_IsBlocked() const;
    /// Shows for one frame where the brush looks for others: red when it touches one, and can't be placed.
    SCRIPT void DrawBrushBox() const;
    SCRIPT void OnWeaponBrushChanged();  ///< for scripts to tell; nothing depends on it
    SCRIPT void OnPlayTestStarted();
    SCRIPT void OnPlayTestEnded();

    // --- Snapping and mirroring, see LevelCreatorSnapping.cpp
    /// Things came, went or changed.
    SCRIPT void GenerateSnapCornersFaces();
    SCRIPT void OnMirrorStateChanged();
    SCRIPT void OnSnapStateChanged();

    // --- Selecting, see LevelCreatorSelecting.cpp
    SCRIPT Ref<SceneObject> get_CurrentSelectObject();
    SCRIPT void set_CurrentSelectObject(Ref<SceneObject> to);
    SCRIPT void DeleteSelectObject();
    SCRIPT void SelectSpawn(int index);
    SCRIPT void SelectNpc(const std::string& name);
    SCRIPT void RemoveCurrentSelectedObject();

    // --- Drawing ground, see LevelCreatorDragging.cpp
    SCRIPT void OnToolChanged(LevelToolsHandler::ToolState state);

private:
    using ObjectType = LevelOperationHandler::ObjectType;

    /// The pointer is in the part of the screen that shows the level, and no panel is in between.
    bool IsInside() const;
    void UpdatePointer();
    void NoticePinch();
    void UpdateCameraGestures();
    void ResetSpaces();

    void MakeBrush();
    void PlaceObject();
    void PlaceWeapon();
    bool IsRefused();
    bool IsBrushOverlaping() const;
    /// Half the size in which the brush may touch nobody.
    Vector3 get_BrushReach() const;
    Vector3 get_BrushExtent() const;
    /// For good, with its mirror image behind it.
    void Place(SaveableLevelObject record, bool mirrored);

    float get_WayOutOfGrass() const;
    bool HandleSnapping();
    void BeginSnap(const SnapPosition& snap);
    void EndSnap();
    std::vector<Vector2> GetProbes() const;
    std::optional<SnapGeometry::Found> SearchSnap(const std::vector<Vector2>& probes);
    Vector3 GetMirroredPosition(Vector3 of);
    void MoveBrush(Vector3 to);
    const SnapGeometry& get_Snaps();

    struct Pressed {
        Ref<SceneObject> object;
        ObjectType kind;
    };
    bool IsGround(const Pressed& thing) const;
    std::optional<Pressed> FindPressed() const;
    /// What a press would take hold of. While something is in hand, ground is there to build on.
    std::optional<Pressed> FindGrip() const;
    bool DidhitSpawnPoint();
    Routine BeginMoveSpawnPoint(Pressed thing);
    void DeleteObject();
    void RemoveSelectObject(Ref<SceneObject> object);

    void UpdateDragTool();
    void BeginDrag();
    void UpdateDrag();
    void EndDrag();

    CallbackList<> m_OnMoveAction, m_OnMoveEndAction, m_OnDragAction, m_OnPlaceAction, m_OnRemoveAction,
        m_OnToggleChangedAction, m_OnSelectMoveStartAction;
    CallbackList<std::string> m_OnObjectIsMaxCreateAction;
    CallbackList<Ref<SceneObject>> m_OnSelectObjectAction;
    std::function<bool(std::string)> IsHoldingPlaceItem, IsMaxCreateCount;

    Ref<LevelManager> m_LevelManager;
    std::vector<Ref<SceneObject>> m_SpawnPoints, m_npcObjects;
    EditorCameraHandler m_cameraHandle;
    MapSpace m_MapSpace{{}, {}};
    std::optional<MapGrid> m_MapGrid;
    std::optional<MapFrame> m_mapFrame;
    float startCameraSize = 0, m_touchScaleFactor = 100, m_lastScaleDistance = 0;
    Vector2 m_lastMousePos;
    bool isPinching = false;

    std::string selectedName;  // the item of the catalogue in hand
    Ref<SceneObject> m_BrushObject, m_MirrorBrushObject;
    Vector3 brushSize;  // of what is touched of it, before it is turned
    Vector3 m_MousePosition;

    SnapGeometry snaps;
    bool snapsAreOld = true, m_IsSnapping = false;
    SnapPosition m_CurrentSnapPosition;

    Ref<SceneObject> m_currentSelectObject;
    bool select_spawn_flag = false, is_move_object = false;
    std::vector<std::pair<Ref<SceneObject>, int>> layers;  // of what is selected, to be put back

    Ref<SceneObject> m_DragWindowMirror, m_DragGroundObject, m_DragGroundObjectMirror;
    Vector3 m_BeginDragPosition, m_EndDragPosition;
    bool m_IsDragging = false;
    std::vector<Ref<SceneObject>> hiddenMarkers;  // during a test
    LevelToolsHandler::ToolState toolBefore = LevelToolsHandler::ToolState::None;
};

}  // namespace brawl::LevelEditor
