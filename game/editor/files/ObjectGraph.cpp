/*
 * Turns the bytes of a level file into flat tables of nodes, values and elements. The constructor
 * of ObjectGraph runs an ObjectGraphReader once, which walks through the records from front to
 * back, descends into nested objects and appends to the tables of the graph. A reference can name
 * an object that comes later in the file, so it stays an id while reading. Only after the last
 * record are the ids sorted, and from then on FindObject can resolve references with a binary
 * search.
 */
#include "game/editor/files/ObjectGraph.h"

#include <algorithm>
#include <bit>
#include <cstring>
#include <utility>

namespace brawl::LevelEditor {

// Read copies numbers from the file into memory without converting them, so the machine must use
// the byte order of the file.
static_assert(std::endian::native == std::endian::little, "level files are little-endian");

namespace {

constexpr int kMaxDepth = 16;       // maximum depth of nested objects; a level needs at most five
constexpr size_t kMaxClasses = 64;  // maximum number of classes in a file; a level has nine
// The limit applies to one class. Together with kMaxClasses, it bounds the descriptions to 64 *
// 256 = 16384 members.
constexpr size_t kMaxMembers = 256;

}  // namespace

// Makes a single pass, in which `position` only moves forward. The class stands outside the
// unnamed namespace, because the friend declaration in ObjectGraph wouldn't apply to it there.
class ObjectGraphReader {
public:
    ObjectGraphReader(ObjectGraph& graph, const ObjectGraph::Schema& schema)
        : graph(graph), schema(schema), bytes(graph.bytes) {}

    void ReadAllRecords() {
        if (Read<RecordType>() != RecordType::Header) Fail("this isn't a level file");
        int32_t rootId = Read<int32_t>();
        Read<int32_t>();  // header id
        if (Read<int32_t>() != 1 || Read<int32_t>() != 0) Fail("unknown version of the file format");

        // The capacity is an estimate that depends on the real size of the file, not on a length
        // that the file claims. A file of 1,000,000 bytes reserves space for 250,000 values.
        graph.values.reserve(bytes.size() / 4);
        bool first = true;  // the first record is the level; if it is null, the file contains no level
        while (true) {
            RecordType type = ReadRecordType();
            if (type == RecordType::MessageEnd) break;
            Value value = ReadRecord(type, 0);
            // With a null level, the id in the header has no object. Setting it to 0 lets
            // GetRootObject return null instead of throwing.
            if (std::exchange(first, false) && value.kind == ObjectGraph::Kind::Null) rootId = 0;
        }
        SortIds();
        // The root is stored as a reference without checking it. If the object doesn't exist,
        // GetRootObject throws, not the constructor.
        if (rootId != 0) graph.root = {ObjectGraph::Kind::Reference, uint32_t(rootId)};
    }

private:
    using Value = ObjectGraph::Value;
    using Kind = ObjectGraph::Kind;
    using NodeKind = ObjectGraph::NodeKind;

    // Connects an object id with an entry in `graph.classes`. Later objects of the same class name
    // that id instead of repeating the description.
    struct Description {
        int32_t id;  // id of the first object of the class
        uint32_t classIndex;
    };

    [[noreturn]] void Fail(const std::string& why) const {
        throw LevelFileError(why + " (at byte " + std::to_string(position) + ")");
    }

    // Can't wrap around, because Read and Skip check the remaining bytes before they advance
    // `position`.
    size_t GetRemainingBytes() const { return bytes.size() - position; }

    // Uses memcpy, because numbers in the file aren't aligned. Enums are read without checking
    // their range, so code that switches on them needs a default case for unknown numbers.
    template <class T>
    T Read() {
        static_assert(std::is_trivially_copyable_v<T>);
        if (GetRemainingBytes() < sizeof(T)) Fail("The file ends too early");
        T value;
        std::memcpy(&value, bytes.data() + position, sizeof(T));
        position += sizeof(T);
        return value;
    }

