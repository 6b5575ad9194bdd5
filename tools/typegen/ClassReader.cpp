/*
 * Collects what generated code needs to know about one C++ class: its bases, callbacks, fields and
 * methods, and the types and headers they use. The constructor does all the work through libclang.
 * Fields are read before methods, because the patch names depend on them. AddUsedType decides for
 * fields and calls alike whether a type can be described, and fills usedTypes and requiredHeaders
 * on the way. What can't be supported is left out, in some cases with a message in "warnings".
 */
#include "ClassReader.h"

#include <algorithm>
#include <map>

namespace brawl::typegen {

namespace {

std::vector<CXCursor> GetBases(CXCursor cursor) {
    std::vector<CXCursor> bases;
    for (CXCursor child : GetChildren(cursor))
        if (clang_getCursorKind(child) == CXCursor_CXXBaseSpecifier)
            bases.push_back(clang_getCursorDefinition(
                clang_getTypeDeclaration(clang_getCanonicalType(clang_getCursorType(child)))));
    return bases;
}

bool IsDerivedFrom(CXCursor cursor, const std::string& from) {
    // A class counts as derived from itself. The search ends at classes without bases.
    if (GetFullName(cursor) == from) return true;
    std::vector<CXCursor> bases = GetBases(cursor);
    return std::any_of(bases.begin(), bases.end(), [&](CXCursor base) { return IsDerivedFrom(base, from); });
}

bool IsClass(CXCursor cursor) {
    CXCursorKind kind = clang_getCursorKind(cursor);
    return kind == CXCursor_ClassDecl || kind == CXCursor_StructDecl;
}

bool Overrides(CXCursor method) {
    CXCursor* overridden = nullptr;
    unsigned count = 0;
    clang_getOverriddenCursors(method, &overridden, &count);
    // Only the count is needed, but libclang allocates the array and the caller must free it.
    clang_disposeOverriddenCursors(overridden);
    return count > 0;
}

/// Returns whether a value can be copied. Searches the type's name for std::unique_ptr, because C++ reports a
/// std::vector as copyable even if its elements aren't.
bool CanBeCopied(CXType type) { return GetFullTypeName(type).find("std::unique_ptr") == std::string::npos; }

bool CanObjectsBeCopied(CXCursor cursor) {
    for (CXCursor child : GetChildren(cursor)) {
        CXType type = clang_getCanonicalType(clang_getCursorType(child));
        // Static variables have another cursor kind, so they don't affect the result.
        if (clang_getCursorKind(child) == CXCursor_FieldDecl) {
            if (!CanBeCopied(type)) return false;
            CXCursor declaration = clang_getCursorDefinition(clang_getTypeDeclaration(type));
            // Only the project's own classes are searched field by field. Library types are judged
            // by their name alone.
            if (IsClass(declaration) && GetFullName(declaration).starts_with("brawl::") &&
                !CanObjectsBeCopied(declaration))
                return false;
        }
    }
    std::vector<CXCursor> bases = GetBases(cursor);
    // Bases count like fields. A class without bases passes, because all_of is true for an empty
    // list.
    return std::all_of(bases.begin(), bases.end(), CanObjectsBeCopied);
}

/// Adds the names of the Component callbacks that a class or one of its base classes overrides.
void AddCallbacks(CXCursor cursor, std::vector<std::string>& names) {
    // Ends the recursion at Component itself and at bases that have nothing to do with it.
    if (GetFullName(cursor) == "brawl::engine::Component" || !IsDerivedFrom(cursor, "brawl::engine::Component")) return;
    // Bases come first, so inherited callbacks stand before those that the class adds.
    for (CXCursor base : GetBases(cursor)) AddCallbacks(base, names);
    for (CXCursor method : GetChildren(cursor)) {
        if (clang_getCursorKind(method) != CXCursor_CXXMethod) continue;
        CXCursor* overridden = nullptr;
        unsigned count = 0;
        clang_getOverriddenCursors(method, &overridden, &count);
        for (unsigned i = 0; i < count; ++i) {
            CXCursor root = overridden[i];
            // Libclang returns only the directly overridden method. If a base class between this
            // one and Component already overrides the callback, the test fails here, but the
            // recursion has added the name from that base. The last condition leaves out methods
            // that Component itself has inherited.
            bool isCallback =
                GetFullName(clang_getCursorSemanticParent(root)) == "brawl::engine::Component" && !Overrides(root);
            std::string name = Text(clang_getCursorSpelling(method));
            bool isNew = std::find(names.begin(), names.end(), name) == names.end();
            // A method can override the same callback in several base classes. Add its name only once.
            if (isCallback && isNew) names.push_back(name);
        }
        // Must wait until the loop is done, because the loop reads its cursors from this array.
        clang_disposeOverriddenCursors(overridden);
    }
}

/// Returns the default value of a parameter as source text. Adds the scope to names from inside the class, so that the
/// text also compiles outside.
std::string GetDefaultValue(CXCursor parameter) {
    std::vector<CXCursor> children = GetChildren(parameter);
    // A default value appears as an expression below the parameter. Without one, the tokens
    // needn't be read.
    if (std::none_of(children.begin(), children.end(),
                     [](CXCursor child) { return clang_isExpression(clang_getCursorKind(child)); }))
        return "";
    CXTranslationUnit unit = clang_Cursor_getTranslationUnit(parameter);
    CXToken* tokens = nullptr;
    unsigned count = 0;
    clang_tokenize(unit, clang_getCursorExtent(parameter), &tokens, &count);
    std::vector<CXCursor> cursors(count);
    // Gives each token its cursor, so that a name in the text can be traced to its declaration.
    clang_annotateTokens(unit, tokens, count, cursors.data());
    std::string value, last;
    bool found = false;
    for (unsigned i = 0; i < count; ++i) {
        std::string token = Text(clang_getTokenSpelling(unit, tokens[i]));
        if (found) {
            CXCursor referenced = clang_getCursorReferenced(cursors[i]);
            // A name after "::", "." or "->" is already qualified by what stands before it, so it
            // stays as it is.
            bool isName =
                clang_getTokenKind(tokens[i]) == CXToken_Identifier && last != "::" && last != "." && last != "->";
            // In a class brawl::Shot, the default kFast becomes "::brawl::Shot::kFast" if it is a
            // member there. Names from a namespace stay unchanged.
            if (isName && !clang_Cursor_isNull(referenced)) {
                CXCursor parent = clang_getCursorSemanticParent(referenced);
                // The parent of an enumerator is its enum. One more step leads to the class that
                // contains the enum, if there is one.
                if (clang_getCursorKind(parent) == CXCursor_EnumDecl) parent = clang_getCursorSemanticParent(parent);
                if (IsClass(parent)) token = "::" + GetFullName(parent) + "::" + token;
            }
            // Tokens are joined with spaces, so "-1" becomes "- 1", which means the same to the
            // compiler.
            value += (value.empty() ? "" : " ") + token;
        }
        // Set after the token was handled, so that the "=" itself isn't part of the value.
        if (token == "=") found = true;
        last = token;
    }
    clang_disposeTokens(unit, tokens, count);
    return value;
}

/// Returns the name that patches use for an operator, such as "op_Addition". Returns an empty text if patches can't
/// replace the operator.
std::string GetOperatorNameInPatches(const std::string& name, size_t parameters) {
    static const std::map<std::string, std::string> kNames{{"+", "Addition"},
                                                           {"-", "Subtraction"},
                                                           {"*", "Multiply"},
                                                           {"/", "Division"},
                                                           {"%", "Modulus"},
                                                           {"==", "Equality"},
                                                           {"!=", "Inequality"},
                                                           {"<", "LessThan"},
                                                           {">", "GreaterThan"},
                                                           {"<=", "LessThanOrEqual"},
                                                           {">=", "GreaterThanOrEqual"},
                                                           {"!", "LogicalNot"},
                                                           {"++", "Increment"},
                                                           {"--", "Decrement"}};
    // Must come before the table, which would return the name for subtraction. A member operator
    // without parameters is the unary minus.
    if (name == "operator-" && parameters == 0) return "op_UnaryNegation";
    // Conversions such as "operator bool" have a space after the keyword. They all share one name,
    // whatever the target type.
    if (name.starts_with("operator ")) return "op_Implicit";
    // "operator==" leaves "==", which gives "op_Equality". An operator that isn't in the table,
    // such as "[]", gives an empty text.
    auto found = kNames.find(name.substr(std::string("operator").size()));
    return found != kNames.end() ? "op_" + found->second : "";
}

}  // namespace

ClassReader::ClassReader(const HeaderParser& headers, CXCursor cursor, bool patchable)
    : name(GetFullName(cursor)),
      isObject(IsDerivedFrom(cursor, "brawl::engine::Object")),
      isComponent(IsDerivedFrom(cursor, "brawl::engine::Component")),
      script(IsMarkedForScripts(cursor)),
      isCopyable(CanObjectsBeCopied(cursor)),
      headers(headers),
      cursor(cursor),
      isStruct(clang_getCursorKind(cursor) == CXCursor_StructDecl),
      isNested(IsClass(clang_getCursorSemanticParent(cursor))),
      patchable(patchable) {
    // For a nested class, goes outwards past all enclosing classes until it reaches the namespace.
    CXCursor enclosingScope = clang_getCursorSemanticParent(cursor);
    while (IsClass(enclosingScope)) enclosingScope = clang_getCursorSemanticParent(enclosingScope);
    namespaceName = GetFullName(enclosingScope);
    for (CXCursor base : GetBases(cursor)) {
        // Libclang returns a negative count for types that aren't templates. Bases that are
        // templates, or whose header isn't found, are left out.
        if (clang_Type_getNumTemplateArguments(clang_getCursorType(base)) < 0 && !headers.FindHeader(base).empty()) {
            bases.push_back(GetFullName(base));
            usedTypes.insert(bases.back());
        }
    }
    AddCallbacks(cursor, callbacks);
    ReadFields();
    ReadMethods();
}

// Returns how well a type can be described, and records the project's types that it contains.
// Comparisons of the result rely on the order No, Stored, Fully. With needsDefinition, a class
// that is only declared isn't enough.
DescriptionLevel ClassReader::AddUsedType(CXType type, bool needsDefinition) {
    type = clang_getCanonicalType(type);
    // The type behind a plain pointer is neither examined nor recorded.
    if (type.kind == CXType_Pointer) return DescriptionLevel::Stored;
    if (type.kind == CXType_LValueReference || type.kind == CXType_RValueReference) {
        // A reference works with a type that is only declared. It also raises Stored to Fully: a
        // std::map is only Stored as a value, but a reference to it is described fully.
        CXType value = clang_getPointeeType(type);
        return AddUsedType(value, false) == DescriptionLevel::No ? DescriptionLevel::No : DescriptionLevel::Fully;
    }
    if (type.kind == CXType_ConstantArray) return AddUsedType(clang_getArrayElementType(type));
    if (type.kind == CXType_FunctionProto) {
        // A function is only as well supported as the weakest of its result and parameters.
        DescriptionLevel all = AddUsedType(clang_getResultType(type));
        for (int i = 0; i < clang_getNumArgTypes(type); ++i)
            all = std::min(all, AddUsedType(clang_getArgType(type, i)));
        return all;
    }
    if (type.kind == CXType_Enum) usedTypes.insert(GetFullName(clang_getTypeDeclaration(type)));
    // Numbers, bool, void and enums need no further description.
    if (type.kind != CXType_Record) return type.kind == CXType_Invalid ? DescriptionLevel::No : DescriptionLevel::Fully;

    CXCursor declaration = clang_getTypeDeclaration(type);
    std::string name = GetFullName(declaration);
    bool isOwn = name.starts_with("brawl::");
    int count = clang_Type_getNumTemplateArguments(type);
    if (count < 0) {  // not a template
        // Generated code couldn't name such a type.
        if (clang_Cursor_isAnonymous(declaration)) return DescriptionLevel::No;
        if (isOwn) usedTypes.insert(name);
        // The name is recorded even if the definition isn't needed, but then no header is required
        // for it.
        if (!needsDefinition) return DescriptionLevel::Fully;
        if (clang_Cursor_isNull(clang_getCursorDefinition(declaration))) return DescriptionLevel::No;
        if (isOwn) requiredHeaders.insert(headers.FindHeader(declaration));
        // A class from outside the project can be stored as a value, but its contents aren't
        // described.
        return isOwn ? DescriptionLevel::Fully : DescriptionLevel::Stored;
    }
    if (name == "std::basic_string" || name == "std::basic_string_view") return DescriptionLevel::Fully;
    // A smart pointer can point to a type that is only declared, so the definition isn't required.
    if (name == "std::shared_ptr" || name == "brawl::engine::Ref")
        return AddUsedType(clang_Type_getTemplateArgumentAsType(type, 0), false);
    // These templates are described through their arguments, which must then be defined. Another
    // template, such as std::map, is at most Stored.
    bool isKnown = name == "std::vector" || name == "std::array" || name == "std::function" ||
                   name == "brawl::engine::Callback" || name == "brawl::engine::CallbackList";
    DescriptionLevel all = isKnown ? DescriptionLevel::Fully : DescriptionLevel::Stored;
    for (int i = 0; i < count; ++i) {
        CXType argument = clang_Type_getTemplateArgumentAsType(type, i);
        if (argument.kind == CXType_Invalid) continue;  // the template argument is a number or a list of types
        // One argument that isn't supported rules out the whole type.
        if (AddUsedType(argument, needsDefinition || isKnown) == DescriptionLevel::No) return DescriptionLevel::No;
    }
    return all;
}

void ClassReader::ReadFields() {
    for (CXCursor child : GetChildren(cursor)) {
        CXCursorKind kind = clang_getCursorKind(child);
        CXType type = clang_getCursorType(child);
        // Static members appear as VarDecl. Bit fields are skipped, because C++ can't form a
        // pointer to them.
        if ((kind != CXCursor_FieldDecl && kind != CXCursor_VarDecl) || clang_Cursor_isBitField(child)) continue;
        bool isReference = type.kind == CXType_LValueReference || type.kind == CXType_RValueReference;
        if (isReference || Text(clang_getCursorSpelling(child)).empty()) continue;
        // Values that can't be copied are skipped, and so are thread-local variables, which differ
        // for each thread.
        if (!CanBeCopied(type) || clang_getCursorTLSKind(child) != CXTLS_None) continue;
        bool isPublic = clang_getCXXAccessSpecifier(child) == CX_CXXPublic;
        // Only patches can reach fields that aren't public, so other classes don't need them.
        if (!isPublic && !patchable) continue;
        bool isStatic = kind == CXCursor_VarDecl;
        std::string field = Text(clang_getCursorSpelling(child));
        // A public field of an object only has to be Stored; a static or non-public one must be
        // described Fully. A public std::map passes, while a private one is left out.
        if (AddUsedType(type) < (isPublic && !isStatic ? DescriptionLevel::Stored : DescriptionLevel::Fully)) {
            // A missing field is only worth a message if someone marked it for scripts. Others are
            // skipped silently.
            if (IsMarkedForScripts(child))
                warnings.push_back("scripts can't use " + name + "::" + field +
                                   ", because its type isn't supported: " + GetFullTypeName(type));
            continue;
        }
        // In a struct for scripts, public fields don't need their own mark.
        bool isForScripts = IsMarkedForScripts(child) || (script && isStruct && isPublic);
        fields.push_back({field, isStatic, isForScripts, isPublic && !isStatic});
    }
}

MethodInfo ClassReader::ReadMethod(CXCursor method) const {
    MethodInfo info{.cursor = method, .name = Text(clang_getCursorSpelling(method))};
    info.isConstructor = clang_getCursorKind(method) == CXCursor_Constructor;
    info.isTemplate = clang_getCursorKind(method) == CXCursor_FunctionTemplate;
    info.isInline = clang_Cursor_isFunctionInlined(method);
    bool isPublic = clang_getCXXAccessSpecifier(method) == CX_CXXPublic;
    // Scripts can use the public constructors of such a struct without a mark, as with its fields.
    info.script = IsMarkedForScripts(method) || (script && isStruct && isPublic && info.isConstructor);
    // The canonical type has no aliases, so result and signature stay the same if a header writes
    // a type differently.
    CXType type = clang_getCanonicalType(clang_getCursorType(method));
    info.result = info.isConstructor ? "void" : GetFullTypeName(clang_getResultType(type));
    // A constructor is treated as a function without result, so one without parameters gets
    // "System.Void()".
    info.signature = (info.isConstructor ? "System.Void" : GetTypeNameInPatches(clang_getResultType(type))) + "(";
    size_t index = 0;
    for (CXCursor child : GetChildren(method)) {
        if (clang_getCursorKind(child) != CXCursor_ParmDecl) continue;
        std::string written = Text(clang_getTypeSpelling(clang_getCursorType(child)));
        // Searches the type as the header writes it. "out<" must stand at the start or after "::",
        // so a name such as "layout<int>" doesn't match.
        bool isOut = written.find("out<") == 0 || written.find("::out<") != std::string::npos;
        // The index counts parameters only, because the children also contain other nodes, such as
        // the type of the result.
        CXType passed = clang_getArgType(type, static_cast<unsigned>(index++));
        info.signature += (info.parameters.empty() ? "" : ",") + GetTypeNameInPatches(passed, isOut);
        info.parameters.push_back(
            {Text(clang_getCursorSpelling(child)), GetFullTypeName(passed), GetDefaultValue(child), isOut});
    }
    info.signature += ")";
    // A method can have several symbols; a constructor, for example, has separate ones for
    // complete objects and for bases. They are stored in one text, separated by spaces.
    if (CXStringSet* names = clang_Cursor_getCXXManglings(method)) {
        for (unsigned i = 0; i < names->Count; ++i) {
            std::string symbol = clang_getCString(names->Strings[i]);
            if (symbol.starts_with("_ZT")) continue;  // symbols of thunks, which aren't needed
            info.symbols += (info.symbols.empty() ? "" : " ") + symbol;
        }
        clang_disposeStringSet(names);
    }
    return info;
}

void ClassReader::ReadMethods() {
    for (CXCursor child : GetChildren(cursor)) {
        CXCursorKind kind = clang_getCursorKind(child);
        bool isMethod = kind == CXCursor_CXXMethod || kind == CXCursor_Constructor ||
                        kind == CXCursor_FunctionTemplate || kind == CXCursor_ConversionFunction;
        // Libclang reports methods with "= delete" as not available.
        bool isDeleted = clang_getCursorAvailability(child) == CXAvailability_NotAvailable;
        if (!isMethod || isDeleted || clang_CXXMethod_isDefaulted(child)) continue;
        // Constructors and assignments that copy or move aren't listed as methods. The class only
        // records in isCopyable whether copying works.
        bool isCopyOrMove = clang_CXXConstructor_isCopyConstructor(child) ||
                            clang_CXXConstructor_isMoveConstructor(child) ||
                            Text(clang_getCursorSpelling(child)) == "operator=";
        if (!isCopyOrMove) methods.push_back(ReadMethod(child));
    }
    // Numbers are given before anything is removed. Otherwise the number of an overload would
    // depend on whether its neighbours are supported. The patch names use these numbers, so they
    // come next.
    AssignOverloadNumbers();
    if (patchable) AssignPatchNames();
    // The types are tried last, so a method that is removed for another reason doesn't leave its
    // types in usedTypes.
    std::erase_if(methods, [&](const MethodInfo& method) {
        return method.isTemplate || (!patchable && !method.script) || !TryAddTypesOfCall(method);
    });
}

bool ClassReader::TryAddTypesOfCall(const MethodInfo& method) {
    CXType type = clang_getCanonicalType(clang_getCursorType(method.cursor));
    // An abstract class can't be created directly, so its inline constructor is of no use to a
    // caller. One from a .cpp file stays in the list.
    if (method.isConstructor && clang_CXXRecord_isAbstract(cursor) && method.isInline) return false;
    // The function type covers the result and all parameters in one call. Functions with "..."
    // have no fixed list of parameters and are left out.
    return !clang_isFunctionTypeVariadic(type) && AddUsedType(type) != DescriptionLevel::No;
}

void ClassReader::AssignOverloadNumbers() {
    std::map<std::string, std::vector<MethodInfo*>> byName;
    // The pointers lead into "methods", so the vector mustn't grow or shrink while they are used.
    for (MethodInfo& method : methods) byName[method.name].push_back(&method);
    for (auto& [name, overloads] : byName) {
        // Fewer parameters come first, then the signature decides, so moving a declaration in the
        // header doesn't change its number. Overloads with equal signatures, such as a const and a
        // non-const one, keep their order from the header.
        std::stable_sort(overloads.begin(), overloads.end(), [](const MethodInfo* a, const MethodInfo* b) {
            if (a->parameters.size() != b->parameters.size()) return a->parameters.size() < b->parameters.size();
            return a->signature < b->signature;
        });
        for (size_t i = 0; i < overloads.size(); ++i) {
            overloads[i]->overload = static_cast<int>(i);
            overloads[i]->isOverloaded = overloads.size() > 1;
        }
    }
}

void ClassReader::AssignPatchNames() {
    // Structs, nested classes and the types in brawl::HotPatch get no slots, and no warnings about
    // them.
    bool isValue = isStruct || isNested || name.starts_with("brawl::HotPatch::");
    if (isValue) return;
    bool hasFields = std::any_of(fields.begin(), fields.end(), [](const FieldInfo& field) { return !field.isStatic; });
    bool hasConstructor =
        std::any_of(methods.begin(), methods.end(), [](const MethodInfo& method) { return method.isConstructor; });
    // With no declared constructor there is nothing that could get a slot. Objects are left out,
    // because their constructors never get one.
    if (!isObject && hasFields && !hasConstructor)
        warnings.push_back("patches can't replace the constructor of " + name +
                           ": declare it, and define it in the .cpp file");
    for (MethodInfo& method : methods) {
        // These have no single compiled body that a patch could replace.
        if (method.isTemplate || clang_CXXMethod_isPureVirtual(method.cursor)) continue;
        if (method.isConstructor && isObject) continue;
        // The compiler can copy an inline body into its callers, where a replacement wouldn't take
        // effect.
        if (method.isInline) {
            warnings.push_back("patches can't replace " + name + "::" + method.name +
                               ": move its body to the .cpp file");
            continue;
        }
        // Hides the name of the class from here on. Operators get their name from the table, and
        // those without one get no slot.
        std::string name = method.name;
        if (name.starts_with("operator")) name = GetOperatorNameInPatches(name, method.parameters.size());
        if (name.empty()) continue;
        std::string slot = method.isConstructor ? "_c__Hotfix_ctor" : "__Hotfix_" + name;
        // Two overloads of Hit get "__Hotfix_Hit_0" and "__Hotfix_Hit_1", while a method without
        // overloads gets no number. A single constructor gets "_c__Hotfix_ctor".
        method.slot = slot + (method.isOverloaded ? "_" + std::to_string(method.overload) : "");
    }
}

}  // namespace brawl::typegen
