#include "game/sdk/JavaClass.h"

#include <fmt/format.h>

#include <map>

namespace brawl {
namespace {

std::map<std::string, JavaObject, std::less<>>& GetClasses() {
    static std::map<std::string, JavaObject, std::less<>> classes;
    return classes;
}

std::string DescribeTypes(const std::vector<JavaValue>& arguments) {
    static constexpr const char* kNames[] = {"void", "String", "int", "boolean", "float", "double", "Object"};
    std::string text;
    for (const JavaValue& argument : arguments)
        text += (text.empty() ? "" : ", ") + std::string(kNames[argument.index()]);
    return text;
}

}  // namespace

JavaMethods::JavaMethods() {}

JavaValue JavaMethods::Call(std::string_view name, const std::vector<JavaValue>& arguments) const {
    for (const Method& method : methods) {
        bool matches = method.name == name && method.types.size() == arguments.size();
        for (size_t i = 0; matches && i < arguments.size(); ++i) matches = method.types[i] == arguments[i].index();
        if (matches) return method.run(arguments);
    }
    throw JavaError(fmt::format("there is no Java method {}({})", name, DescribeTypes(arguments)));
}

JavaClass::JavaClass(std::string_view name) {
    const auto found = GetClasses().find(name);
    if (found == GetClasses().end()) throw JavaError(fmt::format("there is no Java class {}", name));
    statics = found->second;
}

JavaValue JavaClass::Call(std::string_view method, const std::vector<JavaValue>& arguments) const {
    return statics->Call(method, arguments);
}

void JavaClass::DeclareClass(const std::string& name, JavaMethods methods) {
    GetClasses()[name] = std::make_shared<const JavaMethods>(std::move(methods));
}

}  // namespace brawl
