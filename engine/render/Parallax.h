#pragma once
#include "engine/scene/Component.h"

namespace brawl::engine {

class Camera;

/// Background that follows the camera a little, so that it seems far away. It goes along when its parent is moved.
class SCRIPT Parallax : public Component {
public:
    static constexpr int Order = 9000;  // after whoever moves the camera

    SCRIPT float distance = 0.5f;      ///< 0 moves as the play plane does, 1 not at all, like the sun
    SCRIPT bool fillsPicture = false;  ///< grows where the picture is higher or wider than the box beside it: a sky

    void Start() override;
    void LateUpdate() override;

private:
    void Fill(const Camera& camera);

    Vector3 origin;  // where the parent stood at first
    Vector3 place;   // below its parent, while the camera looks at the world's middle
};

}  // namespace brawl::engine
