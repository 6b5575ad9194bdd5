#pragma once
#include "game/editor/creator/MapSpace.h"

namespace brawl::LevelEditor {

/// Where the editor looks: beside its panels, closer or further away, and over the whole screen while a level is tried.
class EditorCameraHandler {
public:
    EditorCameraHandler();
    void Init(Ref<Camera> camera);
    /// Magnifications at the ends of the zoom, and the usual size.
    void SetScaleValue(float maxScale, float minScale, float defalutCameraSize);
    void AddTouchScaleChangeAction(Callback<float> action);

    // The zoom runs from 0 to 1; closer, it glides towards what is selected
    void SetCameraSizeByOffset(float offset, const Ref<SceneObject>& selected);
    void SetCameraSize(float percent, const Ref<SceneObject>& selected);
    /// Drags the view by so many pixels, never beyond what is seen at the usual size.
    void CheckMovePosition(Vector3 mouseOffset);

    /// Leaves the panels their room; for every frame, as the window may get another size.
    void CalCameraRect();
    void FillScreen();
    void BackToEditorMode();

    /// What the camera sees of the play plane.
    static MapSpace SeenBy(const Camera& camera, float factor = 1);

private:
    void Zoom(float percent, const Ref<SceneObject>& selected);
    bool IsOutsideOfEditorArea() const;

    MapSpace m_mapSpace{{}, {}}, m_viewSpace{{}, {}};
    Ref<Camera> m_MainCamera;
    Ref<SceneObject> m_cameraObject;
    Vector3 m_cameraStartPosition;
    Vector3 m_lastCameraPosition;  // where the glide begins
    float m_lastMovePercent = 0;   // the zoom there
    bool m_isLarger = true;        // the last step magnified
    float m_currentSizePercent = 0;
    float m_startCameraSize = 10;
    float m_boundPercent = 0;  // the zoom that magnifies nothing
    float m_maxScale = 2, m_minScale = 0.8f;
    CallbackList<float> m_onTouchScaleChange;
};

}  // namespace brawl::LevelEditor
