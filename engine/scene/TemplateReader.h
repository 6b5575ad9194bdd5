#pragma once
#include <exception>
#include <nlohmann/json_fwd.hpp>
#include <string>
#include <vector>

#include "engine/scene/Template.h"
#include "engine/types/Type.h"

namespace brawl::engine {

struct Original;

/// Creates the objects that a template file describes.
class TemplateReader {
public:
    using Json = nlohmann::json;

    explicit TemplateReader(Template& target) : target(target) {}
    void Read(const Json& file);

    /// Reads a simple value from JSON: a number, a text, a truth value, an enum value, or a struct of such values.
    /// `EventList` also uses this function, for the arguments of its method calls.
    static void ReadValue(const Type& type, void* value, const Json& json);

private:
    /// A reference to another object. It is set at the end, when all objects have been created.
    struct PendingReference {
        const Type* type;
        void* field;
        std::string path;
        SceneObject* root;     ///< the root object that contains the field
        SceneObject* owner;    ///< the object with the component that contains the field
        std::string jsonPath;  ///< the position in the file, for error messages
    };

    /// Reads an object with its components and children. If `isCopyOfTemplate` is true, the object was copied from
    /// another template, and the JSON only changes it.
    void ReadObject(SceneObject& object, const Json& json, bool isCopyOfTemplate);
    void ReadChildren(SceneObject& object, const Json& list, bool isCopyOfTemplate);
    /// Adds a component, or changes the component of this class if it is among the first "templateComponentCount" ones,
    /// which were copied from another template.
    void ReadComponent(SceneObject& object, const Json& json, size_t templateComponentCount);
    void ReadNamedField(const Type& type, void* object, std::string_view fieldName, const Json& json);
    void ReadField(const Type& type, void* field, const Json& json);
    void ReadReference(const Type& type, void* field, const Json& json);
    /// Reads a reference to an object that will be copied into the scene, see `Original`.
    void ReadReferenceToCopiedObject(Original& original, const Json& json);
    void ResolveReference(const PendingReference& reference);

    Template& target;
    SceneObject* componentOwner = nullptr;  // the object whose component is being read
    std::vector<PendingReference> pending;
    std::vector<std::string> jsonPath;  // the path to the current position in the file, for error messages
    std::string GetCurrentJsonPath() const;
    /// Adds a name to the current path in the file, and removes it in the destructor. After an exception the name isn't
    /// removed, so that the error message can contain the path.
    struct Step {
        TemplateReader& reader;
        Step(TemplateReader& reader, std::string name) : reader(reader) { reader.jsonPath.push_back(std::move(name)); }
        ~Step() {
            if (std::uncaught_exceptions() == exceptions) reader.jsonPath.pop_back();
        }
        int exceptions = std::uncaught_exceptions();
    };
};

}  // namespace brawl::engine
