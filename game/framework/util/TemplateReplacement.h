#pragma once
#include <memory>
#include <string>

#include "engine/types/Type.h"
#include "game/framework/util/Optional.h"

namespace brawl::engine {
class LuaFunction;
}

namespace brawl::HotPatch {

/// Allows patches to replace a method template. The code of a template is in a header, where calls can't be redirected
/// automatically. Therefore, the method itself must check whether it is replaced:
///
///     template <class T>
///     void Test(T value) {
///         if (HotPatch::TemplateReplacement patch{"TestTemplate", "__Hotfix_Test"}) return patch.Run(this, value);
///
/// The same replacement is used for all types. It receives a single list, which contains the object at index 1 and the
/// arguments from index 2 on. For static methods, the arguments begin at index 1. To change an argument, or to set an
/// output argument, the replacement writes the new value into this list.
class TemplateReplacement {
public:
    TemplateReplacement(const char* typeName, const char* methodSlot) {
        if (hasReplacements) CreateCallIfReplaced(typeName, methodSlot);
    }
    TemplateReplacement(const TemplateReplacement&) = delete;
    explicit operator bool() const { return call != nullptr; }

    /// Calls the replacement with these arguments and returns its result. Pass `this` as the first argument, unless the
    /// method is static. Methods with output parameters must call the following functions instead.
    template <class Result = void, class... Arguments>
    Result Run(const Arguments&... arguments) {
        (AddThisOrArgument<std::decay_t<Arguments>>(arguments), ...);
        Invoke();
        if constexpr (!std::is_void_v<Result>) return GetResult<Result>();
    }
    template <class Self>
    void InTarget(Self& self) {
        AddObjectArgument(engine::TypeOf<std::remove_const_t<Self>>(), const_cast<std::remove_const_t<Self>*>(&self));
    }
    template <class T>
    void InParam(const T& value) {
        AddArgument(engine::TypeOf<T>(), &value);
    }
    void Invoke();
    /// Reads an output parameter from the list. Works only for methods that aren't static. `position` is the number of
    /// the parameter, beginning with 1. A missing value leaves the default value of the type.
    template <class T>
    void OutParam(int position, T& to) {
        to = T();
        ReadArgument(position, engine::TypeOf<T>(), &to);
    }
    template <class T>
    T GetResult() {
        return ReadResult(std::type_identity<T>());
    }

    /// Sets the replacement for a method template. Returns false if there is no such template.
    static bool TrySetReplacement(const std::string& typeName, const std::string& methodSlot,
                                  const engine::LuaFunction& function);
    static void ReleaseAll();

private:
    struct Call;

    template <class T>
    void AddThisOrArgument(const T& value) {
        if constexpr (std::is_pointer_v<T> && std::is_class_v<std::remove_pointer_t<T>>)
            InTarget(*value);
        else
            InParam(value);
    }
    template <class T>
    T ReadResult(std::type_identity<T>) {
        T result{};
        ReadResult(engine::TypeOf<T>(), &result);
        return result;
    }
    template <class T>
    Optional<T> ReadResult(std::type_identity<Optional<T>>) {
        return HasResult() ? Optional<T>(GetResult<T>()) : Optional<T>();
    }

    void CreateCallIfReplaced(const char* typeName, const char* methodSlot);
    void AddObjectArgument(const engine::Type& type, void* self);
    void AddArgument(const engine::Type& type, const void* value);
    void ReadArgument(int position, const engine::Type& type, void* to);
    bool HasResult() const;
    void ReadResult(const engine::Type& type, void* to);

    static bool hasReplacements;
    std::shared_ptr<Call> call;  // null if the method isn't replaced
};

}  // namespace brawl::HotPatch
