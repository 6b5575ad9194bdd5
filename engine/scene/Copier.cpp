/*
 * Duplicates object trees in two phases. `Copy` walks a tree, creates the new objects and
 * components, assigns their field values, and records each pair of original and copy in `copies`.
 * `RedirectReferencesToCopies` then visits the fields of the copied components and replaces
 * references whose target is in that map. The second phase must wait until the last tree is
 * copied, because a field may refer to an object that is only copied later. Type descriptions
 * supply the fields and the assign functions, so no component class needs copy code of its own.
 */
#include "engine/scene/Copier.h"

#include <new>

namespace brawl::engine {
namespace {

/// Returns whether values of this type may contain references to scene objects, or shared pointers. These values must
/// be changed after they were copied.
bool MayContainReferences(const Type& type) {
    static std::unordered_map<const Type*, bool> known;
    if (auto found = known.find(&type); found != known.end()) return found->second;
    // Store a temporary result, because a type that contains itself would otherwise cause an endless recursion.
    known[&type] = false;
    bool mayContain = type.kind == Kind::Reference || type.kind == Kind::SharedPtr;
    if (type.kind == Kind::List) mayContain = MayContainReferences(type.element());
    // No value is passed, because only the declared types of the fields matter here. Fields that
    // aren't `fromTemplate` don't count, since they are neither copied nor redirected.
    if (type.kind == Kind::Struct)
        type.ForEachField(nullptr, [&](const Field& field, void*) {
            mayContain |= field.fromTemplate && MayContainReferences(field.type());
        });
    return known[&type] = mayContain;
}

}  // namespace

void Copier::Copy(const SceneObject& original, SceneObject& copy) {
    copyRoot = &copy;
    CopyTree(original, copy);
}

void Copier::CopyTree(const SceneObject& original, SceneObject& copy) {
    // Scene objects are recorded too, not only components, so that a reference to the object
    // itself is redirected as well.
    copies[&original] = &copy;
    copy.localPosition = original.localPosition;
    copy.localRotation = original.localRotation;
    copy.localScale = original.localScale;
    copy.tag = original.tag;
    copy.layer = original.layer;
    copy.activeSelf = original.activeSelf;
    for (Component* component : original.components) {
        if (component->destroying) continue;
        Component& created = *copy.AddComponent(component->get_type());
        created.enabled = component->enabled;
        copies[component] = &created;
        CopyFields(*component, created);
    }
    // Without the check for `copyRoot`, copying an object into one of its own children would make
    // that child copy itself into itself.
    for (const Ref<SceneObject>& child : original.children)
        if (!child->destroying && child.get() != copyRoot)
            CopyTree(*child, *new SceneObject(child->get_name(), &copy, copy.inScene));
}

void Copier::RedirectReferencesToCopies() {
    // The map holds scene objects and components. The cast skips the scene objects, as only
    // components have fields to redirect here.
    for (auto [original, copy] : copies)
        if (auto* component = dynamic_cast<Component*>(copy))
            component->get_type().ForEachField(dynamic_cast<void*>(component), [&](const Field& field, void* value) {
                if (field.fromTemplate && MayContainReferences(field.type()))
                    RedirectReferencesToCopies(field.type(), value);
            });
}

void Copier::CopyFields(Component& original, Component& copy) {
    const Type& type = original.get_type();
    // The cast to `void*` gives the start of the complete object, even if `Component` isn't its
    // first base class. Both objects have the same type, so a field that lies 24 bytes after
    // `from` also lies 24 bytes after `to`.
    auto* from = static_cast<char*>(dynamic_cast<void*>(&original));
    auto* to = static_cast<char*>(dynamic_cast<void*>(&copy));
    type.ForEachField(from, [&](const Field& field, void* value) {
        const Type& of = field.type();
        // Don't copy functions. Code has set them, and they refer to the original object.
        bool isFunction = of.kind == Kind::Function || of.kind == Kind::CallbackList;
        if (field.fromTemplate && !isFunction && of.assign) of.assign(to + (static_cast<char*>(value) - from), value);
    });
}

void Copier::RedirectReferencesToCopies(const Type& type, void* value) {
    switch (type.kind) {
        case Kind::Reference:
            // A target that wasn't copied isn't in the map, and the reference keeps pointing to
            // it.
            if (auto copy = copies.find(type.getReference(value)); copy != copies.end())
                type.SetReference(value, copy->second);
            return;
        case Kind::SharedPtr: {
            std::shared_ptr<void> original = type.getShared(value);
            const Type& element = type.element();
            // If there is no value, or its type can't be created or assigned, the field keeps the
            // pointer it has.
            if (!original || !element.construct || !element.assign) return;
            // Each shared value is copied once. If two fields share a value, their copies share
            // the new one. The entry is filled before the recursion below, so values that point to
            // each other in a circle don't recurse forever. The reference stays valid when the
            // recursion adds entries, because `unordered_map` doesn't move its elements.
            std::shared_ptr<void>& copy = sharedCopies[original.get()];
            if (!copy) {
                copy = CreateValue(element);
                element.assign(copy.get(), original.get());
                if (MayContainReferences(element)) RedirectReferencesToCopies(element, copy.get());
            }
            type.setShared(value, copy);
            return;
        }
        case Kind::List:
            if (!type.at) return;
            for (size_t i = 0, count = type.count(value); i < count; ++i)
                RedirectReferencesToCopies(type.element(), type.at(value, i));
            return;
        case Kind::Struct:
            type.ForEachField(value, [&](const Field& field, void* part) {
                if (field.fromTemplate && MayContainReferences(field.type()))
                    RedirectReferencesToCopies(field.type(), part);
            });
            return;
        default: return;
    }
}

std::shared_ptr<void> Copier::CreateValue(const Type& type) {
    if (!type.construct) throw std::invalid_argument(std::string(type.name) + " can't be created without arguments");
    auto align = std::align_val_t(type.align);
    void* storage = ::operator new(type.size, align);
    try {
        type.construct(storage);
    } catch (...) {
        ::operator delete(storage, align);
        throw;
    }
    // The deleter keeps a reference to `type`, so the description must outlive the value. Memory
    // from the aligned `operator new` must be freed with the same alignment.
    return {storage, [&type, align](void* created) {
                type.destruct(created);
                ::operator delete(created, align);
            }};
}

}  // namespace brawl::engine
