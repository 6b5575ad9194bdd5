#include "game/hotpatch/binding/TypeBuffer.h"

#include <fmt/format.h>

#include "engine/scene/Copier.h"
#include "engine/script/PatchAccess.h"
#include "game/hotpatch/module/DLog.h"

namespace brawl::HotPatch {

using engine::Type;

const Type* TypeBuffer::GetTypeByFullName(const std::string& fullName) {
    const Type* type = fullName.empty() ? nullptr : Type::Find(fullName);
    if (type && type->name == fullName) return type;
    DLog::LogErrorFormat("buffer type:{0} not find! all type count = {1}",
                         {fullName, std::to_string(Type::All().size())});
    if (type) DLog::LogErrorFormat("did you mean {0}?", {std::string(type->name)});
    return nullptr;
}

static std::string FindPossibleSlots(const Type& type, const std::string& missingSlot) {
    std::string slots;
    for (const engine::Method& method : type.methods)
        if (method.slot == missingSlot || method.slot == missingSlot + "_" + std::to_string(method.overload))
            slots +=
                fmt::format("\n{}.{}{}", type.name, method.slot, method.signature.substr(method.signature.find('(')));
    for (const engine::Base& base : type.bases) slots += FindPossibleSlots(base.type(), missingSlot);
    return slots;
}

void TypeBuffer::LogPossibleSlots(const Type& type, const std::string& missingSlot) {
    const std::string slots = FindPossibleSlots(type, missingSlot);
    if (!slots.empty()) DLog::LogErrorFormat("did you mean one of these?{0}", {slots});
}

template <class T>
static TypeBuffer::Member<T> FindMember(const Type& type, std::span<const T> Type::*members, const std::string& name) {
    for (const T& member : type.*members)
        if (member.name == name) return {&type, &member};
    for (const engine::Base& base : type.bases)
        if (auto found = FindMember(base.type(), members, name)) return found;
    return {};
}

TypeBuffer::Member<engine::Field> TypeBuffer::GetField(const Type& type, const std::string& name) {
    return FindMember(type, &Type::fields, name);
}

TypeBuffer::Member<engine::Method> TypeBuffer::GetMethod(const Type& type, const std::string& name) {
    return FindMember(type, &Type::methods, name);
}

std::vector<const engine::Field*> TypeBuffer::GetSerializeField(const Type& type) {
    std::vector<const engine::Field*> fields;
    type.ForEachField(nullptr, [&](const engine::Field& field, void*) {
        if (field.fromTemplate) fields.push_back(&field);
    });
    return fields;
}

engine::LuaValue TypeBuffer::CreateTypeInstance(engine::LuaMachine& machine, const Type& type) {
    if (type.construct && !type.IsA(engine::TypeOf<engine::Object>())) {
        try {
            return engine::ToScriptValue(machine, type, engine::Copier::CreateValue(type));
        } catch (const std::exception&) {
            DLog::LogErrorFormat("CreateTypeInstance exception type:{0}", {std::string(type.name)});
            throw;
        }
    }
    DLog::LogErrorFormat("CreateTypeInstance not find Constructor! type = {0}", {std::string(type.name)});
    return {};
}

}  // namespace brawl::HotPatch
