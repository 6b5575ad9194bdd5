#pragma once
#include <exception>
#include <nlohmann/json_fwd.hpp>
#include <string>
#include <vector>

#include "engine/scene/Template.h"
#include "engine/types/Type.h"

namespace brawl::engine {

struct Original;

/// Creates the objects that a template file describes. Uses the type table to find their fields.
class TemplateReader {
public:
    using Json = nlohmann::json;

    explicit TemplateReader(Template& target) : target(target) {}
    void Read(const Json& file);

    /// Sets a value of any type except references from JSON. Settings and scripts use this too, so that they have the
    /// same format as templates.
    static void ReadValue(const Type& type, void* value, const Json& from);

private:
    /// A field that refers to another object. It is set later, when all objects have been created.
    struct PendingReference {
        const Type* type;
        void* field;
        std::string path;
        SceneObject* root;  ///< the root object that contains the field
        std::string place;  ///< the position in the file, for error messages
    };

    /// `exists` is true if the object comes from another template, and the JSON only changes it.
    void ReadObject(SceneObject& object, const Json& from, bool exists);
    void ReadComponent(SceneObject& object, const Json& from, bool exists);
    void ReadNamedField(const Type& type, void* self, std::string_view name, const Json& from);
    void ReadField(const Type& type, void* field, const Json& from);
    void ReadReference(const Type& type, void* field, const Json& from);
    void ReadOriginal(Original& to, const Json& from);
    void Resolve(const PendingReference& reference);

    Template& target;
    std::vector<PendingReference> pending;
    std::vector<std::string> place;  // the path to the current position in the file, for error messages
    std::string GetPlace() const;
    /// Adds a step to `place` and removes it in the destructor. After an exception the step isn't removed, so that the
    /// error message can contain the position.
    struct Step {
        TemplateReader& reader;
        Step(TemplateReader& reader, std::string name) : reader(reader) { reader.place.push_back(std::move(name)); }
        ~Step() {
            if (std::uncaught_exceptions() == exceptions) reader.place.pop_back();
        }
        int exceptions = std::uncaught_exceptions();
    };
};

}  // namespace brawl::engine
