#include "game/framework/util/Utility.h"

#include <algorithm>
#include <filesystem>

#include "engine/types/Type.h"
#include "game/framework/boot/GameException.h"
#include "game/framework/boot/Log.h"

namespace brawl {

std::string Utility::Path::GetCombinePath(const std::vector<std::string>& parts) {
    std::filesystem::path joined;
    for (std::string part : parts) {
        std::replace(part.begin(), part.end(), '\\', '/');
        joined /= part;
    }
    return joined.string();
}

std::string Utility::Path::GetRemotePath(const std::vector<std::string>& parts) {
    std::string path = GetCombinePath(parts);
    if (path.empty() || path.find("://") != std::string::npos) return path;
    return (path.starts_with('/') ? "file://" : "file:///") + path;
}

std::string Utility::Path::GetResourceNameWithSuffix(const std::string& name) {
    if (name.empty()) throw GameException("Resource name is invalid.");
    return name + ".dat";
}

const engine::Type* Utility::Assembly::GetType(const std::string& name) {
    if (name.empty()) throw GameException("Type name is invalid.");
    return engine::Type::Find(name);
}

int Utility::Random::GetRandom(int min, int max) { return engine::Random::RangeInt(min, max); }

Ref<Component> Helper::CreateHelper(const engine::Type& base, const std::string& typeName, Ref<Component> custom,
                                    int index) {
    std::string baseName(base.name);
    if (typeName.empty()) {
        if (!custom) {
            Log::Warning("You must set custom helper with '{0}' type first.", baseName);
            return nullptr;
        }
        if (custom->get_object()->get_inScene() && index < 1) return custom;
        Ref<SceneObject> copy = Scene::Copy(custom->get_object());
        for (Component* component : copy->get_components())
            if (&component->get_type() == &custom->get_type()) return component;
        return nullptr;
    }
    const engine::Type* type = Utility::Assembly::GetType(typeName);
    if (!type) {
        Log::Warning("Can not find helper type '{0}'.", typeName);
        return nullptr;
    }
    if (!type->IsA(base)) {
        Log::Warning("Type '{0}' is not assignable from '{1}'.", baseName, std::string(type->name));
        return nullptr;
    }
    return Scene::New("New Object")->AddComponent(*type);
}

}  // namespace brawl
