#pragma once

#include <cstddef>
#include <cstdint>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

/// The binary object serialisation format in which level files are written: a stream of records that describe classes,
/// objects, arrays and texts, and refer to each other by number.
namespace brawl::LevelEditor {

class LevelFileError : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

/// The numbers that the format gives to its records and types.
enum class RecordType : uint8_t {
    Header,
    ClassWithId,  // a class that was described before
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

/// One message of the format, taken apart but not yet understood. Texts and names point into the bytes it was read
/// from.
///
/// The bytes may come from anybody: memory grows with their number and not with the lengths they claim, and nothing but
/// the classes that `isKnown` accepts is read.
class ObjectGraph {
public:
    enum class Kind : uint8_t { Null, Bool, Int, Float, OtherNumber, Node, Reference };

    struct Value {
        Kind kind = Kind::Null;
        uint32_t bits = 0;  // the number itself, the place of a node, or the id of an object
    };

    struct Element {
        uint32_t slot;  // nulls are left out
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
        uint32_t classIndex = 0;  // of an object
        uint32_t first = 0;       // its values, the array's elements, or the text's place in the bytes
        uint32_t count = 0;
        uint32_t length = 0;  // of an array, nulls included
    };

    /// What the reader asks about classes: whether one may be read at all, and the type of a member that the stream
    /// names without a type (false when the class has none of that name).
    struct Schema {
        bool (*isKnown)(std::string_view className);
        bool (*describe)(std::string_view className, Member& member);
    };

    /// Throws LevelFileError.
    ObjectGraph(std::string_view bytes, const Schema& schema);

    /// The first object of the message; null when it holds none.
    const Node* Root() const;
    /// The object that a value stands for; null for null. Throws when it stands for something else.
    const Node* Find(Value value) const;

    const Class& ClassOf(const Node& object) const;
    Value ValueOf(const Node& object, size_t member) const;
    const Element* ElementsOf(const Node& array) const;
    std::string_view TextOf(const Node& text) const;

private:
    friend class ObjectGraphReader;

    std::string_view bytes;
    std::vector<Class> classes;
    std::vector<Node> nodes;
    std::vector<Value> values;
    std::vector<Element> elements;
    std::vector<std::pair<int32_t, uint32_t>> ids;  // object id and node, in order of the ids
    Value root;
};

}  // namespace brawl::LevelEditor
