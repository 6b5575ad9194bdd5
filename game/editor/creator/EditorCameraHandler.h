#pragma once
#include "game/editor/creator/MapSpace.h"

namespace brawl::LevelEditor {

/// Controls the camera of the level editor. While a level is edited, the panels have space at the top and on the left,
/// and the player can zoom and move the view. During a play test, the view fills the whole window.
class EditorCameraHandler {
public:
    EditorCameraHandler();
    void Init(Ref<Camera> camera);
    /// Sets the largest and smallest magnification that players can choose. `defalutCameraSize` is the camera's
    /// orthographic size without magnification.
    void SetScaleValue(float maxScale, float minScale, float defalutCameraSize);
    void AddTouchScaleChangeAction(Callback<float> action);

    // Zoom values range from 0 (farthest) to 1 (closest). While the player zooms in, the camera moves towards the
    // selected object, and reaches it at the closest zoom.
    float get_Zoom() const;
    void SetCameraSizeByOffset(float offset, const Ref<SceneObject>& selected);
    void SetCameraSize(float percent, const Ref<SceneObject>& selected);
    /// Moves the view by a distance in pixels. The view can't leave the area that is visible at the default size.
    void CheckMovePosition(Vector3 mouseOffset);

    /// Updates the part of the window in which the level is drawn, so that the panels don't cover it. Must be called in
    /// every frame, because the player can resize the window.
    void CalCameraRect();
    void FillScreen();
    void BackToEditorMode();

    /// Returns the rectangle of the play plane that the camera sees. All coordinates are multiplied by
    /// `coordinateFactor`.
    static MapSpace GetVisibleSpace(const Camera& camera, float coordinateFactor = 1);

private:
    void Zoom(float percent, const Ref<SceneObject>& selected);
    void KeepViewInEditorArea();

    Ref<Camera> m_MainCamera;
    Ref<SceneObject> m_cameraObject;
    Vector3 m_cameraStartPosition;
    float m_currentSizePercent = 0;
    float m_startCameraSize = 10;
    float m_maxScale = 2, m_minScale = 0.8f;
    CallbackList<float> m_onTouchScaleChange;
};

}  // namespace brawl::LevelEditor
