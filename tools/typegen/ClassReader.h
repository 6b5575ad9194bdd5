#pragma once
#include <set>
#include <string>
#include <vector>

#include "Headers.h"

namespace brawl::typegen {

struct ParameterText {
    std::string name;
    std::string type;          ///< as C++ spells it
    std::string defaultValue;  ///< as written; empty = none
    bool isOut = false;
};

struct MethodText {
    CXCursor cursor;
    std::string name;       ///< of a constructor: its class's
    std::string signature;  ///< in the names of patches
    std::string symbols;    ///< for the linker, parted by blanks
    std::string slot;
    std::string result;
    std::vector<ParameterText> parameters;
    int overload = 0;
    bool isOverloaded = false;
    bool isConstructor = false;
    bool isTemplate = false;
    bool isInline = false;  ///< its body stands in the header
    bool script = false;
};

struct FieldText {
    std::string name;
    bool isStatic, script, fromTemplate;
};

/// How far a type can be described.
enum class Described { No, Stored, Fully };

/// What the table tells about one class.
class ClassReader {
public:
    /// Classes of the game can be patched: all their members are listed, with the slots' names. Of other classes only
    /// public fields and the methods that scripts see.
    ClassReader(const Headers& headers, CXCursor cursor, bool patchable);

    std::string name;   ///< "brawl::engine::Curve"
    std::string space;  ///< "brawl::engine"
    bool isObject, isComponent, script;
    bool copies;  ///< copying it compiles
    std::vector<std::string> bases;
    std::vector<FieldText> fields;
    std::vector<MethodText> methods;
    std::vector<std::string> callbacks;   ///< of Component that it or its bases override
    std::set<std::string> headersNeeded;  ///< besides its own
    std::set<std::string> mentioned;      ///< classes and enums that its members use
    std::vector<std::string> warnings;    ///< what can't be replaced although it should

private:
    void ReadFields();
    void ReadMethods();
    MethodText ReadMethod(CXCursor method) const;
    void NumberOverloads();
    void NameSlots();
    bool CanBeCalled(const MethodText& method);
    Described Describe(CXType type, bool complete = true);

    const Headers& headers;
    CXCursor cursor;
    bool isStruct, isNested;
    bool patchable;
};

}  // namespace brawl::typegen
