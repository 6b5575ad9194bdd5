/*
 * Turns and resizes one scene object and passes each change to the level manager, which records it
 * for undo. Initialized has to run first: it stores the scale against which all size multiples are
 * measured, and fetches the level manager. The axis fields choose which component of the angles or
 * scale a call works on. Reading and setting an angle both go through GetLocalAngles, so a value
 * that was read can be changed and set again without a jump in the other two components.
 */
#include "game/editor/level/LevelTransformController.h"

#include <cmath>

#include "game/editor/level/LevelManager.h"

namespace brawl::LevelEditor {

using Axis = LevelTransformController::Axis;

// Returns a reference into the given vector, so that callers can assign to the component. The
// public functions receive `origin` by value, so they change only their own copy.
static float& SelectAxis(Vector3& vector, Axis axis) {
    return axis == Axis::kX ? vector.x : axis == Axis::kY ? vector.y : vector.z;
}

Vector3 LevelTransformController::get_originEuler() { return originEuler; }
Vector3 LevelTransformController::get_originScale() { return originScale; }

void LevelTransformController::Initialized() {
    originEuler = get_object()->get_localEulerAngles();
    originScale = get_object()->get_localScale();
    m_LevelManager = LevelManager::get_Instance();
    // The original scale was stored above, before the depth changes. A depth of 0 or less keeps
    // the template's depth.
    if (m_targetDeep <= 0) return;
    get_object()->set_localScale(SetAxisVectorValue(originScale, m_deepAxis, m_targetDeep));
}

// --- Parts of vectors

Vector3 LevelTransformController::SetAxisVectorValue(Vector3 origin, Axis axis, float axisValue) {
    SelectAxis(origin, axis) = axisValue;
    return origin;
}
Vector3 LevelTransformController::AddAxisVectorValue(Vector3 origin, Axis axis, float addValue) {
    SelectAxis(origin, axis) += addValue;
    return origin;
}
Vector3 LevelTransformController::SetAxisScaleVector(Vector3 origin, Axis axis, float scale) {
    SelectAxis(origin, axis) *= scale;
    return origin;
}
float LevelTransformController::AddAxisRotateAngle(Vector3 origin, Axis axis, float addValue) {
    return SelectAxis(origin, axis) + addValue;
}
float LevelTransformController::GetScaleMultipleValue(Vector3 origin, Axis axis) {
    Vector3 now = get_object()->get_localScale();
    // A current scale of 3 and an original scale of 2 give 1.5. The chosen component of `origin`
    // must not be 0.
    return SelectAxis(now, axis) / SelectAxis(origin, axis);
}

// --- Rotating

/// Returns the local angles of an object in a form that allows to change one of them alone. After a rotation by 120
/// degrees about the x axis, the object itself returns (60, 180, 180), but this function returns (120, 0, 0).
static Vector3 GetLocalAngles(const SceneObject& object) {
    // The same rotation can be written as (x, y, z) or (180 - x, y + 180, z + 180). If y and z are
    // both near 180, the second form is used. For (300, 180, 180), 540 - 300 = 240, so the result
    // is (240, 0, 0).
    Vector3 angles = object.get_localEulerAngles();
    bool isFlipped = std::abs(angles.y - 180) < 90 && std::abs(angles.z - 180) < 90;
    return isFlipped ? Vector3(std::fmod(540 - angles.x, 360.0f), angles.y - 180, angles.z - 180) : angles;
}

float LevelTransformController::GetAngle() {
    return AddAxisRotateAngle(GetLocalAngles(*get_object()), m_rotateAxis, 0);
}

void LevelTransformController::SetAngle(float angle) {
    get_object()->set_eulerAngles(SetAxisVectorValue(GetLocalAngles(*get_object()), m_rotateAxis, angle));
    AddRotationToUndoHistory();
}

void LevelTransformController::AddAngle(float addAngle) {
    // Turns about x and y are reversed: an `addAngle` of 10 gives (-10, 0, 0) for the x axis, but
    // (0, 0, 10) for the z axis.
    float turn = m_rotateAxis == Axis::kZ ? addAngle : -addAngle;
    get_object()->Rotate(AddAxisVectorValue({}, m_rotateAxis, turn));
    AddRotationToUndoHistory();
}

void LevelTransformController::AddRotationToUndoHistory() {
    // Before Initialized has run, the reference is null. The object still turns, but nothing is
    // recorded.
    if (m_LevelManager) m_LevelManager->AddRotateObjectCommand(get_object());
}

// --- Resizing

float LevelTransformController::GetWidthScaleMultiple() { return GetScaleMultipleValue(originScale, m_widthAxis); }
float LevelTransformController::GetHeightScaleMultiple() { return GetScaleMultipleValue(originScale, m_heightAxis); }

void LevelTransformController::ApplyScale(float w, float h) {
    // Both factors apply to the original scale, not the current one, so repeated calls don't add
    // up. With an original width of 2, a factor of 1.5 gives 3 every time.
    get_object()->set_localScale(SetAxisScaleVector(SetAxisScaleVector(originScale, m_widthAxis, w), m_heightAxis, h));
    if (m_LevelManager) m_LevelManager->AddScaleObjectCommand(get_object());
}

void LevelTransformController::SetScaleMultiple(float w, float h) { ApplyScale(w, h); }

void LevelTransformController::AddScaleMultiple(float addW, float addH) {
    ApplyScale(GetWidthScaleMultiple() + addW, GetHeightScaleMultiple() + addH);
}

bool LevelTransformController::AddScaleMultiple(float addW, float addH, float min, float max) {
    float w = GetWidthScaleMultiple() + addW, h = GetHeightScaleMultiple() + addH;
    // Both results are checked before the object changes, so a height that is out of range also
    // stops the width. The limits themselves are allowed.
    if (w < min || w > max || h < min || h > max) return false;
    ApplyScale(w, h);
    return true;
}

}  // namespace brawl::LevelEditor
