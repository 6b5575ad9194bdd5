#include "game/lobby/messages/MessageTypes.h"

#include <google/protobuf/descriptor.h>
#include <google/protobuf/message.h>

#include <array>
#include <deque>

#include "engine/types/Replacement.h"
#include "engine/types/TypeTable.h"
#include "game/lobby/messages/LobbyMessage.h"

namespace brawl {

using engine::Method;
using engine::Replacements;
using engine::Type;
using engine::TypeGetter;
using google::protobuf::Descriptor;
using google::protobuf::FieldDescriptor;
using google::protobuf::Message;
using google::protobuf::RepeatedPtrField;

namespace {

constexpr const char* kSchemaFiles[] = {"common/common.proto",  "user/user.proto", "relation/relation.proto",
                                        "chat/chat.proto",      "team/team.proto", "third_party/room_manager.proto",
                                        "v2/math.proto",        "v2/auth.proto",   "gate/gate.proto",
                                        "example/example.proto"};

// --- Types of the messages

struct MessageClass {
    const Descriptor* description = nullptr;
    const Message* prototype = nullptr;
    Type type = {}, list = {};         ///< type of the message, and type of a list of these messages
    std::vector<Method> methods = {};  ///< the first one is the constructor without arguments

    void Construct(void* address) const { methods[0].Call(address, nullptr, nullptr); }
};

std::vector<MessageClass> classes;

constexpr size_t kMaxMessageTypes = 192;  // maximum number of message types; there are 143

/// The functions of one message type. The type table accepts only plain function pointers, which can't store the
/// message type. So each message type needs functions of its own.
struct TypeFunctions {
    TypeGetter type, list;
    void (*construct)(void* address);
    void (*resize)(void* list, size_t newSize);
};

using Messages = RepeatedPtrField<Message>;

template <class List>
void ShortenList(List& list, size_t newSize) {
    while (static_cast<size_t>(list.size()) > newSize) list.RemoveLast();
}

template <size_t number>
constexpr TypeFunctions kTypeFunctions{[]() -> const Type& { return classes[number].type; },
                                       []() -> const Type& { return classes[number].list; },
                                       [](void* address) { classes[number].Construct(address); },
                                       [](void* address, size_t newSize) {
                                           auto& list = *static_cast<Messages*>(address);
                                           ShortenList(list, newSize);
                                           while (static_cast<size_t>(list.size()) < newSize)
                                               list.AddAllocated(classes[number].prototype->New());
                                       }};

constexpr auto kAllTypeFunctions = []<size_t... I>(std::index_sequence<I...>) {
    return std::array{kTypeFunctions<I>...};
}
(std::make_index_sequence<kMaxMessageTypes>());

/// Returns the type of the base class of all messages. It needs a virtual method, because scripts only look for the
/// derived class of an object if the base class has one.
const Type& GetBaseType() {
    static constexpr auto kMember = &Message::ByteSizeLong;
    static const Method method =
        engine::typing::Signature<size_t>::AddSignature<true, false>({.name = "CalculateSize",
                                                                      .signature = "System.UInt64()",
                                                                      .member = &kMember,
                                                                      .script = true,
                                                                      .isVirtual = true});
    static const Type type{.name = "Google.Protobuf.Message",
                           .kind = engine::Kind::Struct,
                           .info = &typeid(Message),
                           .methods = {&method, 1}};
    return type;
}

const TypeFunctions& GetTypeFunctions(const Descriptor& message) {
    size_t number = 0;
    while (classes[number].description != &message) ++number;
    return kAllTypeFunctions[number];
}

template <class Item>
Type MakeListType(TypeGetter element) {
    using List = RepeatedPtrField<Item>;
    Type type = engine::typing::AddValueFunctions<List>({.kind = engine::Kind::List, .element = element});
    type.assign = [](void* to, const void* from) { static_cast<List*>(to)->CopyFrom(*static_cast<const List*>(from)); };
    type.count = [](const void* list) { return static_cast<size_t>(static_cast<const List*>(list)->size()); };
    type.at = [](void* list, size_t index) -> void* {
        return static_cast<List*>(list)->Mutable(static_cast<int>(index));
    };
    type.setItem = [](void* list, size_t index, const void* from) {
        Item& item = *static_cast<List*>(list)->Mutable(static_cast<int>(index));
        if constexpr (std::is_same_v<Item, Message>)
            item.CopyFrom(*static_cast<const Message*>(from));
        else
            item = *static_cast<const Item*>(from);
    };
    return type;
}

const Type& GetTextListType() {
    static const Type type = [] {
        Type type = MakeListType<std::string>(&engine::TypeOf<std::string>);
        type.name = "System.Collections.Generic.List`1[[System.String]]";
        type.resize = [](void* address, size_t newSize) {
            auto& list = *static_cast<RepeatedPtrField<std::string>*>(address);
            ShortenList(list, newSize);
            while (static_cast<size_t>(list.size()) < newSize) list.Add();
        };
        return type;
    }();
    return type;
}

// --- Methods of the messages

/// Stores a text until the program ends, because the type table contains only references to texts.
const std::string& StoreText(std::string text) {
    static std::deque<std::string> kept;
    return kept.emplace_back(std::move(text));
}

/// Returns the class name for patches. For example, "room_service.Room" becomes "RoomService.Room".
std::string GetClassName(const Descriptor& message) {
    std::string name;
    bool isFirst = true;
    for (char letter : message.file()->package()) {
        if (letter != '_') name += isFirst ? static_cast<char>(std::toupper(letter)) : letter;
        isFirst = letter == '_';
    }
    return name + "." + message.name();
}

/// Returns a name as it appears in the linker symbols of C++. For example, "Team" becomes "4Team".
std::string MangleName(const std::string& name) { return std::to_string(name.size()) + name; }

constexpr const char* kMangledTextType = "NSt7__cxx1112basic_stringIcSt11char_traitsIcESaIcEEE";

std::string MangleName(const google::protobuf::EnumDescriptor& type, const Descriptor& inside) {
    const std::string& space = type.file()->package();
    return (space == inside.file()->package() ? "NS_" : "N" + MangleName(space)) + MangleName(type.name()) + "E";
}

/// Returns the name of the getter that the protobuf compiler has generated. It adds an underscore to keywords of C++.
std::string GetAccessorName(const FieldDescriptor& field) {
    return field.lowercase_name() == "delete" ? "delete_" : field.lowercase_name();
}

/// Lists the methods of one message class, so that scripts can call them. The protobuf compiler has generated these
/// methods, so their addresses are found by their linker symbols.
class MethodTable {
public:
    explicit MethodTable(const Descriptor& message)
        : message(message),
          typeFunctions(GetTypeFunctions(message)),
          name(GetClassName(message)),
          prefix(MangleName(message.file()->package()) + MangleName(message.name())) {
        AddConstructors();
        AddMessageMethods();
        for (int i = 0; i < message.field_count(); ++i) AddField(*message.field(i));
    }

