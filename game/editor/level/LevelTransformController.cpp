#include "game/editor/level/LevelTransformController.h"

#include "game/editor/level/LevelManager.h"

namespace brawl::LevelEditor {

using Axis = LevelTransformController::Axis;

static float& Part(Vector3& of, Axis axis) { return axis == Axis::kX ? of.x : axis == Axis::kY ? of.y : of.z; }

Vector3 LevelTransformController::get_originEuler() { return originEuler; }
Vector3 LevelTransformController::get_originScale() { return originScale; }

void LevelTransformController::Initialized() {
    originEuler = get_object()->get_localEulerAngles();
    originScale = get_object()->get_localScale();
    m_LevelManager = LevelManager::get_Instance();
    if (m_targetDeep <= 0) return;
    Vector3 scale = originScale;
    Part(scale, m_deepAxis) = m_targetDeep;
    get_object()->set_localScale(scale);
}

// --- Turning

float LevelTransformController::GetAngle() {
    Vector3 angles = get_object()->get_localEulerAngles();
    return Part(angles, m_rotateAxis);
}

void LevelTransformController::SetAngle(float angle) {
    Vector3 angles = get_object()->get_localEulerAngles();
    Part(angles, m_rotateAxis) = angle;
    get_object()->set_eulerAngles(angles);
    Turned();
}

void LevelTransformController::AddAngle(float addAngle) {
    Vector3 turn;
    Part(turn, m_rotateAxis) = m_rotateAxis == Axis::kZ ? addAngle : -addAngle;
    get_object()->Rotate(turn);
    Turned();
}

void LevelTransformController::Turned() {
    if (m_LevelManager) m_LevelManager->AddRotateObjectCommand(get_object());
}

// --- Stretching

float LevelTransformController::GetWidthScaleMultiple() {
    Vector3 now = get_object()->get_localScale(), origin = originScale;
    return Part(now, m_widthAxis) / Part(origin, m_widthAxis);
}

float LevelTransformController::GetHeightScaleMultiple() {
    Vector3 now = get_object()->get_localScale(), origin = originScale;
    return Part(now, m_heightAxis) / Part(origin, m_heightAxis);
}

void LevelTransformController::Apply(float w, float h) {
    Vector3 scale = originScale;
    Part(scale, m_widthAxis) *= w;
    Part(scale, m_heightAxis) *= h;
    get_object()->set_localScale(scale);
    if (m_LevelManager) m_LevelManager->AddScaleObjectCommand(get_object());
}

void LevelTransformController::SetScaleMultiple(float w, float h) { Apply(w, h); }

void LevelTransformController::AddScaleMultiple(float addW, float addH) {
    Apply(GetWidthScaleMultiple() + addW, GetHeightScaleMultiple() + addH);
}

bool LevelTransformController::AddScaleMultiple(float addW, float addH, float min, float max) {
    float w = GetWidthScaleMultiple() + addW, h = GetHeightScaleMultiple() + addH;
    if (w < min || w > max || h < min || h > max) return false;
    Apply(w, h);
    return true;
}

}  // namespace brawl::LevelEditor
