#pragma once
#include <clang-c/Index.h>

#include <map>
#include <set>
#include <string>
#include <vector>

namespace brawl::typegen {

std::string Text(CXString string);

/// "brawl::engine::Curve" of a class, enum or namespace.
std::string FullName(CXCursor cursor);
/// The C++ type without typedefs, fully qualified.
std::string Spelled(CXType type);
/// As signatures of patches name it: "System.Int32&", "LevelEditor.LevelManager", "System.Byte[]".
std::string PatchName(CXType type, bool isOut = false);
/// "brawl::LevelEditor::LevelManager" becomes "LevelEditor.LevelManager".
std::string DottedName(const std::string& fullName);

bool IsMarked(CXCursor cursor);  ///< with SCRIPT
std::vector<CXCursor> Children(CXCursor cursor);

/// One class or enum, and where it stands.
struct Declaration {
    CXCursor cursor;
    std::string file;  ///< from the root of the sources
};

/// All headers below some folders, read at once.
class Headers {
public:
    /// Throws with the compiler's messages when a header has errors.
    Headers(const std::string& root, const std::vector<std::string>& folders, const std::vector<std::string>& flags);
    ~Headers();
    Headers(const Headers&) = delete;

    const std::set<std::string>& get_files() const { return files; }
    /// In the order in which a compiler meets them. Templates and unions are left out.
    const std::vector<Declaration>& get_declarations() const { return declarations; }
    /// The header that defines a class; empty when there is none below the root.
    std::string FileOf(CXCursor cursor) const;
    /// Linker names that some headers, and those they include, only declare: their sources may not be there yet.
    std::set<std::string> Undefined(const std::set<std::string>& headers) const;

private:
    void Visit(CXCursor parent);
    void NoteSymbols(CXCursor cursor, const std::string& file);

    std::string root;
    std::vector<std::string> folders;
    std::set<std::string> files;
    CXIndex index;
    CXTranslationUnit unit = nullptr;
    std::vector<Declaration> declarations;
    std::map<std::string, std::set<std::string>> symbols;  // by header
};

}  // namespace brawl::typegen
