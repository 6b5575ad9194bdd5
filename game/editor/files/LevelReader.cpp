#include <algorithm>
#include <bit>
#include <cmath>
#include <deque>
#include <optional>

#include "game/editor/files/LevelFields.h"
#include "game/editor/files/LevelFile.h"

namespace brawl::LevelEditor {

namespace {

using Node = ObjectGraph::Node;
using Value = ObjectGraph::Value;
using Kind = ObjectGraph::Kind;
using NodeKind = ObjectGraph::NodeKind;

constexpr std::string_view kListStart = "System.Collections.Generic.List`1[[";

/// Returns the class of a list's items from the full type name of the list. Returns an empty text if the type isn't a
/// list.
std::string_view ItemClass(std::string_view name) {
    if (!name.starts_with(kListStart)) return {};
    name.remove_prefix(kListStart.size());
    return name.substr(0, name.find_first_of(",]"));
}

template <class Visit>
void ForEachRecordClass(Visit visit) {
    visit(CustomLevel());
    visit(SerializableVector2());
    visit(SaveableLevelObject());
    visit(SaveableLevelObjectEx());
    visit(SaveableWeaponObject());
    visit(SaveableNpcObject());
}

bool IsKnownClass(std::string_view name) {
    std::string_view record = name.starts_with(kListStart) ? ItemClass(name) : name;
    bool known = false;
    ForEachRecordClass([&](const auto& example) { known |= kRecordName<std::decay_t<decltype(example)>> == record; });
    return known;
}

void Describe(ObjectGraph::Member& member, float) {
    member = {member.name, MemberType::Primitive, PrimitiveType::Single};
}
void Describe(ObjectGraph::Member& member, int) { member = {member.name, MemberType::Primitive, PrimitiveType::Int32}; }
void Describe(ObjectGraph::Member& member, bool) {
    member = {member.name, MemberType::Primitive, PrimitiveType::Boolean};
}
template <class T>
void Describe(ObjectGraph::Member& member, const T&) {
    member.type = MemberType::Object;
}

bool DescribeMember(std::string_view className, ObjectGraph::Member& member) {
    if (!ItemClass(className).empty()) {
        if (member.name == "_size" || member.name == "_version") Describe(member, 0);
        return member.name == "_items" || member.name == "_size" || member.name == "_version";
    }
    bool found = false;
    ForEachRecordClass([&](const auto& example) {
        if (kRecordName<std::decay_t<decltype(example)>> != className) return;
        ForEachField(example, [&](std::string_view name, const auto& value) {
            if (name != member.name) return;
            Describe(member, value);
            found = true;
        });
    });
    return found;
}

/// Marks an object as not mirrored. An object's mirror image is the next record in the list, so this is necessary if
/// the next record is left out.
void ForgetMirror(auto&) {}
void ForgetMirror(SaveableLevelObject& object) { object.HasMirrorObject = false; }
void ForgetMirror(SaveableWeaponObject& weapon) { weapon.HasMirrorObject = false; }

/// Converts the objects in a level file to records. Finds fields by their names. Fields that are missing in the file
/// are set to 0, false or empty.
class LevelReader {
public:
    explicit LevelReader(std::string_view bytes)
        : graph(bytes, {IsKnownClass, DescribeMember}), textLeft(bytes.size() * 8 + 1000) {}

    std::shared_ptr<CustomLevel> Read() {
        const Node* root = graph.Root();
        if (!root) return nullptr;
        auto level = std::make_shared<CustomLevel>();
        Fill(*level, *root);
        return level;
    }

private:
    struct Columns {
        const ObjectGraph::Class* stored = nullptr;
        // For each field of the record, its index in the class from the file, or -1 if the class doesn't contain it.
        std::vector<int> members;
    };

