/*
 * Keeps one registry of type descriptions and answers lookups by name and by std::type_info.
 * `TypeTable` constructors fill it, and `Type::Of`, `Type::Find` and `TypeOf` read it, so one of
 * our classes can't be found before its table has been constructed. The registry holds pointers
 * and string views instead of copies, so the descriptions and their names must stay in memory. The
 * other functions work on a single description: they search its members and base classes, or
 * resolve a method to the code that a call runs.
 */
#include "engine/types/Type.h"

#include <cstring>
#include <stdexcept>
#include <typeindex>
#include <unordered_map>

#include "engine/types/TypeTable.h"

namespace brawl::engine {

namespace {

struct Registry {
    std::vector<const Type*> all;
    std::unordered_map<std::string_view, const Type*> byName;
    std::unordered_multimap<std::string_view, const Type*> byShortName;
    std::unordered_map<std::type_index, const Type*> byInfo;
    std::unordered_map<std::string_view, const Type*> foreign;  // classes of other libraries, by their C++ names

    // Basic types are entered only under their full names, so `All`, `Of` and short names don't
    // reach them. These `TypeOf` calls must not use the registry, which is still being constructed
    // here.
    Registry() {
        for (const Type* type : {&TypeOf<bool>(), &TypeOf<int8_t>(), &TypeOf<uint8_t>(), &TypeOf<int16_t>(),
                                 &TypeOf<uint16_t>(), &TypeOf<int32_t>(), &TypeOf<uint32_t>(), &TypeOf<int64_t>(),
                                 &TypeOf<uint64_t>(), &TypeOf<float>(), &TypeOf<double>(), &TypeOf<std::string>()})
            byName[type->name] = type;
    }

    void Add(const Type& type) {
        all.push_back(&type);
        byName[type.name] = &type;
        byInfo[*type.info] = &type;
        // Without a dot, `rfind` returns npos, and npos + 1 is 0, so the whole name is used.
        // "Options.Shot" is stored as "Shot".
        byShortName.emplace(type.name.substr(type.name.rfind('.') + 1), &type);
    }
};

// Constructed at the first call, so that type tables can register during static initialization in
// any order.
Registry& GetRegistry() {
    static Registry registry;
    return registry;
}

}  // namespace

TypeTable::TypeTable(std::span<const Type> types) {
    for (const Type& type : types)
        if (type.info) GetRegistry().Add(type);  // a type without `info` is declared, but not defined in this program
}

const Type& typing::FindGeneratedType(std::string_view cppName) {
    // The prefix is cut off without a check, so `cppName` must start with it.
    // "brawl::engine::Vector3" ends up as "engine.Vector3".
    std::string name(cppName.substr(std::string_view("brawl::").size()));
    for (size_t at; (at = name.find("::")) != std::string::npos;) name.replace(at, 2, ".");
    if (auto found = GetRegistry().byName.find(name); found != GetRegistry().byName.end()) return *found->second;
    throw std::invalid_argument("no header declares the type " + name);
}

void typing::AddForeignType(std::string_view cppName, const Type& type) { GetRegistry().foreign[cppName] = &type; }

const Type& typing::FindForeignType(std::string_view cppName) {
    auto found = GetRegistry().foreign.find(cppName);
    return found != GetRegistry().foreign.end() ? *found->second : TypeOf<ForeignClass>();
}

const Type& Type::Of(const std::type_info& info) {
    if (auto found = GetRegistry().byInfo.find(info); found != GetRegistry().byInfo.end()) return *found->second;
    throw std::invalid_argument(std::string("no header declares the type ") + info.name());
}

const Type* Type::Find(std::string_view name) {
    if (auto found = GetRegistry().byName.find(name); found != GetRegistry().byName.end()) return found->second;
    auto [first, last] = GetRegistry().byShortName.equal_range(name);
    return first != last && std::next(first) == last ? first->second : nullptr;
}

const Type* Type::Find(std::string_view name, const Type& base) {
    // A full name settles the search: if that class isn't derived from `base`, the short names
    // aren't tried.
    if (auto found = GetRegistry().byName.find(name); found != GetRegistry().byName.end())
        return found->second->IsA(base) ? found->second : nullptr;
    const Type* only = nullptr;
    std::string names;
    auto [first, last] = GetRegistry().byShortName.equal_range(name);
    for (auto found = first; found != last; ++found) {
        if (!found->second->IsA(base)) continue;
        only = found->second;
        names += (names.empty() ? "" : ", ") + std::string(only->name);
    }
    // With one match, `names` is exactly that name. A second match adds a comma and another name,
    // so the texts differ.
    if (only && names != only->name)
        throw std::invalid_argument("several classes have this name: " + names + "; write the full name");
    return only;
}

std::span<const Type* const> Type::All() { return GetRegistry().all; }

const void* Method::GetFunctionAddress(const void* self) const {
    uintptr_t code;
    std::memcpy(&code, member, sizeof code);
    // For example, 17 means offset 16. The table's address is the first word of the object, so
    // `self` must not be null here and must point to the part whose class declares the method.
    if (isVirtual) {  // the member pointer contains 1 + the offset in the virtual table
        const char* table;
        std::memcpy(&table, self, sizeof table);
        std::memcpy(&code, table + (code & ~uintptr_t(1)), sizeof code);
    }
    return reinterpret_cast<const void*>(code);
}

// Searches the base classes depth-first and adds up their offsets: 16 and then 8 gives `object` +
// 24. The bool reports success separately, because `IsA` passes a null object, for which the
// pointer stays null even if the base is found.
std::pair<void*, bool> Type::TryCastToBase(void* object, const Type& base) const {
    if (this == &base) return {object, true};
    for (const Base& direct : bases) {
        void* part = object ? static_cast<char*>(object) + direct.offset : nullptr;
        if (auto found = direct.type().TryCastToBase(part, base); found.second) return found;
    }
    return {nullptr, false};
}

void Type::SetReference(void* reference, Object* target) const {
    if (!target) return setReferenceUnchecked(reference, nullptr, nullptr);
    const Type& type = target->get_type();
    // The offsets count from the start of the complete object, and dynamic_cast<void*> returns
    // this address. `target` itself may point into the middle.
    void* part = type.CastToBase(dynamic_cast<void*>(target), element());
    if (!part)
        throw std::invalid_argument(std::string(type.name) + " is not derived from " + std::string(element().name));
    setReferenceUnchecked(reference, part, target);
}

void Type::EditItem(void* list, size_t index, const std::function<void(void* item)>& edit) const {
    if (at) return edit(at(list, index));
    bool item = false;  // std::vector<bool> is the only list without addressable items
    getItem(list, index, &item);
    edit(&item);
    setItem(list, index, &item);
}

// A class's own field hides one with the same name in a base class. The offset of an inherited
// field counts from the base class part, so cast the object before using it.
const Field* Type::FindField(std::string_view name) const {
    for (const Field& field : fields)
        if (field.name == name) return &field;
    for (const Base& base : bases)
        if (const Field* found = base.type().FindField(name)) return found;
    return nullptr;
}

const Method* Type::FindMethod(std::string_view name) const {
    for (const Method& method : methods)
        if (method.name == name) return &method;
    for (const Base& base : bases)
        if (const Method* found = base.type().FindMethod(name)) return found;
    return nullptr;
}

// Methods that can't be replaced have an empty slot, so an empty name must not match.
const Method* Type::FindMethodByPatchName(std::string_view patchName) const {
    for (const Method& method : methods)
        if (method.slot == patchName && !patchName.empty()) return &method;
    return nullptr;
}

}  // namespace brawl::engine
