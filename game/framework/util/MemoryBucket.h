#pragma once
#include <any>
#include <functional>
#include <map>
#include <string>
#include <vector>

#include "game/framework/util/TemplateReplacement.h"

namespace brawl {

/// Stores values of any type under text keys. Callbacks can be registered for changed and removed values. A
/// value can only be read with the type with which it was stored.
class MemoryBucket {
public:
    template <class T>
    using ValueChanged = std::function<void(const std::string& key, T value)>;
    using ValueRemoved = std::function<void(const std::string& key)>;

    MemoryBucket();

    /// Stores a value, then calls the callbacks for this key and type.
    template <class T>
    void Put(const std::string& key, T value) {
        if (HotPatch::TemplateReplacement patch{"MemoryBucket", "__Hotfix_Put"}) return patch.Run(this, key, value);
        memory[key] = value;
        for (const Binding& binding : FindEventBindings(key, typeid(T), false)) binding.callback(key, value);
    }
    /// Returns the stored value. The result is not set if the key doesn't exist. Throws std::bad_any_cast if the value
    /// has another type.
    template <class T>
    Optional<T> Copy(const std::string& key) const {
        if (HotPatch::TemplateReplacement patch{"MemoryBucket", "__Hotfix_Copy"})
            return patch.Run<Optional<T>>(this, key);
        auto found = memory.find(key);
        return found == memory.end() ? Optional<T>() : Optional<T>(std::any_cast<T>(found->second));
    }
    /// Removes a value and returns it, see `Copy`. Calls the callbacks for removed values.
    template <class T>
    Optional<T> Take(const std::string& key) {
        if (HotPatch::TemplateReplacement patch{"MemoryBucket", "__Hotfix_Take"})
            return patch.Run<Optional<T>>(this, key);
        Optional<T> value = Copy<T>(key);
        if (!value.IsSet()) return value;
        memory.erase(key);
        for (const Binding& binding : FindEventBindings(key, typeid(T), true)) binding.callback(key, {});
        return value;
    }

    template <class T>
    void OnValueChanged(const std::string& key, ValueChanged<T> callback) {
        if (HotPatch::TemplateReplacement patch{"MemoryBucket", "__Hotfix_OnValueChanged"})
            return patch.Run(this, key, callback);
        auto untyped = [callback](const std::string& changedKey, const std::any& value) {
            callback(changedKey, std::any_cast<T>(value));
        };
        bindings.push_back({key, &typeid(T), false, untyped});
    }
    template <class T>
    void OnValueRemoved(const std::string& key, ValueRemoved callback) {
        if (HotPatch::TemplateReplacement patch{"MemoryBucket", "__Hotfix_OnValueRemoved"})
            return patch.Run(this, key, callback);
        bindings.push_back({key, &typeid(T), true,
                            [callback](const std::string& changedKey, const std::any&) { callback(changedKey); }});
    }

    /// Removes all values without calling the callbacks. The callbacks stay registered.
    void ClearMemory();
    void ClearEventBindings();
    /// Does nothing. A patch can replace this function to log the stored values before they are removed.
    void Log();

private:
    struct Binding {
        std::string key;
        const std::type_info* type;
        bool isRemoval;
        std::function<void(const std::string&, const std::any&)> callback;
    };
    std::vector<Binding> FindEventBindings(const std::string& key, const std::type_info& valueType,
                                           bool isForRemoval) const;

    std::map<std::string, std::any> memory;
    std::vector<Binding> bindings;
};

}  // namespace brawl