    // Compares with the remaining bytes instead of adding to `position` first, so that a huge
    // count can't overflow the sum.
    void Skip(size_t count) {
        if (GetRemainingBytes() < count) Fail("The file ends too early");
        position += count;
    }

    /// Reads a text, which begins with its length. Each byte of the length contains seven bits of it, and a flag
    /// whether another byte follows.
    std::string_view ReadText() {
        // For example, the bytes 0xAC 0x02 give 0x2C + (2 << 7) = 44 + 256 = 300.
        uint32_t length = 0;
        for (int shift = 0;; shift += 7) {
            uint8_t part = Read<uint8_t>();
            // The fifth byte may only add three bits, which keeps the length below 2^31. A value
            // of at most 7 also has no flag for another byte, so the loop ends there at the
            // latest.
            if (shift > 28 || (shift == 28 && part > 7)) Fail("A text has a damaged length");
            length |= uint32_t(part & 0x7F) << shift;
            if (!(part & 0x80)) break;
        }
        size_t start = position;
        // Skip must check the length before substr is called, because substr would silently
        // shorten a text that goes beyond the end of the file.
        Skip(length);
        return bytes.substr(start, length);
    }

    RecordType ReadRecordType() {
        while (true) {
            auto type = Read<RecordType>();
            if (type != RecordType::Library) return type;
            Read<int32_t>();  // skip the id and name of a library
            ReadText();
        }
    }

    // Nested objects and arrays come back here through ReadValue and ReadElements with a depth
    // increased by one. The limit bounds the recursion, so that a file can't exhaust the stack.
    Value ReadRecord(RecordType type, int depth) {
        if (depth > kMaxDepth) Fail("too many nested objects");
        switch (type) {
            case RecordType::ClassWithId: {
                // The first number is the id of the new object, the second one that of an earlier
                // object with the same class. They are read in separate statements, because C++
                // doesn't fix the order in which the arguments of a call are evaluated.
                int32_t id = Read<int32_t>();
                return ReadObject(id, FindDescription(Read<int32_t>()), depth);
            }
            case RecordType::SystemClassWithMembers:
            case RecordType::ClassWithMembers:
            case RecordType::SystemClassWithMembersAndTypes:
            case RecordType::ClassWithMembersAndTypes: {
                int32_t id = Read<int32_t>();
                return ReadObject(id, ReadDescription(type, id), depth);
            }
            case RecordType::String: {
                int32_t id = Read<int32_t>();
                std::string_view text = ReadText();
                // The node stores where the text is, not a copy. A text of 5 bytes that begins at
                // byte 20 gets first = 20 and count = 5.
                return AddNode(id, {.kind = NodeKind::Text,
                                    .first = uint32_t(text.data() - bytes.data()),
                                    .count = uint32_t(text.size())});
            }
            case RecordType::Array: return ReadArray(depth);
            case RecordType::ObjectArray:
            case RecordType::StringArray: {
                int32_t id = Read<int32_t>();
                return ReadElements(id, ReadLength(), {.type = MemberType::Object}, depth);
            }
            case RecordType::PrimitiveArray: {
                int32_t id = Read<int32_t>();
                uint32_t length = ReadLength();
                return SkipNumberArray(id, length, Read<PrimitiveType>());
            }
            case RecordType::TypedPrimitive: return ReadNumber(Read<PrimitiveType>());
            // The object may not have been read yet, so its existence is checked in FindObject.
            case RecordType::Reference: return {Kind::Reference, uint32_t(Read<int32_t>())};
            case RecordType::Null: return {};
            // This also refuses known types in the wrong place, such as a MessageEnd inside an
            // object or a NullMultiple outside an array.
            default: Fail("Unexpected record of type " + std::to_string(int(type)));
        }
    }

