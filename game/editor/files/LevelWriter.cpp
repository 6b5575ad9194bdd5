/*
 * Serializes a level into the binary format of .NET's BinaryFormatter. A field that holds a list
 * or an object writes only a reference with a new id and queues a task that writes the content
 * later under this id. Write runs the queue until it is empty, while tasks may add further tasks.
 * The tasks and the table of texts refer to data inside the level, which must therefore stay
 * unchanged until Write returns. A reader matches values to fields by position, so the order of
 * the Append calls is part of the format.
 */
#include <deque>
#include <functional>
#include <map>
#include <type_traits>
#include <unordered_map>

#include "game/editor/files/LevelFields.h"
#include "game/editor/files/LevelFile.h"

namespace brawl::LevelEditor {

namespace {

// Name of the program library that contains the classes of the records. It is stored in each level file, and other
// programs that read level files expect exactly this name.
constexpr std::string_view kLibraryName = "Assembly-CSharp, Version=0.0.0.0, Culture=neutral, PublicKeyToken=null";
// The level has id 1 and the library id 2, so other objects and texts begin at 3.
constexpr int32_t kLibraryId = 2;

template <class T>
constexpr bool kIsVector = false;
template <class T>
constexpr bool kIsVector<std::vector<T>> = true;

std::string GetArrayTypeName(std::string_view record) { return std::string(record) + "[]"; }

std::string GetListTypeName(std::string_view record) {
    return "System.Collections.Generic.List`1[[" + std::string(record) + ", " + std::string(kLibraryName) + "]]";
}

/// Writes the level itself first, then the objects that it refers to, then those that they refer to, and so on.
class LevelWriter {
public:
    // Call this once per writer: it gives `bytes` away, and the ids and class descriptions belong
    // to one file.
    std::string Write(const CustomLevel& level) {
        Append(RecordType::Header);
        // The id of the level, the id of the header, and the major and minor version of the format.
        for (int32_t number : {1, -1, 1, 0}) Append(number);
        Append(RecordType::Library);
        Append(kLibraryId);
        AppendText(kLibraryName);
        AppendRecord(1, level);
        while (!pendingObjects.empty()) {
            auto next = std::move(pendingObjects.front());
            pendingObjects.pop_front();
            next();
        }
        Append(RecordType::MessageEnd);
        return std::move(bytes);
    }

private:
    // Copies the value as it lies in memory, so the argument's type decides how many bytes are
    // written, and the format's little-endian order needs a little-endian machine.
    template <class T>
    requires std::is_trivially_copyable_v<T>
    void Append(T value) { bytes.append(reinterpret_cast<const char*>(&value), sizeof(T)); }

    void AppendText(std::string_view text) {
        size_t length = text.size();
        // Writes seven bits per byte, lowest first; the high bit says that more follow. A length
        // of 300 becomes AC 02: its low seven bits are 2C, plus the high bit, and 300 >> 7 is 2.
        for (; length > 0x7F; length >>= 7) Append(uint8_t(length | 0x80));
        Append(uint8_t(length));
        bytes += text;
    }

    void AppendReference(int32_t id) {
        Append(RecordType::Reference);
        Append(id);
    }

    /// Writes an object. The first object of each class contains a description of the class, to which later objects
    /// refer.
    template <class Record>
    void AppendRecord(int32_t id, const Record& record) {
        // try_emplace keeps the id of the first object of the class. If that was 5, a later object
        // with id 6 writes 6 and then 5 instead of a description.
        auto [known, isNew] = describedClasses.try_emplace(kRecordName<Record>, id);
        Append(isNew ? RecordType::ClassWithMembersAndTypes : RecordType::ClassWithId);
        Append(id);
        if (isNew) {
            AppendClassDescription(record);
        } else {
            Append(known->second);
        }
        ForEachField(record, [&](std::string_view, const auto& value) { AppendValue(value); });
    }

    template <class Record>
    void AppendClassDescription(const Record& record) {
        int32_t count = 0;
        ForEachField(record, [&](std::string_view, const auto&) { count++; });
        AppendText(kRecordName<Record>);
        Append(count);
        // The format wants all names, then all types, then the details of the types, so each needs
        // its own pass in the same field order.
        ForEachField(record, [&](std::string_view name, const auto&) { AppendText(name); });
        ForEachField(record, [&](std::string_view, const auto& value) { Append(GetMemberType(value)); });
        ForEachField(record, [&](std::string_view, const auto& value) { AppendMemberTypeDetails(value); });
        Append(kLibraryId);
    }

    static MemberType GetMemberType(const std::string&) { return MemberType::String; }
    static MemberType GetMemberType(const std::vector<SerializableVector2>&) { return MemberType::Class; }
    static MemberType GetMemberType(const std::shared_ptr<SaveableLevelObjectEx>&) { return MemberType::Class; }
    template <class T>
    static MemberType GetMemberType(const T&) {
        // Lists of points have their own overload because they are stored as a plain array. Other
        // lists get here and are stored as a .NET List, which is a system class.
        return kIsVector<T> ? MemberType::SystemClass : MemberType::Primitive;
    }

