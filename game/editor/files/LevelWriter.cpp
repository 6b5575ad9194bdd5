#include <deque>
#include <functional>
#include <map>
#include <type_traits>
#include <unordered_map>

#include "game/editor/files/LevelFields.h"
#include "game/editor/files/LevelFile.h"

namespace brawl::LevelEditor {

namespace {

// The format contains the name of the library to which the classes belong. Other programs expect this name.
constexpr std::string_view kLibrary = "Assembly-CSharp, Version=0.0.0.0, Culture=neutral, PublicKeyToken=null";
constexpr int32_t kLibraryId = 2;

template <class T>
constexpr bool kIsList = false;
template <class T>
constexpr bool kIsList<std::vector<T>> = true;

std::string ArrayName(std::string_view record) { return std::string(record) + "[]"; }

std::string ListName(std::string_view record) {
    return "System.Collections.Generic.List`1[[" + std::string(record) + ", " + std::string(kLibrary) + "]]";
}

/// Writes the level itself first, then the objects that it refers to, then those that they refer to, and so on.
class LevelWriter {
public:
    std::string Write(const CustomLevel& level) {
        Put(RecordType::Header);
        for (int32_t number : {1, -1, 1, 0}) Put(number);  // ids of the level and the header, version
        Put(RecordType::Library);
        Put(kLibraryId);
        PutText(kLibrary);
        PutRecord(1, level);
        while (!waiting.empty()) {
            auto next = std::move(waiting.front());
            waiting.pop_front();
            next();
        }
        Put(RecordType::MessageEnd);
        return std::move(bytes);
    }

private:
    template <class T>
    requires std::is_trivially_copyable_v<T>
    void Put(T value) { bytes.append(reinterpret_cast<const char*>(&value), sizeof(T)); }

    void PutText(std::string_view text) {
        size_t length = text.size();
        for (; length > 0x7F; length >>= 7) Put(uint8_t(length | 0x80));
        Put(uint8_t(length));
        bytes += text;
    }

    void PutReference(int32_t id) {
        Put(RecordType::Reference);
        Put(id);
    }

    /// Writes an object. The first object of each class contains a description of the class, to which later objects
    /// refer.
    template <class Record>
    void PutRecord(int32_t id, const Record& record) {
        auto [known, isNew] = described.try_emplace(kRecordName<Record>, id);
        Put(isNew ? RecordType::ClassWithMembersAndTypes : RecordType::ClassWithId);
        Put(id);
        if (isNew) {
            PutDescription(record);
        } else {
            Put(known->second);
        }
        ForEachField(record, [&](std::string_view, const auto& value) { PutValue(value); });
    }

    template <class Record>
    void PutDescription(const Record& record) {
        int32_t count = 0;
        ForEachField(record, [&](std::string_view, const auto&) { count++; });
        PutText(kRecordName<Record>);
        Put(count);
        ForEachField(record, [&](std::string_view name, const auto&) { PutText(name); });
        ForEachField(record, [&](std::string_view, const auto& value) { Put(TypeOf(value)); });
        ForEachField(record, [&](std::string_view, const auto& value) { PutTypeDetails(value); });
        Put(kLibraryId);
    }

    static MemberType TypeOf(const std::string&) { return MemberType::String; }
    static MemberType TypeOf(const std::vector<SerializableVector2>&) { return MemberType::Class; }
    static MemberType TypeOf(const std::shared_ptr<SaveableLevelObjectEx>&) { return MemberType::Class; }
    template <class T>
    static MemberType TypeOf(const T&) {
        return kIsList<T> ? MemberType::SystemClass : MemberType::Primitive;
    }

