#pragma once
#include <clang-c/Index.h>

#include <map>
#include <set>
#include <string>
#include <vector>

namespace brawl::typegen {

std::string Text(CXString string);

/// Returns the full name of a class, enum or namespace, such as "brawl::engine::Curve".
std::string GetFullName(CXCursor cursor);
/// Returns the full C++ name of a type. Type aliases are replaced by the types that they stand for.
std::string GetFullTypeName(CXType type);
/// Returns the name that patches use for a type, such as "System.Int32&", "LevelEditor.LevelManager" or
/// "System.Byte[]".
std::string GetTypeNameInPatches(CXType type, bool isOut = false);
/// Converts a C++ name to the name that patches and scripts use: "brawl::LevelEditor::LevelManager" becomes
/// "LevelEditor.LevelManager".
std::string ConvertToDottedName(const std::string& fullName);

bool IsMarkedForScripts(CXCursor cursor);  ///< Returns whether scripts can use a declaration.
std::vector<CXCursor> GetChildren(CXCursor cursor);

/// A class or enum, and the header that defines it.
struct Declaration {
    CXCursor cursor;
    std::string file;  ///< path of the header, relative to the root folder
};

/// Parses all headers in some folders together, and lists their classes and enums.
class HeaderParser {
public:
    /// Throws an exception with the compiler's messages if a header contains errors.
    HeaderParser(const std::string& root, const std::vector<std::string>& folders,
                 const std::vector<std::string>& flags);
    ~HeaderParser();
    HeaderParser(const HeaderParser&) = delete;

    const std::set<std::string>& get_files() const { return files; }
    /// Returns all classes and enums in the order in which the compiler reads them, except templates and unions.
    const std::vector<Declaration>& get_declarations() const { return declarations; }
    /// Returns the header that defines a class, or an empty text if it is outside of the root folder.
    std::string FindHeader(CXCursor cursor) const;
    /// Returns the linker symbols of everything that these headers declare and source files may define: functions
    /// without a body, variables and virtual tables. Includes the headers that they include.
    std::set<std::string> GetDeclaredSymbols(const std::set<std::string>& headers) const;

private:
    void CollectDeclarations(CXCursor parent);
    void StoreSymbols(CXCursor cursor, const std::string& headerFile);

    std::string root;
    std::vector<std::string> folders;
    std::set<std::string> files;
    CXIndex index;
    CXTranslationUnit unit = nullptr;
    std::vector<Declaration> declarations;
    std::map<std::string, std::set<std::string>> symbols;  // linker symbols by header
};

}  // namespace brawl::typegen
