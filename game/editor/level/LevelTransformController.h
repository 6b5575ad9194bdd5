#pragma once
#include "game/editor/level/SpecialBehaviours.h"

namespace brawl::LevelEditor {

class LevelManager;

/// For objects that the player may turn and stretch. Sizes are multiples of what the template has. The play plane is y
/// by z, so templates stretch their width along z.
class SCRIPT LevelTransformController : public IEditComponent {
public:
    enum class Axis { kX, kY, kZ };

    Axis m_rotateAxis = Axis::kX;
    Axis m_widthAxis = Axis::kX, m_heightAxis = Axis::kY;
    Axis m_deepAxis = Axis::kZ;
    float m_targetDeep = 0;  ///< the depth that a new one gets; 0 = the template's

    SCRIPT Vector3 get_originEuler();
    SCRIPT Vector3 get_originScale();

    /// Remembers what the template has.
    SCRIPT void Initialized();
    SCRIPT float GetAngle();
    SCRIPT void SetAngle(float angle);
    SCRIPT void AddAngle(float addAngle);
    SCRIPT float GetWidthScaleMultiple();
    SCRIPT float GetHeightScaleMultiple();
    SCRIPT void SetScaleMultiple(float w, float h);
    SCRIPT void AddScaleMultiple(float addW, float addH);
    /// False when a multiple would leave the bounds: then nothing changes.
    SCRIPT bool AddScaleMultiple(float addW, float addH, float min, float max);

    // Of a vector, the part along an axis
    SCRIPT Vector3 SetAxisVectorValue(Vector3 origin, Axis axis, float axisValue);
    SCRIPT Vector3 AddAxisVectorValue(Vector3 origin, Axis axis, float addValue);
    SCRIPT Vector3 SetAxisScaleVector(Vector3 origin, Axis axis, float scale);
    SCRIPT float AddAxisRotateAngle(Vector3 origin, Axis axis, float addValue);
    SCRIPT float GetScaleMultipleValue(Vector3 origin, Axis axis);  ///< how many times the object's scale is that

private:
    void Turned();
    void Apply(float w, float h);

    Vector3 originEuler, originScale = Vector3::one;
    Ref<LevelManager> m_LevelManager;
};

}  // namespace brawl::LevelEditor
