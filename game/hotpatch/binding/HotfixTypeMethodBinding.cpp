#include "game/hotpatch/binding/HotfixTypeMethodBinding.h"

#include <algorithm>

#include "engine/script/PatchAccess.h"
#include "game/framework/util/TemplateReplacement.h"
#include "game/hotpatch/binding/HotfixFieldObject.h"
#include "game/hotpatch/binding/RefType.h"
#include "game/hotpatch/binding/TypeBuffer.h"
#include "game/hotpatch/module/DLog.h"

namespace brawl::HotPatch {

using engine::Replacements;
using engine::Type;

std::set<const engine::Method*> HotfixTypeMethodBinding::_AllTypeFields;

namespace {

constexpr const char* kPrefix = HotfixFieldObject::HotfixMethodPrefixText;

const Annotation* FindAnnotation(const std::vector<Annotation>& annotations, const std::string& name) {
    for (const Annotation& annotation : annotations)
        if (annotation.FullName == "HotPatch." + name) return &annotation;
    return nullptr;
}

bool IsForThisPlatform(const std::vector<Annotation>& annotations) {
    std::vector<std::string> platforms;
    for (const Annotation& annotation : annotations)
        if (annotation.FullName == "HotPatch.PlatformAttribute" && !annotation.arguments.empty())
            platforms.push_back(annotation.arguments.front());
    return Util::IsContainsCurrentPlatform(platforms);
}

}  // namespace

void HotfixTypeMethodBinding::Init(const PatchModule& module) {
    _AllTypeFields.clear();
    for (const PatchClass& patch : module.get_classes()) {
        if (!IsForThisPlatform(patch.annotations)) {
            DLog::LogWarningFormat("Is not current platform! type={0} is not hotfix!", {patch.FullName});
            continue;
        }
        DLog::Log("-->> Start Binding ilType:" + patch.FullName);
        const Annotation* replacedType = FindAnnotation(patch.annotations, "ReplaceType");
        const Type* type = replacedType && !replacedType->arguments.empty()
                               ? TypeBuffer::GetTypeByFullName(replacedType->arguments[0])
                               : nullptr;
        for (const PatchMethod& method : patch.methods) {
            try {
                ReplaceMethod(patch, method, type);
            } catch (const std::exception& error) {  // for example if a parameter has a type that scripts don't support
                DLog::LogErrorFormat("type:{0}, method:{1} can't be replaced: {2}",
                                     {patch.FullName, method.name, error.what()});
            }
        }
        for (const std::string& slot : patch.holders)
            if (!patch.table.Get(slot))
                DLog::LogWarningFormat(
                    "{0}.{1} is nil: the class must replace this method, and it can't be a constructor or a template",
                    {patch.FullName, slot});
    }
    DLog::Log("_AllTypeFields.count = " + std::to_string(_AllTypeFields.size()));
    InvokeCustomAttributeMethod(module, "Init");
}

void HotfixTypeMethodBinding::ReplaceMethod(const PatchClass& patch, const PatchMethod& method,
                                            const Type* defaultTargetClass) {
    if (!method.function)
        return DLog::LogErrorFormat("type:{0}, method:{1} is not static or is null fun!",
                                    {patch.FullName, method.name});
    if (!IsForThisPlatform(method.annotations))
        return DLog::LogWarningFormat("Is not current platform! type={0}.{1} is not hotfix!",
                                      {patch.FullName, method.name});
    Target target = GetReplaceFunction(method);
    if (!target.isMarked) return;
    const Type* type = target.type ? target.type : defaultTargetClass;
    if (!type) return DLog::LogErrorFormat("type:{0}, method:{1} not get srcType!", {patch.FullName, method.name});
    std::string slot = target.slot.empty() ? kPrefix + method.name : target.slot;
    const std::vector<std::string> names{patch.FullName, method.name, std::string(type->name), slot};
    const engine::Method* replacedMethod = type->FindMethodByPatchName(slot);
    if (replacedMethod) {
        Replacements::Set(*replacedMethod, engine::CreateScriptReplacement(*type, *replacedMethod, method.function));
        _AllTypeFields.insert(replacedMethod);
    } else if (!TemplateReplacement::TrySetReplacement(std::string(type->name), slot, method.function)) {
        DLog::LogErrorFormat("hotfixType:{0}, method:{1} not find srcType:{2}.{3} hotfix field!", names);
        return TypeBuffer::LogPossibleSlots(*type, slot);
    }
    DLog::LogFormat("hotfix method={0}.{1} replace source field={2}.{3}!", names);
    if (replacedMethod) SetReflectFieldValue(patch, *type, *replacedMethod);
}

/// Reads the annotation `ReplaceFunction`. One argument is a slot or a class, two arguments are a class and a slot. If
/// the class is unknown, the result contains no class.
HotfixTypeMethodBinding::Target HotfixTypeMethodBinding::GetReplaceFunction(const PatchMethod& method) {
    const Annotation* annotation = FindAnnotation(method.annotations, "ReplaceFunction");
    if (!annotation || annotation->arguments.size() > 2) return {};
    Target target{nullptr, "", true};
    for (const std::string& argument : annotation->arguments) {
        bool isSlot = argument.starts_with(kPrefix) || argument.starts_with("_c" + std::string(kPrefix)) ||
                      &argument == annotation->arguments.data() + 1;
        if (isSlot)
            target.slot = argument;
        else
            target.type = TypeBuffer::GetTypeByFullName(argument);
    }
    return target;
}

/// Gives the patch class an object for calling the original method, if the patch has declared a field for it.
void HotfixTypeMethodBinding::SetReflectFieldValue(const PatchClass& patch, const Type& type,
                                                   const engine::Method& replacedMethod) {
    const std::string slot(replacedMethod.slot);
    if (std::find(patch.holders.begin(), patch.holders.end(), slot) == patch.holders.end()) return;
    if (replacedMethod.isConstructor)
        return DLog::LogErrorFormat("type:{0} method:{1} not find by Field!", {std::string(type.name), slot});
    auto original = std::make_shared<HotfixFieldObject>(type, replacedMethod, Replacements::Get(replacedMethod),
                                                        *patch.table.get_machine());
    patch.table.Set(slot, original);
    DLog::LogFormat("==>>set refrect type:{0}, field:{1} ", {patch.FullName, slot});
}

void HotfixTypeMethodBinding::InvokeCustomAttributeMethod(const PatchModule& module, const std::string& methodName) {
    std::vector<engine::LuaFunction> functions;
    for (const PatchClass& patch : module.get_classes()) {
        if (!FindAnnotation(patch.annotations, "AutoCallMethod")) continue;
        const PatchMethod* method = patch.FindMethod(methodName);
        if (!method || !method->function) {
            DLog::LogErrorFormat("hot type:{0}, method:{1} is null or not static!", {patch.FullName, methodName});
            continue;
        }
        DLog::LogFormat("add invoke mothed! type={0}, name={1}", {patch.FullName, methodName});
        functions.push_back(method->function);
    }
    if (functions.empty()) DLog::LogWarningFormat("Can not found invoke method! name={0}", {methodName});
    for (const engine::LuaFunction& function : functions) {
        try {
            function();
        } catch (const std::exception& error) {
            DLog::LogException(error);
        }
    }
}

void HotfixTypeMethodBinding::Release(const PatchModule& module) {
    InvokeCustomAttributeMethod(module, "Release");
    for (const engine::Method* method : _AllTypeFields) Replacements::Set(*method, nullptr);
    _AllTypeFields.clear();
}

}  // namespace brawl::HotPatch