    uint32_t ReadDescription(RecordType type, int32_t id) {
        ObjectGraph::Class description{.name = ReadText(), .members = {}};
        if (!schema.isAllowedClass(description.name)) {
            // A name can be almost as long as the file, so the message contains at most 100 bytes
            // of it.
            Fail("Objects of the class \"" + std::string(description.name.substr(0, 100)) +
                 "\" don't belong in a level");
        }
        uint32_t count = ReadLength();
        if (count > kMaxMembers || descriptions.size() == kMaxClasses) Fail("Too many classes or members");
        for (uint32_t i = 0; i < count; i++) description.members.push_back({.name = ReadText()});

        // These records contain only the names of members. The schema must supply the types,
        // because ReadValue has to know whether a bare number or a record follows.
        if (type == RecordType::ClassWithMembers || type == RecordType::SystemClassWithMembers) {
            for (auto& member : description.members) {
                if (!schema.findMemberType(description.name, member)) Fail("A member has no type");
            }
        } else {
            // The file lists the types of all members first and the details after them, so this
            // needs two loops.
            for (auto& member : description.members) member.type = Read<MemberType>();
            for (auto& member : description.members) member.primitive = ReadTypeDetails(member.type);
        }
        if (type == RecordType::ClassWithMembers || type == RecordType::ClassWithMembersAndTypes)
            Read<int32_t>();  // id of the library

        graph.classes.push_back(std::move(description));
        descriptions.push_back({id, uint32_t(graph.classes.size() - 1)});
        return descriptions.back().classIndex;
    }

    /// Returns the type of numbers. For objects, skips the name of the class and the id of its library.
    PrimitiveType ReadTypeDetails(MemberType type) {
        switch (type) {
            case MemberType::Primitive:
            case MemberType::PrimitiveArray: return Read<PrimitiveType>();
            case MemberType::SystemClass: ReadText(); break;
            case MemberType::Class:
                ReadText();
                Read<int32_t>();
                break;
            case MemberType::String:
            case MemberType::Object:
            case MemberType::ObjectArray:
            case MemberType::StringArray: break;
            default: Fail("Unknown type of a member");
        }
        // ReadValue looks at the type of number only if the member is a Primitive, so an empty
        // value is enough here.
        return {};
    }

    uint32_t FindDescription(int32_t id) {
        // Search backwards, because most objects belong to a class that was described recently.
        for (size_t i = descriptions.size(); i-- > 0;) {
            if (descriptions[i].id == id) return descriptions[i].classIndex;
        }
        Fail("an object has an unknown class");
    }

    Value ReadObject(int32_t id, uint32_t classIndex, int depth) {
        // Check that the file is long enough for all members before allocating memory for them. Each member needs at
        // least one byte, and so does each missing member of the objects that contain this one.
        auto count = uint32_t(graph.classes[classIndex].members.size());
        // Subtracting the smaller of the two numbers avoids a result below zero. With 10 bytes
        // left and 4 pending members, an object can have at most 6 members.
        if (count > GetRemainingBytes() - std::min(pendingMembers, GetRemainingBytes()))
            Fail("The file ends too early");
        pendingMembers += count;

        // Reserves a block for all members before reading them. Nested objects append their own
        // blocks behind it, so the values of this object stay next to each other.
        auto first = uint32_t(graph.values.size());
        graph.values.resize(first + count);
        Value object =
            AddNode(id, {.kind = NodeKind::Object, .classIndex = classIndex, .first = first, .count = count});
        for (uint32_t i = 0; i < count; i++) {
            // The bytes that follow belong to this member, so it must stop counting as missing
            // before a nested object does its check.
            pendingMembers--;
            // Nested objects can reallocate `graph.values` and `graph.classes`. The assignment
            // evaluates its right side first, so the slot is located only afterwards. Don't keep a
            // reference to the slot across this call.
            graph.values[first + i] = ReadValue(graph.classes[classIndex].members[i], depth);
        }
        return object;
    }

    // A number stands in the file without a record type in front of it. Everything else is a
    // record, one level deeper.
    Value ReadValue(const ObjectGraph::Member& member, int depth) {
        return member.type == MemberType::Primitive ? ReadNumber(member.primitive)
                                                    : ReadRecord(ReadRecordType(), depth + 1);
    }

