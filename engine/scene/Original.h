#pragma once
#include "engine/scene/SceneObject.h"

namespace brawl::engine {

class Template;

/// Refers to an object that is copied into the scene, such as a projectile. In a template file, it is either the path
/// of an object in the same file ("shot"), or the name of another template ("asset:weapons/blast"). The root object of
/// the other template is only looked up when it is needed. Therefore templates may refer to each other, and changes to
/// the file take effect immediately.
struct SCRIPT Original {
    SCRIPT Ref<SceneObject> part;
    SCRIPT Ref<Template> file;

    /// Returns the object to copy, or null if none is set.
    SCRIPT Ref<SceneObject> get_root() const;
    /// Creates a copy in the scene. The copy is active, even if the original is inactive.
    SCRIPT Ref<SceneObject> CopyAt(Vector3 position, Quaternion rotation = {}) const;
    operator Ref<SceneObject>() const { return get_root(); }
    explicit operator bool() const { return part || file; }
};

}  // namespace brawl::engine
