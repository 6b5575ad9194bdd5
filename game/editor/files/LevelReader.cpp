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

constexpr std::string_view kListTypeStart = "System.Collections.Generic.List`1[[";

/// Returns the class of a list's items from the full type name of the list. Returns an empty text if the type isn't a
/// list.
std::string_view GetListItemClass(std::string_view name) {
    if (!name.starts_with(kListTypeStart)) return {};
    name.remove_prefix(kListTypeStart.size());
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
    std::string_view record = name.starts_with(kListTypeStart) ? GetListItemClass(name) : name;
    bool known = false;
    ForEachRecordClass([&](const auto& example) { known |= kRecordName<std::decay_t<decltype(example)>> == record; });
    return known;
}

void SetMemberType(ObjectGraph::Member& member, float) {
    member = {member.name, MemberType::Primitive, PrimitiveType::Single};
}
void SetMemberType(ObjectGraph::Member& member, int) {
    member = {member.name, MemberType::Primitive, PrimitiveType::Int32};
}
void SetMemberType(ObjectGraph::Member& member, bool) {
    member = {member.name, MemberType::Primitive, PrimitiveType::Boolean};
}
template <class T>
void SetMemberType(ObjectGraph::Member& member, const T&) {
    member.type = MemberType::Object;
}

/// Sets the type of a member of this class. Returns false if the class has no member with this name.
bool FindMemberType(std::string_view className, ObjectGraph::Member& member) {
    if (!GetListItemClass(className).empty()) {
        if (member.name == "_size" || member.name == "_version") SetMemberType(member, 0);
        return member.name == "_items" || member.name == "_size" || member.name == "_version";
    }
    bool found = false;
    ForEachRecordClass([&](const auto& example) {
        if (kRecordName<std::decay_t<decltype(example)>> != className) return;
        ForEachField(example, [&](std::string_view name, const auto& value) {
            if (name != member.name) return;
            SetMemberType(member, value);
            found = true;
        });
    });
    return found;
}

/// Marks an object as not mirrored. An object's mirror partner is the next record in the list, so this is necessary if
/// the next record is left out.
void ClearMirrorFlag(auto&) {}
void ClearMirrorFlag(SaveableLevelObject& object) { object.HasMirrorObject = false; }
void ClearMirrorFlag(SaveableWeaponObject& weapon) { weapon.HasMirrorObject = false; }

/// Converts the objects in a level file to records. Finds fields by their names. Fields that are missing in the file
/// are set to 0, false or empty.
class LevelReader {
public:
    explicit LevelReader(std::string_view bytes)
        : graph(bytes, {IsKnownClass, FindMemberType}), remainingTextBytes(bytes.size() * 8 + 1000) {}

    std::shared_ptr<CustomLevel> Read() {
        const Node* root = graph.GetRootObject();
        if (!root) return nullptr;
        auto level = std::make_shared<CustomLevel>();
        ReadRecord(*level, *root);
        return level;
    }

private:
    struct ClassFieldIndices {
        const ObjectGraph::Class* stored = nullptr;
        // The index of each field of the record in the field list that the file contains, or -1 if the field is missing
        // there.
        std::vector<int> indices;
    };

    template <class Record>
    void ReadRecord(Record& record, const Node& node) {
        if (node.kind != NodeKind::Object || graph.GetClass(node).name != kRecordName<Record>) {
            throw LevelFileError("expected a record of the class " + std::string(kRecordName<Record>));
        }
        const std::vector<int>& fieldIndices = GetFieldIndices(record, graph.GetClass(node));
        size_t field = 0;
        ForEachField(record, [&](std::string_view name, auto& target) {
            int fieldIndex = fieldIndices[field++];
            if (fieldIndex < 0) {
                target = {};
            } else {
                ReadValue(target, graph.GetMemberValue(node, size_t(fieldIndex)), name);
            }
        });
    }

    template <class Record>
    const std::vector<int>& GetFieldIndices(const Record& record, const ObjectGraph::Class& stored) {
        static_assert(std::is_class_v<Record>);
        for (const ClassFieldIndices& known : fieldIndicesOfClasses) {
            if (known.stored == &stored) return known.indices;
        }
        ClassFieldIndices fieldIndices{.stored = &stored, .indices = {}};
        ForEachField(record, [&](std::string_view name, const auto&) {
            auto found = std::ranges::find(stored.members, name, &ObjectGraph::Member::name);
            fieldIndices.indices.push_back(found == stored.members.end() ? -1 : int(found - stored.members.begin()));
        });
        fieldIndicesOfClasses.push_back(std::move(fieldIndices));
        return fieldIndicesOfClasses.back().indices;
    }

    static void CheckKind(Value value, Kind kind, std::string_view name) {
        if (value.kind != kind) throw LevelFileError(std::string(name) + " has the wrong type");
    }

    void ReadValue(float& target, Value value, std::string_view name) {
        CheckKind(value, Kind::Float, name);
        target = std::bit_cast<float>(value.bits);
    }

    void ReadValue(int& target, Value value, std::string_view name) {
        CheckKind(value, Kind::Int, name);
        target = int(value.bits);
    }

    void ReadValue(bool& target, Value value, std::string_view name) {
        CheckKind(value, Kind::Bool, name);
        target = value.bits != 0;
    }

