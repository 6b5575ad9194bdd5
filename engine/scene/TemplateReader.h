#pragma once
#include <exception>
#include <nlohmann/json_fwd.hpp>
#include <string>
#include <vector>

#include "engine/scene/Template.h"
#include "engine/types/Type.h"

namespace brawl::engine {

struct Original;

/// Builds the objects that a template file describes, guided by the type table.
class TemplateReader {
public:
    using Json = nlohmann::json;

    explicit TemplateReader(Template& into) : into(into) {}
    void Read(const Json& file);

    /// Fills a value of any type from JSON: settings and scripts use the same forms as templates. References can't
    /// occur.
    static void ReadValue(const Type& type, void* value, const Json& from);

private:
    /// A field that names an object, to be looked up when all objects exist.
    struct Pending {
        const Type* type;
        void* field;
        std::string path;
        SceneObject* root;  ///< that the field belongs to
        std::string place;  ///< for the error message
    };

    /// `exists`: another template made it, and this one only says more about it.
    void ReadObject(SceneObject& object, const Json& from, bool exists);
    void ReadComponent(SceneObject& object, const Json& from, bool exists);
    void ReadPart(const Type& type, void* self, std::string_view name, const Json& from);
    void ReadField(const Type& type, void* field, const Json& from);
    void ReadReference(const Type& type, void* field, const Json& from);
    void ReadOriginal(Original& to, const Json& from);
    void Resolve(const Pending& reference);

    Template& into;
    std::vector<Pending> pending;
    std::vector<std::string> place;  // where we are, for error messages
    std::string Place() const;
    /// Adds a step to `place` while it lives. After an error the place stays, to be told.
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
