#include "engine/script/Classes.h"

#include <algorithm>
#include <map>
#include <tuple>

#include "engine/script/Signature.h"

namespace brawl::engine {

namespace {

/// What a member belongs to, as scripts see it.
enum class Side { Object, Value, Class };

struct Overload {
    const Method* method;
    const Type* declaring;
    ptrdiff_t offset;  // of the declaring class's part in the whole object
    Signature signature;
};

/// The methods of one name that objects of one type have.
struct Methods {
    const Type* type;
    Side side;
    std::string name;
    std::vector<Overload> overloads;

    const Overload& Choose(lua_State* state, int first) const;
    void Gather(const Type& at, ptrdiff_t offset, std::string_view method);
};

/// A field that scripts see.
struct FieldAccess {
    const Type* type;
    const Type* declaring;
    const Field* field;
    const Carrier* carrier;
};

template <class T>
const T& Upvalue(lua_State* state) {
    return *static_cast<const T*>(lua_touserdata(state, lua_upvalueindex(1)));
}

void PushClosure(lua_State* state, lua_CFunction function, const void* about) {
    lua_pushlightuserdata(state, const_cast<void*>(about));
    lua_pushcclosure(state, function, 1);
}

std::string Text(std::string_view a, std::string_view b, std::string_view c = {}, std::string_view d = {}) {
    return std::string(a).append(b).append(c).append(d);
}

// --- Calls

const Overload& Methods::Choose(lua_State* state, int first) const {
    if (overloads.size() == 1) return overloads[0];
    const Overload* best = nullptr;
    int bestFit = 0, count = lua_gettop(state) - first + 1;
    for (const Overload& overload : overloads)
        if (int fit = overload.signature.Fit(state, first, count); fit > bestFit) best = &overload, bestFit = fit;
    if (!best) throw ScriptMistake("can't be called with these arguments");
    return *best;
}

void Methods::Gather(const Type& at, ptrdiff_t offset, std::string_view method) {
    for (const Method& candidate : at.methods) {
        if (candidate.name != method || !candidate.script || candidate.isConstructor || !candidate.shape) continue;
        if (candidate.isStatic != (side == Side::Class)) continue;
        bool overridden = std::any_of(overloads.begin(), overloads.end(), [&](const Overload& known) {
            return known.method->signature == candidate.signature;
        });
        if (!overridden)
            overloads.push_back({&candidate, &at, offset,
                                 Signature(candidate.parameters, candidate.result(), candidate.resultIsReference)});
    }
    for (const Base& base : at.bases) Gather(base.type(), offset + base.offset, method);
}

const Handle& Living(lua_State* state, const Type& type) {
    const Handle* handle = Handle::At(state, 1);
    if (!handle) throw ScriptMistake(Text("needs a ", type.name, " before the colon"));
    if (!handle->Lives()) throw ScriptMistake(Text("this ", handle->type->name, " was destroyed"));
    return *handle;
}

int CallOnHandle(lua_State* state, const Methods& methods) {
    const Handle& handle = Living(state, *methods.type);
    const Overload& overload = methods.Choose(state, 2);
    void* self = static_cast<char*>(handle.self) + overload.offset;
    if (handle.type != methods.type && !(self = handle.type->Part(handle.self, *overload.declaring)))
        throw ScriptMistake(Text("needs a ", methods.type->name, ", not a ", handle.type->name));
    return overload.signature.Run(
        state, 2, &handle, [&](void** arguments, void* result) { overload.method->Call(self, arguments, result); });
}

// A value is a table of its fields: the method works on a copy, whose changes come back.
int CallOnValue(lua_State* state, const Methods& methods) {
    if (!lua_istable(state, 1)) throw ScriptMistake(Text("needs a ", methods.type->name, " before the colon"));
    const Carrier& carrier = Carrier::Of(*methods.type);
    Storage value(*methods.type);
    carrier.Read(state, 1, value.get());
    const Overload& overload = methods.Choose(state, 2);
    int results = overload.signature.Run(state, 2, nullptr, [&](void** arguments, void* result) {
        overload.method->Call(static_cast<char*>(value.get()) + overload.offset, arguments, result);
    });
    for (const Carrier::FieldWay& field : carrier.fields) {
        lua_pushlstring(state, field.name.data(), field.name.size());
        field.carrier->Push(state, static_cast<char*>(value.get()) + field.offset);
        lua_rawset(state, 1);
    }
    return results;
}

int CallOnClass(lua_State* state, const Methods& methods, int first) {
    static const Handle lasting{nullptr, nullptr};  // what a class shows by reference stays
    const Overload& overload = methods.Choose(state, first);
    return overload.signature.Run(state, first, &lasting, [&](void** arguments, void* result) {
        overload.method->Call(nullptr, arguments, result);
    });
}

template <class Call>
int Named(lua_State* state, const std::string& name, const Call& call) {
    return Guarded(state, [&] {
        try {
            return call();
        } catch (const ScriptMistake& mistake) {
            throw ScriptMistake(Text(name, ": ", mistake.what()));
        }
    });
}

int CallMethod(lua_State* state) {
    const auto& methods = Upvalue<Methods>(state);
    return Named(state, methods.name, [&] { return CallOnHandle(state, methods); });
}

int CallValueMethod(lua_State* state) {
    const auto& methods = Upvalue<Methods>(state);
    return Named(state, methods.name, [&] { return CallOnValue(state, methods); });
}

int CallStatic(lua_State* state) {
    const auto& methods = Upvalue<Methods>(state);
    return Named(state, methods.name, [&] { return CallOnClass(state, methods, 1); });
}

// Properties of a class are asked for with the class table first.
int CallStaticProperty(lua_State* state) {
    const auto& methods = Upvalue<Methods>(state);
    return Named(state, methods.name, [&] { return CallOnClass(state, methods, 2); });
}

// --- Fields

std::string NameOf(const FieldAccess& access) { return Text(access.type->name, ".", access.field->name); }

void* StorageOf(lua_State* state, const FieldAccess& access, const Handle*& owner) {
    static const Handle lasting{nullptr, nullptr};
    owner = &lasting;
    if (access.field->address) return access.field->address;
    owner = &Living(state, *access.type);
    void* part = owner->type->Part(owner->self, *access.declaring);
    if (!part) throw ScriptMistake(Text("needs a ", access.type->name));
    return access.field->In(part);
}

int GetField(lua_State* state) {
    const auto& access = Upvalue<FieldAccess>(state);
    return Guarded(state, [&] {
        const Handle* owner;
        void* storage = StorageOf(state, access, owner);
        access.carrier->Push(state, storage, owner);
        return 1;
    });
}

int SetField(lua_State* state) {
    const auto& access = Upvalue<FieldAccess>(state);
    return Guarded(state, [&] {
        const Handle* owner;
        void* storage = StorageOf(state, access, owner);
        if (!access.carrier->Read(state, 2, storage))
            throw ScriptMistake(Text(NameOf(access), " must be ", access.carrier->Describe()));
        return 0;
    });
}

// Fields of a value lie in its table. Only those that are nil there are asked for.
int NoValue(lua_State*) { return 0; }

int SetValue(lua_State* state) {
    std::string_view name = Upvalue<FieldAccess>(state).field->name;
    lua_pushlstring(state, name.data(), name.size());
    lua_pushvalue(state, 2);
    lua_rawset(state, 1);
    return 0;
}

// --- Finding members

const Methods* FindMethods(const Type& type, Side side, const std::string& name) {
    static std::map<std::tuple<const Type*, Side, std::string>, Methods> known;
    auto [found, isNew] = known.try_emplace({&type, side, name}, Methods{&type, side, Text(type.name, ".", name), {}});
    if (isNew) found->second.Gather(type, 0, name);
    return found->second.overloads.empty() ? nullptr : &found->second;
}

const FieldAccess* FindFieldAccess(const Type& type, Side side, const std::string& name) {
    static std::map<std::tuple<const Type*, Side, std::string>, FieldAccess> known;
    if (auto found = known.find({&type, side, name}); found != known.end()) return &found->second;
    const Field* field = nullptr;
    const Type* declaring = nullptr;
    auto search = [&](auto& search, const Type& at) -> void {
        for (const Field& candidate : at.fields)
            if (!field && candidate.name == name && candidate.script) field = &candidate, declaring = &at;
        for (const Base& base : at.bases)
            if (!field) search(search, base.type());
    };
    search(search, type);
    if (!field || (side == Side::Class) != (field->address != nullptr)) return nullptr;
    FieldAccess access{&type, declaring, field, &Carrier::Of(field->type())};
    return &known.emplace(std::tuple(&type, side, name), access).first->second;
}

const Type* FindClass(std::string_view name) {
    const Type* type = Type::Find(name);
    return type && type->name == name && (type->script || type->kind == Kind::Enum) ? type : nullptr;
}

template <Side side>
constexpr lua_CFunction kCall = side == Side::Object  ? CallMethod
                                : side == Side::Value ? CallValueMethod
                                                      : CallStatic;
template <Side side>
constexpr lua_CFunction kProperty = side == Side::Class ? CallStaticProperty : kCall<side>;

[[noreturn]] void NoMember(const Type& type, std::string_view name) {
    throw ScriptMistake(Text(type.name, " has no member \"", name, "\" for scripts"));
}

// Answers with a method or class, which stays the same, or with nil and the function that reads a property.
template <Side side>
int Find(lua_State* state) {
    const auto& type = Upvalue<Type>(state);
    return Guarded(state, [&] {
        std::string name = stack::ReadText(state, 1).value_or("?");
        if (const Methods* methods = FindMethods(type, side, name)) {
            PushClosure(state, kCall<side>, methods);
            return 1;
        }
        if (const Type* inner = side == Side::Class ? FindClass(Text(type.name, ".", name)) : nullptr) {
            PushClass(state, *inner);
            return 1;
        }
        lua_pushnil(state);
        if (const Methods* getter = FindMethods(type, side, "get_" + name))
            PushClosure(state, kProperty<side>, getter);
        else if (const FieldAccess* field = FindFieldAccess(type, side, name))
            PushClosure(state, side == Side::Value ? NoValue : GetField, field);
        else
            NoMember(type, name);
        return 2;
    });
}

template <Side side>
int FindSetter(lua_State* state) {
    const auto& type = Upvalue<Type>(state);
    return Guarded(state, [&] {
        std::string name = stack::ReadText(state, 1).value_or("?");
        if (const Methods* setter = FindMethods(type, side, "set_" + name))
            PushClosure(state, kProperty<side>, setter);
        else if (const FieldAccess* field = FindFieldAccess(type, side, name))
            PushClosure(state, side == Side::Value ? SetValue : SetField, field);
        else
            NoMember(type, name);
        return 1;
    });
}

// --- Metatables

int Destroy(lua_State* state) {
    Handle::At(state, 1)->~Handle();
    return 0;
}

int Describe(lua_State* state) {
    return Guarded(state, [&] {
        const Handle& handle = *Handle::At(state, 1);
        std::string text(handle.type->name);
        if (!handle.Lives())
            text += " (destroyed)";
        else if (handle.guarded && handle.type->kind == Kind::Object)
            text += " \"" + handle.object->get_name() + "\"";
        lua_pushlstring(state, text.data(), text.size());
        return 1;
    });
}

int ErrorToText(lua_State* state) {
    std::string text = ErrorText(state, 1);
    lua_pushlstring(state, text.data(), text.size());
    return 1;
}

int JoinTexts(lua_State* state) {
    std::string text = ErrorText(state, 1) + ErrorText(state, 2);
    lua_pushlstring(state, text.data(), text.size());
    return 1;
}

size_t ItemNumber(lua_State* state, const Handle& list, size_t count) {
    if (!lua_isnumber(state, 2)) throw ScriptMistake("lists have numbers from 1 on, and #");
    lua_Integer number = lua_tointeger(state, 2);
    return number >= 1 && number <= static_cast<lua_Integer>(count) ? number - 1 : std::string::npos;
}

int GetItem(lua_State* state) {
    return Guarded(state, [&] {
        const Handle& list = Living(state, *Handle::At(state, 1)->type);
        size_t index = ItemNumber(state, list, list.type->count(list.self));
        if (index == std::string::npos) return 0;
        PushItem(state, list, index);
        return 1;
    });
}

// As with a table: one past the end appends, nil for the last item removes it.
int SetItem(lua_State* state) {
    return Guarded(state, [&] {
        const Handle& list = Living(state, *Handle::At(state, 1)->type);
        const Type& type = *list.type;
        size_t count = type.count(list.self), index = ItemNumber(state, list, count + 1);
        if (index == std::string::npos) throw ScriptMistake("the list has no such place");
        if (lua_isnil(state, 3) && type.resize && index + 1 == count) {
            type.resize(list.self, index);
            return 0;
        }
        if (index == count) {
            if (!type.resize) throw ScriptMistake("this list can't grow");
            type.resize(list.self, count + 1);
        }
        const Carrier& item = Carrier::Of(type.element());
        bool fits = false;
        type.EditItem(list.self, index, [&](void* at) { fits = item.Read(state, 3, at); });
        if (fits) return 0;
        if (index == count) type.resize(list.self, count);
        throw ScriptMistake("the list's items must each be " + item.Describe());
    });
}

int CountItems(lua_State* state) {
    return Guarded(state, [&] {
        const Handle& list = Living(state, *Handle::At(state, 1)->type);
        lua_pushnumber(state, static_cast<lua_Number>(list.type->count(list.self)));
        return 1;
    });
}

template <bool add>
int ChangeListeners(lua_State* state) {
    return Guarded(state, [&] {
        const Handle& list = Living(state, *Handle::At(state, 1)->type);
        const Type& callback = list.type->element();
        Storage listener(callback);
        if (!lua_isfunction(state, 2) || !Carrier::Of(callback).Read(state, 2, listener.get()))
            throw ScriptMistake("only a function can listen");
        (add ? list.type->listen : list.type->unlisten)(list.self, listener.get());
        return 0;
    });
}

void SetFunctions(lua_State* state, std::initializer_list<std::pair<const char*, lua_CFunction>> functions) {
    for (auto [name, function] : functions) {
        lua_pushcfunction(state, function);
        lua_setfield(state, -2, name);
    }
}

// Pushes registry[slot][key], made by `make` when it is first needed.
template <class Make>
void PushKnown(lua_State* state, int slot, const void* key, const Make& make) {
    lua_rawgeti(state, LUA_REGISTRYINDEX, slot);
    lua_pushlightuserdata(state, const_cast<void*>(key));
    lua_rawget(state, -2);
    if (lua_isnil(state, -1)) {
        lua_pop(state, 1);
        make();
        lua_pushlightuserdata(state, const_cast<void*>(key));
        lua_pushvalue(state, -2);
        lua_rawset(state, -4);
    }
    lua_remove(state, -2);
}

// Calls prelude.members(table on top, find, findSetter).
template <Side side>
void AddMembers(lua_State* state, const Type& type) {
    PushPrelude(state, "members");
    lua_pushvalue(state, -2);
    PushClosure(state, Find<side>, &type);
    PushClosure(state, FindSetter<side>, &type);
    lua_call(state, 3, 0);
}

// --- Classes

/// An object being made.
struct Memory {
    const Type& type;
    void* at = ::operator new(type.size);
    bool made = false;