    void ReadValue(std::string& target, Value value, std::string_view name) {
        const Node* node = graph.FindObject(value);
        if (node && node->kind != NodeKind::Text) throw LevelFileError(std::string(name) + " must be a text");
        std::string_view text = node ? graph.GetText(*node) : std::string_view();
        // Limit the total length of all texts. Otherwise, a small file could use up the memory by referring to a long
        // text many times.
        if (text.size() > remainingTextBytes) throw LevelFileError("the texts of the level are too long");
        remainingTextBytes -= text.size();
        target = text;
    }

    void ReadValue(std::shared_ptr<SaveableLevelObjectEx>& target, Value value, std::string_view) {
        target = nullptr;
        if (const Node* node = graph.FindObject(value)) {
            target = std::make_shared<SaveableLevelObjectEx>();
            ReadRecord(*target, *node);
        }
    }

    /// Reads the spawn points, which are stored as an array. All other lists are objects that contain an array and the
    /// number of its elements that are in use.
    void ReadValue(std::vector<SerializableVector2>& target, Value value, std::string_view name) {
        target.clear();
        if (const Node* node = graph.FindObject(value)) ReadItems(target, *node, node->length, name);
    }

    template <class Record>
    void ReadValue(std::vector<Record>& target, Value value, std::string_view name) {
        target.clear();
        const Node* list = graph.FindObject(value);
        if (!list) return;
        if (list->kind != NodeKind::Object || GetListItemClass(graph.GetClass(*list).name) != kRecordName<Record>) {
            throw LevelFileError(std::string(name) + " must be a list of " + std::string(kRecordName<Record>));
        }
        const Node* items = graph.FindObject(GetMemberValue(*list, "_items"));
        Value size = GetMemberValue(*list, "_size");
        if (size.kind != Kind::Null) CheckKind(size, Kind::Int, "_size");
        if (items) ReadItems(target, *items, uint32_t(std::max(0, int(size.bits))), name);
    }

    Value GetMemberValue(const Node& object, std::string_view name) const {
        const auto& members = graph.GetClass(object).members;
        auto found = std::ranges::find(members, name, &ObjectGraph::Member::name);
        return found == members.end() ? Value() : graph.GetMemberValue(object, size_t(found - members.begin()));
    }

    /// Reads the first `size` elements of a list. The array that stores them can have more elements, or fewer ones if
    /// the file is damaged.
    template <class Record>
    void ReadItems(std::vector<Record>& target, const Node& array, uint32_t size, std::string_view name) {
        if (array.kind != NodeKind::Array) throw LevelFileError(std::string(name) + " must be a list");
        const ObjectGraph::Element* first = graph.GetElements(array);
        const ObjectGraph::Element* end = first + array.count;
        while (end != first && (end - 1)->slot >= size) end--;
        if (size_t(end - first) > kMaxLevelRecords) throw LevelFileError(std::string(name) + " has too many items");
        target.reserve(size_t(end - first));
        for (; first != end; first++) {
            if (const Node* item = graph.FindObject(first->value)) {
                ReadRecord(target.emplace_back(), *item);
            } else if (!target.empty()) {
                ClearMirrorFlag(target.back());
            }
        }
    }

    ObjectGraph graph;
    size_t remainingTextBytes;
    std::deque<ClassFieldIndices> fieldIndicesOfClasses;  // a deque, because adding elements must not move the others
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
bool IsSafeAssetName(std::string_view name) {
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

std::string_view GetTemplateName(const SerializableVector2&) { return {}; }
std::string_view GetTemplateName(const SaveableLevelObject& object) { return object.ObjectID; }
std::string_view GetTemplateName(const SaveableWeaponObject& weapon) { return weapon.weapon_name; }
std::string_view GetTemplateName(const SaveableNpcObject& npc) { return npc.name; }

template <class Record>
void RemoveHarmfulRecords(std::vector<Record>& records, std::vector<std::string>* warnings) {
    size_t kept = 0;
    bool removedPrevious = false;
    for (size_t i = 0; i < records.size(); i++) {
        const char* problem = !HasFiniteNumbers(records[i])                   ? "it contains an invalid number"
                              : !IsSafeAssetName(GetTemplateName(records[i])) ? "its name leads to another folder"
                                                                              : nullptr;
        if (problem) {
            if (warnings) {
                warnings->push_back("Ignored " + std::string(kRecordName<Record>) + " " + std::to_string(i) + ": " +
                                    problem);
            }
            if (kept > 0 && !removedPrevious) ClearMirrorFlag(records[kept - 1]);
        } else {
            if (kept != i) records[kept] = std::move(records[i]);
            kept++;
        }
        removedPrevious = problem;
    }
    records.resize(kept);
    if (kept > 0) ClearMirrorFlag(records.back());  // no mirror image follows the last record
}

}  // namespace

std::shared_ptr<CustomLevel> ReadLevel(std::string_view bytes, std::vector<std::string>* warnings) {
    if (bytes.size() > kMaxLevelFileBytes) throw LevelFileError("The level file is too large");
    std::shared_ptr<CustomLevel> level = LevelReader(bytes).Read();
    if (!level) return level;
    RemoveHarmfulRecords(level->SpawnPoints, warnings);
    RemoveHarmfulRecords(level->PlacedObjects, warnings);
    RemoveHarmfulRecords(level->PlacedWeapons, warnings);
    RemoveHarmfulRecords(level->NpcObjects, warnings);
    if (!std::isfinite(level->MapSize)) level->MapSize = 0;
    return level;
}

}  // namespace brawl::LevelEditor
