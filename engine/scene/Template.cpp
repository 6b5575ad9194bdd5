/*
 * Owns the objects of a template file and replaces them as a whole, after a separate Template has
 * been filled without an error.
 */
#include "engine/scene/Template.h"

#include <fmt/format.h>
#include <nlohmann/json.hpp>

#include "engine/scene/TemplateReader.h"
#include "engine/store/Json.h"

namespace brawl::engine {

Template::~Template() {
    for (const Ref<SceneObject>& root : roots) delete root.get();
}

void Template::Read(std::string_view jsonText) {
    Template fresh;  // keeps the old objects if the new file is invalid
    isBeingRead = true;
    try {
        TemplateReader(fresh).Read(ReadJson(jsonText, true));
    } catch (...) {
        isBeingRead = false;
        throw;
    }
    isBeingRead = false;
    // Now `fresh` holds the old roots and deletes them at the end.
    std::swap(roots, fresh.roots);
    bytes = jsonText.size();
}

Ref<SceneObject> Template::get_root() const {
    // Only true during Read, when a nested load asks for this root too early.
    if (isBeingRead) throw std::invalid_argument(fmt::format("'{}' contains itself", get_name()));
    if (roots.size() != 1)
        throw std::invalid_argument(
            fmt::format("'{}' has {} root objects, but must have exactly one", get_name(), roots.size()));
    return roots.front();
}

}  // namespace brawl::engine