    template <class Record>
    void Fill(Record& record, const Node& node) {
        if (node.kind != NodeKind::Object || graph.ClassOf(node).name != kRecordName<Record>) {
            throw LevelFileError("Something else stands where a " + std::string(kRecordName<Record>) + " belongs");
        }
        const std::vector<int>& columns = ColumnsOf(record, graph.ClassOf(node));
        size_t field = 0;
        ForEachField(record, [&](std::string_view name, auto& target) {
            int column = columns[field++];
            if (column < 0) {
                target = {};
            } else {
                Set(target, graph.ValueOf(node, size_t(column)), name);
            }
        });
    }

    template <class Record>
    const std::vector<int>& ColumnsOf(const Record& record, const ObjectGraph::Class& stored) {
        static_assert(std::is_class_v<Record>);
        for (const Columns& known : columnsOfClasses) {
            if (known.stored == &stored) return known.members;
        }
        Columns columns{.stored = &stored, .members = {}};
        ForEachField(record, [&](std::string_view name, const auto&) {
            auto found = std::ranges::find(stored.members, name, &ObjectGraph::Member::name);
            columns.members.push_back(found == stored.members.end() ? -1 : int(found - stored.members.begin()));
        });
        columnsOfClasses.push_back(std::move(columns));
        return columnsOfClasses.back().members;
    }

    static void Expect(Value value, Kind kind, std::string_view name) {
        if (value.kind != kind) throw LevelFileError("The member " + std::string(name) + " has another type");
    }

    void Set(float& target, Value value, std::string_view name) {
        Expect(value, Kind::Float, name);
        target = std::bit_cast<float>(value.bits);
    }

    void Set(int& target, Value value, std::string_view name) {
        Expect(value, Kind::Int, name);
        target = int(value.bits);
    }

    void Set(bool& target, Value value, std::string_view name) {
        Expect(value, Kind::Bool, name);
        target = value.bits != 0;
    }

    void Set(std::string& target, Value value, std::string_view name) {
        const Node* node = graph.Find(value);
        if (node && node->kind != NodeKind::Text) throw LevelFileError(std::string(name) + " is no text");
        std::string_view text = node ? graph.TextOf(*node) : std::string_view();
        // Limit the total length of all texts. Otherwise, a small file could use up the memory by referring to a long
        // text many times.
        if (text.size() > textLeft) throw LevelFileError("The level has too much text");
        textLeft -= text.size();
        target = text;
    }

    void Set(std::shared_ptr<SaveableLevelObjectEx>& target, Value value, std::string_view) {
        target = nullptr;
        if (const Node* node = graph.Find(value)) {
            target = std::make_shared<SaveableLevelObjectEx>();
            Fill(*target, *node);
        }
    }

    void Set(std::vector<SerializableVector2>& target, Value value, std::string_view name) {
        target.clear();
        if (const Node* node = graph.Find(value)) FillItems(target, *node, node->length, name);
    }

    template <class Record>
    void Set(std::vector<Record>& target, Value value, std::string_view name) {
        target.clear();
        const Node* list = graph.Find(value);
        if (!list) return;
        if (list->kind != NodeKind::Object || ItemClass(graph.ClassOf(*list).name) != kRecordName<Record>) {
            throw LevelFileError(std::string(name) + " is no list of " + std::string(kRecordName<Record>));
        }
        const Node* items = graph.Find(Member(*list, "_items"));
        Value size = Member(*list, "_size");
        if (size.kind != Kind::Null) Expect(size, Kind::Int, "_size");
        if (items) FillItems(target, *items, uint32_t(std::max(0, int(size.bits))), name);
    }

    Value Member(const Node& object, std::string_view name) const {
        const auto& members = graph.ClassOf(object).members;
        auto found = std::ranges::find(members, name, &ObjectGraph::Member::name);
        return found == members.end() ? Value() : graph.ValueOf(object, size_t(found - members.begin()));
    }

