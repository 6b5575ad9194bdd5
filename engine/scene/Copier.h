#pragma once
#include <memory>
#include <unordered_map>

#include "engine/scene/SceneObject.h"
#include "engine/types/Type.h"

namespace brawl::engine {

/// Copies trees of scene objects: places, components and all fields that templates can fill. Afterwards references
/// between the originals point to their copies; those to anything else stay. Nothing of the copy runs yet.
class Copier {
public:
    /// Adds what `original` has to `copy`. May be called for several trees that refer to each other.
    void Copy(const SceneObject& original, SceneObject& copy);
    /// To be called once, after all of them were copied.
    void Relink();

    /// A new value of a type that is known at run time only.
    static std::shared_ptr<void> New(const Type& type);

private:
    void CopyTree(const SceneObject& original, SceneObject& copy);
    void CopyFields(Component& original, Component& copy);
    void Relink(const Type& type, void* value);

    const SceneObject* top = nullptr;  // of the tree that is being made, perhaps somewhere below the original
    std::unordered_map<const Object*, Object*> copies;
    std::unordered_map<const void*, std::shared_ptr<void>> sharedCopies;
};

}  // namespace brawl::engine
