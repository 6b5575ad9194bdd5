/*
 * Builds the source of one type table as text. AddClass and AddEnum take the next number, open a
 * namespace named after it in `parts`, and add an entry to `types` that refers back to that
 * namespace. Default values of parameters become functions in `defaults`. GenerateCode joins these
 * sections, so it comes after all other calls.
 */
#include "TableWriter.h"

#include <fmt/format.h>

namespace brawl::typegen {

namespace {

std::string Joined(const std::vector<std::string>& parts, const char* separator) {
    std::string all;
    for (const std::string& part : parts) all += (all.empty() ? "" : separator) + part;
    return all;
}

/// Returns the C++ expression for a pointer to a method. An overloaded method needs a cast, which selects one of the
/// overloads.
std::string GetMemberPointer(const ClassReader& type, const MethodInfo& method) {
    std::vector<std::string> parameters;
    for (const ParameterInfo& parameter : method.parameters) parameters.push_back(parameter.type);
    // C++ can't take the address of a constructor, so a template function stands in for it. A
    // constructor with an int parameter gives `&Construct<C, int>`, where `C` is the alias that
    // AddClass writes.
    if (method.isConstructor) {
        parameters.insert(parameters.begin(), "C");
        return fmt::format("&Construct<{}>", Joined(parameters, ", "));
    }
    std::string address = "&C::" + method.name;
    if (!method.isOverloaded) return address;
    // A pointer to a static method is an ordinary function pointer, without `C::`. A const method
    // needs `const` in the cast to match its overload, as in `static_cast<int (C::*)(float)
    // const>(&C::Get)`.
    const char* owner = clang_CXXMethod_isStatic(method.cursor) ? "" : "C::";
    const char* constant = clang_CXXMethod_isConst(method.cursor) ? " const" : "";
    return fmt::format("static_cast<{} ({}*)({}){}>({})", method.result, owner, Joined(parameters, ", "), constant,
                       address);
}

/// Returns the generated code that describes one method.
std::string GetMethodDescription(const MethodInfo& method, size_t number) {
    // These are designated initializers, which C++ accepts only in the order in which the struct
    // declares its members. Members left out keep their defaults.
    std::string text =
        fmt::format(".name = \"{}\", .signature = \"{}\", .member = &m{}", method.name, method.signature, number);
    if (!method.slot.empty()) text += fmt::format(", .slot = \"{}\", .symbol = \"{}\"", method.slot, method.symbols);
    // AddMethod writes `p` only for methods with parameters, so both conditions must stay the
    // same.
    if (!method.parameters.empty()) text += fmt::format(", .parameters = p{}", number);
    if (method.overload) text += fmt::format(", .overload = {}", method.overload);
    if (method.script) text += ", .script = true";
    if (clang_CXXMethod_isStatic(method.cursor)) text += ", .isStatic = true";
    if (clang_CXXMethod_isVirtual(method.cursor)) text += ", .isVirtual = true";
    if (method.isConstructor) text += ", .isConstructor = true";
    return fmt::format("    S{}::AddSignature<{}, {}>({{{}}}),\n", number, !clang_CXXMethod_isStatic(method.cursor),
                       !method.slot.empty(), text);
}

}  // namespace

// Writes a function that constructs the default value in memory supplied by its caller. It sits in
// the namespace of the class, so that names in the default expression can be found there. A
// parameter of type `const std::string&` yields a std::string. Initializing a variable first also
// allows a default such as `{}`.
void TableWriter::AddDefaultValue(const ClassReader& type, const ParameterInfo& parameter,
                                  const std::string& functionName) {
    std::string value = fmt::format("std::remove_cvref_t<{}>", parameter.type);
    defaults += fmt::format(
        "namespace {} {{\nstatic void {}(void* at) {{\n    {} value = {};\n    new (at) "
        "{}(std::move(value));\n}}\n}}\n",
        type.namespaceName, functionName, value, parameter.defaultValue, value);
}

void TableWriter::AddMethod(const ClassReader& type, const MethodInfo& method, size_t number) {
    std::vector<std::string> declared, types;
    for (const ParameterInfo& parameter : method.parameters) {
        std::string function = "nullptr";
        if (!parameter.defaultValue.empty()) {
            // The parameter isn't in `declared` yet, so the size is its index. The second
            // parameter of method 1 in type 3 gets `Default_3_1_1`. The type number keeps names
            // unique where classes share a namespace.
            function = fmt::format("Default_{}_{}_{}", count, number, declared.size());
            AddDefaultValue(type, parameter, function);
            function = fmt::format("&::{}::{}", type.namespaceName, function);
        }
        declared.push_back(
            fmt::format("DeclaredParameter{{\"{}\", {}, {}}}", parameter.name, parameter.isOut, function));
        types.push_back(parameter.type);
    }
    // A constructor that isn't inline is reached through its linker symbol. The symbol is weak, so
    // a constructor without a definition gives a null address instead of a linker error.
    if (method.isConstructor && !method.isInline) {
        // Symbols are separated by spaces, and the first one is used. With a single symbol, find
        // returns npos and substr keeps the whole string.
        std::string symbol = method.symbols.substr(0, method.symbols.find(' '));
        parts += fmt::format(
            "extern const char constructor{0}[] __asm__(\"{1}\");\n__asm__(\".weak {1}\");\n"
            "const void* const m{0} = constructor{0};\n",
            number, symbol);
    } else {
        parts += fmt::format("const auto m{} = {};\n", number, GetMemberPointer(type, method));
    }
    // The pointer of a constructor can be a plain `const void*`, which carries no parameter types,
    // so the signature is spelled out. Parameters int and float give `Signature<void, int,
    // float>`. Other methods deduce it from `m`.
    if (method.isConstructor) {
        types.insert(types.begin(), "void");
        parts += fmt::format("using S{} = Signature<{}>;\n", number, Joined(types, ", "));
    } else {
        parts += fmt::format("using S{0} = decltype(SignatureOf(m{0}));\n", number);
    }
    if (!declared.empty())
        parts += fmt::format("constexpr auto p{0} = S{0}::Parameters({{{1}}});\n", number, Joined(declared, ", "));
}

/// Returns the name of a field in templates and scripts. They write "auto" for the field `auto_`, because C++ reserves
/// the word.
static std::string GetNameInScripts(const FieldInfo& field) { return field.name == "auto_" ? "auto" : field.name; }

// The number must be increased first, because AddMethod uses it in function names. The separate
// namespace lets every type reuse names such as `fields` and `m0`. Empty groups are left out of
// both `parts` and the record, since C++ has no arrays of length zero.
void TableWriter::AddClass(const ClassReader& type) {
    ++count;
    for (const std::string& header : type.requiredHeaders) AddInclude(header);
    parts += fmt::format("\nnamespace type{} {{\nusing C = ::{};\n", count, type.name);
    std::string record = fmt::format(".name = \"{}\", .kind = Kind::{}, .script = {}", ConvertToDottedName(type.name),
                                     type.isObject ? "Object" : "Struct", type.script);
    if (!type.bases.empty()) {
        parts += "const Base bases[] = {\n";
        for (const std::string& base : type.bases)
            parts += fmt::format("    {{&TypeOf<::{0}>, BaseOffset<C, ::{0}>()}},\n", base);
        parts += "};\n";
        record += fmt::format(", .bases = type{}::bases", count);
    }
    if (!type.fields.empty()) {
        // A static field has an address and the offset 0, while other fields have an offset and a
        // null address.
        parts += "constexpr Field fields[] = {\n";
        for (const FieldInfo& field : type.fields)
            parts += field.isStatic
                         ? fmt::format(
                               "    {{\"{2}\", TypeGetterFor<decltype(C::{0})>(), 0, AddressOf(&C::{0}), {1}, false, "
                               "std::is_const_v<decltype(C::{0})>}},\n",
                               field.name, field.script, GetNameInScripts(field))
                         : fmt::format(
                               "    {{\"{3}\", TypeGetterFor<decltype(C::{0})>(), offsetof(C, {0}), nullptr, {1}, {2}, "
                               "std::is_const_v<decltype(C::{0})>}},\n",
                               field.name, field.script, field.fromTemplate, GetNameInScripts(field));
        parts += "};\n";
        record += fmt::format(", .fields = type{}::fields", count);
    }
    if (!type.methods.empty()) {
        // All declarations must precede the array, whose entries refer to them by the same index.
        for (size_t i = 0; i < type.methods.size(); ++i) AddMethod(type, type.methods[i], i);
        parts += "constexpr Method methods[] = {\n";
        for (size_t i = 0; i < type.methods.size(); ++i) parts += GetMethodDescription(type.methods[i], i);
        parts += "};\n";
        record += fmt::format(", .methods = type{}::methods", count);
    }
    parts += "}\n";
    // Every component class must therefore have an accessible `kOrder`, or the generated code
    // doesn't compile.
    if (type.isComponent) record += fmt::format(", .order = type{}::C::kOrder", count);
    std::string callbacks;
    for (const std::string& name : type.callbacks)
        callbacks += (callbacks.empty() ? "" : " | ") + fmt::format("CallbackBit(ComponentCallback::{})", name);
    if (!callbacks.empty()) record += ", .callbacks = " + callbacks;
    types += fmt::format("    CompleteClass<type{}::C, {}>({{{}}}),\n", count, type.isCopyable, record);
}

// Shares the counter with classes, so their namespaces can't collide. It adds no header itself;
// the caller must include the one that declares the enum.
void TableWriter::AddEnum(CXCursor cursor) {
    ++count;
    std::string name = GetFullName(cursor);
    parts += fmt::format("\nnamespace type{} {{\nconstexpr EnumValue values[] = {{\n", count);
    for (CXCursor child : GetChildren(cursor))
        if (clang_getCursorKind(child) == CXCursor_EnumConstantDecl)
            parts += fmt::format("    {{\"{}\", {}}},\n", Text(clang_getCursorSpelling(child)),
                                 clang_getEnumConstantDeclValue(child));
    parts += "};\n}\n";
    types += fmt::format("    MakeEnum<::{}>(\"{}\", type{}::values, {}),\n", name, ConvertToDottedName(name), count,
                         IsMarkedForScripts(cursor));
}

std::string TableWriter::GenerateCode(const std::string& folder, const HeaderParser& headers) const {
    std::string text = fmt::format("// The type table of {}, generated by tools/typegen from the headers.\n", folder);
    // A table without types is only the heading comment, without includes, so it compiles quickly.
    if (types.empty()) return text;
    text += "#include \"engine/types/TypeTable.h\"\n";
    // The set is sorted, so the order of calls to AddInclude doesn't change the output.
    for (const std::string& header : includes) text += fmt::format("#include \"{}\"\n", header);
    text +=
        "\n// Functions that are declared, but not defined, have the address null instead of causing a linker error.\n"
        "__asm__(\n";
    for (const std::string& symbol : headers.GetDeclaredSymbols(includes))
        text += fmt::format("    \".weak {}\\n\"\n", symbol);
    // The default functions come first because `parts` takes their addresses. They stay outside
    // the unnamed namespace, which lets every table use the same names in one program.
    text += "    \"\");\n\n" + defaults + "\nnamespace brawl::engine::typing {\nnamespace {\n" + parts;
    // With constinit, `types` is ready before any constructor runs at startup, including that of
    // `table`.
    text += "\nconstinit const Type types[] = {\n" + types + "};\nconst TypeTable table(types);\n\n}\n}\n";
    return text;
}

}  // namespace brawl::typegen
