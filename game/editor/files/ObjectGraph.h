#pragma once

#include <cstddef>
#include <cstdint>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

/// Reads the binary serialization format of level files. Such a file is a sequence of records with classes, objects,
/// arrays and texts, which refer to each other by their ids.
namespace brawl::LevelEditor {

class LevelFileError : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

/// Types of records. Their numbers, and those of the next two enums, are part of the file format.
enum class RecordType : uint8_t {
    Header,
    ClassWithId,  // object of a class that was described earlier
    SystemClassWithMembers,
    ClassWithMembers,
    SystemClassWithMembersAndTypes,
    ClassWithMembersAndTypes,
    String,
    Array,
    TypedPrimitive,
    Reference,
    Null,
    MessageEnd,
    Library,
    NullMultiple256,
    NullMultiple,
    PrimitiveArray,
    ObjectArray,
    StringArray
};

enum class MemberType : uint8_t {
    Primitive,
    String,
    Object,
    SystemClass,
    Class,
    ObjectArray,
    StringArray,
    PrimitiveArray
};

enum class PrimitiveType : uint8_t {
    Boolean = 1,
    Byte,
    Char,
    Decimal = 5,
    Double,
    Int16,
    Int32,
    Int64,
    SByte,
    Single,
    TimeSpan,
    DateTime,
    UInt16,
    UInt32,
    UInt64
};

/// The objects that were read from a level file. Names and texts refer to the bytes of the file, which must stay in
/// memory.
///
/// Files can come from unknown players. Therefore, a small file can't use much memory, even if it claims to contain
/// long lists. Objects of unexpected classes are refused.
class ObjectGraph {
public:
    enum class Kind : uint8_t { Null, Bool, Int, Float, OtherNumber, Node, Reference };

    struct Value {
        Kind kind = Kind::Null;
        uint32_t bits = 0;  // the number, the index of a node, or the id of an object
    };

    struct Element {
        uint32_t slot;  // index in the array; null elements aren't stored
        Value value;
    };

    struct Member {
        std::string_view name;
        MemberType type = MemberType::Object;
        PrimitiveType primitive = {};
    };

    struct Class {
        std::string_view name;
        std::vector<Member> members;
    };

    enum class NodeKind : uint8_t { Object, Array, Text };

    struct Node {
        NodeKind kind;
        uint32_t classIndex = 0;  // class of an object
        // Index of an object's first value, of an array's first element, or of a text's first byte.
        uint32_t first = 0;
        uint32_t count = 0;   // number of values, of elements that aren't null, or of bytes
        uint32_t length = 0;  // length of an array, including null elements
    };

    /// Describes the expected classes. The first function returns whether objects of a class are allowed. The second
    /// one sets the type of a member that has no type in the file, and returns false if the class has no such member.
    struct Schema {
        bool (*isAllowedClass)(std::string_view className);
        bool (*findMemberType)(std::string_view className, Member& member);
    };

    /// Reads all objects. Throws LevelFileError if the file is damaged or contains unexpected classes.
    ObjectGraph(std::string_view bytes, const Schema& schema);

    /// Returns the main object of the file, or null if there is none.
    const Node* GetRootObject() const;
    /// Returns the object to which a value refers, or null if the value is null. Throws if the value is a number, or if
    /// the file doesn't contain the object.
    const Node* FindObject(Value value) const;

    const Class& GetClass(const Node& object) const;
    Value GetMemberValue(const Node& object, size_t member) const;
    const Element* GetElements(const Node& array) const;
    std::string_view GetText(const Node& text) const;

private:
    friend class ObjectGraphReader;

    std::string_view bytes;
    std::vector<Class> classes;
    std::vector<Node> nodes;
    std::vector<Value> values;
    std::vector<Element> elements;
    std::vector<std::pair<int32_t, uint32_t>> ids;  // object ids and the indices of their nodes, sorted by id
    Value root;
};

}  // namespace brawl::LevelEditor
