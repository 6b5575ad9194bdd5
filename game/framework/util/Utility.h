#pragma once
#include <string>
#include <vector>

#include "game/Engine.h"
#include "game/hotpatch/binding/Session.h"

namespace brawl {

namespace engine {
struct Type;
}

/// Small helpers that the framework's components share.
namespace Utility {

class Path {
public:
    /// Joined and with "/" only. An absolute part begins anew.
    static std::string GetCombinePath(const std::vector<std::string>& parts);
    /// The same as an address: "/data/x" becomes "file:///data/x".
    static std::string GetRemotePath(const std::vector<std::string>& parts);
    /// "game/lua/patch" becomes "game/lua/patch.dat".
    static std::string GetResourceNameWithSuffix(const std::string& name);
};

class Assembly {
public:
    /// By full or short name; null when there is none.
    static const engine::Type* GetType(const std::string& name);
};

class Random {
public:
    /// From `min` up to, not including, `max`.
    static int GetRandom(int min, int max);
};

}  // namespace Utility

class Helper {
public:
    /// A component of the named type on an object of its own. Without a type name the `custom` one: itself when it is
    /// placed in the scene and the first that is asked for, else a copy. Empty when there is no such thing; the log
    /// says why.
    template <class T>
    static Ref<T> CreateHelper(const std::string& typeName, Ref<T> custom, int index = 0) {
        if (HotPatch::Session patch{"Helper", "__Hotfix_CreateHelper_0"})
            return patch.Run<Ref<T>>(typeName, custom, index);
        return dynamic_cast<T*>(CreateHelper(engine::TypeOf<T>(), typeName, custom, index).get());
    }
    static Ref<Component> CreateHelper(const engine::Type& base, const std::string& typeName, Ref<Component> custom,
                                       int index);
};

}  // namespace brawl