    void PutTypeDetails(float) { Put(PrimitiveType::Single); }
    void PutTypeDetails(int) { Put(PrimitiveType::Int32); }
    void PutTypeDetails(bool) { Put(PrimitiveType::Boolean); }
    void PutTypeDetails(const std::string&) {}
    void PutTypeDetails(const std::shared_ptr<SaveableLevelObjectEx>&) {
        PutText(kRecordName<SaveableLevelObjectEx>);
        Put(kLibraryId);
    }
    void PutTypeDetails(const std::vector<SerializableVector2>&) {
        PutText(ArrayName(kRecordName<SerializableVector2>));
        Put(kLibraryId);
    }
    template <class Record>
    void PutTypeDetails(const std::vector<Record>&) {
        PutText(ListName(kRecordName<Record>));
    }

    void PutValue(float value) { Put(value); }
    void PutValue(int value) { Put(int32_t(value)); }
    void PutValue(bool value) { Put(uint8_t(value)); }

    /// Writes a text, or only its id if the same text was written before.
    void PutValue(const std::string& text) {
        auto [known, isNew] = texts.try_emplace(text, lastId + 1);
        if (!isNew) return PutReference(known->second);
        Put(RecordType::String);
        Put(++lastId);
        PutText(text);
    }

    void PutValue(const std::shared_ptr<SaveableLevelObjectEx>& settings) {
        if (!settings) return Put(RecordType::Null);
        PutReference(++lastId);
        waiting.push_back([this, id = lastId, &settings] { PutRecord(id, *settings); });
    }

    /// Writes points directly into their array instead of referring to them, because they are value types. Their ids
    /// are negative.
    void PutValue(const std::vector<SerializableVector2>& points) {
        PutReference(++lastId);
        waiting.push_back([this, id = lastId, &points] {
            PutArrayStart(id, points);
            for (const auto& point : points) PutRecord(--lastInnerId, point);
        });
    }

    template <class Record>
    void PutValue(const std::vector<Record>& list) {
        PutReference(++lastId);
        waiting.push_back([this, id = lastId, &list] { PutList(id, list); });
    }

    template <class Record>
    void PutList(int32_t id, const std::vector<Record>& list) {
        Put(RecordType::SystemClassWithMembersAndTypes);
        Put(id);
        PutText(ListName(kRecordName<Record>));
        Put(int32_t(3));
        for (std::string_view name : {"_items", "_size", "_version"}) PutText(name);
        for (MemberType type : {MemberType::Class, MemberType::Primitive, MemberType::Primitive}) Put(type);
        PutText(ArrayName(kRecordName<Record>));
        Put(kLibraryId);
        Put(PrimitiveType::Int32);
        Put(PrimitiveType::Int32);

        PutReference(++lastId);
        Put(int32_t(list.size()));
        Put(int32_t(0));
        waiting.push_back([this, array = lastId, &list] { PutItems(array, list); });
    }

    template <class Record>
    void PutItems(int32_t id, const std::vector<Record>& list) {
        PutArrayStart(id, list);
        int32_t firstId = lastId + 1;
        for (size_t i = 0; i < list.size(); i++) PutReference(++lastId);
        waiting.push_back([this, firstId, &list] {
            int32_t next = firstId;
            for (const Record& record : list) PutRecord(next++, record);
        });
    }

    template <class Record>
    void PutArrayStart(int32_t id, const std::vector<Record>& items) {
        Put(RecordType::Array);
        Put(id);
        Put(uint8_t(0));  // type of array: simple
        Put(int32_t(1));  // number of dimensions
        Put(int32_t(items.size()));
        Put(MemberType::Class);
        PutText(kRecordName<Record>);
        Put(kLibraryId);
    }

    std::string bytes;
    int32_t lastId = kLibraryId;
    int32_t lastInnerId = 0;
    std::map<std::string_view, int32_t> described;  // id of the first object of each class
    std::unordered_map<std::string_view, int32_t> texts;
    std::deque<std::function<void()>> waiting;
};

}  // namespace

std::string WriteLevel(const CustomLevel& level) { return LevelWriter().Write(level); }

}  // namespace brawl::LevelEditor
