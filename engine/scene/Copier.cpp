#include "engine/scene/Copier.h"

#include <new>

namespace brawl::engine {
namespace {

/// Whether a value can lead to scene objects, or to something that each copy wants for itself.
bool Leads(const Type& type) {
    static std::unordered_map<const Type*, bool> known;
    if (auto found = known.find(&type); found != known.end()) return found->second;
    known[&type] = false;  // until proven otherwise, also for types that contain themselves
    bool leads = type.kind == Kind::Reference || type.kind == Kind::Shared;
    if (type.kind == Kind::List) leads = Leads(type.element());
    if (type.kind == Kind::Record)
        type.ForEachField(nullptr,
                          [&](const Field& field, void*) { leads |= field.fromTemplate && Leads(field.type()); });
    return known[&type] = leads;
}

}  // namespace

void Copier::Copy(const SceneObject& original, SceneObject& copy) {
    top = &copy;
    CopyTree(original, copy);
}

void Copier::CopyTree(const SceneObject& original, SceneObject& copy) {
    copies[&original] = &copy;
    copy.localPosition = original.localPosition;
    copy.localRotation = original.localRotation;
    copy.localScale = original.localScale;
    copy.tag = original.tag;
    copy.layer = original.layer;
    copy.activeSelf = original.activeSelf;
    for (Component* component : original.components) {
        if (component->destroying) continue;
        Component& made = *copy.AddComponent(component->get_type());
        made.enabled = component->enabled;
        copies[component] = &made;
        CopyFields(*component, made);
    }
    for (const Ref<SceneObject>& child : original.children)
        if (!child->destroying && child.get() != top)
            CopyTree(*child, *new SceneObject(child->get_name(), &copy, copy.inScene));
}

void Copier::Relink() {
    for (auto [original, copy] : copies)
        if (auto* component = dynamic_cast<Component*>(copy))
            component->get_type().ForEachField(dynamic_cast<void*>(component), [&](const Field& field, void* value) {
                if (field.fromTemplate && Leads(field.type())) Relink(field.type(), value);
            });
}

void Copier::CopyFields(Component& original, Component& copy) {
    const Type& type = original.get_type();
    auto* from = static_cast<char*>(dynamic_cast<void*>(&original));
    auto* to = static_cast<char*>(dynamic_cast<void*>(&copy));
    type.ForEachField(from, [&](const Field& field, void* value) {
        const Type& of = field.type();
        bool handlers = of.kind == Kind::Function || of.kind == Kind::Listeners;  // set by code, for the original only
        if (field.fromTemplate && !handlers && of.assign) of.assign(to + (static_cast<char*>(value) - from), value);
    });
}

void Copier::Relink(const Type& type, void* value) {
    switch (type.kind) {
        case Kind::Reference:
            if (auto copy = copies.find(type.getReference(value)); copy != copies.end())
                type.SetReference(value, copy->second);
            return;
        case Kind::Shared: {
            std::shared_ptr<void> original = type.getShared(value);
            const Type& element = type.element();
            if (!original || !element.construct || !element.assign) return;
            std::shared_ptr<void>& copy = sharedCopies[original.get()];
            if (!copy) {
                copy = New(element);
                element.assign(copy.get(), original.get());
                if (Leads(element)) Relink(element, copy.get());
            }
            type.setShared(value, copy);
            return;
        }
        case Kind::List:
            if (!type.at) return;
            for (size_t i = 0, count = type.count(value); i < count; ++i) Relink(type.element(), type.at(value, i));
            return;
        case Kind::Record:
            type.ForEachField(value, [&](const Field& field, void* part) {
                if (field.fromTemplate && Leads(field.type())) Relink(field.type(), part);
            });
            return;
        default: return;
    }
}

std::shared_ptr<void> Copier::New(const Type& type) {
    if (!type.construct) throw std::invalid_argument(std::string(type.name) + " can't be made without arguments");
    auto align = std::align_val_t(type.align);
    void* room = ::operator new(type.size, align);
    try {
        type.construct(room);
    } catch (...) {
        ::operator delete(room, align);
        throw;
    }
    return {room, [&type, align](void* made) {
                type.destruct(made);
                ::operator delete(made, align);
            }};
}

}  // namespace brawl::engine
