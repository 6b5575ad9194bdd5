#include "engine/script/Members.h"

#include <algorithm>
#include <map>
#include <tuple>

#include "engine/script/Classes.h"
#include "engine/types/NameSuggestion.h"

namespace brawl::engine {

namespace {

/// All methods of a class that have the same name.
struct Methods {
    const Type* type;
    std::string name;
    std::vector<Overload> overloads = {};

    // Adds the overloads that `currentClass` and its base classes declare. `offset` is the offset of `currentClass` in
    // the whole object.
    void AddOverloads(const Type& currentClass, uint32_t offset, std::string_view method, bool isStatic);
};

/// A C++ field that scripts can access.
struct FieldAccess {
    const Type* type;
    const Type* declaring;
    const Field* field;
    const Carrier* carrier;
};

const Handle kStaticOwner{nullptr, nullptr};  // owner of static members, which are never destroyed

// --- Calling methods. The methods get_name and set_name become the property "name" in scripts.

void Methods::AddOverloads(const Type& currentClass, uint32_t offset, std::string_view method, bool isStatic) {
    for (const Method& found : currentClass.methods) {
        if (found.name != method || !found.script || !found.callingConvention) continue;
        if (found.isStatic != isStatic || found.isConstructor) continue;
        auto same = [&](const Overload& known) { return known.method->signature == found.signature; };
        if (std::ranges::any_of(overloads, same)) continue;  // a derived class overrides this method
        overloads.push_back(
            {&found, &currentClass, offset, Signature(found.parameters, found.result(), found.resultIsReference)});
    }
    for (const Base& base : currentClass.bases) AddOverloads(base.type(), offset + base.offset, method, isStatic);
}

/// Throws the error for a method call without an object. The usual reason is a dot instead of a colon in the script.
[[noreturn]] void ThrowMissingObject(const Type& expected) {
    throw ScriptMistake(
        Joined("needs ", WithArticle(expected.name), " before the colon: write object:Method(), not object.Method()"));
}

/// Runs `body`, which calls a method. Adds the name of the method or property to error messages.
template <class Body>
int CallWithName(lua_State* state, const Methods& methods, const Body& body) {
    return Guarded(state, [&] {
        try {
            return body();
        } catch (const ScriptMistake& mistake) {
            auto* argumentMistake = dynamic_cast<const ArgumentMistake*>(&mistake);
            const size_t setter = methods.name.find(".set_");
            if (argumentMistake && setter != std::string::npos)
                throw ScriptMistake(Joined(methods.name.substr(0, setter), ".", methods.name.substr(setter + 5), " ",
                                           argumentMistake->expectation));
            throw ScriptMistake(Joined("invalid arguments to ", methods.name, "! ", mistake.get_text()));
        }
    });
}

int CallOnHandle(lua_State* state) {
    const auto& methods = Upvalue<Methods>(state);
    return CallWithName(state, methods, [&] {
        const Handle& handle = Living(state, *methods.type);
        const Overload& overload = Choose(methods.overloads, state, 2);
        void* self = static_cast<char*>(handle.self) + overload.offset;
        if (handle.type != methods.type && !(self = handle.type->CastToBase(handle.self, *overload.declaring)))
            throw ScriptMistake(
                Joined("needs ", WithArticle(methods.type->name), ", not ", WithArticle(handle.type->name)));
        return overload.signature.Run(
            state, 2, &handle, [&](void** arguments, void* result) { overload.method->Call(self, arguments, result); });
    });
}

// Calls a method of a struct that is a table in scripts. Copies the table to a C++ object, and calls the method on
// that. If `keepChanges` is true, copies the changed fields back to the table.
int CallOnCopy(lua_State* state, bool keepChanges) {
    const auto& methods = Upvalue<Methods>(state);
    return CallWithName(state, methods, [&] {
        if (!lua_istable(state, 1)) ThrowMissingObject(*methods.type);
        const Carrier& carrier = Carrier::Of(*methods.type);
        DynamicValue value(*methods.type);
        carrier.Read(state, 1, value.get());
        const Overload& overload = Choose(methods.overloads, state, 2);
        int results = overload.signature.Run(state, 2, nullptr, [&](void** arguments, void* result) {
            overload.method->Call(static_cast<char*>(value.get()) + overload.offset, arguments, result);
        });
        if (keepChanges) carrier.WriteFields(state, 1, value.get());
        return results;
    });
}

int CallOnValue(lua_State* state) { return CallOnCopy(state, true); }
int GetFromValue(lua_State* state) { return CallOnCopy(state, false); }

int CallOnClass(lua_State* state, int firstIndex) {
    const auto& methods = Upvalue<Methods>(state);
    return CallWithName(state, methods, [&] {
        const Overload& overload = Choose(methods.overloads, state, firstIndex);
        return overload.signature.Run(state, firstIndex, &kStaticOwner, [&](void** arguments, void* result) {
            overload.method->Call(nullptr, arguments, result);
        });
    });
}

int CallStatic(lua_State* state) { return CallOnClass(state, 1); }
int AccessStaticProperty(lua_State* state) { return CallOnClass(state, 2); }  // argument 1 is the class table

// --- Reading and writing fields

std::pair<void*, const Handle*> FindFieldStorage(lua_State* state, const FieldAccess& access) {
    if (access.field->address) return {access.field->address, &kStaticOwner};
    const Handle& owner = Living(state, *access.type);
    return {access.field->GetAddress(owner.type->CastToBase(owner.self, *access.declaring)), &owner};
}

int GetField(lua_State* state) {
    const auto& access = Upvalue<FieldAccess>(state);
    return Guarded(state, [&] {
        auto [storage, owner] = FindFieldStorage(state, access);
        access.carrier->Push(state, storage, owner);
        return 1;
    });
}

int SetField(lua_State* state) {
    const auto& access = Upvalue<FieldAccess>(state);
    return Guarded(state, [&] {
        if (access.field->isConstant)
            throw ScriptMistake(Joined(access.type->name, ".", access.field->name, " is read-only"));
        void* storage = FindFieldStorage(state, access).first;
        if (!access.carrier->Replace(state, 2, storage))
            throw ScriptMistake(
                Joined(access.type->name, ".", access.field->name, " must be ", access.carrier->Describe()));
        return 0;
    });
}

// Reads a field of a struct that is a table in scripts. Lua calls this function only if the table doesn't contain the
// field, so the result is nil.
int ReturnNil(lua_State*) { return 0; }

int SetInTable(lua_State* state) {
    std::string_view name = Upvalue<FieldAccess>(state).field->name;
    lua_pushlstring(state, name.data(), name.size());
    lua_pushvalue(state, 2);
    lua_rawset(state, 1);
    return 0;
}

// --- Finding members by name. The results are cached. Scripts can use static members also through an object.

const Methods* FindMethods(const Type& type, Side side, const std::string& name) {
    static std::map<std::tuple<const Type*, Side, std::string>, Methods> known;
    auto [found, isNew] = known.try_emplace({&type, side, name}, Methods{&type, Joined(type.name, ".", name)});
    Methods& methods = found->second;
    if (isNew) methods.AddOverloads(type, 0, name, side == Side::Class);
    if (isNew && side == Side::Handle && methods.overloads.empty()) methods.AddOverloads(type, 0, name, true);
    return methods.overloads.empty() ? nullptr : &methods;
}

const FieldAccess* FindField(const Type& type, Side side, const std::string& name) {
    static std::map<std::pair<const Type*, std::string>, FieldAccess> known;
    auto search = [&](auto& search, const Type& currentClass) -> FieldAccess {
        for (const Field& field : currentClass.fields)
            if (field.name == name && field.script) return {&type, &currentClass, &field, &Carrier::Of(field.type())};
        for (const Base& base : currentClass.bases)
            if (FieldAccess found = search(search, base.type()); found.field) return found;
        return {};
    };
    auto found = known.find({&type, name});
    if (found == known.end()) found = known.emplace(std::pair(&type, name), search(search, type)).first;
    const Field* field = found->second.field;
    if (!field || side == (field->address ? Side::Value : Side::Class)) return nullptr;
    return &found->second;
}

struct AccessFunctions {
    lua_CFunction call, getProperty, setProperty, getField, setField;
};

const AccessFunctions& GetAccessFunctions(Side side) {
    static const AccessFunctions handle{CallOnHandle, CallOnHandle, CallOnHandle, GetField, SetField},
        value{CallOnValue, GetFromValue, CallOnValue, ReturnNil, SetInTable},
        ofClass{CallStatic, AccessStaticProperty, AccessStaticProperty, GetField, SetField};
    return side == Side::Handle ? handle : side == Side::Value ? value : ofClass;
}

Side GetSide(lua_State* state) { return static_cast<Side>(lua_tointeger(state, lua_upvalueindex(2))); }

/// Adds the names of all members that scripts can use, so that an error message can suggest the right one.
void AddMemberNames(const Type& type, NameSuggestion& suggestion) {
    for (const Field& field : type.fields)
        if (field.script) suggestion.AddCandidate(field.name);
    for (const Method& method : type.methods) {
        if (!method.script || method.isConstructor) continue;
        const bool isProperty = method.name.starts_with("get_") || method.name.starts_with("set_");
        suggestion.AddCandidate(method.name.substr(isProperty ? 4 : 0));
    }
    for (const Base& base : type.bases) AddMemberNames(base.type(), suggestion);
}

[[noreturn]] void ThrowUnknownMember(const Type& type, std::string_view name) {
    NameSuggestion suggestion(name);
    AddMemberNames(type, suggestion);
    std::string enumValues;
    for (const EnumValue& value : type.values) {
        suggestion.AddCandidate(value.name);
        enumValues += (enumValues.empty() ? "; there are " : ", ") + std::string(value.name);
    }
    throw ScriptMistake(Joined(type.name, " has no member \"", name, "\" for scripts",
                               suggestion.HasMatch() ? suggestion.get_hint() : enumValues));
}

// Finds a member for a script. Returns a method or a nested class. For a property or field, returns nil and a function
// that reads it.
int FindMember(lua_State* state) {
    const auto& type = Upvalue<Type>(state);
    return Guarded(state, [&] {
        Side side = GetSide(state);
        const AccessFunctions& functions = GetAccessFunctions(side);
        std::string name = stack::ReadText(state, 1).value_or("?");
        if (const Methods* methods = FindMethods(type, side, name)) {
            PushClosure(state, functions.call, methods);
            return 1;
        }
        if (const Type* inner = side == Side::Class ? FindClass(Joined(type.name, ".", name)) : nullptr) {
            PushClass(state, *inner);
            return 1;
        }
        lua_pushnil(state);
        if (const Methods* getter = FindMethods(type, side, "get_" + name))
            PushClosure(state, functions.getProperty, getter);
        else if (const FieldAccess* field = FindField(type, side, name))
            PushClosure(state, functions.getField, field);
        else
            ThrowUnknownMember(type, name);
        return 2;
    });
}

int FindSetter(lua_State* state) {
    const auto& type = Upvalue<Type>(state);
    return Guarded(state, [&] {
        Side side = GetSide(state);
        std::string name = stack::ReadText(state, 1).value_or("?");
        if (const Methods* setter = FindMethods(type, side, "set_" + name))
            PushClosure(state, GetAccessFunctions(side).setProperty, setter);
        else if (const FieldAccess* field = FindField(type, side, name))
            PushClosure(state, GetAccessFunctions(side).setField, field);
        else if (FindMethods(type, side, "get_" + name) || FindMethods(type, side, name))
            throw ScriptMistake(Joined(type.name, ".", name, " is read-only"));
        else
            ThrowUnknownMember(type, name);
        return 1;
    });
}

}  // namespace

const Overload& Choose(const std::vector<Overload>& overloads, lua_State* state, int firstIndex) {
    if (overloads.size() == 1) return overloads[0];
    const Overload* best = nullptr;
    int bestFit = 0, count = lua_gettop(state) - firstIndex + 1;
    for (const Overload& overload : overloads)
        if (int fit = overload.signature.Fit(state, firstIndex, count); fit > bestFit) best = &overload, bestFit = fit;
    if (best) return *best;
    std::string given;
    for (int i = firstIndex; i < firstIndex + count; ++i)
        given += (given.empty() ? "" : ", ") + DescribeLuaValue(state, i);
    throw ScriptMistake(Joined("no overload accepts these arguments (", given, ")"));
}

const Handle& Living(lua_State* state, const Type& expected) {
    const Handle* handle = Handle::At(state, 1);
    if (!handle) ThrowMissingObject(expected);
    if (!handle->Lives()) throw ScriptMistake(Joined("this ", handle->type->name, " was destroyed"));
    return *handle;
}

void PushClosure(lua_State* state, lua_CFunction function, const void* boundData) {
    lua_pushlightuserdata(state, const_cast<void*>(boundData));
    lua_pushcclosure(state, function, 1);
}

void AddMembers(lua_State* state, const Type& type, Side side) {
    PushPrelude(state, "members");
    lua_pushvalue(state, -2);
    for (lua_CFunction find : {FindMember, FindSetter}) {
        lua_pushlightuserdata(state, const_cast<Type*>(&type));
        lua_pushinteger(state, static_cast<int>(side));
        lua_pushcclosure(state, find, 2);
    }
    lua_call(state, 3, 0);
}

}  // namespace brawl::engine
