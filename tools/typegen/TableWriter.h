#pragma once
#include <set>
#include <string>

#include "ClassReader.h"

namespace brawl::typegen {

/// Generates the C++ source code of the type table for one folder. engine/types/Type.h explains what the table
/// contains, and engine/types/TypeTable.h defines the templates that it uses.
class TableWriter {
public:
    void AddClass(const ClassReader& type);
    void AddEnum(CXCursor cursor);
    void AddInclude(const std::string& header) { includes.insert(header); }

    std::string GenerateCode(const std::string& folder, const HeaderParser& headers) const;

private:
    void AddMethod(const ClassReader& type, const MethodInfo& method, size_t number);
    void AddDefaultValue(const ClassReader& type, const ParameterInfo& parameter, const std::string& functionName);

    std::set<std::string> includes;
    // Three sections of the generated code: functions that create the default values of parameters, the members of all
    // types, and the list of types.
    std::string defaults, parts, types;
    int count = 0;  // number of types so far
};

}  // namespace brawl::typegen
