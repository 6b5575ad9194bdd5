#pragma once
#include <optional>

#include "game/editor/creator/EditorCameraHandler.h"
#include "game/editor/creator/LevelToolsHandler.h"
#include "game/editor/creator/Snapping.h"
#include "game/editor/level/LevelManager.h"

namespace brawl::LevelEditor {

/// Lets the player edit a level with the pointer. A preview of the selected item, which is called the brush, follows
/// the pointer. A click places the item. Dragging moves an object, or draws a rectangle of ground.
class SCRIPT LevelCreator : public Component {
public:
    SCRIPT static Ref<LevelCreator> get_Instance();

    SCRIPT int m_girdSize = 1;
    SCRIPT Color m_gridColor;
    SCRIPT float m_gridDepth = 20;
    SCRIPT Ref<Camera> m_MainCamera;
    Ref<SceneObject> m_DragWindow;  ///< preview of the ground that the player draws: a box of 1 x 1 x 1 units

    void Created() override;
    void Start() override;
    void Update() override;
    void ApplicationQuitting() override;
    void Destroyed() override;
    SCRIPT void Destruct();

    // --- Callbacks for scripts
    SCRIPT void AddOnDragAction(Callback<> action);
    SCRIPT void AddOnPlaceAction(Callback<> action);
    SCRIPT void AddOnRemoveAction(Callback<> action);
    SCRIPT void AddOnToggleChangedAction(Callback<> action);
    SCRIPT void AddSelectMoveStartAction(Callback<> action);
    SCRIPT void AddSelectObjectAction(Callback<Ref<SceneObject>> action);
    SCRIPT void SetHoldingPlaceItemFunc(std::function<bool(std::string)> mayPlaceWhileHeld);
    SCRIPT void SetIsMaxCreateCount(std::function<bool(std::string)> isLimitReached);

    // --- View
    SCRIPT static float GetTouchDistance();  ///< distance between two fingers in pixels
    SCRIPT float get_startCameraSize();
    /// Sets the largest and smallest magnification, and the orthographic size of the camera without magnification. To
    /// zoom through the whole range, players change the distance between two fingers by `scaleFactor` pixels. If
    /// `scaleFactor` is less than 1, half of the window's width is used.
    SCRIPT void SetScaleValue(float maxScale, float minScale, float defalutCameraSize, float scaleFactor);
    SCRIPT float get_CameraZoom();  ///< from 0 (farthest) to 1 (closest)
    /// Sets the zoom. Does nothing while the pointer is over the map, for example if it has slipped off a zoom button.
    SCRIPT void SetCameraSize(float precent);
    SCRIPT bool IsUsingGrid();
    SCRIPT void SetGridUsing(bool active);

    // --- Placing
    SCRIPT static int GenerateNewSeed();
    SCRIPT void SetSelectedGameObjectFromUI(const std::string& objectName, bool is_weapon);
    SCRIPT void DeleteBrush();
    /// Shows or hides the preview of the selected item until the end of this frame. Normally, the preview is visible
    /// whenever a click would place the item.
    void ShowBrush(bool isVisible);
    /// Returns whether a preview of the selected item is visible, but can't be placed because it touches another
    /// object.
    SCRIPT bool get_IsBlocked() const;
    /// Draws a box around the preview of the selected item for one frame, for debugging. The box is red if the preview
    /// touches another object.
    SCRIPT void DrawBrushOutline() const;
    SCRIPT void OnPlayTestStarted();
    SCRIPT void OnPlayTestEnded();

    // --- Snapping and mirroring, see LevelCreatorSnapping.cpp
    /// Must be called after objects were added, changed or removed. Then the positions to which objects snap are
    /// calculated again when they are needed.
    SCRIPT void GenerateSnapCornersFaces();
    SCRIPT void OnMirrorStateChanged();
    SCRIPT void OnSnapStateChanged();

    // --- Selecting, see LevelCreatorSelecting.cpp
    SCRIPT Ref<SceneObject> get_CurrentSelectObject();
    SCRIPT void set_CurrentSelectObject(Ref<SceneObject> to);
    SCRIPT void DeleteSelectObject();
    SCRIPT void RemoveCurrentSelectedObject();

    // --- Drawing ground, see LevelCreatorDragging.cpp
    SCRIPT void OnToolChanged(LevelToolsHandler::ToolState oldTool);

    // --- Only for external scripts and patches
    SCRIPT void AddOnMoveAction(Callback<> action);
    SCRIPT void AddOnMoveEndAction(Callback<> action);
    SCRIPT void AddObjectIsMaxCreateAction(Callback<std::string> action);
    SCRIPT void AddTouchScaleChangeAction(Callback<float> action);
    SCRIPT void SetFrameLineActive(bool active);
    SCRIPT float GetEditSpaceLeft();
    SCRIPT float GetEditSpaceRight();
    SCRIPT float GetEditSpaceTop();
    SCRIPT float GetEditSpaceBottom();
    SCRIPT void OnWeaponBrushChanged();  ///< does nothing
    SCRIPT void SelectSpawn(int index);
    SCRIPT void SelectNpc(const std::string& name);

private:
    using ObjectType = LevelOperationHandler::ObjectType;