    ~Memory() {
        if (made) type.destruct(at);
        ::operator delete(at);
    }
};

int Construct(lua_State* state) {
    const auto& type = Upvalue<Type>(state);
    return Named(state, std::string(type.name), [&] {
        const Carrier& carrier = Carrier::Of(type);
        Methods constructors{&type, Side::Class, {}, {}};
        for (const Method& method : type.methods)
            if (method.isConstructor && method.shape && (method.script || carrier.way == Carrier::Fields))
                constructors.overloads.push_back(
                    {&method, &type, 0, Signature(method.parameters, TypeOf<void>(), false)});
        if (constructors.overloads.empty() && carrier.way == Carrier::Fields) {  // game.Stop{name = "home"}
            Storage value(type);
            if (lua_istable(state, 2)) carrier.Read(state, 2, value.get());
            carrier.Push(state, value.get());
            return 1;
        }
        if (constructors.overloads.empty()) throw ScriptMistake("scripts can't make one");

        auto memory = std::make_shared<Memory>(type);
        const Overload& constructor = constructors.Choose(state, 2);
        constructor.signature.Run(state, 2, nullptr, [&](void** arguments, void*) {
            constructor.method->Call(memory->at, arguments, nullptr);
            memory->made = true;
        });
        if (type.kind == Kind::Object) {
            memory->made = false;  // it belongs to the scene from now on
            auto* object = static_cast<Object*>(type.Part(std::exchange(memory->at, nullptr), TypeOf<Object>()));
            Handle::PushObject(state, object);
        } else if (carrier.way == Carrier::Fields) {
            carrier.Push(state, memory->at);
        } else {
            Handle::PushShared(state, type, std::shared_ptr<void>(memory, memory->at));
        }
        return 1;
    });
}

int ConvertEnum(lua_State* state) {
    const auto& type = Upvalue<Type>(state);
    return Named(state, std::string(type.name), [&] {
        int64_t value = 0;
        const Carrier& carrier = Carrier::Of(type);
        if (!carrier.Read(state, 2, &value)) throw ScriptMistake("needs " + carrier.Describe());
        carrier.Push(state, &value);
        return 1;
    });
}

int NameClass(lua_State* state) {
    const auto& type = Upvalue<Type>(state);
    lua_pushlstring(state, type.name.data(), type.name.size());
    return 1;
}

void MakeClass(lua_State* state, const Type& type) {
    lua_newtable(state);
    for (const EnumValue& value : type.values) {
        lua_pushlstring(state, value.name.data(), value.name.size());
        lua_pushnumber(state, static_cast<lua_Number>(value.value));
        lua_rawset(state, -3);
    }
    lua_newtable(state);
    AddMembers<Side::Class>(state, type);
    PushClosure(state, NameClass, &type);
    lua_setfield(state, -2, "__tostring");
    if (Carrier::Of(type).way == Carrier::Fields) {  // the prelude makes vectors itself
        PushValueMetatable(state, type);
        lua_pop(state, 1);
    }
    PushPrelude(state, "constructors");
    lua_getfield(state, -1, std::string(type.name).c_str());
    lua_remove(state, -2);
    if (lua_isnil(state, -1)) {
        lua_pop(state, 1);
        PushClosure(state, type.kind == Kind::Enum ? ConvertEnum : Construct, &type);
    }
    lua_setfield(state, -2, "__call");
    lua_setmetatable(state, -2);

    lua_rawgeti(state, LUA_REGISTRYINDEX, kClasses);  // the way back
    lua_pushvalue(state, -2);
    lua_pushlightuserdata(state, const_cast<Type*>(&type));
    lua_rawset(state, -3);
    lua_pop(state, 1);
}

void PushNamespace(lua_State* state, const std::string& prefix);

int FindInNamespace(lua_State* state) {
    return Guarded(state, [&] {
        std::string prefix = lua_tostring(state, lua_upvalueindex(1));
        std::string name = prefix + stack::ReadText(state, 2).value_or("?");
        auto inside = [&](const Type* type) { return type->name.starts_with(name + "."); };
        if (const Type* type = FindClass(name))
            PushClass(state, *type);
        else if (std::ranges::any_of(Type::All(), inside))
            PushNamespace(state, name + ".");
        else
            throw ScriptMistake("there is no class " + name + " for scripts");
        lua_pushvalue(state, 2);
        lua_pushvalue(state, -2);
        lua_rawset(state, 1);
        return 1;
    });
}

void PushNamespace(lua_State* state, const std::string& prefix) {
    lua_newtable(state);
    lua_newtable(state);
    lua_pushstring(state, prefix.c_str());
    lua_pushcclosure(state, FindInNamespace, 1);
    lua_setfield(state, -2, "__index");
    lua_setmetatable(state, -2);
}

// --- Functions

const Signature& SignatureOf(const Type& function) {
    static std::map<const Type*, Signature> known;
    auto found = known.find(&function);
    if (found == known.end())
        found = known.emplace(&function, Signature(function.parameters, function.result(), false)).first;
    return found->second;
}

int CallFunction(lua_State* state) {
    const Handle& function = *Handle::At(state, lua_upvalueindex(1));
    return Named(state, "function of the program", [&] {
        return SignatureOf(*function.type).Run(state, 1, nullptr, [&](void** arguments, void* result) {
            function.type->callFunction(function.self, arguments, result);
        });
    });
}

}  // namespace

void OpenClasses(lua_State* state) {
    for (int slot : {kHandles, kMetatables, kValueMetatables, kClasses}) {
        lua_newtable(state);
        if (slot == kHandles) {
            lua_newtable(state);
            lua_pushstring(state, "v");
            lua_setfield(state, -2, "__mode");
            lua_setmetatable(state, -2);
        }
        lua_rawseti(state, LUA_REGISTRYINDEX, slot);
    }
    PushNamespace(state, "engine.");
    lua_setglobal(state, "engine");
    PushNamespace(state, "");
    lua_setglobal(state, "game");
}

void PushClass(lua_State* state, const Type& type) {
    PushKnown(state, kClasses, &type, [&] { MakeClass(state, type); });
}

const Type* ReadClass(lua_State* state, int index) {
    if (lua_type(state, index) == LUA_TSTRING) return Type::Find(lua_tostring(state, index));
    if (!lua_istable(state, index)) return nullptr;
    lua_pushvalue(state, index);
    lua_rawgeti(state, LUA_REGISTRYINDEX, kClasses);
    lua_insert(state, -2);
    lua_rawget(state, -2);
    auto* type = static_cast<const Type*>(lua_touserdata(state, -1));
    lua_pop(state, 2);
    return type;
}

void PushMetatable(lua_State* state, const Type& type) {
    PushKnown(state, kMetatables, &type, [&] {
        lua_newtable(state);
        if (&type == &kErrorType) {
            SetFunctions(state, {{"__tostring", ErrorToText}, {"__concat", JoinTexts}});
        } else if (type.kind == Kind::List) {
            SetFunctions(state, {{"__index", GetItem}, {"__newindex", SetItem}, {"__len", CountItems}});
        } else if (type.kind == Kind::Listeners) {
            lua_newtable(state);
            SetFunctions(state, {{"Add", ChangeListeners<true>}, {"Remove", ChangeListeners<false>}});
            lua_setfield(state, -2, "__index");
        } else {
            AddMembers<Side::Object>(state, type);
            SetFunctions(state, {{"__tostring", Describe}});
        }
        SetFunctions(state, {{"__gc", Destroy}});
        lua_pushboolean(state, false);
        lua_setfield(state, -2, "__metatable");
    });
}

void PushValueMetatable(lua_State* state, const Type& type) {
    PushKnown(state, kValueMetatables, &type, [&] {
        lua_newtable(state);
        AddMembers<Side::Value>(state, type);
        PushPrelude(state, "value");
        lua_pushvalue(state, -2);
        lua_pushlstring(state, type.name.data(), type.name.size());
        lua_newtable(state);
        int number = 0;
        for (const Carrier::FieldWay& field : Carrier::Of(type).fields) {
            lua_pushlstring(state, field.name.data(), field.name.size());
            lua_rawseti(state, -2, ++number);
        }
        lua_call(state, 3, 0);
    });
}

void PushItem(lua_State* state, const Handle& list, size_t index) {
    const Carrier& item = Carrier::Of(list.type->element());
    list.type->EditItem(list.self, index, [&](void* at) { item.Push(state, at); });
}

void PushFunction(lua_State* state, const Type& type, const void* function) {
    if (!type.isSet(function)) return lua_pushnil(state);
    auto copy = std::make_shared<Storage>(type);
    type.assign(copy->get(), function);
    void* self = copy->get();
    Handle::Push(state, {&type, self, false, nullptr, std::move(copy)});
    lua_pushcclosure(state, CallFunction, 1);
}

AnyFunction MakeCallable(const Type& type, LuaFunction function, Ref<Object> owner) {
    return [&type, function = std::move(function), owner](void* const* arguments, void* result) {
        const Type& resultType = type.result();
        if (resultType.construct) resultType.construct(result);
        if (!function || !owner) return;
        LuaCall call(function);
        for (size_t i = 0; i < type.parameters.size(); ++i)
            Carrier::Of(type.parameters[i].type()).Push(call.get_state(), arguments[i]);
        int wanted = resultType.kind != Kind::Void;
        int index = call.Run(static_cast<int>(type.parameters.size()), wanted);
        if (wanted) Carrier::Of(resultType).Read(call.get_state(), index, result);
    };
}

}  // namespace brawl::engine
