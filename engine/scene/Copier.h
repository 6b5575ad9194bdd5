#pragma once
#include <memory>
#include <unordered_map>

#include "engine/scene/SceneObject.h"
#include "engine/types/Type.h"

namespace brawl::engine {

/// Copies scene objects with their components and children. References between the originals are changed, so that they
/// refer to the copies. Other references stay the same. The copied components don't run yet.
class Copier {
public:
    /// Copies the components and children of `original` to the existing object `copy`. Call it several times to copy
    /// several objects that refer to each other.
    void Copy(const SceneObject& original, SceneObject& copy);
    /// Changes references to original objects, so that they refer to the copies. Must be called once, after the last
    /// `Copy`.
    void RedirectReferencesToCopies();

    /// Creates a value of a type that is known only at run time.
    static std::shared_ptr<void> CreateValue(const Type& type);

private:
    void CopyTree(const SceneObject& original, SceneObject& copy);
    void CopyFields(Component& original, Component& copy);
    void RedirectReferencesToCopies(const Type& type, void* value);

    // The copy that is currently being created. It may be a child of the original, but must not be copied itself.
    const SceneObject* copyRoot = nullptr;
    std::unordered_map<const Object*, Object*> copies;
    std::unordered_map<const void*, std::shared_ptr<void>> sharedCopies;
};

}  // namespace brawl::engine
