#include "game/sdk/JavaClass.h"

#include <fmt/format.h>

#include <map>

namespace brawl {
namespace {

std::map<std::string, JavaObject, std::less<>>& Classes() {
    static std::map<std::string, JavaObject, std::less<>> classes;
    return classes;
}

std::string Describe(const std::vector<JavaValue>& arguments) {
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
        bool fits = method.name == name && method.types.size() == arguments.size();
        for (size_t i = 0; fits && i < arguments.size(); ++i) fits = method.types[i] == arguments[i].index();
        if (fits) return method.run(arguments);
    }
    throw JavaError(fmt::format("no method {}({})", name, Describe(arguments)));
}

JavaClass::JavaClass(std::string_view name) {
    const auto found = Classes().find(name);
    if (found == Classes().end()) throw JavaError(fmt::format("no class {}", name));
    statics = found->second;
}

JavaValue JavaClass::Call(std::string_view method, const std::vector<JavaValue>& arguments) const {
    return statics->Call(method, arguments);
}

void JavaClass::Declare(const std::string& name, JavaMethods methods) {
    Classes()[name] = std::make_shared<const JavaMethods>(std::move(methods));
}

}  // namespace brawl
