/*
 * Builds what Lua scripts see of the C++ types: a callable table for each class, metatables for
 * handles, structs and errors, and the globals `engine` and `game`. Class tables and metatables
 * are created on first use and cached in registry slots under the address of their `Type`, so
 * `AddClassGlobals` must have created these slots before. A name that is missing in a namespace
 * table leads to `FindInNamespace`, which creates the class table or a nested namespace and stores
 * it there. Calling a class table creates an object or converts an enum value, in C++ or with a
 * constructor from the prelude.
 */
#include "engine/script/Classes.h"

#include <algorithm>
#include <map>

#include "engine/script/Members.h"
#include "engine/types/NameSuggestion.h"

namespace brawl::engine {

namespace {

// Pushes the value at registry[slot][key]. If there is none yet, `make` must push a new one, which is stored there.
template <class Make>
void PushCached(lua_State* state, int slot, const void* key, const Make& make) {
    lua_rawgeti(state, LUA_REGISTRYINDEX, slot);
    lua_pushlightuserdata(state, const_cast<void*>(key));
    lua_rawget(state, -2);
    if (lua_isnil(state, -1)) {
        lua_pop(state, 1);
        make();
        // The stack now holds the slot's table and the new value, so `make` must leave exactly one
        // value. The entry is stored only afterwards; if `make` asked for the same key, it would
        // start again.
        lua_pushlightuserdata(state, const_cast<void*>(key));
        lua_pushvalue(state, -2);
        lua_rawset(state, -4);
    }
    lua_remove(state, -2);
}

/// Returns the name of a class in scripts, for example "game.Controller" or "engine.Rigidbody".
std::string GetScriptName(const Type& type) {
    return JoinTexts(type.name.starts_with("engine.") ? "" : "game.", type.name);
}

// --- Creating C++ objects in scripts, as in game.Parcel("books")

/// Memory for one object. The destructor frees it, and destroys the object if it was constructed.
struct ObjectMemory {
    const Type& type;
    void* at = ::operator new(type.size);
    // Stays false if the constructor throws. The destructor then only frees the memory and doesn't
    // destruct an object that never existed.
    bool isConstructed = false;

