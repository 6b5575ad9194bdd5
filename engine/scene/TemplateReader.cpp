/*
 * Builds scene objects with their components from the JSON of a template file. ReadObject handles
 * one object and passes its lists to ReadChildren, which calls it again, and to ReadComponent.
 * Field values go through ReadNamedField and ReadField to ReadValue, which choose the conversion
 * by the kind of the type. References to objects are only collected in `pending` and resolved
 * after the last root, because they may point to objects further down in the file. Step objects
 * keep `jsonPath` current, so that Read can put the position in front of an error message.
 */
#include "engine/scene/TemplateReader.h"

#include <fmt/format.h>
#include <nlohmann/json.hpp>

#include <algorithm>
#include <cstring>
#include <limits>
#include <optional>

#include "engine/assets/Assets.h"
#include "engine/scene/Copier.h"
#include "engine/scene/Original.h"
#include "engine/store/Json.h"
#include "engine/types/Curve.h"
#include "engine/types/EventList.h"
#include "engine/types/NameSuggestion.h"

namespace brawl::engine {
namespace {

using Json = TemplateReader::Json;

[[noreturn]] void Fail(const std::string& what) { throw std::invalid_argument(what); }

// Suggests a similar name if there is one, and otherwise lists the fields. The walk needs no
// object, because only the names matter.
[[noreturn]] void ThrowUnknownField(const Type& type, std::string_view name) {
    NameSuggestion suggestion(name);
    std::string names;
    type.ForEachField(nullptr, [&](const Field& field, void*) {
        // ReadNamedField ignores these fields too, so the message must not offer them.
        if (!field.fromTemplate) return;
        suggestion.AddCandidate(field.name);
        names += (names.empty() ? "; the fields are " : ", ") + std::string(field.name);
    });
    Fail("unknown field" + (suggestion.HasMatch() ? suggestion.get_hint() : names));
}

/// Throws an exception if an object in a template can't have an entry with this name.
void CheckEntry(const std::string& name) {
    // A new entry here also needs a branch in ReadObject. The last branch there takes whatever is
    // left as the list of children.
    static constexpr const char* kEntries[] = {"name",  "template", "position", "rotation",   "scale",
                                               "layer", "tag",      "active",   "components", "children"};
    if (std::ranges::find(kEntries, name) != std::end(kEntries)) return;
    NameSuggestion suggestion(name);
    std::string names;
    for (const char* entry : kEntries) {
        suggestion.AddCandidate(entry);
        names += (names.empty() ? "; the entries are " : ", ") + std::string(entry);
    }
    Fail("unknown entry \"" + name + "\"" + (suggestion.HasMatch() ? suggestion.get_hint() : names));
}

[[noreturn]] void ThrowUnknownComponent(std::string_view name) {
    NameSuggestion suggestion(name);
    // Offers only component classes that can be created, by the part of the name after the last
    // dot: "game.Fighting" becomes "Fighting". Without a dot, npos + 1 is 0 and the whole name
    // remains.
    for (const Type* type : Type::All())
        if (type->create && type->IsA(TypeOf<Component>()))
            suggestion.AddCandidate(type->name.substr(type->name.rfind('.') + 1));
    Fail("there is no such component" + suggestion.get_hint());
}

template <class T>
void StoreNumber(void* to, const Json& from) {
    if constexpr (std::is_integral_v<T>) {
        if (!from.is_number_integer()) Fail("expected a whole number, not " + from.dump());
        auto value = from.get<int64_t>();
        // The way to T and back shows whether the value fits: 300 becomes 44 as uint8_t, and -1
        // becomes 255, so both are rejected.
        if (value != static_cast<int64_t>(static_cast<T>(value))) Fail(from.dump() + " is out of range");
        *static_cast<T*>(to) = static_cast<T>(value);
    } else {
        // Infinity is later than any finite time, so comparisons with it need no special case.
        // Integer fields have no such value and reject the word.
        if (from == "never") {
            *static_cast<T*>(to) = std::numeric_limits<T>::infinity();
            return;
        }
        if (!from.is_number()) Fail("expected a number, not " + from.dump());
        *static_cast<T*>(to) = from.get<T>();
    }
}

void StoreInteger(const Type& type, void* to, const Json& from) {
    // The width must match the field. Writing four bytes into a field of one byte would overwrite
    // what comes after it.
    switch (type.size) {
        case 1: return type.isSigned ? StoreNumber<int8_t>(to, from) : StoreNumber<uint8_t>(to, from);
        case 2: return type.isSigned ? StoreNumber<int16_t>(to, from) : StoreNumber<uint16_t>(to, from);
        case 4: return type.isSigned ? StoreNumber<int32_t>(to, from) : StoreNumber<uint32_t>(to, from);
        default: return StoreNumber<int64_t>(to, from);
    }
}

void StoreEnum(const Type& type, void* to, const Json& from) {
    if (!from.is_string()) Fail("expected a name, not " + from.dump());
    std::string names;
    for (const EnumValue& value : type.values) {
        if (value.name == from.get_ref<const std::string&>()) {
            std::memcpy(to, &value.value, type.size);  // on little-endian processors, the low bytes come first
            return;
        }
        names += (names.empty() ? "" : ", ") + std::string(value.name);
    }
    Fail(from.dump() + " is not one of " + names);
}

/// Reads a layer. In the file, it is either a number or a name from the game's enum `Layer`.
int ReadLayer(const Json& from) {
    if (!from.is_string()) return from.get<int>();
    const Type* names = Type::Find("Layer");
    if (!names || names->kind != Kind::Enum) Fail("layers have no names in this program; use a number");
    // Must start as 0: StoreEnum copies only as many bytes as the enum has, so for an enum of one
    // byte the other three bytes of the int keep this value.
    int layer = 0;
    StoreEnum(*names, &layer, from);
    return layer;
}

/// Reads a curve, which can have three forms:
/// - [[time, value], …] connects the keys with straight lines.
/// - {"smooth": [[time, value], …]} connects the keys with a smooth curve.
/// - A single number is a constant curve.
Curve ReadCurve(const Json& from) {
    // Reads the inner list like an ordinary curve and takes over only its keys, so both forms
    // share the checks below. `contains` must come first, because operator[] of a constant Json
    // requires that the key exists.
    if (from.is_object() && from.contains("smooth")) return Curve::CreateSmooth(ReadCurve(from["smooth"]).get_keys());
    if (from.is_number()) return Curve({{0, from.get<float>()}});
    std::vector<Curve::Key> keys;
    if (!from.is_array()) Fail("a curve must be a list of [time, value]");
    for (const Json& key : from) {
        if (!key.is_array() || key.size() != 2 || !key[0].is_number() || !key[1].is_number())
            Fail("a key of a curve must be [time, value], not " + key.dump());
        keys.push_back({key[0].get<float>(), key[1].get<float>()});
    }
    return Curve(std::move(keys));
}

}  // namespace

// Joins the steps with "/", but appends a step that starts with a dot directly: "Crate",
// "Rigidbody" and ".mass" give "Crate/Rigidbody.mass". An empty step is allowed, since step[0] is
// then the terminating zero.
std::string TemplateReader::GetCurrentJsonPath() const {
    std::string text;
    for (const std::string& step : jsonPath) text += (text.empty() || step[0] == '.' ? "" : "/") + step;
    return text;
}

void TemplateReader::Read(const Json& file) {
    try {
        auto objects = file.find("objects");
        if (objects == file.end() || !objects->is_array()) Fail("the file must contain a list \"objects\"");
        for (const auto& [key, value] : file.items())
            if (key != "objects") Fail("unknown entry \"" + key + "\"; a template contains only \"objects\"");
        for (const Json& object : *objects) {
            auto* root = new SceneObject({}, nullptr, false);
            // The root must be in the list before it is read. ReadReference takes the last root as
            // the start of its paths, and if reading fails, the destructor of the Template deletes
            // the unfinished object.
            target.roots.push_back(root);
            ReadObject(*root, object, false);
        }
        for (const PendingReference& reference : pending) {
            // Restores the position of the field that contains the reference, so that an error
            // names this field and not the place where reading ended.
            jsonPath = {reference.jsonPath};
            ResolveReference(reference);
        }
    } catch (const std::exception& error) {
        // The Step objects below Read are already destroyed here. The position is only right as
        // long as they leave `jsonPath` alone when an exception passes through.
        const std::string path = GetCurrentJsonPath();
        throw std::invalid_argument((path.empty() ? "" : path + ": ") + DescribeJsonError(error));
    }
}

// Applies one entry of the file to an object. `isCopyOfTemplate` means that the object already has
// children and components from a template, which the entry can change instead of adding new ones.
void TemplateReader::ReadObject(SceneObject& object, const Json& json, bool isCopyOfTemplate) {
    // Without a name in the entry, error messages use the name that a copy already has, or for a
    // new object the name of its template, or else "object".
    Step step(*this,
              json.value("name", isCopyOfTemplate ? object.get_name() : json.value("template", std::string("object"))));
    constexpr size_t kMaxDepth = 500;
    // Limits the recursion through ReadChildren. Each nested object adds one step, so the 501st
    // level fails.
    if (jsonPath.size() > kMaxDepth) {
        jsonPath.resize(3);  // the whole path would be too long for the error message
        Fail(fmt::format("has more than {} levels of children", kMaxDepth));
    }
    // Copies the template before the loop, wherever this entry stands in the file. The other
    // entries can then change what the template brought, instead of being overwritten by it.
    if (auto base = json.find("template"); base != json.end()) {
        Ref<SceneObject> original = Assets::Load<Template>(base->get<std::string>())->get_root();
        object.set_name(original->get_name());
        Copier copier;
        copier.Copy(*original, object);
        copier.RedirectReferencesToCopies();
        // From here on, the lists of this entry can also change copied children and components,
        // even if the object itself is new.
        isCopyOfTemplate = true;
    }
    for (const auto& [key, value] : json.items()) {
        CheckEntry(key);
        if (key == "template") continue;
        std::optional<Step> entryStep;  // components and children add their own names to the path
        if (key != "components" && key != "children") entryStep.emplace(*this, "." + key);
        if (key == "name") {
            std::string name = value.get<std::string>();
            // The name of an entry can be a path to a descendant, of which only the last part is
            // the object's own name: "look/barrel" gives "barrel". Without a slash, npos + 1 is 0
            // and the name stays whole.
            object.set_name(name.substr(name.rfind('/') + 1));
        } else if (key == "position")
            ReadValue(TypeOf<Vector3>(), &object.localPosition, value);
        else if (key == "rotation")
            ReadValue(TypeOf<Quaternion>(), &object.localRotation, value);
        else if (key == "scale" && value.is_number())
            object.localScale = Vector3::one * value.get<float>();
        else if (key == "scale")
            ReadValue(TypeOf<Vector3>(), &object.localScale, value);
        else if (key == "layer")
            object.set_layer(ReadLayer(value));
        else if (key == "tag")
            object.tag = value.get<std::string>();
        else if (key == "active")
            object.activeSelf = value.get<bool>();
        else if (key == "components") {
            // Taken before the list adds components, so that an entry can only change those from
            // the template. In a new object the count is 0, and two entries "BoxCollider" lead to
            // two calls of AddComponent.
            const size_t templateComponentCount = isCopyOfTemplate ? object.components.size() : 0;
            for (const Json& component : value) ReadComponent(object, component, templateComponentCount);
        } else
            ReadChildren(object, value, isCopyOfTemplate);
    }
}

/// Reads the list of children. In a copy of a template, an entry changes the child with the same name. An entry without
/// such a child adds a new one. Several new children can have the same name.
void TemplateReader::ReadChildren(SceneObject& object, const Json& list, bool isCopyOfTemplate) {
    const int templateChildCount = object.get_childCount();
    for (const Json& child : list) {
        std::string name = child.value("name", std::string());
        bool isPath = name.find('/') != std::string::npos;
        Ref<SceneObject> known = isCopyOfTemplate ? object.Find(name) : nullptr;
        // A path can only lead to an existing descendant; missing levels are not created. In an
        // object that is no copy, `known` is null, so a path always fails there.
        if (!known && isPath) Fail("there is no child \"" + name + "\"");
        // Example: the template has 2 children and the list has two new entries "Dust". The first
        // gets index 2. The second finds it by name, but 2 is not below the count of 2, so another
        // child is created.
        if (known && !isPath && known->get_siblingIndex() >= templateChildCount) known = nullptr;  // added by this list
        // The parent owns the new child. A known child is read as a copy in turn, so its entry can
        // change the level below it as well.
        ReadObject(known ? *known : *new SceneObject({}, &object, false), child, bool(known));
    }
}

void TemplateReader::ReadComponent(SceneObject& object, const Json& json, size_t templateComponentCount) {
    std::string name = json.at("type").get<std::string>();
    Step step(*this, name);
    const Type* type = Type::Find(name, TypeOf<Component>());
    if (!type) ThrowUnknownComponent(name);
    Component* component = nullptr;
    // Takes the first component from the template with exactly this class; a derived class doesn't
    // count.
    for (size_t i = 0; !component && i < templateComponentCount; ++i)
        if (&object.components[i]->get_type() == type) component = object.components[i];
    if (!component) component = object.AddComponent(*type).get();
    // Must be set before the fields are read, because ReadReference stores it with each path. The
    // search for the nearest object starts from it.
    componentOwner = &object;
    // The key "type" is the class of the component. A field with this name has the key "StayInDimension.type".
    const std::string typeFieldKey = name + ".type";
    // The fields belong to the class `type`, not to Component, so they are looked up from the
    // start of the whole object. `dynamic_cast<void*>` returns this address even if Component is
    // not the first base class.
    for (const auto& [key, value] : json.items()) {
        if (key == "type") continue;
        Step fieldStep(*this, "." + key);
        if (key == "enabled")
            component->enabled = value.get<bool>();
        else
            ReadNamedField(*type, dynamic_cast<void*>(component), key == typeFieldKey ? "type" : key, value);
    }
}

void TemplateReader::ReadNamedField(const Type& type, void* object, std::string_view fieldName, const Json& json) {
    const Field* found = nullptr;
    void* storage = nullptr;
    // The walk continues after a match. If two fields have the same name, the last one visited is
    // used.
    type.ForEachField(object, [&](const Field& field, void* at) {
        if (field.fromTemplate && field.name == fieldName) found = &field, storage = at;
    });
    if (!found) ThrowUnknownField(type, fieldName);
    ReadField(found->type(), storage, json);
}

// Handles the kinds that can contain references or further fields, and leaves plain values to
// ReadValue.
void TemplateReader::ReadField(const Type& type, void* field, const Json& json) {
    switch (type.kind) {
        case Kind::Reference: return ReadReference(type, field, json);
        case Kind::List: {
            if (!json.is_array()) Fail("expected a list, not " + json.dump());
            // The list gets its final size before any item is read. ReadReference keeps the
            // address of an item until the whole file is read, and growing the list later could
            // move the items.
            if (type.resize)
                type.resize(field, json.size());
            else if (type.count(field) != json.size())
                Fail(fmt::format("expected {} values, not {}", type.count(field), json.size()));
            const Type& element = type.element();
            for (size_t i = 0; i < json.size(); ++i) {
                // Positions in error messages count from 1, so the first item is ".1".
                Step step(*this, fmt::format(".{}", i + 1));
                if (type.at)
                    ReadField(element, type.at(field, i), json[i]);
                else
                    type.EditItem(field, i, [&](void* item) { ReadField(element, item, json[i]); });
            }
            return;
        }
        case Kind::SharedPtr: {
            if (json.is_null()) return type.setShared(field, nullptr);
            const Type& element = type.element();
            // Fills a new value and attaches it last. An error leaves the field as it was, and
            // other holders of the earlier value see no change. Parts that the file leaves out
            // don't keep their earlier content.
            std::shared_ptr<void> made = Copier::CreateValue(element);
            ReadField(element, made.get(), json);
            return type.setShared(field, made);
        }
        case Kind::Struct: {
            // The file contains the bare list of calls. This and the next case must come before
            // the general one, which would expect the names of fields.
            if (&type == &TypeOf<EventList>()) {
                auto& list = static_cast<EventList*>(field)->calls;
                return ReadField(TypeOf<std::vector<EventList::Call>>(), &list, json);
            }
            if (&type == &TypeOf<Original>()) return ReadReferenceToCopiedObject(*static_cast<Original*>(field), json);
            // An object names the fields to set and leaves the others alone, while a list sets
            // them in their order, which ReadValue does. A curve is the exception: {"smooth": …}
            // is an object, but "smooth" is not a field.
            if (!json.is_object() || &type == &TypeOf<Curve>()) return ReadValue(type, field, json);
            for (const auto& [key, value] : json.items()) {
                Step step(*this, "." + key);
                ReadNamedField(type, field, key, value);
            }
            return;
        }
        default: return ReadValue(type, field, json);
    }
}

void TemplateReader::ReadValue(const Type& type, void* value, const Json& json) {
    switch (type.kind) {
        case Kind::Bool:
            if (!json.is_boolean()) Fail("expected true or false, not " + json.dump());
            *static_cast<bool*>(value) = json.get<bool>();
            return;
        case Kind::Integer: return StoreInteger(type, value, json);
        case Kind::Float: return type.size == 4 ? StoreNumber<float>(value, json) : StoreNumber<double>(value, json);
        case Kind::Enum: return StoreEnum(type, value, json);
        case Kind::String:
            if (!json.is_string()) Fail("expected a text, not " + json.dump());
            return type.setString(value, json.get_ref<const std::string&>());
        case Kind::Struct: {
            if (&type == &TypeOf<Curve>()) {
                *static_cast<Curve*>(value) = ReadCurve(json);
                return;
            }
            if (&type == &TypeOf<Color>() && json.is_string()) {
                if (!ParseColor(json.get_ref<const std::string&>(), *static_cast<Color*>(value)))
                    Fail(json.dump() + " is not a color like \"#ff8800\"");
                return;
            }
            // [0, 90, 0] is read as angles. A list of any other length continues below and sets
            // the fields of the quaternion itself.
            if (&type == &TypeOf<Quaternion>() && json.is_array() && json.size() == 3) {  // angles in degrees
                Vector3 angles;
                ReadValue(TypeOf<Vector3>(), &angles, json);
                *static_cast<Quaternion*>(value) = Quaternion::Euler(angles);
                return;
            }
            if (!json.is_array()) Fail("expected a list of values, not " + json.dump());
            size_t next = 0;  // [1, 2, 3] sets the fields of a vector in their order
            type.ForEachField(value, [&](const Field& part, void* at) {
                if (part.fromTemplate && next < json.size()) ReadValue(part.type(), at, json[next++]);
            });
            // A shorter list is allowed and leaves the remaining fields unchanged: [1, 2] keeps
            // the z of a Vector3. With [1, 2, 3, 4], `next` stops at 3, and the surplus value is
            // an error.
            if (next < json.size()) Fail(fmt::format("expected at most {} values, not {}", next, json.size()));
            return;
        }
        // A reference or a list inside a struct that is written as a list also ends here, because
        // only ReadField can read those.
        default: Fail(fmt::format("a value of type {} can't be set in a file", type.name));
    }
}

void TemplateReader::ReadReference(const Type& type, void* field, const Json& json) {
    if (json.is_null()) return type.SetReference(field, nullptr);
    if (!json.is_string()) Fail("expected a path or \"asset:name\", not " + json.dump());
    // An asset doesn't depend on the rest of this file and is loaded at once. A path is stored
    // together with the current root, owner and position, because these will have changed when
    // ResolveReference needs them.
    std::string path = json.get<std::string>();
    if (path.starts_with("asset:"))
        type.SetReference(field, Assets::Load(path.substr(6), type.element()).get());
    else
        pending.push_back({&type, field, path, target.roots.back().get(), componentOwner, GetCurrentJsonPath()});
}

void TemplateReader::ReadReferenceToCopiedObject(Original& original, const Json& json) {
    // Only one of `file` and `part` is set below. Without this reset, the other one could keep a
    // value that came from a template.
    original = {};
    if (json.is_string() && json.get_ref<const std::string&>().starts_with("asset:"))
        ReadReference(TypeOf<Ref<Template>>(), &original.file, json);
    else
        ReadReference(TypeOf<Ref<SceneObject>>(), &original.part, json);
}

/// Finds the object with this path below "root". If several objects have this path, prefers the one in the same branch
/// as "owner". This lets authors copy a part of an arena, such as a trapdoor with its timer, without renaming anything.
static Ref<SceneObject> FindNearObject(SceneObject& root, std::string_view path, SceneObject& owner) {
    // If the owner is `root` itself, the walk goes past it and ends with null. Then only the
    // search at the end remains.
    Ref<SceneObject> branch = &owner;  // the child of "root" that contains the owner
    while (branch && branch->get_parent() != &root) branch = branch->get_parent();
    size_t slash = path.find('/');
    // Example: two branches are called "trapdoor", and the owner is in the second. The path
    // "trapdoor/lid" then continues with "lid" in the second branch, while a search from `root`
    // knows nothing of the owner. If the branch has no such object, the search at the end still
    // covers the others.
    if (branch && branch->get_name() == path.substr(0, slash)) {
        if (slash == std::string_view::npos) return branch;
        if (Ref<SceneObject> found = FindNearObject(*branch, path.substr(slash + 1), owner)) return found;
    }
    return root.Find(path);
}

/// Finds the object with the path of this reference, and stores it in the field. `Template` describes the format of
/// paths.
void TemplateReader::ResolveReference(const PendingReference& reference) {
    const std::string& path = reference.path;
    Ref<SceneObject> object = path == "." ? reference.root : FindNearObject(*reference.root, path, *reference.owner);
    // Other roots are tried only while nothing is found, and the first part of the path must then
    // be the name of the root: "Arena/door" looks for "door" below the root "Arena".
    size_t slash = path.find('/');
    for (const Ref<SceneObject>& root : target.roots)
        if (!object && root->get_name() == path.substr(0, slash))
            object = slash == std::string::npos ? root : root->Find(path.substr(slash + 1));
    const std::string suggestion = object || !Assets::Has(path) ? "" : "; did you mean \"asset:" + path + "\"?";
    if (!object) Fail("there is no object with the path \"" + path + "\" in this file" + suggestion);
    // A field for an object takes the object itself. For any other type, the first component of
    // this class or a derived one is used, so the path never names the component.
    const Type& wanted = reference.type->element();
    if (&wanted == &TypeOf<SceneObject>() || &wanted == &TypeOf<Object>())
        return reference.type->SetReference(reference.field, object.get());
    for (Component* component : object->get_components())
        if (component->get_type().IsA(wanted)) return reference.type->SetReference(reference.field, component);
    Fail(fmt::format("\"{}\" has no component {}", path, wanted.name));
}

}  // namespace brawl::engine
