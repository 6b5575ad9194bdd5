#pragma once
#include <any>
#include <functional>
#include <map>
#include <string>
#include <vector>

#include "game/hotpatch/binding/Session.h"

namespace brawl {

/// A small blackboard: values of any type under text keys, and callbacks for when they are stored or removed. A key
/// reads only as the type it was stored with.
class MemoryBucket {
public:
    template <class T>
    using ValueChanged = std::function<void(const std::string& key, T value)>;
    using ValueRemoved = std::function<void(const std::string& key)>;

    MemoryBucket();

    /// Stores, then tells those who asked for changes of this key and type.
    template <class T>
    void Put(const std::string& key, T value) {
        if (HotPatch::Session patch{"MemoryBucket", "__Hotfix_Put"}) return patch.Run(this, key, value);
        memory[key] = value;
        for (const Binding& binding : BindingsOf(key, typeid(T), false)) binding.call(key, value);
    }
    /// Throws std::bad_any_cast when it was stored as another type, here and below.
    template <class T>
    Optional<T> Copy(const std::string& key) const {
        if (HotPatch::Session patch{"MemoryBucket", "__Hotfix_Copy"}) return patch.Run<Optional<T>>(this, key);
        auto found = memory.find(key);
        return found == memory.end() ? Optional<T>() : Optional<T>(std::any_cast<T>(found->second));
    }
    template <class T>
    Optional<T> Take(const std::string& key) {
        if (HotPatch::Session patch{"MemoryBucket", "__Hotfix_Take"}) return patch.Run<Optional<T>>(this, key);
        Optional<T> value = Copy<T>(key);
        if (!value.IsSet()) return value;
        memory.erase(key);
        for (const Binding& binding : BindingsOf(key, typeid(T), true)) binding.call(key, {});
        return value;
    }

    template <class T>
    void OnValueChanged(const std::string& key, ValueChanged<T> call) {
        if (HotPatch::Session patch{"MemoryBucket", "__Hotfix_OnValueChanged"}) return patch.Run(this, key, call);
        auto untyped = [call](const std::string& of, const std::any& value) { call(of, std::any_cast<T>(value)); };
        bindings.push_back({key, &typeid(T), false, untyped});
    }
    template <class T>
    void OnValueRemoved(const std::string& key, ValueRemoved call) {
        if (HotPatch::Session patch{"MemoryBucket", "__Hotfix_OnValueRemoved"}) return patch.Run(this, key, call);
        bindings.push_back({key, &typeid(T), true, [call](const std::string& of, const std::any&) { call(of); }});
    }

    /// Forgets the values; the callbacks stay, and hear nothing of it.
    void ClearMemory();
    void ClearEventBindings();
    /// A place for patches to look into a bucket before it is emptied.
    void Log();

private:
    struct Binding {
        std::string key;
        const std::type_info* type;
        bool removal;
        std::function<void(const std::string&, const std::any&)> call;
    };
    std::vector<Binding> BindingsOf(const std::string& key, const std::type_info& type, bool removal) const;

    std::map<std::string, std::any> memory;
    std::vector<Binding> bindings;
};

}  // namespace brawl
