#pragma once
#include <memory>
#include <unordered_map>

#include "engine/scene/SceneObject.h"
#include "engine/types/Type.h"

namespace brawl::engine {

/// Copies trees of scene objects with their components and all fields that templates can set. References between the
/// originals are changed to point to the copies; other references stay. The copied components don't run yet.
class Copier {
public:
    /// Copies everything that `original` contains into the existing object `copy`. Can be called for several trees with
    /// references to each other.
    void Copy(const SceneObject& original, SceneObject& copy);
    /// Changes the references in the copies. Call this once, after the last `Copy`.
    void UpdateReferences();

    /// Creates a value of a type that is known only at run time.
    static std::shared_ptr<void> CreateValue(const Type& type);

private:
    void CopyTree(const SceneObject& original, SceneObject& copy);
    void CopyFields(Component& original, Component& copy);
    void UpdateReferences(const Type& type, void* value);

    // The root of the current copy. It may be below the original, and must not be copied itself then.
    const SceneObject* copyRoot = nullptr;
    std::unordered_map<const Object*, Object*> copies;
    std::unordered_map<const void*, std::shared_ptr<void>> sharedCopies;
};

}  // namespace brawl::engine
