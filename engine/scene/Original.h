#pragma once
#include "engine/scene/SceneObject.h"

namespace brawl::engine {

class Template;

/// What copies are made of. In a file it is the path of an object there, "shot", or another template,
/// "asset:weapons/blast". Such a template is asked at each use: what was saved meanwhile counts, and files may name
/// each other in circles.
struct SCRIPT Original {
    SCRIPT Ref<SceneObject> part;
    SCRIPT Ref<Template> file;

    /// Empty when there is none.
    SCRIPT Ref<SceneObject> get_root() const;
    /// A new one in the scene, switched on even if the original rests.
    SCRIPT Ref<SceneObject> CopyAt(Vector3 position, Quaternion rotation = {}) const;
    operator Ref<SceneObject>() const { return get_root(); }
    explicit operator bool() const { return part || file; }
};

}  // namespace brawl::engine
