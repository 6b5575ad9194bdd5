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

/// A reference to a Java object. The object is destroyed together with the last reference.
using JavaObject = std::shared_ptr<const JavaMethods>;

/// An argument or the result of a Java method. Methods without a result return std::monostate. A missing text (null in
/// Java) is an empty text.
using JavaValue = std::variant<std::monostate, std::string, int32_t, bool, float, double, JavaObject>;

/// Thrown if there is no class with this name, or if it has no method with this name and these types of arguments.
struct JavaError : std::runtime_error {
    using runtime_error::runtime_error;
};

/// The methods of a Java class or object. Several methods may have the same name, because a method is found by its name
/// and the exact types of the arguments.
class JavaMethods {
public:
    JavaMethods();

    /// Adds a method that calls this function. Its parameters can be texts, `int`, `bool`, `float`, `double` and
    /// objects.
    template <class Function>
    JavaMethods& Add(std::string name, Function function) {
        return AddMethod(std::move(name), std::function(std::move(function)));
    }

    JavaValue Call(std::string_view name, const std::vector<JavaValue>& arguments) const;

private:
    struct Method {
        std::string name;
        std::vector<size_t> types;  // types of the parameters, as indexes in JavaValue
        std::function<JavaValue(const std::vector<JavaValue>&)> run;
    };

    template <class Result, class... Parameters>
    JavaMethods& AddMethod(std::string name, std::function<Result(Parameters...)> function) {
        methods.push_back({std::move(name),
                           {JavaValue(std::decay_t<Parameters>()).index()...},
                           [function](const std::vector<JavaValue>& arguments) {
                               return CallFunction(function, arguments, std::index_sequence_for<Parameters...>());
                           }});
        return *this;
    }

    template <class Result, class... Parameters, size_t... I>
    static JavaValue CallFunction(const std::function<Result(Parameters...)>& function,
                                  const std::vector<JavaValue>& arguments, std::index_sequence<I...>) {
        if constexpr (std::is_void_v<Result>) {
            function(std::get<std::decay_t<Parameters>>(arguments[I])...);
            return {};
        } else {
            return function(std::get<std::decay_t<Parameters>>(arguments[I])...);
        }
    }

    std::vector<Method> methods;
};

/// Gives access to a Java class by its full name. The publisher's SDK consists of such classes. There is no Java on a
/// PC, so C++ functions replace the methods of these classes.
class JavaClass {
public:
    /// Throws JavaError if there is no class with this name.
    explicit JavaClass(std::string_view name);

    /// Calls a static method.
    JavaValue Call(std::string_view method, const std::vector<JavaValue>& arguments = {}) const;

    /// Adds a class that is implemented by C++ functions.
    static void DeclareClass(const std::string& name, JavaMethods methods);

private:
    JavaObject statics;
};

}  // namespace brawl
