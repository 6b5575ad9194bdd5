#pragma once
#include <memory>
#include <string>

#include "engine/types/Type.h"
#include "game/framework/util/Optional.h"

namespace brawl::engine {
class LuaFunction;
}

namespace brawl::HotPatch {

/// The slot of a method template. Its body stands in a header, where no call can be diverted, so the method asks by
/// hand:
///
///     template <class T>
///     void Test(T value) {
///         if (HotPatch::Session patch{"TestTemplate", "__Hotfix_Test"}) return patch.Run(this, value);
///
/// One slot serves all types. The replacement gets a single list: the object, then the arguments, without those that
/// are only written. It leaves what it changed in the list, where the argument stands among all of them.
class Session {
public:
    Session(const char* type, const char* slot) {
        if (isAnyBound) Open(type, slot);
    }
    Session(const Session&) = delete;
    explicit operator bool() const { return call != nullptr; }

    /// For methods without written arguments: all steps at once. What is given by pointer, as `this`, is shown in
    /// place.
    template <class Result = void, class... Arguments>
    Result Run(const Arguments&... arguments) {
        (Give<std::decay_t<Arguments>>(arguments), ...);
        Invoke();
        if constexpr (!std::is_void_v<Result>) return GetResult<Result>();
    }
    template <class Self>
    void InTarget(Self& self) {
        AddTarget(engine::TypeOf<std::remove_const_t<Self>>(), const_cast<std::remove_const_t<Self>*>(&self));
    }
    template <class T>
    void InParam(const T& value) {
        Add(engine::TypeOf<T>(), &value);
    }
    void Invoke();
    /// `position` counts the object as 0. What isn't in the list becomes nothing.
    template <class T>
    void OutParam(int position, T& to) {
        to = T();
        Read(position, engine::TypeOf<T>(), &to);
    }
    template <class T>
    T GetResult() {
        return ReadResult(std::type_identity<T>());
    }

    /// False when there is no such template.
    static bool Bind(const std::string& type, const std::string& slot, const engine::LuaFunction& function);
    static void ReleaseAll();

private:
    struct Call;

    template <class T>
    void Give(const T& value) {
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

    void Open(const char* type, const char* slot);
    void AddTarget(const engine::Type& type, void* self);
    void Add(const engine::Type& type, const void* value);
    void Read(int position, const engine::Type& type, void* to);
    bool HasResult() const;
    void ReadResult(const engine::Type& type, void* to);

    static bool isAnyBound;
    std::shared_ptr<Call> call;  // none: not patched
};

}  // namespace brawl::HotPatch
