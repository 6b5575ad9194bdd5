#pragma once
#include "game/Engine.h"

namespace brawl::LevelEditor {

/// A rectangle in the play plane, which consists of the y and z axes. A vertical mirror line divides it in the middle.
/// On the screen, z increases to the left.
class SCRIPT MapSpace {
public:
    MapSpace(Vector3 botLeft, Vector3 topright);
    void ResetSpace(Vector3 botLeft, Vector3 topright);

    float get_Left() const;
    float get_Right() const;
    float get_Top() const;
    float get_Bottom() const;
    float get_Width() const;
    float get_Height() const;

    /// Returns the four corners, followed by the first one again, so that a line through all points is closed.
    std::vector<Vector3> GetCornPositions(float x) const;
    Vector3 GetMirroredPosition(Vector3 pos) const;
    bool IsOnDifferentSides(Vector3 start, Vector3 end) const;
    float GetDistanceToMiddle(Vector3 start) const;

    float m_Middle = 0;  ///< z of the mirror line

private:
    Vector3 m_BotLeft, m_TopRight;
};

/// Draws the grid of the level editor, and provides the grid points for snapping.
class MapGrid {
public:
    MapGrid(const MapSpace& space, float girdSize);
    void ResetSpace(const MapSpace& space);
    bool get_UsingGrid() const;
    void Show();
    void Hide();
    void AddOnSnapChangedAction(Callback<> action);  ///< the callbacks are never called
    /// Draws the grid for one frame if it is enabled.
    void DrawLine(Color color, float depth);
    Vector2 GetClosestPoint(Vector2 point) const;  ///< returns the grid point that is closest to (z, y)

private:
    bool _usingGrid = false;
    MapSpace m_Space;
    float m_grideSize;
    CallbackList<> m_OnChangedAction;
};

/// Draws a line around a rectangle.
class MapFrame {
public:
    explicit MapFrame(const MapSpace& space);
    void SetPositions(const std::vector<Vector3>& points);
    void SetActive(bool isActive);
    void Destroy();

    MapSpace m_space;

private:
    Ref<SceneObject> m_renderObject;
    Ref<LineRenderer> m_lineRenderer;
};

/// Stores the size of the edited map. The player changes it with the mouse wheel, and a frame in the scene shows it.
/// The frame reaches its new size with a spring effect.
class SCRIPT MapSizeHandler : public Component {
public:
    SCRIPT static Ref<MapSizeHandler> get_Instance();

    SCRIPT float mapSize = 10;
    Ref<SceneObject> mapSizeFrame;  ///< is scaled to the size of the map
    float drag = 0.6f, spring = 0.3f;
    bool hard = false;  ///< true: no spring effect

    void Created() override;
    void Update() override;
    void FixedStep() override;

private:
    static Ref<MapSizeHandler> instance;
    // Size of the frame and its change per fixed step. During a play test, the frame is larger by `extraSize`.
    float currentMapSize = 10, mapSizeVelocity = 0, extraSize = 0;
};

}  // namespace brawl::LevelEditor
