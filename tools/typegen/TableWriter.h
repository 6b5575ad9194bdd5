#pragma once
#include <set>
#include <string>

#include "ClassReader.h"

namespace brawl::typegen {

/// The source text of one folder's table. What its records mean stands in engine/types/Type.h, what they are made of in
/// engine/types/TypeTable.h.
class TableWriter {
public:
    void Add(const ClassReader& type);
    void AddEnum(CXCursor cursor);
    void Include(const std::string& header) { includes.insert(header); }

    std::string Finish(const std::string& folder, const Headers& headers) const;

private:
    void AddMethod(const ClassReader& type, const MethodText& method, size_t number);
    void AddDefault(const ClassReader& type, const ParameterText& parameter, const std::string& function);

    std::set<std::string> includes;
    std::string defaults, parts, types;
    int count = 0;
};

}  // namespace brawl::typegen