    void AppendMemberTypeDetails(float) { Append(PrimitiveType::Single); }
    void AppendMemberTypeDetails(int) { Append(PrimitiveType::Int32); }
    void AppendMemberTypeDetails(bool) { Append(PrimitiveType::Boolean); }
    void AppendMemberTypeDetails(const std::string&) {}
    void AppendMemberTypeDetails(const std::shared_ptr<SaveableLevelObjectEx>&) {
        AppendText(kRecordName<SaveableLevelObjectEx>);
        Append(kLibraryId);
    }
    void AppendMemberTypeDetails(const std::vector<SerializableVector2>&) {
        AppendText(GetArrayTypeName(kRecordName<SerializableVector2>));
        Append(kLibraryId);
    }
    template <class Record>
    void AppendMemberTypeDetails(const std::vector<Record>&) {
        // The list type belongs to the system library, so no library id follows its name.
        AppendText(GetListTypeName(kRecordName<Record>));
    }

    void AppendValue(float value) { Append(value); }
    void AppendValue(int value) { Append(int32_t(value)); }
    void AppendValue(bool value) { Append(uint8_t(value)); }

    /// Writes a text, or only its id if the same text was written before.
    void AppendValue(const std::string& text) {
        // Uses up the next id only if the text is new. With lastId 7, a new text gets 8, and each
        // repetition writes a reference to 8.
        auto [known, isNew] = textIds.try_emplace(text, lastId + 1);
        if (!isNew) return AppendReference(known->second);
        Append(RecordType::String);
        Append(++lastId);
        AppendText(text);
    }

    void AppendValue(const std::shared_ptr<SaveableLevelObjectEx>& settings) {
        if (!settings) return Append(RecordType::Null);
        AppendReference(++lastId);
        // The task keeps its own copy of the id, because lastId may have moved on by the time it
        // runs.
        pendingObjects.push_back([this, id = lastId, &settings] { AppendRecord(id, *settings); });
    }

    /// Writes points directly into their array instead of referring to them, because they are value types. Their ids
    /// are negative.
    void AppendValue(const std::vector<SerializableVector2>& points) {
        AppendReference(++lastId);
        pendingObjects.push_back([this, id = lastId, &points] {
            AppendArrayHeader(id, points);
            // The ids count down through all point arrays (-1, -2, -3), so none is used twice and
            // none meets a positive one.
            for (const auto& point : points) AppendRecord(--lastInnerId, point);
        });
    }

    template <class Record>
    void AppendValue(const std::vector<Record>& list) {
        AppendReference(++lastId);
        pendingObjects.push_back([this, id = lastId, &list] { AppendList(id, list); });
    }

    template <class Record>
    void AppendList(int32_t id, const std::vector<Record>& list) {
        // Each list repeats the full description of its class. The values after it follow the
        // order of the three names: the reference to the array, the count and a version of 0.
        Append(RecordType::SystemClassWithMembersAndTypes);
        Append(id);
        AppendText(GetListTypeName(kRecordName<Record>));
        Append(int32_t(3));
        for (std::string_view name : {"_items", "_size", "_version"}) AppendText(name);
        for (MemberType type : {MemberType::Class, MemberType::Primitive, MemberType::Primitive}) Append(type);
        AppendText(GetArrayTypeName(kRecordName<Record>));
        Append(kLibraryId);
        Append(PrimitiveType::Int32);
        Append(PrimitiveType::Int32);

        AppendReference(++lastId);
        Append(int32_t(list.size()));
        Append(int32_t(0));
        pendingObjects.push_back([this, array = lastId, &list] { AppendListItems(array, list); });
    }

    template <class Record>
    void AppendListItems(int32_t id, const std::vector<Record>& list) {
        AppendArrayHeader(id, list);
        int32_t firstId = lastId + 1;
        for (size_t i = 0; i < list.size(); i++) AppendReference(++lastId);
        // One task writes the records under the ids just referenced: with lastId 10 and three
        // records these are 11 to 13. `firstId` is needed because texts and lists inside the
        // records raise lastId meanwhile.
        pendingObjects.push_back([this, firstId, &list] {
            int32_t next = firstId;
            for (const Record& record : list) AppendRecord(next++, record);
        });
    }

    // The caller must write exactly items.size() references or records after this header.
    template <class Record>
    void AppendArrayHeader(int32_t id, const std::vector<Record>& items) {
        Append(RecordType::Array);
        Append(id);
        Append(uint8_t(0));  // type of array: simple
        Append(int32_t(1));  // number of dimensions
        Append(int32_t(items.size()));
        Append(MemberType::Class);
        AppendText(kRecordName<Record>);
        Append(kLibraryId);
    }

    std::string bytes;
    int32_t lastId = kLibraryId;
    int32_t lastInnerId = 0;
    std::map<std::string_view, int32_t> describedClasses;  // id of the first object of each class
    std::unordered_map<std::string_view, int32_t> textIds;
    std::deque<std::function<void()>> pendingObjects;
};

}  // namespace

std::string WriteLevel(const CustomLevel& level) { return LevelWriter().Write(level); }

}  // namespace brawl::LevelEditor