    // Keeps the raw bits of three types: -1 becomes 0xFFFFFFFF, and 1.0f becomes 0x3F800000. Other
    // numbers are skipped, and only the fact that there was a number remains.
    Value ReadNumber(PrimitiveType type) {
        switch (type) {
            case PrimitiveType::Boolean: return {Kind::Bool, Read<uint8_t>() != 0};
            case PrimitiveType::Int32: return {Kind::Int, Read<uint32_t>()};
            case PrimitiveType::Single: return {Kind::Float, Read<uint32_t>()};
            case PrimitiveType::Decimal: ReadText(); break;
            case PrimitiveType::Char: SkipCharacter(); break;
            default: Skip(GetNumberSize(type));
        }
        return {Kind::OtherNumber, 0};
    }

    // Covers only types with a fixed size. Char and Decimal vary in length, so callers must handle
    // them before.
    size_t GetNumberSize(PrimitiveType type) const {
        switch (type) {
            case PrimitiveType::Boolean:
            case PrimitiveType::Byte:
            case PrimitiveType::SByte: return 1;
            case PrimitiveType::Int16:
            case PrimitiveType::UInt16: return 2;
            case PrimitiveType::Int32:
            case PrimitiveType::UInt32:
            case PrimitiveType::Single: return 4;
            case PrimitiveType::Double:
            case PrimitiveType::Int64:
            case PrimitiveType::UInt64:
            case PrimitiveType::TimeSpan:
            case PrimitiveType::DateTime: return 8;
            default: Fail("Unknown type of a number");
        }
    }

    void SkipCharacter() {
        uint8_t lead = Read<uint8_t>();
        // The first byte of a UTF-8 character tells how many bytes follow. For example, 0xE2 is
        // followed by two.
        Skip(lead < 0xC0 ? 0 : lead < 0xE0 ? 1 : lead < 0xF0 ? 2 : 3);
    }

    uint32_t ReadLength() {
        int32_t length = Read<int32_t>();
        // Without this check, a length of -1 would turn into 4294967295.
        if (length < 0) Fail("A length is negative");
        return uint32_t(length);
    }

    Value ReadArray(int depth) {
        int32_t id = Read<int32_t>();
        uint8_t arrayType = Read<uint8_t>();
        if (arrayType != 0 || ReadLength() != 1) Fail("An array has more than one dimension");
        uint32_t length = ReadLength();
        ObjectGraph::Member element{.type = Read<MemberType>()};
        element.primitive = ReadTypeDetails(element.type);
        if (element.type == MemberType::Primitive) return SkipNumberArray(id, length, element.primitive);
        return ReadElements(id, length, element, depth);
    }

    /// Reads the elements of an array. Null elements are only counted, because a few bytes in the file can stand for
    /// millions of them.
    Value ReadElements(int32_t id, uint32_t length, const ObjectGraph::Member& element, int depth) {
        // The node is added before its elements are known. They are collected in `found`, because
        // nested arrays append to `graph.elements` in the meantime and would otherwise end up
        // between them.
        Value array = AddNode(id, {.kind = NodeKind::Array, .length = length});
        std::vector<ObjectGraph::Element> found;
        for (uint32_t slot = 0; slot < length;) {
            RecordType type = ReadRecordType();
            // For example, an array of length 5 with an object, a run of three nulls and another
            // object stores two elements with the slots 0 and 4.
            uint32_t nulls = type == RecordType::Null              ? 1
                             : type == RecordType::NullMultiple256 ? Read<uint8_t>()
                             : type == RecordType::NullMultiple    ? ReadLength()
                                                                   : 0;
            if (nulls > length - slot) Fail("An array has more elements than its length");
            slot += nulls;
            // Checks the type instead of `nulls`, because a run can have the length 0.
            if (type == RecordType::Null || type == RecordType::NullMultiple256 || type == RecordType::NullMultiple) {
                continue;
            }
            found.push_back({slot++, ReadRecord(type, depth + 1)});
        }
        // The node must be looked up again by its index, because nested objects can have moved
        // `graph.nodes` in memory.
        ObjectGraph::Node& node = graph.nodes[array.bits];
        node.first = uint32_t(graph.elements.size());
        node.count = uint32_t(found.size());
        graph.elements.insert(graph.elements.end(), found.begin(), found.end());
        return array;
    }

