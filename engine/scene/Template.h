#pragma once
#include <string_view>
#include <vector>

#include "engine/scene/SceneObject.h"

namespace brawl::engine {

/// Scene objects kept in a file, to be copied into the scene. A template has one root, a scene has several.
///
///     {"objects": [{"name": "Crate", "position": [0, 1, 0], "layer": 9, "tag": "Untagged", "active": true,
///                   "components": [{"type": "Rigidbody", "mass": 50}, {"type": "BoxCollider", "size": [1, 1, 1]}],
///                   "children": [{"template": "effects/dust", "name": "Dust"}]}]}
///
/// A field that refers to another object or component holds its path from the root that it belongs to ("." is that
/// root), or from another one, beginning with its name. An asset is "asset:name", and a time may be "never". An object
/// made from another template may add children and components, or fill further fields of those it has; a child's name
/// may be a path, "look/barrel". An unknown field, type or reference is an error that names file and place.
class SCRIPT Template : public Asset {
public:
    ~Template() override;
    void Read(std::string_view bytes) override;
    size_t get_bytes() const override { return bytes; }

    /// The only root; throws when there are several.
    SCRIPT Ref<SceneObject> get_root() const;
    SCRIPT const std::vector<Ref<SceneObject>>& get_roots() const { return roots; }

private:
    friend class TemplateReader;

    std::vector<Ref<SceneObject>> roots;  // never run; copies do
    size_t bytes = 0;
    bool isBeingRead = false;
};

}  // namespace brawl::engine