    std::vector<Method> all;

private:
    /// Adds a method to the list. "slot" is its name in patches. "symbol" is its linker symbol; constructors have two,
    /// separated by a space. "type" replaces the C++ type of the parameter, or of the result if there is no parameter.
    template <class R, class... Args>
    Method& Add(std::string member, const std::string& slot, const std::string& symbol, TypeGetter type = nullptr) {
        Method method = engine::typing::Signature<R, Args...>::template AddSignature<true, true>({});
        method.parameters = engine::typing::kParameters<Args...>;
        if (type && sizeof...(Args)) {
            static std::deque<engine::Parameter> parameters;
            method.parameters = {&parameters.emplace_back(engine::Parameter{.type = type}), 1};
        } else if (type) {
            method.result = type;
        }
        std::string signature = std::string(method.result().name) + "(";
        for (const engine::Parameter& parameter : method.parameters) signature += parameter.type().name;
        method.name = StoreText(std::move(member));
        method.signature = StoreText(signature + ")");
        method.slot = StoreText(slot);
        method.symbol = StoreText(symbol).c_str();
        method.member = Replacements::GetPointerToFunctionAddress(symbol.substr(0, symbol.find(' ')));
        method.script = true;
        return all.emplace_back(method);
    }

    void AddConstructors() {
        auto symbols = [&](const std::string& arguments) {
            return "_ZN" + prefix + "C1E" + arguments + " _ZN" + prefix + "C2E" + arguments;
        };
        Add<void>(message.name(), "_c__Hotfix_ctor_0", symbols("v")).isConstructor = true;
        Method& copyConstructor =
            Add<void, const Message&>(message.name(), "_c__Hotfix_ctor_1", symbols("RKS0_"), typeFunctions.type);
        copyConstructor.isConstructor = true;
        copyConstructor.overload = 1;
    }

    void AddMessageMethods() {
        if (message.field_count() == 0) return;  // the protobuf library implements both for empty messages
        Add<size_t>("CalculateSize", "__Hotfix_CalculateSize", "_ZNK" + prefix + "12ByteSizeLongEv");
        // MergeFrom has two overloads. They are numbered in the alphabetical order of their parameter types, and the
        // other type begins with "Google.Protobuf".
        const char* slot = name < "Google" ? "__Hotfix_MergeFrom_0" : "__Hotfix_MergeFrom_1";
        Add<void, const Message&>("MergeFrom", slot, "_ZN" + prefix + "9MergeFromERKS0_", typeFunctions.type);
    }