    ~ObjectMemory() {
        if (isConstructed) type.destruct(at);
        ::operator delete(at);
    }
};

// Collects the constructors on the first request. The returned reference stays valid, because a
// map doesn't move its entries when others are added. Types that aren't structs get an empty list.
const std::vector<Overload>& GetConstructors(const Type& type) {
    static std::map<const Type*, std::vector<Overload>> known;
    auto [found, isNew] = known.try_emplace(&type);
    if (isNew && type.kind == Kind::Struct)
        for (const Method& method : type.methods)
            if (method.isConstructor && method.callingConvention && method.script)
                found->second.push_back({&method, &type, 0, Signature(method.parameters, TypeOf<void>(), false)});
    return found->second;
}

// Runs as `__call` of the class table, so argument 1 is that table and the script's own arguments
// start at 2.
int Construct(lua_State* state) {
    const auto& type = GetFunctionData<Type>(state);
    return ConvertExceptionsToNamedLuaErrors(state, type.name, [&] {
        const ValueConverter& converter = ValueConverter::Of(type);
        const std::vector<Overload>& constructors = GetConstructors(type);
        // The script gives the fields in a table, as in game.Stop{name = "home"}.
        bool hasTable = lua_istable(state, 2) && lua_gettop(state) == 2;
        // A struct without constructors also takes this path when no table is given, and then
        // keeps its default values. With constructors, only a single table leads here; other
        // arguments choose an overload.
        if ((constructors.empty() || hasTable) && converter.conversion == ValueConverter::StructAsTable) {
            DynamicValue value(type);
            if (lua_istable(state, 2)) converter.Read(state, 2, value.get());
            converter.Push(state, value.get());
            return 1;
        }
        if (constructors.empty() && type.IsA(TypeOf<Component>()))
            throw ScriptCallError(JoinTexts("scripts can't create objects of this class; use object:AddComponent(",
                                            GetScriptName(type), ")"));
        if (constructors.empty()) throw ScriptCallError("scripts can't create objects of this class");
        const Overload& constructor = ChooseOverload(constructors, state, 2);
        // The memory has an owner before the arguments are converted, so an error in the
        // conversion or in the constructor frees it.
        auto memory = std::make_shared<ObjectMemory>(type);
        constructor.signature.Run(state, 2, nullptr, [&](void** arguments, void*) {
            constructor.method->Call(memory->at, arguments, nullptr);
            memory->isConstructed = true;
        });
        // A struct that scripts see as a table needs the C++ object only until this function ends.
        // For others, the handle gets a pointer that points to the object but shares ownership of
        // the `ObjectMemory`, whose destructor runs after the last owner is gone.
        if (converter.conversion == ValueConverter::StructAsTable)
            converter.Push(state, memory->at);
        else
            ObjectHandle::PushSharedObject(state, type, std::shared_ptr<void>(memory, memory->at));
        return 1;
    });
}

// Sends argument 2 through the enum's converter and back, so that scripts get the value in the
// form in which this converter hands out enum values. What it can't read becomes a Lua error.
int ConvertEnum(lua_State* state) {
    const auto& type = GetFunctionData<Type>(state);
    return ConvertExceptionsToNamedLuaErrors(state, type.name, [&] {
        int64_t value = 0;
        const ValueConverter& converter = ValueConverter::Of(type);
        if (!converter.Read(state, 2, &value)) throw ScriptCallError("needs " + converter.DescribeExpectedValue());
        converter.Push(state, &value);
        return 1;
    });
}

// --- Creating the Lua table of a class

int PushClassName(lua_State* state) {
    PushText(state, GetFunctionData<Type>(state).name);
    return 1;
}

// Pushes the function that creates objects of this class. Vectors and colors are created by Lua code in Prelude.cpp,
// because that is faster than calling C++.
void PushConstructor(lua_State* state, const Type& type) {
    // The metatable is dropped at once. It is requested because its creation announces the struct
    // to the prelude, which must happen before `constructors` is searched.
    if (ValueConverter::Of(type).conversion == ValueConverter::StructAsTable) {
        PushStructMetatable(state, type);
        lua_pop(state, 1);
    }
    PushPreludeMember(state, "constructors");
    PushText(state, type.name);
    lua_rawget(state, -2);
    lua_remove(state, -2);
    // A constructor from the prelude stays on the stack as the result. Otherwise the nil is
    // replaced by a C++ function that carries the type.
    if (!lua_isnil(state, -1)) return;
    lua_pop(state, 1);
    PushFunctionWithData(state, type.kind == Kind::Enum ? ConvertEnum : Construct, &type);
}

void CreateClassTable(lua_State* state, const Type& type) {
    lua_newtable(state);
    // Enum values are plain fields of the table, so reading one doesn't involve the metatable.
    for (const EnumValue& value : type.values) {
        PushText(state, value.name);
        lua_pushnumber(state, static_cast<lua_Number>(value.value));
        lua_rawset(state, -3);
    }
    lua_newtable(state);
    AddMemberLookup(state, type, MemberAccess::Class);
    PushFunctionWithData(state, PushClassName, &type);
    lua_setfield(state, -2, "__tostring");
    PushConstructor(state, type);
    lua_setfield(state, -2, "__call");
    lua_setmetatable(state, -2);

    // The slot holds both directions: `PushCached` stores the table under the type's address, and
    // here the table is the key for the type. The two sorts of keys can't collide, because one is
    // a light userdata and the other a table.
    lua_rawgeti(state, LUA_REGISTRYINDEX, kClasses);  // lets `ReadClass` find the class that belongs to the table
    lua_pushvalue(state, -2);
    lua_pushlightuserdata(state, const_cast<Type*>(&type));
    lua_rawset(state, -3);
    lua_pop(state, 1);
}

// Declared here because this function and `FindInNamespace` use each other.
void PushNamespace(lua_State* state, const std::string& prefix);

// Runs as `__index` with the namespace table and the missing key. For `engine.Rigidbody`, the
// prefix "engine." and the key form the full name. A class wins over a namespace of the same name;
// a namespace exists if the name of some type starts with it and a dot.
int FindInNamespace(lua_State* state) {
    return ConvertExceptionsToLuaErrors(state, [&] {
        std::string prefix = lua_tostring(state, lua_upvalueindex(1));
        std::string name = prefix + stack::ReadText(state, 2).value_or("?");
        auto isInNamespace = [&](const Type* type) { return type->name.starts_with(name + "."); };
        if (const Type* type = FindScriptClass(name))
            PushClassTable(state, *type);
        else if (std::ranges::any_of(Type::All(), isInNamespace))
            PushNamespace(state, name + ".");
        else
            ThrowUnknownClass(name);
        // Stores the result under the key, so that Lua finds it next time without this call, and
        // leaves it on top as the return value. An unknown name has thrown before and leaves no
        // entry.
        lua_pushvalue(state, 2);
        lua_pushvalue(state, -2);
        lua_rawset(state, 1);
        return 1;
    });
}

void PushNamespace(lua_State* state, const std::string& prefix) {
    lua_newtable(state);
    lua_newtable(state);
    PushText(state, prefix);
    lua_pushcclosure(state, FindInNamespace, 1);
    lua_setfield(state, -2, "__index");
    // With this field, `getmetatable` returns false and `setmetatable` fails, so a script can't
    // remove the lookup.
    lua_pushboolean(state, false);
    lua_setfield(state, -2, "__metatable");
    lua_setmetatable(state, -2);
}

// --- Metatables for C++ objects and errors

int DestroyHandle(lua_State* state) {
    // Lua frees the memory of the userdata itself after `__gc`, so only the destructor is called
    // here.
    ObjectHandle::FromStack(state, 1)->~ObjectHandle();
    return 0;
}

int DescribeHandle(lua_State* state) {
    return ConvertExceptionsToLuaErrors(state, [&] {
        const ObjectHandle& handle = *ObjectHandle::FromStack(state, 1);
        std::string text(handle.type->name);
        // The type can be named even after the object's end, but the object's own name may only be
        // read while it is alive. A living one called Door appears as its class name followed by
        // "Door" in quotes.
        if (!handle.IsAlive())
            text += " (destroyed)";
        else if (handle.type->kind == Kind::Object)
            text += " \"" + handle.object->get_name() + "\"";
        PushText(state, text);
        return 1;
    });
}

int ErrorToText(lua_State* state) {
    PushText(state, GetErrorText(state, 1));
    return 1;
}

// Lua calls `__concat` if either operand is an error, as in "failed: " .. err, so both sides are
// converted.
int JoinErrorText(lua_State* state) {
    PushText(state, GetErrorText(state, 1) + GetErrorText(state, 2));
    return 1;
}

void SetFunction(lua_State* state, const char* name, lua_CFunction function) {
    lua_pushcfunction(state, function);
    lua_setfield(state, -2, name);
}

}  // namespace

void AddClassGlobals(lua_State* state) {
    for (int slot : {kHandles, kMetatables, kValueMetatables, kClasses}) {
        lua_newtable(state);
        lua_rawseti(state, LUA_REGISTRYINDEX, slot);
    }
    // The values of this table are weak: an entry doesn't keep a handle alive, and the garbage
    // collector can take it once scripts have dropped it. The other slots hold their tables
    // strongly.
    lua_rawgeti(state, LUA_REGISTRYINDEX, kHandles);
    lua_newtable(state);
    lua_pushliteral(state, "v");
    lua_setfield(state, -2, "__mode");
    lua_setmetatable(state, -2);
    lua_pop(state, 1);

    PushNamespace(state, "engine.");
    lua_setglobal(state, "engine");
    PushNamespace(state, "");
    lua_setglobal(state, "game");
}

// `Type::Find` can return a type whose full name differs from the text, so the names are compared.
// Enums are accepted even without the script mark.
const Type* FindScriptClass(std::string_view name) {
    const Type* type = Type::Find(name);
    return type && type->name == name && (type->script || type->kind == Kind::Enum) ? type : nullptr;
}

void ThrowUnknownClass(std::string_view name, bool acceptsShortNames) {
    if (const Type* type = Type::Find(name); type && type->name == name)
        throw ScriptCallError(
            JoinTexts("there is no class \"", name, "\" for scripts, because it isn't marked SCRIPT"));
    // Authors of scripts often use the wrong table, for example engine.Controller instead of game.Controller.
    const Type* sameShortName = Type::Find(name.substr(name.rfind('.') + 1));
    // For `engine.Controller`, the search for `Controller` leads to the advice to use
    // `game.Controller`. A name without a dot is searched whole, because `npos + 1` is 0.
    if (!acceptsShortNames && sameShortName && FindScriptClass(sameShortName->name))
        throw ScriptCallError(
            JoinTexts("there is no class \"", name, "\" for scripts; use ", GetScriptName(*sameShortName)));
    NameSuggestion suggestion(name);
    for (const Type* type : Type::All()) {
        if (!type->script) continue;
        suggestion.AddCandidate(type->name);
        if (acceptsShortNames) suggestion.AddCandidate(type->name.substr(type->name.rfind('.') + 1));
    }
    throw ScriptCallError(JoinTexts("there is no class \"", name, "\" for scripts", suggestion.get_hint()));
}

void PushClassTable(lua_State* state, const Type& type) {
    PushCached(state, kClasses, &type, [&] { CreateClassTable(state, type); });
}

// Accepts a class table or a name and returns null for anything else, including tables that don't
// belong to a class.
const Type* ReadClass(lua_State* state, int index) {
    if (lua_type(state, index) == LUA_TSTRING) {
        const char* name = lua_tostring(state, index);
        // Components come first, so a name that fits a component and another type means the
        // component.
        const Type* component = Type::Find(name, TypeOf<Component>());
        return component ? component : Type::Find(name);
    }
    if (!lua_istable(state, index)) return nullptr;
    // `index` is used before anything else is pushed, so it may be negative. The lookup replaces
    // the copied table with its entry; for an ordinary table this is nil, which gives a null
    // pointer. Popping two values restores the stack.
    lua_pushvalue(state, index);
    lua_rawgeti(state, LUA_REGISTRYINDEX, kClasses);
    lua_insert(state, -2);
    lua_rawget(state, -2);
    auto* type = static_cast<const Type*>(lua_touserdata(state, -1));
    lua_pop(state, 2);
    return type;
}

void PushHandleMetatable(lua_State* state, const Type& type) {
    PushCached(state, kMetatables, &type, [&] {
        lua_newtable(state);
        // Errors are recognized by the address of this one type. They get only text functions and
        // no member lookup.
        if (&type == &kExceptionHandleType) {
            SetFunction(state, "__tostring", ErrorToText);
            SetFunction(state, "__concat", JoinErrorText);
        } else if (type.kind == Kind::List) {
            AddListFunctions(state);
        } else if (type.kind == Kind::CallbackList) {
            AddCallbackListFunctions(state);
        } else {
            AddMemberLookup(state, type, MemberAccess::Handle);
            SetFunction(state, "__tostring", DescribeHandle);
        }
        // All kinds of handles need this, because the userdata contains a C++ object whose
        // destructor must run.
        SetFunction(state, "__gc", DestroyHandle);
        lua_pushboolean(state, false);
        lua_setfield(state, -2, "__metatable");
    });
}

void PushStructMetatable(lua_State* state, const Type& type) {
    PushCached(state, kValueMetatables, &type, [&] {
        lua_newtable(state);
        AddMemberLookup(state, type, MemberAccess::Value);
        // Calls the prelude's `value` function with the metatable, the type's name and a list of
        // the field names, numbered from 1 in the converter's order. The call takes these and
        // returns nothing, so the metatable is on top again for `PushCached`.
        PushPreludeMember(state, "value");
        lua_pushvalue(state, -2);
        PushText(state, type.name);
        lua_newtable(state);
        int number = 0;
        for (const ValueConverter::FieldConverter& field : ValueConverter::Of(type).fields) {
            PushText(state, field.name);
            lua_rawseti(state, -2, ++number);
        }
        lua_call(state, 3, 0);
    });
}

}  // namespace brawl::engine
