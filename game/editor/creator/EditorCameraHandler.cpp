#include "game/editor/creator/EditorCameraHandler.h"

#include "engine/render/Camera.h"
#include "engine/render/Window.h"

namespace brawl::LevelEditor {

constexpr float kAspectRatio = 16.0f / 9;

EditorCameraHandler::EditorCameraHandler() = default;

MapSpace EditorCameraHandler::GetVisibleSpace(const Camera& camera, float coordinateFactor) {
    return {camera.ViewportToWorldPoint({0, 0, 0}) * coordinateFactor,
            camera.ViewportToWorldPoint({1, 1, 0}) * coordinateFactor};
}

void EditorCameraHandler::Init(Ref<Camera> camera) {
    m_MainCamera = camera;
    m_cameraObject = camera->get_object();
    CalCameraRect();
    m_startCameraSize = camera->orthographicSize;
    m_cameraStartPosition = m_cameraObject->get_position();
}

/// The panels need a bar at the top and a column on the left. The view gets the largest rectangle with an aspect ratio
/// of 16:9 in the remaining space.
void EditorCameraHandler::CalCameraRect() {
    constexpr float kTopBarHeight = 60, kLeftColumnWidth = 230;  // pixels in a window of 1280 x 720
    float width = static_cast<float>(engine::Window::get_width()),
          height = static_cast<float>(engine::Window::get_height());
    float scale = std::min(width / 1280, height / 720), left = kLeftColumnWidth * scale, top = kTopBarHeight * scale;
    if ((width - left) / (height - top) >= kAspectRatio) {
        float usedWidth = (height - top) * kAspectRatio;
        m_MainCamera->rect = {(left + (width - usedWidth - left) * 0.5f) / width, 0, usedWidth / width,
                              (height - top) / height};
    } else {
        float usedHeight = (width - left) / kAspectRatio;
        m_MainCamera->rect = {left / width, (height - usedHeight - top) * 0.5f / height, (width - left) / width,
                              usedHeight / height};
    }
}

void EditorCameraHandler::SetScaleValue(float maxScale, float minScale, float defalutCameraSize) {
    m_maxScale = maxScale;
    m_minScale = minScale;
    m_startCameraSize = defalutCameraSize;
    m_currentSizePercent = maxScale == minScale ? 0 : Clamp01((1 - minScale) / (maxScale - minScale));
    m_MainCamera->orthographicSize = defalutCameraSize;
}

void EditorCameraHandler::AddTouchScaleChangeAction(Callback<float> action) {
    m_onTouchScaleChange.Add(std::move(action));
}

// --- Zoom

float EditorCameraHandler::get_Zoom() const { return m_currentSizePercent; }

void EditorCameraHandler::SetCameraSizeByOffset(float offset, const Ref<SceneObject>& selected) {
    float percent = Clamp01(m_currentSizePercent + offset);
    if (percent == m_currentSizePercent) return;
    Zoom(percent, selected);
    m_onTouchScaleChange(percent);
}

void EditorCameraHandler::SetCameraSize(float percent, const Ref<SceneObject>& selected) {
    if (percent != m_currentSizePercent) Zoom(percent, selected);
}

void EditorCameraHandler::Zoom(float percent, const Ref<SceneObject>& selected) {
    m_MainCamera->orthographicSize = m_startCameraSize / (m_minScale + (m_maxScale - m_minScale) * percent);
    if (selected && percent > m_currentSizePercent) {
        float remainingPart = (1 - percent) / (1 - m_currentSizePercent);
        m_cameraObject->set_position(Lerp(selected->get_position(), m_cameraObject->get_position(), remainingPart));
    }
    m_currentSizePercent = percent;
    KeepViewInEditorArea();
}

/// Moves the camera back if it shows something outside of the area that is visible at the default size.
void EditorCameraHandler::KeepViewInEditorArea() {
    float maxY = std::max(m_startCameraSize - m_MainCamera->orthographicSize, 0.0f);
    float maxZ = maxY * kAspectRatio;
    Vector3 offset = m_cameraObject->get_position() - m_cameraStartPosition;
    m_cameraObject->set_position(m_cameraStartPosition +
                                 Vector3(0, Clamp(offset.y, -maxY, maxY), Clamp(offset.z, -maxZ, maxZ)));
}

// --- Moving the view

void EditorCameraHandler::CheckMovePosition(Vector3 mouseOffset) {
    if (mouseOffset == Vector3::zero) return;
    float viewHeight = m_MainCamera->rect.height * static_cast<float>(engine::Window::get_height());  // in pixels
    float unitsPerPixel = 2 * m_MainCamera->orthographicSize / viewHeight;
    m_cameraObject->set_position(m_cameraObject->get_position() +
                                 Vector3(0, -mouseOffset.y, mouseOffset.x) * unitsPerPixel);
    KeepViewInEditorArea();
}

// --- Play tests

void EditorCameraHandler::FillScreen() {
    float width = static_cast<float>(engine::Window::get_width()),
          height = static_cast<float>(engine::Window::get_height());
    float aspect = std::max(width, height) / std::min(width, height);
    m_MainCamera->rect = {0, 0, 1, 1};
    m_MainCamera->orthographicSize = m_startCameraSize * std::max(kAspectRatio / aspect, 1.0f);
    m_cameraObject->set_position(m_cameraStartPosition);
}

void EditorCameraHandler::BackToEditorMode() {
    CalCameraRect();
    m_MainCamera->orthographicSize = m_startCameraSize;
    m_cameraObject->set_position(m_cameraStartPosition);
}

}  // namespace brawl::LevelEditor