    /// Reads the first `size` elements of a list. The array that stores them can have more elements, or fewer ones if
    /// the file is damaged.
    template <class Record>
    void FillItems(std::vector<Record>& target, const Node& array, uint32_t size, std::string_view name) {
        if (array.kind != NodeKind::Array) throw LevelFileError(std::string(name) + " has no items");
        const ObjectGraph::Element* first = graph.ElementsOf(array);
        const ObjectGraph::Element* end = first + array.count;
        while (end != first && (end - 1)->slot >= size) end--;
        if (size_t(end - first) > kMostLevelRecords) throw LevelFileError(std::string(name) + " has too many items");
        target.reserve(size_t(end - first));
        for (; first != end; first++) {
            if (const Node* item = graph.Find(first->value)) {
                Fill(target.emplace_back(), *item);
            } else if (!target.empty()) {
                ForgetMirror(target.back());
            }
        }
    }

    ObjectGraph graph;
    size_t textLeft;
    std::deque<Columns> columnsOfClasses;  // a deque, because adding elements must not move the others
};

bool IsFinite(float value) { return std::isfinite(value); }
bool IsFinite(const std::shared_ptr<SaveableLevelObjectEx>& settings);
template <class T>
bool IsFinite(const T&) {
    return true;
}

template <class Record>
bool HasFiniteNumbers(const Record& record) {
    bool finite = true;
    ForEachField(record, [&](std::string_view, const auto& value) { finite &= IsFinite(value); });
    return finite;
}

bool IsFinite(const std::shared_ptr<SaveableLevelObjectEx>& settings) {
    return !settings || HasFiniteNumbers(*settings);
}

/// Returns whether a name is safe to use in the path of an asset, because it can't lead to another folder.
bool StaysInFolder(std::string_view name) {
    if (name.starts_with('/') || name.starts_with('\\') || name.find(':') != name.npos ||
        name.find('\0') != name.npos) {
        return false;
    }
    while (!name.empty()) {
        size_t end = std::min(name.find_first_of("/\\"), name.size());
        if (name.substr(0, end) == "..") return false;
        name.remove_prefix(std::min(end + 1, name.size()));
    }
    return true;
}

std::string_view NameOf(const SerializableVector2&) { return {}; }
std::string_view NameOf(const SaveableLevelObject& object) { return object.ObjectID; }
std::string_view NameOf(const SaveableWeaponObject& weapon) { return weapon.weapon_name; }
std::string_view NameOf(const SaveableNpcObject& npc) { return npc.name; }

template <class Record>
void DropHarmful(std::vector<Record>& records, std::vector<std::string>* remarks) {
    size_t kept = 0;
    bool lostPrevious = false;
    for (size_t i = 0; i < records.size(); i++) {
        const char* problem = !HasFiniteNumbers(records[i])        ? "a number is none"
                              : !StaysInFolder(NameOf(records[i])) ? "the name leads out of its folder"
                                                                   : nullptr;
        if (problem) {
            if (remarks) {
                remarks->push_back("Left out " + std::string(kRecordName<Record>) + " " + std::to_string(i) + ": " +
                                   problem);
            }
            if (kept > 0 && !lostPrevious) ForgetMirror(records[kept - 1]);
        } else {
            if (kept != i) records[kept] = std::move(records[i]);
            kept++;
        }
        lostPrevious = problem;
    }
    records.resize(kept);
    if (kept > 0) ForgetMirror(records.back());  // the last record has no next one
}

}  // namespace

std::shared_ptr<CustomLevel> ReadLevel(std::string_view bytes, std::vector<std::string>* remarks) {
    if (bytes.size() > kLargestLevelFile) throw LevelFileError("The level file is too large");
    std::shared_ptr<CustomLevel> level = LevelReader(bytes).Read();
    if (!level) return level;
    DropHarmful(level->SpawnPoints, remarks);
    DropHarmful(level->PlacedObjects, remarks);
    DropHarmful(level->PlacedWeapons, remarks);
    DropHarmful(level->NpcObjects, remarks);
    if (!std::isfinite(level->MapSize)) level->MapSize = 0;
    return level;
}

}  // namespace brawl::LevelEditor
