#pragma once
#include <string_view>
#include <vector>

#include "engine/scene/SceneObject.h"

namespace brawl::engine {

/// Scene objects that are stored in a file and can be copied into the scene. A template has exactly one root object.
/// The file of a scene can have several.
///
///     {"objects": [{"name": "Crate", "position": [0, 1, 0], "layer": 9, "tag": "Untagged", "active": true,
///                   "components": [{"type": "Rigidbody", "mass": 50}, {"type": "BoxCollider", "size": [1, 1, 1]}],
///                   "children": [{"template": "effects/dust", "name": "Dust"}]}]}
///
/// Notes on the format:
/// - To refer to another object or component, write its path. The path starts below the root object that contains the
///   field. "." is this root object itself. To refer to an object below another root object, start with the name of
///   that root object.
///   If several objects have this path, the one in the same branch as the field is used.
/// - To refer to an asset, write "asset:name".
/// - A time can be "never".
/// - An object that is based on another template can add children and components, and can set fields of the existing
///   ones. To change an existing descendant, use its path as the name, for example "look/barrel".
/// - Unknown fields, types and references are errors. The error message contains the file and the position.
class SCRIPT Template : public Asset {
public:
    ~Template() override;
    void Read(std::string_view jsonText) override;
    size_t get_bytes() const override { return bytes; }

    /// Returns the root object. Throws an exception unless the file has exactly one.
    SCRIPT Ref<SceneObject> get_root() const;
    SCRIPT const std::vector<Ref<SceneObject>>& get_roots() const { return roots; }

private:
    friend class TemplateReader;

    std::vector<Ref<SceneObject>> roots;  // their components never run, only those of copies
    size_t bytes = 0;
    bool isBeingRead = false;
};

}  // namespace brawl::engine
