/*
 * Describes the rectangle of the edited map, aligns points to its grid, draws its outline and
 * animates its size. MapGrid and MapFrame hold their own copies of a MapSpace, so later changes to
 * the original don't reach them: the grid needs ResetSpace, and the outline needs SetPositions.
 * For the size, Update turns input into a target, and FixedStep moves the displayed size towards
 * it.
 */
#include "game/editor/creator/MapSpace.h"

#include "engine/canvas/EventSystem.h"
#include "engine/input/Input.h"
#include "engine/render/LineRenderer.h"
#include "engine/render/Renderer.h"
#include "game/editor/creator/WorkshopStateHandler.h"

namespace brawl::LevelEditor {

// --- MapSpace

MapSpace::MapSpace(Vector3 botLeft, Vector3 topright) { ResetSpace(botLeft, topright); }

// The middle is derived from both corners, so it must be updated together with them. The x
// coordinates are dropped.
void MapSpace::ResetSpace(Vector3 botLeft, Vector3 topright) {
    m_BotLeft = {0, botLeft.y, botLeft.z};
    m_TopRight = {0, topright.y, topright.z};
    m_Middle = (botLeft.z + topright.z) * 0.5f;
}

float MapSpace::get_Left() const { return m_BotLeft.z; }
float MapSpace::get_Right() const { return m_TopRight.z; }
float MapSpace::get_Top() const { return m_TopRight.y; }
float MapSpace::get_Bottom() const { return m_BotLeft.y; }
// Left minus right is positive because z increases to the left.
float MapSpace::get_Width() const { return get_Left() - get_Right(); }
float MapSpace::get_Height() const { return get_Top() - get_Bottom(); }

std::vector<Vector3> MapSpace::GetCornPositions(float x) const {
    float left = get_Left(), right = get_Right(), top = get_Top(), bottom = get_Bottom();
    return {{x, bottom, left}, {x, bottom, right}, {x, top, right}, {x, top, left}, {x, bottom, left}};
}

// With the middle at z = 1, a position at z = 4 is mirrored to 2 * 1 - 4 = -2. Mirroring twice
// returns the original position.
Vector3 MapSpace::GetMirroredPosition(Vector3 pos) const { return {pos.x, pos.y, 2 * m_Middle - pos.z}; }
// A position exactly on the mirror line counts as being on the left side, where z is larger.
bool MapSpace::IsOnDifferentSides(Vector3 start, Vector3 end) const {
    return (end.z < m_Middle) != (start.z < m_Middle);
}
// The result is signed: positive to the right of the mirror line, negative to the left.
float MapSpace::GetDistanceToMiddle(Vector3 start) const { return m_Middle - start.z; }

// --- MapGrid

MapGrid::MapGrid(const MapSpace& space, float girdSize) : m_Space(space), m_grideSize(girdSize) {}
void MapGrid::ResetSpace(const MapSpace& space) { m_Space = space; }

Vector2 MapGrid::GetClosestPoint(Vector2 point) const {
    auto align = [&](float value, float start) {
        // Counts whole cells from the start edge. With start 10, cell size 1.5 and value 6.2, the
        // quotient -2.53 rounds to -3, which gives 5.5. The result isn't limited to the rectangle.
        return start + std::round((value - start) / m_grideSize) * m_grideSize;
    };
    return {align(point.x, m_Space.get_Left()), align(point.y, m_Space.get_Top())};
}

bool MapGrid::get_UsingGrid() const { return _usingGrid; }
void MapGrid::Show() { _usingGrid = true; }
void MapGrid::Hide() { _usingGrid = false; }
void MapGrid::AddOnSnapChangedAction(Callback<> action) { m_OnChangedAction.Add(std::move(action)); }

void MapGrid::DrawLine(Color color, float depth) {
    if (!_usingGrid) return;
    // Goes one cell beyond the right edge, so that the grid covers the whole width even if it
    // isn't a multiple of the cell size. From 10 to -10 with cells of 3, the last line is at -11.
    // The cell size must be positive, or the loop wouldn't end.
    for (float z = m_Space.get_Left(); z > m_Space.get_Right() - m_grideSize; z -= m_grideSize)
        engine::Renderer::DrawLine({depth, m_Space.get_Top(), z}, {depth, m_Space.get_Bottom(), z}, color);
    for (float y = m_Space.get_Top(); y > m_Space.get_Bottom() - m_grideSize; y -= m_grideSize)
        engine::Renderer::DrawLine({depth, y, m_Space.get_Left()}, {depth, y, m_Space.get_Right()}, color);
}

// --- MapFrame

MapFrame::MapFrame(const MapSpace& space) : m_space(space) { SetPositions(space.GetCornPositions(0)); }

void MapFrame::SetPositions(const std::vector<Vector3>& points) {
    // The scene object is created on first use, and again after Destroy has reset the reference.
    if (!m_renderObject) {
        m_renderObject = Scene::New("MapFrame");
        m_lineRenderer = m_renderObject->AddComponent<LineRenderer>();
        m_lineRenderer->width = 0.2f;
    }
    m_lineRenderer->points = points;
}

void MapFrame::SetActive(bool isActive) {
    if (m_renderObject) m_renderObject->SetActive(isActive);
}

void MapFrame::Destroy() {
    if (m_renderObject) Scene::Destroy(m_renderObject);
    m_renderObject = nullptr;
}

// --- MapSizeHandler

Ref<MapSizeHandler> MapSizeHandler::instance;

Ref<MapSizeHandler> MapSizeHandler::get_Instance() { return instance; }
void MapSizeHandler::Created() { instance = this; }

void MapSizeHandler::Update() {
    constexpr float kMinSize = 6, kMaxSize = 17, kWheelFactor = 0.1f;
    bool isPlayTesting = WorkshopStateHandler::get_IsPlayTestingMode();
    // Set before the early return, because FixedStep also needs it during a play test.
    extraSize = isPlayTesting ? 0.5f : 0;
    if (isPlayTesting || engine::EventSystem::get_isDebuggerOpen()) return;
    Ref<engine::EventSystem> canvasEvents = engine::EventSystem::get_current();
    bool isTyping = bool(canvasEvents->get_selectedTextField());
    // Without the check for typing, an "h" in a text field would switch the spring effect.
    if (engine::Input::WasPressed(engine::Key::H) && !isTyping) hard = !hard;
    bool isScrollingList = canvasEvents->get_isPointerOverInterface();  // the wheel scrolls a list
    float wheel = isScrollingList ? 0 : engine::Input::get_wheel().y * kWheelFactor;
    // One wheel unit becomes 0.1 and changes the target by 1, for example from 10 to 9. The
    // velocity also gets a small push in the same direction.
    mapSize = Clamp(mapSize - wheel * 10, kMinSize, kMaxSize);
    mapSizeVelocity -= wheel;
}

void MapSizeHandler::FixedStep() {
    // With size 10, target 9 and velocity -0.1, the new velocity is (-0.1 - 0.3) * 0.6 = -0.24, so
    // the frame shrinks to 9.76. A drag below 1 lets the swinging fade out.
    mapSizeVelocity = (mapSizeVelocity + (mapSize + extraSize - currentMapSize) * spring) * drag;
    currentMapSize = hard ? mapSize : currentMapSize + mapSizeVelocity;
    if (mapSizeFrame) mapSizeFrame->set_localScale(Vector3::one * currentMapSize);
}

}  // namespace brawl::LevelEditor
