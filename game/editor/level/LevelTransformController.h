#pragma once
#include "game/editor/level/SpecialBehaviours.h"

namespace brawl::LevelEditor {

class LevelManager;

/// Rotates and resizes an object in the editor. Only objects with this component can be rotated and resized. Sizes are
/// multiples of the template's size.
class SCRIPT LevelTransformController : public IEditComponent {
public:
    enum class Axis { kX, kY, kZ };

    Axis m_rotateAxis = Axis::kX;
    Axis m_widthAxis = Axis::kX, m_heightAxis = Axis::kY;
    Axis m_deepAxis = Axis::kZ;
    float m_targetDeep = 0;  ///< depth of new objects; 0 = depth of the template

    SCRIPT Vector3 get_originEuler();
    SCRIPT Vector3 get_originScale();

    /// Stores the original rotation and scale. Must be called for each new object.
    SCRIPT void Initialized();
    SCRIPT float GetAngle();
    SCRIPT void SetAngle(float angle);
    SCRIPT void AddAngle(float addAngle);
    SCRIPT float GetWidthScaleMultiple();
    SCRIPT float GetHeightScaleMultiple();
    SCRIPT void SetScaleMultiple(float w, float h);
    SCRIPT void AddScaleMultiple(float addW, float addH);
    /// Adds to the width and height. Returns false and changes nothing if a result is less than `min` or more than
    /// `max`.
    SCRIPT bool AddScaleMultiple(float addW, float addH, float min, float max);

    // Functions for a single component of the vector `origin`, which `axis` selects. They return the result, and don't
    // change the object.
    SCRIPT Vector3 SetAxisVectorValue(Vector3 origin, Axis axis, float axisValue);
    SCRIPT Vector3 AddAxisVectorValue(Vector3 origin, Axis axis, float addValue);
    SCRIPT Vector3 SetAxisScaleVector(Vector3 origin, Axis axis, float scale);
    SCRIPT float AddAxisRotateAngle(Vector3 origin, Axis axis, float addValue);
    SCRIPT float GetScaleMultipleValue(Vector3 origin, Axis axis);  ///< scale of the object divided by `origin`

private:
    void AddRotationToUndoHistory();
    void ApplyScale(float w, float h);

    Vector3 originEuler, originScale = Vector3::one;
    Ref<LevelManager> m_LevelManager;
};

}  // namespace brawl::LevelEditor
