#include "game/hotpatch/binding/RefType.h"

#include <algorithm>

#include "engine/script/PatchAccess.h"
#include "game/hotpatch/module/DLog.h"

namespace brawl::HotPatch {

namespace {

constexpr const char* kNoField = "type:{0} field:{1} not find!";
constexpr const char* kNoProperty = "type:{0} Property:{1} not find!";
constexpr const char* kNoMethod = "type:{0} method:{1} not find!";

}  // namespace

RefType::RefType(const LuaValue& typeOrInstance) : machine(typeOrInstance.get_machine()) {
    type = engine::GetClassOfScriptValue(typeOrInstance);
    if (type) {
        _instance = typeOrInstance;
    } else {
        type = TypeBuffer::GetTypeByFullName(typeOrInstance.ToText());
        if (type) _instance = TypeBuffer::CreateTypeInstance(*machine, *type);
    }
    _typeFullName = type ? std::string(type->name) : typeOrInstance.ToText();
}

LuaValue RefType::get_Instance() const { return _instance; }
const engine::Type* RefType::get_type() const { return type; }

/// Accesses a member. If this throws an exception, it is logged and the result is nil.
template <class Access>
static LuaValue AccessAndLogErrors(const char* operation, const std::string& type, const std::string& name,
                                   const Access& access) {
    try {
        return access();
    } catch (const std::exception& error) {
        DLog::LogErrorFormat("{0} type:{1} name:{2}", {operation, type, name});
        DLog::LogException(error);
        return {};
    }
}

TypeBuffer::Member<engine::Field> RefType::FindField(const std::string& name, const char* notFoundMessage) const {
    auto field = type ? TypeBuffer::GetField(*type, name) : TypeBuffer::Member<engine::Field>();
    if (!field && notFoundMessage) DLog::LogErrorFormat(notFoundMessage, {_typeFullName, name});
    return field;
}

LuaValue RefType::GetField(const std::string& name) const { return ReadField("GetField", name, kNoField); }
LuaValue RefType::TryGetField(const std::string& name) const { return ReadField("TryGetField", name, nullptr); }

LuaValue RefType::ReadField(const char* operationForLog, const std::string& name, const char* notFoundMessage) const {
    auto field = FindField(name, notFoundMessage);
    if (!field) return {};
    return AccessAndLogErrors(operationForLog, _typeFullName, name,
                              [&] { return engine::GetField(*machine, *field.declaring, *field.member, _instance); });
}

void RefType::SetField(const std::string& name, LuaValue value) const { WriteField("SetField", name, value, kNoField); }
void RefType::TrySetField(const std::string& name, LuaValue value) const {
    WriteField("TrySetField", name, value, nullptr);
}

void RefType::WriteField(const char* operationForLog, const std::string& name, const LuaValue& value,
                         const char* notFoundMessage) const {
    auto field = FindField(name, notFoundMessage);
    if (!field) return;
    AccessAndLogErrors(operationForLog, _typeFullName, name, [&] {
        engine::SetField(*field.declaring, *field.member, _instance, value);
        return LuaValue();
    });
}

LuaValue RefType::CallMethod(const std::string& operationForLog, const std::string& name,
                             const std::vector<LuaValue>& parameters, const char* notFoundMessage) const {
    auto method = type ? TypeBuffer::GetMethod(*type, name) : TypeBuffer::Member<engine::Method>();
    if (!method) {
        // The name of a property is logged without "get_" or "set_".
        if (notFoundMessage)
            DLog::LogErrorFormat(notFoundMessage, {_typeFullName, name.substr(notFoundMessage == kNoProperty ? 4 : 0)});
        return {};
    }
    return AccessAndLogErrors(operationForLog.c_str(), _typeFullName, name, [&] {
        return engine::CallMethod(*machine, *method.declaring, *method.member, _instance, parameters);
    });
}

LuaValue RefType::GetProperty(const std::string& name) const {
    return CallMethod("GetProperty", "get_" + name, {}, kNoProperty);
}
LuaValue RefType::TryGetProperty(const std::string& name) const {
    return CallMethod("TryGetProperty", "get_" + name, {}, nullptr);
}
void RefType::SetProperty(const std::string& name, LuaValue value) const {
    CallMethod("SetProperty", "set_" + name, {value}, kNoProperty);
}
void RefType::TrySetProperty(const std::string& name, LuaValue value) const {
    CallMethod("TrySetProperty", "set_" + name, {value}, nullptr);
}
LuaValue RefType::InvokeMethodReturn(const std::string& name, LuaValue p1, LuaValue p2, LuaValue p3, LuaValue p4,
                                     LuaValue p5, LuaValue p6, LuaValue p7, LuaValue p8, LuaValue p9, LuaValue p10,
                                     LuaValue p11, LuaValue p12) const {
    return CallMethod("InvokeMethodReturn", name, {p1, p2, p3, p4, p5, p6, p7, p8, p9, p10, p11, p12}, kNoMethod);
}
LuaValue RefType::TryInvokeMethodReturn(const std::string& name, LuaValue p1, LuaValue p2, LuaValue p3, LuaValue p4,
                                        LuaValue p5, LuaValue p6, LuaValue p7, LuaValue p8, LuaValue p9, LuaValue p10,
                                        LuaValue p11, LuaValue p12) const {
    return CallMethod("TryInvokeMethodReturn", name, {p1, p2, p3, p4, p5, p6, p7, p8, p9, p10, p11, p12}, nullptr);
}
LuaValue RefType::InvokeMethod(const std::string& name, LuaValue p1, LuaValue p2, LuaValue p3, LuaValue p4, LuaValue p5,
                               LuaValue p6, LuaValue p7, LuaValue p8, LuaValue p9, LuaValue p10, LuaValue p11,
                               LuaValue p12) const {
    return InvokeMethodReturn(name, p1, p2, p3, p4, p5, p6, p7, p8, p9, p10, p11, p12);
}
LuaValue RefType::TryInvokeMethod(const std::string& name, LuaValue p1, LuaValue p2, LuaValue p3, LuaValue p4,
                                  LuaValue p5, LuaValue p6, LuaValue p7, LuaValue p8, LuaValue p9, LuaValue p10,
                                  LuaValue p11, LuaValue p12) const {
    return TryInvokeMethodReturn(name, p1, p2, p3, p4, p5, p6, p7, p8, p9, p10, p11, p12);
}

std::string Util::GetRuntimePlatform() { return "Linux"; }

bool Util::IsContainsCurrentPlatform(const std::vector<std::string>& platforms) {
    return platforms.empty() || std::find(platforms.begin(), platforms.end(), GetRuntimePlatform()) != platforms.end();
}

}  // namespace brawl::HotPatch