    void AddField(const FieldDescriptor& field) {
        if (field.is_map()) return AddGetter<const std::string&>(field, &engine::TypeOf<engine::typing::ForeignClass>);
        if (field.is_repeated()) {
            bool isText = field.cpp_type() == FieldDescriptor::CPPTYPE_STRING;
            return AddGetter<const Messages&>(field,
                                              isText ? &GetTextListType : GetTypeFunctions(*field.message_type()).list);
        }
        switch (field.cpp_type()) {
            case FieldDescriptor::CPPTYPE_MESSAGE:
                return AddGetter<const Message&>(field, GetTypeFunctions(*field.message_type()).type);
            case FieldDescriptor::CPPTYPE_STRING:
                AddGetter<const std::string&>(field);
                return AddSetter<std::string>(field, kMangledTextType);
            case FieldDescriptor::CPPTYPE_ENUM:
                return AddGetterAndSetter<int32_t>(field, MangleName(*field.enum_type(), message));
            case FieldDescriptor::CPPTYPE_INT32: return AddGetterAndSetter<int32_t>(field, "i");
            case FieldDescriptor::CPPTYPE_INT64: return AddGetterAndSetter<int64_t>(field, "l");
            case FieldDescriptor::CPPTYPE_UINT32: return AddGetterAndSetter<uint32_t>(field, "j");
            case FieldDescriptor::CPPTYPE_UINT64: return AddGetterAndSetter<uint64_t>(field, "m");
            case FieldDescriptor::CPPTYPE_FLOAT: return AddGetterAndSetter<float>(field, "f");
            case FieldDescriptor::CPPTYPE_DOUBLE: return AddGetterAndSetter<double>(field, "d");
            case FieldDescriptor::CPPTYPE_BOOL: return AddGetterAndSetter<bool>(field, "b");
        }
    }

    template <class T>
    void AddGetterAndSetter(const FieldDescriptor& field, const std::string& argument) {
        AddGetter<T>(field);
        AddSetter<T>(field, argument);
    }

    template <class R>
    void AddGetter(const FieldDescriptor& field, TypeGetter type = nullptr) {
        // GCC adds "B5cxx11" to the symbol of a function if its return type contains std::string.
        bool hasTextResult = field.is_map() || field.cpp_type() == FieldDescriptor::CPPTYPE_STRING;
        std::string property = "get_" + LobbyMessage::GetPropertyName(field);
        Add<R>(property, "__Hotfix_" + property,
               "_ZNK" + prefix + MangleName(GetAccessorName(field)) + (hasTextResult ? "B5cxx11Ev" : "Ev"), type);
    }

    template <class T>
    void AddSetter(const FieldDescriptor& field, const std::string& argument) {
        std::string property = "set_" + LobbyMessage::GetPropertyName(field);
        Add<void, T>(property, "__Hotfix_" + property,
                     "_ZN" + prefix + MangleName("set_" + GetAccessorName(field)) + "E" + argument);
    }

    const Descriptor& message;
    const TypeFunctions& typeFunctions;
    const std::string name, prefix;
};

}  // namespace

void MessageTypes::RegisterMessageTypes() {
    if (!classes.empty()) return;
    for (const char* schema : kSchemaFiles) {
        auto* file = google::protobuf::DescriptorPool::generated_pool()->FindFileByName(schema);
        for (int i = 0; i < file->message_type_count(); ++i) classes.push_back({file->message_type(i)});
    }
    for (size_t i = 0; i < classes.size(); ++i) {
        MessageClass& messageClass = classes[i];
        messageClass.prototype =
            google::protobuf::MessageFactory::generated_factory()->GetPrototype(messageClass.description);
        std::string name = GetClassName(*messageClass.description);
        messageClass.type = {.name = StoreText(name),
                             .kind = engine::Kind::Struct,
                             .align = alignof(Message),
                             .info = &typeid(*messageClass.prototype)};
        // Use the memory size of an empty message, because protobuf doesn't provide the size of the class. They are
        // almost equal.
        messageClass.type.size = static_cast<uint32_t>(messageClass.prototype->SpaceUsedLong());
        static constexpr engine::Base kBase{&GetBaseType, 0};
        messageClass.type.bases = {&kBase, 1};
        messageClass.type.construct = kAllTypeFunctions.at(i).construct;
        messageClass.type.destruct = [](void* address) { static_cast<Message*>(address)->~Message(); };
        messageClass.type.assign = [](void* to, const void* from) {
            static_cast<Message*>(to)->CopyFrom(*static_cast<const Message*>(from));
        };
        // The getter of a field returns this message if the field has no value.
        messageClass.type.nullObject = messageClass.prototype;
        messageClass.list = MakeListType<Message>(kAllTypeFunctions[i].type);
        messageClass.list.name = StoreText("System.Collections.Generic.List`1[[" + name + "]]");
        messageClass.list.resize = kAllTypeFunctions[i].resize;
    }
    for (MessageClass& messageClass : classes) {
        messageClass.methods = MethodTable(*messageClass.description).all;
        messageClass.type.methods = messageClass.methods;
        engine::TypeTable(std::span(&messageClass.type, 1));
        const std::string cppName =
            messageClass.description->file()->package() + "::" + messageClass.description->name();
        engine::typing::AddForeignType(StoreText(cppName), messageClass.type);
        engine::typing::AddForeignType(StoreText("google::protobuf::RepeatedPtrField<" + cppName + ">"),
                                       messageClass.list);
    }
    engine::typing::AddForeignType("google::protobuf::Message", GetBaseType());
}

}  // namespace brawl