    /// Returns whether the pointer is over the view of the level and not over a panel.
    bool IsPointerOverLevel() const;
    void MoveBrushToPointer();
    void UpdatePinchState();
    void MoveCameraByGestures();
    void FitGridAndFrameToView();

    void CreateBrush();
    void PlaceObject();
    void PlaceWeapon();
    bool IsObjectLimitReached();
    bool IsBrushOverlaping() const;
    /// Returns half the size of the area that must be free when the player places the selected item.
    Vector3 get_BrushCollisionExtent() const;
    Vector3 get_BrushExtent() const;
    /// Returns the distance from the brush's position to the center of its collider. For example, the position of a
    /// mushroom is at its bottom.
    Vector3 get_BrushCenterOffset() const;
    /// Adds an object to the level and selects it. If `addMirrorImage` is true, also adds its mirror image, and selects
    /// the mirror image instead.
    void AddToLevel(SaveableLevelObject record, bool addMirrorImage);

    float GetDepthInGrass(Vector3 position) const;
    bool IsSnappingOrUsingGrid();
    Vector3 GetSnappedPosition(Vector3 start);
    /// Returns the closest position to which one of these corners can snap, if any.
    std::optional<SnapPosition> FindSnapPosition(const std::vector<Vector2>& corners);
    bool HasMirrorImage() const;
    const SnapGeometry& GetSnapGeometry();

    struct PickedObject {
        Ref<SceneObject> object;
        ObjectType kind;
        int hashCode;  // identifies the object in the undo history
    };
    bool IsGround(const PickedObject& object) const;
    std::optional<PickedObject> FindObjectAt(Vector3 position) const;
    /// Returns the object that the player would move by dragging now, if any. While an item is selected for placing,
    /// ground can't be moved, so that the player can build on it.
    std::optional<PickedObject> FindMovableObjectAtPointer() const;
    /// If there is an object at the pointer, selects it, lets the player move it, and returns true.
    bool DidhitSpawnPoint();
    Routine BeginMoveSpawnPoint(PickedObject picked);
    void DeleteObject();
    void RemoveSelectObject(Ref<SceneObject> object);

    struct DrawnGround {
        Vector3 begin, end;  // two opposite corners
        bool hasMirrorImage;
    };
    void DrawGroundWithPointer();
    void BeginDrawingGround();
    Vector3 AlignDrawnGround(const std::vector<Vector3>& corners);
    DrawnGround GetDrawnGround();
    void ResizeGroundPreview();
    void FinishDrawingGround();

    CallbackList<> m_OnMoveAction, m_OnMoveEndAction, m_OnDragAction, m_OnPlaceAction, m_OnRemoveAction,
        m_OnToggleChangedAction, m_OnSelectMoveStartAction;
    CallbackList<std::string> m_OnObjectIsMaxCreateAction;
    CallbackList<Ref<SceneObject>> m_OnSelectObjectAction;
    // Functions of the scripts. The first one returns whether the player can place several of these items without
    // releasing the button. The second one returns whether the level already contains the maximum number.
    std::function<bool(std::string)> IsHoldingPlaceItem, IsMaxCreateCount;

    static Ref<LevelCreator> instance;
    Ref<LevelManager> m_LevelManager;
    std::vector<Ref<SceneObject>> m_SpawnPoints, m_npcObjects;
    EditorCameraHandler m_cameraHandle;
    MapSpace m_MapSpace{{}, {}};
    std::optional<MapGrid> m_MapGrid;
    std::optional<MapFrame> m_mapFrame;
    float startCameraSize = 0, m_touchScaleFactor = 100, m_lastScaleDistance = 0;
    Vector2 m_lastMousePos;
    bool isPinching = false;

    std::string selectedName;  // catalogue name of the item that the player places
    Ref<SceneObject> m_BrushObject, m_MirrorBrushObject;
    Vector3 brushSize, brushCenter;  // size and center of the brush's collider without its rotation
    Vector3 m_MousePosition;
    // Pointer position where an object was last placed. Empty if none was placed since the button was pressed.
    std::optional<Vector3> lastPlacePosition;

    SnapGeometry snapGeometry;
    bool isSnapGeometryOutdated = true;
    std::optional<SnapPosition> m_CurrentSnapPosition;  // empty while the brush is at the pointer

    Ref<SceneObject> m_currentSelectObject;
    bool select_spawn_flag = false;                                // the next click doesn't end the selection
    Routine movement;                                              // runs while the player moves an object
    std::vector<std::pair<Ref<SceneObject>, int>> originalLayers;  // original layers of the selected objects

    // Other parts of the preview of drawn ground: the mirror image, and the grass on top of both.
    Ref<SceneObject> m_DragWindowMirror, m_DragGroundObject, m_DragGroundObjectMirror;
    std::optional<Vector3> m_BeginDragPosition;   // empty if the player isn't drawing ground
    std::vector<Ref<SceneObject>> hiddenMarkers;  // hidden during a play test
    LevelToolsHandler::ToolState toolBeforeTest = LevelToolsHandler::ToolState::None;
};

}  // namespace brawl::LevelEditor
