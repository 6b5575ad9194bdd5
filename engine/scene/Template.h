#pragma once
#include <string_view>
#include <vector>

#include "engine/scene/SceneObject.h"

namespace brawl::engine {

/// Scene objects that are stored in a file and can be copied into the scene. A template has exactly one root object,
/// while a scene file can have several.
///
///     {"objects": [{"name": "Crate", "position": [0, 1, 0], "layer": 9, "tag": "Untagged", "active": true,
///                   "components": [{"type": "Rigidbody", "mass": 50}, {"type": "BoxCollider", "size": [1, 1, 1]}],
///                   "children": [{"template": "effects/dust", "name": "Dust"}]}]}
///
/// Notes on the format:
/// - A reference to another object or component is its path, starting below the root object that contains the field.
///   "." is this root itself. To refer to an object below another root, start the path with that root's name.
/// - A reference to an asset is written as "asset:name". A time may be "never".
/// - An object that is based on another template can add children and components, and can set fields of the existing
///   ones. To change an existing descendant, use its path as the name, for example "look/barrel".
/// - Unknown fields, types and references are errors. The error message contains the file and the position.
class SCRIPT Template : public Asset {
public:
    ~Template() override;
    void Read(std::string_view bytes) override;
    size_t get_bytes() const override { return bytes; }

    /// Returns the only root object. Throws an exception if there are several.
    SCRIPT Ref<SceneObject> get_root() const;
    SCRIPT const std::vector<Ref<SceneObject>>& get_roots() const { return roots; }

private:
    friend class TemplateReader;

    std::vector<Ref<SceneObject>> roots;  // their components never run, only those of copies
    size_t bytes = 0;
    bool isBeingRead = false;
};

}  // namespace brawl::engine
