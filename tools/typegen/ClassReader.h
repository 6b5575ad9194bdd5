#pragma once
#include <set>
#include <string>
#include <vector>

#include "Headers.h"

namespace brawl::typegen {

struct ParameterInfo {
    std::string name;
    std::string type;          ///< full C++ type
    std::string defaultValue;  ///< source text of the default value; empty if there is none
    bool isOut = false;
};

struct MethodInfo {
    CXCursor cursor;
    std::string name;       ///< name of the method; for a constructor, that of its class
    std::string signature;  ///< types of the result and the parameters, as patches write them
    std::string symbols;    ///< symbols for the linker, separated by spaces
    std::string slot;
    std::string result;
    std::vector<ParameterInfo> parameters;
    int overload = 0;
    bool isOverloaded = false;
    bool isConstructor = false;
    bool isTemplate = false;
    bool isInline = false;  ///< the header contains its body
    bool script = false;
};

struct FieldInfo {
    std::string name;
    bool isStatic, script, fromTemplate;
};

/// How well the generated code can describe a type.
enum class DescriptionLevel {
    No,
    Stored,  ///< values can be copied and passed on, but scripts can't read their contents
    Fully
};

/// Collects everything that the type table contains about one class.
class ClassReader {
public:
    /// If `patchable` is true, collects private members, too, and gives methods the names by which patches replace
    /// them. Otherwise collects only public fields, and the methods that scripts can call.
    ClassReader(const HeaderParser& headers, CXCursor cursor, bool patchable);

    std::string name;           ///< full name, for example "brawl::engine::Curve"
    std::string namespaceName;  ///< namespace, for example "brawl::engine"
    bool isObject, isComponent, script;
    bool isCopyable;  ///< objects of the class can be copied
    std::vector<std::string> bases;
    std::vector<FieldInfo> fields;
    std::vector<MethodInfo> methods;
    std::vector<std::string> callbacks;  ///< callbacks of Component that the class or its base classes override
    /// Headers that the type table must include for this class, besides its own header.
    std::set<std::string> requiredHeaders;
    std::set<std::string> usedTypes;    ///< classes and enums that the members use
    std::vector<std::string> warnings;  ///< problems in the header, for example methods that patches can't replace

private:
    void ReadFields();
    void ReadMethods();
    MethodInfo ReadMethod(CXCursor method) const;
    void AssignOverloadNumbers();
    void AssignPatchNames();
    /// Returns whether the generated code can call this method. Also adds the types that the call uses.
    bool TryAddTypesOfCall(const MethodInfo& method);
    /// Adds everything that the generated code needs for this type. For references to a class, `needsDefinition` is
    /// false, because a declaration is enough.
    DescriptionLevel AddUsedType(CXType type, bool needsDefinition = true);

    const HeaderParser& headers;
    CXCursor cursor;
    bool isStruct, isNested;
    bool patchable;
};

}  // namespace brawl::typegen
