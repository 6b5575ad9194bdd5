#pragma once
#include <string>
#include <vector>

#include "game/Engine.h"
#include "game/framework/util/TemplateReplacement.h"

namespace brawl {

namespace engine {
struct Type;
}

/// Helper functions for the components of the framework.
namespace Utility {

class Path {
public:
    /// Joins parts of a path, and replaces "\\" by "/". If a part is an absolute path, the parts before it are ignored.
    static std::string GetCombinePath(const std::vector<std::string>& parts);
    /// Joins parts of a path into a URL: "/data/x" becomes "file:///data/x".
    static std::string GetRemotePath(const std::vector<std::string>& parts);
    /// Adds the file extension of bundles: "game/lua/patch" becomes "game/lua/patch.dat".
    static std::string GetResourceNameWithSuffix(const std::string& name);
};

class Assembly {
public:
    /// Finds a class by its full or short name. Returns null if it doesn't exist.
    static const engine::Type* GetType(const std::string& name);
};

class Random {
public:
    /// Returns a random number from `min` to `max` - 1.
    static int GetRandom(int min, int max);
};

}  // namespace Utility

class Helper {
public:
    /// Creates a helper component of the class `typeName` on a new object. If `typeName` is empty, `custom` is used
    /// instead: the component itself if it is in the scene and `index` is 0, otherwise a copy. If this fails, the
    /// reason is logged and the result is empty.
    template <class T>
    static Ref<T> CreateHelper(const std::string& typeName, Ref<T> custom, int index = 0) {
        if (HotPatch::TemplateReplacement patch{"Helper", "__Hotfix_CreateHelper_0"})
            return patch.Run<Ref<T>>(typeName, custom, index);
        return dynamic_cast<T*>(CreateHelper(engine::TypeOf<T>(), typeName, custom, index).get());
    }
    static Ref<Component> CreateHelper(const engine::Type& base, const std::string& typeName, Ref<Component> custom,
                                       int index);
};

}  // namespace brawl
