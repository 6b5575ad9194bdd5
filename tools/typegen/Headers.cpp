/*
 * Merges the headers of the chosen folders into one in-memory source file, parses it with libclang
 * and answers questions about the result. The constructor does the whole parse: it lists the
 * files, stops with an exception on errors, then walks the syntax tree once to fill the lists of
 * declarations and linker symbols. Later queries read those lists, the cursors and, for includes,
 * the header text on disk. The free functions turn cursors and types into C++ names or into the
 * dotted names of patches. Cursors and types point into the parsed unit, so they may only be used
 * while the HeaderParser that owns it exists.
 */
#include "Headers.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <functional>
#include <stdexcept>

namespace brawl::typegen {

namespace fs = std::filesystem;

// Takes ownership of the string and disposes of it, so each CXString may be passed only once. A
// null text becomes an empty string.
std::string Text(CXString string) {
    const char* text = clang_getCString(string);
    std::string result = text ? text : "";
    clang_disposeString(string);
    return result;
}

std::vector<CXCursor> GetChildren(CXCursor cursor) {
    std::vector<CXCursor> children;
    // libclang expects a plain function pointer, so the lambda can't capture the vector and gets
    // it through the client data. CXChildVisit_Continue stays on the direct children; callers that
    // need deeper levels recurse themselves.
    clang_visitChildren(
        cursor,
        [](CXCursor child, CXCursor, CXClientData data) {
            static_cast<std::vector<CXCursor>*>(data)->push_back(child);
            return CXChildVisit_Continue;
        },
        &children);
    return children;
}

// libclang presents an annotate attribute as a child of the declaration, with the annotation text
// as its spelling. Only the exact text "script" counts.
bool IsMarkedForScripts(CXCursor cursor) {
    for (CXCursor child : GetChildren(cursor))
        if (clang_getCursorKind(child) == CXCursor_AnnotateAttr && Text(clang_getCursorSpelling(child)) == "script")
            return true;
    return false;
}

std::string GetFullName(CXCursor cursor) {
    std::string name = Text(clang_getCursorSpelling(cursor));
    // Walks outwards and puts each parent in front of the name. Inline namespaces are left out, so
    // that a library type declared in std::__1 is still called "std::vector", which the
    // comparisons in GetTemplateNameInPatches need.
    for (CXCursor at = clang_getCursorSemanticParent(cursor);
         !clang_Cursor_isNull(at) && clang_getCursorKind(at) != CXCursor_TranslationUnit;
         at = clang_getCursorSemanticParent(at))
        if (!clang_Cursor_isInlineNamespace(at)) name = Text(clang_getCursorSpelling(at)) + "::" + name;
    return name;
}

std::string GetFullTypeName(CXType type) { return Text(clang_getTypeSpelling(clang_getCanonicalType(type))); }

std::string ConvertToDottedName(const std::string& fullName) {
    std::string name = fullName.starts_with("brawl::") ? fullName.substr(7) : fullName;
    for (size_t at; (at = name.find("::")) != std::string::npos;) name.replace(at, 2, ".");
    return name;
}

namespace {

std::string GetClassNameInPatches(CXCursor declaration) {
    std::string name = ConvertToDottedName(GetFullName(declaration));
    CXCursor parent = clang_getCursorSemanticParent(declaration);
    bool isNested =
        clang_getCursorKind(parent) == CXCursor_ClassDecl || clang_getCursorKind(parent) == CXCursor_StructDecl;
    // The name of a nested type contains that of its parent, so there is a dot to replace:
    // "brawl::engine::Curve::Key" becomes "engine.Curve+Key".
    if (isNested) name[name.rfind('.')] = '+';
    return name;
}

// Expects arguments that are already translated to patch names. Strings, Ref and the smart
// pointers disappear from the name; for the latter three, the first argument must exist, because
// it is the result.
std::string GetTemplateNameInPatches(const std::string& name, const std::vector<std::string>& arguments) {
    if (name == "std::basic_string" || name == "std::basic_string_view") return "System.String";
    if (name == "brawl::engine::Ref" || name == "std::shared_ptr" || name == "std::unique_ptr") return arguments[0];
    if (name == "std::vector" && arguments[0] == "System.Byte") return "System.Byte[]";
    std::string generic = name == "std::vector"               ? "System.Collections.Generic.List"
                          : name == "brawl::engine::Callback" ? "System.Action"
                          : name == "std::function"           ? "System.Func"
                          : name == "std::optional"           ? "System.Nullable"
                                                              : ConvertToDottedName(name);
    // The second argument of std::vector is its allocator, which has no counterpart in the patch
    // name. So std::vector<int> gives "System.Collections.Generic.List`1[[System.Int32]]".
    size_t count = name == "std::vector" ? 1 : arguments.size();
    if (count == 0) return generic;
    generic += "`" + std::to_string(count) + "[";
    for (size_t i = 0; i < count; ++i) generic += (i ? ",[" : "[") + arguments[i] + "]";
    return generic + "]";
}

}  // namespace

std::string GetTypeNameInPatches(CXType type, bool isOut) {
    type = clang_getCanonicalType(type);
    if (type.kind == CXType_LValueReference || type.kind == CXType_RValueReference) {
        CXType value = clang_getPointeeType(type);
        // Only references through which the callee can change the caller's value get the "&": int&
        // gives "System.Int32&", while const int& and int&& give "System.Int32". With isOut, every
        // reference gets it; for types that aren't references, isOut has no effect.
        bool byReference = isOut || (type.kind == CXType_LValueReference && !clang_isConstQualifiedType(value));
        return GetTypeNameInPatches(value) + (byReference ? "&" : "");
    }
    switch (type.kind) {
        case CXType_Void: return "System.Void";
        case CXType_Bool: return "System.Boolean";
        case CXType_Char_S:
        case CXType_SChar: return "System.SByte";
        case CXType_UChar: return "System.Byte";
        case CXType_Short: return "System.Int16";
        case CXType_UShort: return "System.UInt16";
        case CXType_Int: return "System.Int32";
        case CXType_UInt: return "System.UInt32";
        case CXType_Long:
        case CXType_LongLong: return "System.Int64";
        case CXType_ULong:
        case CXType_ULongLong: return "System.UInt64";
        case CXType_Float: return "System.Single";
        case CXType_Double: return "System.Double";
        case CXType_Char16: return "System.Char";
        case CXType_Pointer: {
            CXType value = clang_getPointeeType(type);
            // Pointers leave no trace in the name: a pointer to a class is named like the class
            // itself, and char pointers, const or not, are strings.
            return value.kind == CXType_Char_S ? "System.String" : GetTypeNameInPatches(value);
        }
        case CXType_FunctionProto: {
            std::vector<std::string> arguments;
            for (int i = 0; i < clang_getNumArgTypes(type); ++i)
                arguments.push_back(GetTypeNameInPatches(clang_getArgType(type, i)));
            arguments.push_back(GetTypeNameInPatches(clang_getResultType(type)));
            std::string all;
            for (const std::string& argument : arguments) all += (all.empty() ? "" : ",") + argument;
            return all;
        }
        default: break;
    }
    CXCursor declaration = clang_getTypeDeclaration(type);
    // Types such as arrays have no declaration to take a name from, so they keep their C++
    // spelling.
    if (clang_Cursor_isNull(declaration) || clang_getCursorKind(declaration) == CXCursor_NoDeclFound)
        return GetFullTypeName(type);
    int count = clang_Type_getNumTemplateArguments(type);
    // libclang returns -1 for a type that isn't a template specialization.
    if (count < 0) return GetClassNameInPatches(declaration);
    std::vector<std::string> arguments;
    for (int i = 0; i < count; ++i) {
        CXType argument = clang_Type_getTemplateArgumentAsType(type, i);
        // Arguments that are values rather than types come back as invalid and are dropped, so
        // std::array<int, 4> is named with int as its only argument.
        if (argument.kind != CXType_Invalid) arguments.push_back(GetTypeNameInPatches(argument));
    }
    return GetTemplateNameInPatches(GetFullName(declaration), arguments);
}

// --- Parsing the headers

HeaderParser::HeaderParser(const std::string& root, const std::vector<std::string>& folders,
                           const std::vector<std::string>& flags)
    : root(fs::canonical(root).string() + "/"), folders(folders), index(clang_createIndex(0, 0)) {
    // Uses this->root because the parameter of the same name hides the member, which is canonical
    // and ends in a slash. The set sorts the files, so the order of the includes doesn't depend on
    // the order in which the file system lists them.
    for (const std::string& folder : folders)
        for (const auto& entry : fs::recursive_directory_iterator(this->root + folder))
            if (entry.path().extension() == ".h") files.insert(fs::relative(entry.path(), this->root).string());
    std::string text;
    for (const std::string& file : files) text += "#include \"" + file + "\"\n";

    std::vector<const char*> arguments{"-xc++", "-std=c++20", "-DBRAWL_TYPEGEN", "-Wno-everything"};
    std::string include = "-I" + this->root;
    // The vector holds bare pointers, so include and flags must stay alive and unchanged until the
    // parse is over.
    arguments.push_back(include.c_str());
    for (const std::string& flag : flags) arguments.push_back(flag.c_str());
    // This file exists only in memory; libclang takes its contents from the CXUnsavedFile.
    std::string name = this->root + "all headers.cpp";
    CXUnsavedFile unsaved{name.c_str(), text.c_str(), text.size()};
    // Declarations are enough here, so function bodies are skipped. KeepGoing lets the parser
    // continue after fatal errors such as a missing include, so that the exception below can
    // report the errors of all headers together.
    clang_parseTranslationUnit2(index, name.c_str(), arguments.data(), static_cast<int>(arguments.size()), &unsaved, 1,
                                CXTranslationUnit_SkipFunctionBodies | CXTranslationUnit_KeepGoing, &unit);
    if (!unit) throw std::runtime_error("can't parse the headers");
    std::string errors;
    for (unsigned i = 0; i < clang_getNumDiagnostics(unit); ++i) {
        CXDiagnostic diagnostic = clang_getDiagnostic(unit, i);
        if (clang_getDiagnosticSeverity(diagnostic) >= CXDiagnostic_Error)
            errors += Text(clang_formatDiagnostic(diagnostic, clang_defaultDiagnosticDisplayOptions())) + "\n";
        clang_disposeDiagnostic(diagnostic);
    }
    if (!errors.empty()) throw std::runtime_error(errors);
    CollectDeclarations(clang_getTranslationUnitCursor(unit));
}

HeaderParser::~HeaderParser() {
    // libclang requires that units are disposed of before their index. After this, the cursors
    // from get_declarations are invalid.
    clang_disposeTranslationUnit(unit);
    clang_disposeIndex(index);
}

std::string HeaderParser::FindHeader(CXCursor cursor) const {
    CXCursor definition = clang_getCursorDefinition(cursor);
    // A class that is only forward declared has no definition, and so no header.
    if (clang_Cursor_isNull(definition)) return "";
    CXFile file;
    clang_getExpansionLocation(clang_getCursorLocation(definition), &file, nullptr, nullptr, nullptr);
    std::string name = Text(clang_getFileName(file));
    return name.starts_with(root) ? name.substr(root.size()) : "";
}

void HeaderParser::CollectDeclarations(CXCursor parent) {
    for (CXCursor cursor : GetChildren(parent)) {
        CXCursorKind kind = clang_getCursorKind(cursor);
        CXFile location;
        clang_getExpansionLocation(clang_getCursorLocation(cursor), &location, nullptr, nullptr, nullptr);
        std::string file = Text(clang_getFileName(location));
        // Skips library declarations with everything inside them. The root ends in a slash, so a
        // sibling folder whose name merely starts the same doesn't match.
        if (!file.starts_with(root)) continue;
        file = file.substr(root.size());

        // Comes before the filters below, because symbols are needed from every header under the
        // root, including those outside the chosen folders, and also for functions and variables.
        StoreSymbols(cursor, file);
        if (kind == CXCursor_Namespace) CollectDeclarations(cursor);
        bool isClass = kind == CXCursor_ClassDecl || kind == CXCursor_StructDecl;
        // Forward declarations are passed over, so a class is listed once, at its definition.
        // Class templates have a cursor kind of their own and drop out here, together with their
        // members.
        if ((!isClass && kind != CXCursor_EnumDecl) || !clang_isCursorDefinition(cursor) ||
            clang_Cursor_isAnonymous(cursor))
            continue;
        // The added slash keeps the folder "engine" from matching "engine2/Curve.h".
        bool isInFolders = std::any_of(folders.begin(), folders.end(),
                                       [&](const std::string& folder) { return file.starts_with(folder + "/"); });
        if (isInFolders) declarations.push_back({cursor, file});
        if (isClass) CollectDeclarations(cursor);
    }
}

void HeaderParser::StoreSymbols(CXCursor cursor, const std::string& headerFile) {
    // Names with internal linkage, such as static functions, can't be referred to from other
    // source files.
    if (clang_getCursorLinkage(cursor) != CXLinkage_External) return;
    switch (clang_getCursorKind(cursor)) {
        case CXCursor_ClassDecl:
        case CXCursor_StructDecl: {
            if (!clang_isCursorDefinition(cursor)) break;
            std::string name;
            // Builds the nested name of the Itanium C++ ABI, with each part preceded by its
            // length. The "::" added at the end guarantees that every part has a terminator:
            // "brawl::engine::Curve" becomes "5brawl6engine5Curve", and the virtual table
            // "_ZTVN5brawl6engine5CurveE". The names are stored even for classes without virtual
            // functions.
            for (std::string rest = GetFullName(cursor) + "::"; !rest.empty();) {
                size_t end = rest.find("::");
                name += std::to_string(end) + rest.substr(0, end);
                rest = rest.substr(end + 2);
            }
            symbols[headerFile].insert({"_ZTVN" + name + "E", "_ZTIN" + name + "E"});
            break;
        }
        case CXCursor_Constructor:
        case CXCursor_Destructor:
        case CXCursor_CXXMethod:
        case CXCursor_ConversionFunction:
        case CXCursor_FunctionDecl:
            if (clang_Cursor_isFunctionInlined(cursor)) break;
            // Constructors and destructors have several symbols, for complete objects and for base
            // class parts. For free functions, libclang returns null here, and the single mangled
            // name is used.
            if (CXStringSet* names = clang_Cursor_getCXXManglings(cursor)) {
                for (unsigned i = 0; i < names->Count; ++i)
                    symbols[headerFile].insert(clang_getCString(names->Strings[i]));
                clang_disposeStringSet(names);
            } else {
                symbols[headerFile].insert(Text(clang_Cursor_getMangling(cursor)));
            }
            break;
        case CXCursor_VarDecl: symbols[headerFile].insert(Text(clang_Cursor_getMangling(cursor))); break;
        default: break;
    }
}

std::set<std::string> HeaderParser::GetDeclaredSymbols(const std::set<std::string>& headers) const {
    std::set<std::string> seen, result;
    std::function<void(const std::string&)> follow = [&](const std::string& header) {
        // Marks the header before following its includes, so that headers that include each other
        // don't cause endless recursion.
        if (!seen.insert(header).second) return;
        if (auto found = symbols.find(header); found != symbols.end())
            result.insert(found->second.begin(), found->second.end());
        std::ifstream text(root + header);
        for (std::string line; std::getline(text, line);)
            if (line.starts_with("#include \"")) follow(line.substr(10, line.find('"', 10) - 10));
    };
    for (const std::string& header : headers) follow(header);
    // Text returns an empty string when libclang has no mangled name, and that is not a symbol.
    result.erase("");
    return result;
}

}  // namespace brawl::typegen
