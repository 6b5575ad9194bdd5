#pragma once
#include <cstdint>
#include <functional>
#include <memory>
#include <stdexcept>
#include <string>
#include <string_view>
#include <utility>
#include <variant>
#include <vector>

namespace brawl {

class JavaMethods;

/// An object beside the program, held until the last copy of its handle goes.
using JavaObject = std::shared_ptr<const JavaMethods>;

/// What travels in a call. Absent texts are empty here; the empty value is the result of a method without one.
using JavaValue = std::variant<std::monostate, std::string, int32_t, bool, float, double, JavaObject>;

/// Why a call failed: no such class, no such method for these arguments, or what the method itself threw.
struct JavaError : std::runtime_error {
    using runtime_error::runtime_error;
};

/// What a class or an object answers to. A method is found by its name and by the exact types of the arguments, so that
/// several may share a name.
class JavaMethods {
public:
    JavaMethods();

    /// The function's parameters are those of the method: texts, `int`, `bool`, `float`, `double`, objects.
    template <class Function>
    JavaMethods& Add(std::string name, Function function) {
        return AddAs(std::move(name), std::function(std::move(function)));
    }

    JavaValue Call(std::string_view name, const std::vector<JavaValue>& arguments) const;

private:
    struct Method {
        std::string name;
        std::vector<size_t> types;  // places in JavaValue
        std::function<JavaValue(const std::vector<JavaValue>&)> run;
    };

    template <class Result, class... Parameters>
    JavaMethods& AddAs(std::string name, std::function<Result(Parameters...)> function) {
        methods.push_back({std::move(name),
                           {JavaValue(std::decay_t<Parameters>()).index()...},
                           [function](const std::vector<JavaValue>& arguments) {
                               return Run(function, arguments, std::index_sequence_for<Parameters...>());
                           }});
        return *this;
    }

    template <class Result, class... Parameters, size_t... I>
    static JavaValue Run(const std::function<Result(Parameters...)>& function, const std::vector<JavaValue>& arguments,
                         std::index_sequence<I...>) {
        if constexpr (std::is_void_v<Result>) {
            function(std::get<std::decay_t<Parameters>>(arguments[I])...);
            return {};
        } else {
            return function(std::get<std::decay_t<Parameters>>(arguments[I])...);
        }
    }

    std::vector<Method> methods;
};

/// The device's Java world as the program sees it: classes by their full names. On a machine without one, the program
/// brings its own classes and declares them here.
class JavaClass {
public:
    /// Throws when there is no such class.
    explicit JavaClass(std::string_view name);

    /// Calls a static method.
    JavaValue Call(std::string_view method, const std::vector<JavaValue>& arguments = {}) const;

    static void Declare(const std::string& name, JavaMethods methods);

private:
    JavaObject statics;
};

}  // namespace brawl
