"""Changes the accessors of protobuf messages so that patches can replace them: move_accessors.py PATH_WITHOUT_SUFFIX

Patches can replace a function while the game is running, because calls go through the tables of the dynamic linker.
But the protobuf compiler generates inline accessors, which don't use these tables. This script moves the public
accessors, the empty constructor, descriptor() and MergeFrom() from the header to the source file. Each string setter
becomes one function instead of a template. The generated code for parsing, merging and writing then uses the same
accessors, and creates messages with the empty constructor, so that it calls replaced functions, too.
"""
import re
import sys

SECTION = "#ifdef __GNUC__\n  #pragma GCC diagnostic push"
SECTION_END = "// @@protoc_insertion_point(namespace_scope)"
INLINE = re.compile(r"^(?:template <typename ArgT0[^\n]*\n)?inline .*?^\}\n", re.M | re.S)
STRING_TEMPLATE = re.compile(r"template <typename ArgT0 = const std::string&, typename\.\.\. ArgT>\n"
                             r"  void (set_\w+)\(ArgT0&& arg0, ArgT\.\.\. args\);")


def move_out(header):
    """Returns the header without its public accessors, and the accessors as ordinary functions for the source file."""
    declarations, section = header.split(SECTION, 1)
    section, rest = section.split(SECTION_END, 1)
    moved = []

    def move(function):
        text = function.group(0)
        # Internal accessors stay in the header, because patches don't replace them.
        if re.search(r"::_internal_\w+\(", text.split("{", 1)[0]):
            return text
        text = re.sub(r"^template.*\ninline PROTOBUF_ALWAYS_INLINE\n", "", text)
        text = text.replace("ArgT0&& arg0, ArgT... args", "std::string value")
        text = text.replace("static_cast<ArgT0 &&>(arg0), args...", "std::move(value)")
        moved.append(re.sub(r"^inline ", "", text))
        return ""

    section = INLINE.sub(move, section)
    declarations = STRING_TEMPLATE.sub(r"void \1(std::string value);", declarations)

    for name in re.findall(r"^  inline (\w+)\(\) : \1\(nullptr\) \{\}$", declarations, re.M):
        moved.append(f"{name}::{name}() : {name}(nullptr) {{}}\n")
    declarations = re.sub(r"^  inline (\w+)\(\) : \1\(nullptr\) \{\}$", r"  \1();", declarations, flags=re.M)

    classes = re.split(r"(?m)^(?=class \w+ final)", declarations)
    for index, text in enumerate(classes[1:], 1):
        owner = re.match(r"class (\w+)", text).group(1)
        for static, result, signature in (
                ("static ", "const ::PROTOBUF_NAMESPACE_ID::Descriptor*", "descriptor()"),
                ("", "void", f"MergeFrom( const {owner}& from)")):
            member = re.compile(rf"^  {static}{re.escape(result)} {re.escape(signature)} \{{\n(.*?)  \}}\n", re.M | re.S)
            body = member.search(text)
            if body:
                moved.append(f"{result} {owner}::{signature} {{\n{body.group(1)}}}\n")
                text = member.sub(lambda _: f"  {static}{result} {signature};\n", text)
        classes[index] = text
    return "".join(classes) + SECTION + section + SECTION_END + rest, "".join(moved)


def use_accessors(source, accessors):
    """Changes the generated code for parsing, merging and writing so that it uses the accessors of single fields."""
    setters = set(re.findall(r"^void (\w+)::set_(\w+)\([^,()]*\) \{", accessors, re.M))
    lines, owner, function, text_field = [], "", "", None
    for line in source.split("\n"):
        head = re.match(r"\S.* \*?(\w+)::(\w+)\(", line)
        if head:
            owner, function = head.groups()

        # Replaces a match, but only for single fields. Lists and nested messages have no setter.
        def single(match, form):
            return match.expand(form) if (owner, match.group("field")) in setters else match.group(0)

        if function in ("_InternalSerialize", "ByteSizeLong", "MergeImpl"):
            line = re.sub(r"(?P<object>this->|from\.)_internal_(?P<field>\w+)\(\)",
                          lambda m: single(m, r"\g<object>\g<field>()"), line)
            line = re.sub(r"_this->_internal_set_(?P<field>\w+)\(", lambda m: single(m, r"_this->set_\g<field>("), line)
            line = re.sub(r"_Internal::(\w+)\(this\)", r"this->\1()", line)
            line = re.sub(r"^( +)\*_impl_\.(\w+)_\);", r"\1this->\2());", line)
        elif function == "_InternalParse":
            line = re.sub(r"^( +)_impl_\.(?P<field>\w+)_ = (.*);$", lambda m: single(m, r"\1set_\g<field>(\3);"), line)
            text = re.match(r"( +)auto str = _internal_mutable_(\w+)\(\);", line)
            if text:
                text_field = text.group(2)
                line = f"{text.group(1)}std::string text;\n{text.group(1)}auto str = &text;"
            elif text_field and line.strip() == "} else":
                lines.append(f"          set_{text_field}(std::move(text));")
                text_field = None
        lines.append(line)
    return "\n".join(lines)


def main(stem):
    with open(stem + ".pb.h", encoding="utf-8") as file:
        header = file.read()
    with open(stem + ".pb.cc", encoding="utf-8") as file:
        source = file.read()
    header, accessors = move_out(header)
    source = use_accessors(source, accessors)
    # Create messages with the empty constructor. Only messages in a memory pool of protobuf need another constructor.
    source = re.sub(r"return (Arena::CreateMessageInternal< (\S+) >\(arena\))", r"return arena ? \1 : new \2()", source)
    namespace = re.search(r"^namespace (\w+) \{\n", source, re.M)
    source = source[:namespace.end()] + accessors + source[namespace.end():]
    with open(stem + ".pb.h", "w", encoding="utf-8") as file:
        file.write(header)
    with open(stem + ".pb.cc", "w", encoding="utf-8") as file:
        file.write(source)


main(sys.argv[1])