    /// Skips an array of numbers. Levels don't contain any at the moment, but those of later versions might.
    Value SkipNumberArray(int32_t id, uint32_t length, PrimitiveType type) {
        if (type == PrimitiveType::Char || type == PrimitiveType::Decimal) {
            for (uint32_t i = 0; i < length; i++) ReadNumber(type);
        } else {
            // The multiplication uses size_t, because 600,000,000 numbers of 8 bytes don't fit
            // into 32 bits.
            Skip(size_t(length) * GetNumberSize(type));
        }
        // `count` stays 0, so GetElements has nothing to offer for such an array, although its
        // length is known.
        return AddNode(id, {.kind = NodeKind::Array, .length = length});
    }

    // Returns the index of the node, so that an object nested directly in another one needs no
    // search by id. Unlike an address, the index stays valid when the vector grows.
    Value AddNode(int32_t id, const ObjectGraph::Node& node) {
        graph.nodes.push_back(node);
        auto index = uint32_t(graph.nodes.size() - 1);
        graph.ids.emplace_back(id, index);
        return {Kind::Node, index};
    }

    // Sorting puts equal ids next to each other: 7, 3, 7 becomes 3, 7, 7. Duplicates are refused,
    // because a reference to 7 would be ambiguous.
    void SortIds() {
        std::ranges::sort(graph.ids);
        auto same = [](const auto& a, const auto& b) { return a.first == b.first; };
        if (std::ranges::adjacent_find(graph.ids, same) != graph.ids.end()) Fail("Two objects have the same number");
    }

    ObjectGraph& graph;
    const ObjectGraph::Schema& schema;
    std::string_view bytes;
    size_t position = 0;
    size_t pendingMembers = 0;  // number of members that unfinished objects still have to read
    std::vector<Description> descriptions;
};

// `bytes` must be set before the reader is created, because the reader copies the view from the
// graph. If reading fails, the exception leaves the constructor and no half-filled graph exists.
ObjectGraph::ObjectGraph(std::string_view bytes, const Schema& schema) : bytes(bytes) {
    ObjectGraphReader(*this, schema).ReadAllRecords();
}

const ObjectGraph::Node* ObjectGraph::GetRootObject() const { return FindObject(root); }

const ObjectGraph::Node* ObjectGraph::FindObject(Value value) const {
    if (value.kind == Kind::Null) return nullptr;
    if (value.kind == Kind::Node) return &nodes[value.bits];
    if (value.kind == Kind::Reference) {
        // The ids were sorted as signed numbers, so the bits must be converted back before the
        // search.
        auto id = int32_t(value.bits);
        auto found = std::ranges::lower_bound(ids, id, {}, &std::pair<int32_t, uint32_t>::first);
        // lower_bound finds the first id that isn't smaller. With the ids 3 and 7, a search for 5
        // ends at 7, so the id must be compared again.
        if (found != ids.end() && found->first == id) return &nodes[found->second];
        throw LevelFileError("Object " + std::to_string(id) + " is missing");
    }
    throw LevelFileError("expected an object, not a number");
}

const ObjectGraph::Class& ObjectGraph::GetClass(const Node& object) const { return classes[object.classIndex]; }
// `member` is the index in the members of GetClass(object) and must be less than `object.count`.
// It isn't checked here.
ObjectGraph::Value ObjectGraph::GetMemberValue(const Node& object, size_t member) const {
    return values[object.first + member];
}
// Points to `array.count` consecutive elements. Use `slot` for the position in the array, because
// nulls are left out.
const ObjectGraph::Element* ObjectGraph::GetElements(const Node& array) const { return elements.data() + array.first; }
std::string_view ObjectGraph::GetText(const Node& text) const { return bytes.substr(text.first, text.count); }

}  // namespace brawl::LevelEditor
