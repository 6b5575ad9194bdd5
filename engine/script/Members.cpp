/*
 * Lets Lua scripts use the methods, properties and fields of C++ classes by name. AddMemberLookup
 * hands two finder functions to the prelude, and these turn a member name into a C function that
 * calls a method or reads or writes a field. Each such function carries a pointer to a cached
 * lookup result, so entries of the caches must never move or disappear. When it runs, it takes the
 * object, if it needs one, from stack index 1 and the arguments after it. Mistakes in a script are
 * thrown as ScriptCallError and turned into Lua errors at the border to Lua.
 */
#include "engine/script/Members.h"

#include <algorithm>
#include <array>
#include <map>
#include <tuple>

#include "engine/script/Classes.h"
#include "engine/types/NameSuggestion.h"

namespace brawl::engine {

namespace {

/// All methods of a class that have the same name.
struct Methods {
    // Class where the lookup started. The overloads may come from its base classes.
    const Type* type;
    // Full name such as "Player.set_health". CallWithName takes it apart for its messages.
    std::string name;
    // Stays empty if the class has no such method. FindMethods keeps the empty entry, so that a
    // failed search isn't repeated.
    std::vector<Overload> overloads = {};

    // Adds the overloads that `currentClass` and its base classes declare. `offset` is the offset of `currentClass` in
    // the whole object.
    void AddOverloads(const Type& currentClass, uint32_t offset, std::string_view method, bool isStatic);
};

/// A C++ field that scripts can access.
struct FieldAccess {
    const Type* type;
    // The class that declares the field: `type` itself or one of its bases. FindFieldStorage casts
    // the object to this class before it computes the address of the field.
    const Type* declaring;
    // Null if the search found nothing.
    const Field* field;
    const ValueConverter* converter;
};

const ObjectHandle kStaticOwner{nullptr, nullptr};  // owner of static members, which are never destroyed

// --- Calling methods. The methods get_name and set_name become the property "name" in scripts.

void Methods::AddOverloads(const Type& currentClass, uint32_t offset, std::string_view method, bool isStatic) {
    for (const Method& found : currentClass.methods) {
        if (found.name != method || !found.script || !found.callingConvention) continue;
        if (found.isStatic != isStatic || found.isConstructor) continue;
        // This relies on the order of the search: a class adds its own methods before those of its
        // bases, so a known overload with the same signature comes from a more derived class or an
        // earlier base.
        auto same = [&](const Overload& known) { return known.method->signature == found.signature; };
        if (std::ranges::any_of(overloads, same)) continue;  // a derived class overrides this method
        overloads.push_back(
            {&found, &currentClass, offset, Signature(found.parameters, found.result(), found.resultIsReference)});
    }
    // Offsets add up along the way. If B lies at offset 8 in A, and C at offset 16 in B, the
    // methods of C get the offset 24 for an object of type A.
    for (const Base& base : currentClass.bases) AddOverloads(base.type(), offset + base.offset, method, isStatic);
}

/// Throws the error for a method call without an object. The usual reason is a dot instead of a colon in the script.
[[noreturn]] void ThrowMissingObject(const Type& expected) {
    throw ScriptCallError(JoinTexts("needs ", WithArticle(expected.name),
                                    " before the colon: write object:Method(), not object.Method()"));
}

/// Runs `body`, which calls a method. Adds the name of the method or property to error messages.
template <class Body>
int CallWithName(lua_State* state, const Methods& methods, const Body& body) {
    // The inner try block must lie inside the conversion, because the exceptions it throws again
    // with a better text still have to become Lua errors.
    return ConvertExceptionsToLuaErrors(state, [&] {
        try {
            return body();
        } catch (const ScriptCallError& mistake) {
            auto* argumentMistake = dynamic_cast<const ScriptArgumentError*>(&mistake);
            // For a setter, the script contains an assignment and no call, so the message names
            // the property instead. With "Player.set_health", `setter` is 6: the first 6
            // characters give "Player", and the text from 6 + 5 on gives "health".
            const size_t setter = methods.name.find(".set_");
            if (argumentMistake && setter != std::string::npos)
                throw ScriptCallError(JoinTexts(methods.name.substr(0, setter), ".", methods.name.substr(setter + 5),
                                                " ", argumentMistake->expectation));
            throw ScriptCallError(JoinTexts("invalid arguments to ", methods.name, "! ", mistake.get_text()));
        }
    });
}

// Also serves as getter and setter of properties. A getter finds no arguments after the object,
// and a setter finds the new value at index 2.
int CallOnHandle(lua_State* state) {
    const auto& methods = GetFunctionData<Methods>(state);
    return CallWithName(state, methods, [&] {
        const ObjectHandle& handle = GetLivingObject(state, *methods.type);
        const Overload& overload = ChooseOverload(methods.overloads, state, 2);
        // The stored offset is only valid if the object's class is exactly the class of the
        // lookup. For another class, such as a derived one, the base may lie elsewhere, so the
        // next line replaces `self` with the result of a cast. A null result means that the object
        // isn't of a suitable class.
        void* self = static_cast<char*>(handle.address) + overload.offset;
        if (handle.type != methods.type && !(self = handle.type->CastToBase(handle.address, *overload.declaring)))
            throw ScriptCallError(
                JoinTexts("needs ", WithArticle(methods.type->name), ", not ", WithArticle(handle.type->name)));
        return overload.signature.Run(
            state, 2, &handle, [&](void** arguments, void* result) { overload.method->Call(self, arguments, result); });
    });
}

// Calls a C++ method of a value that scripts store in a Lua table, such as a vector. To do this, copies the table to a
// temporary C++ object. If `keepChanges` is true, copies the changed fields back to the table afterwards.
int CallOnCopy(lua_State* state, bool keepChanges) {
    const auto& methods = GetFunctionData<Methods>(state);
    return CallWithName(state, methods, [&] {
        if (!lua_istable(state, 1)) ThrowMissingObject(*methods.type);
        const ValueConverter& converter = ValueConverter::Of(*methods.type);
        // This temporary object lives until the end of the lambda. That's why `Run` gets no owner
        // below, unlike in CallOnHandle.
        DynamicValue value(*methods.type);
        converter.Read(state, 1, value.get());
        const Overload& overload = ChooseOverload(methods.overloads, state, 2);
        int results = overload.signature.Run(state, 2, nullptr, [&](void** arguments, void* result) {
            overload.method->Call(static_cast<char*>(value.get()) + overload.offset, arguments, result);
        });
        // The results may already lie on the stack, so the table is addressed by its absolute
        // index 1. This step must leave the stack height unchanged, because Lua takes the topmost
        // `results` values as the return values. If the method throws, this line isn't reached and
        // the table keeps its fields.
        if (keepChanges) converter.CopyFieldsToTable(state, 1, value.get());
        return results;
    });
}

int CallOnValue(lua_State* state) { return CallOnCopy(state, true); }
// Used for property getters, which leave the table of the script as it is.
int GetFromValue(lua_State* state) { return CallOnCopy(state, false); }

// Calls a static method, so there is no object to check and `Call` gets a null pointer.
// `firstIndex` is 1 for `Class.Method(a, b)`, and 2 if the class table comes before the arguments.
int CallOnClass(lua_State* state, int firstIndex) {
    const auto& methods = GetFunctionData<Methods>(state);
    return CallWithName(state, methods, [&] {
        const Overload& overload = ChooseOverload(methods.overloads, state, firstIndex);
        return overload.signature.Run(state, firstIndex, &kStaticOwner, [&](void** arguments, void* result) {
            overload.method->Call(nullptr, arguments, result);
        });
    });
}

int CallStatic(lua_State* state) { return CallOnClass(state, 1); }
int AccessStaticProperty(lua_State* state) { return CallOnClass(state, 2); }  // argument 1 is the class table

// --- Reading and writing fields

std::pair<void*, const ObjectHandle*> FindFieldStorage(lua_State* state, const FieldAccess& access) {
    // Only a static field has a fixed address. It needs no object, so the value at stack index 1
    // isn't looked at.
    if (access.field->address) return {access.field->address, &kStaticOwner};
    const ObjectHandle& owner = GetLivingObject(state, *access.type);
    // The cast starts from the object's own class, not from `access.type`, because the object may
    // belong to a derived class with another layout.
    return {access.field->GetAddress(owner.type->CastToBase(owner.address, *access.declaring)), &owner};
}

int GetField(lua_State* state) {
    const auto& access = GetFunctionData<FieldAccess>(state);
    return ConvertExceptionsToLuaErrors(state, [&] {
        auto [storage, owner] = FindFieldStorage(state, access);
        access.converter->Push(state, storage, owner);
        return 1;
    });
}

int SetField(lua_State* state) {
    const auto& access = GetFunctionData<FieldAccess>(state);
    return ConvertExceptionsToLuaErrors(state, [&] {
        // Checked before the object is looked up, so a constant field gives this message even if
        // the object was destroyed.
        if (access.field->isConstant)
            throw ScriptCallError(JoinTexts(access.type->name, ".", access.field->name, " is read-only"));
        void* storage = FindFieldStorage(state, access).first;
        if (!access.converter->ReadAllOrNothing(state, 2, storage))
            throw ScriptCallError(JoinTexts(access.type->name, ".", access.field->name, " must be ",
                                            access.converter->DescribeExpectedValue()));
        return 0;
    });
}

// Returns nil as the value of a missing field. Used for values that scripts store in a Lua table, because Lua calls
// this function only if the table doesn't contain the field.
int ReturnNil(lua_State*) { return 0; }

// Counterpart of ReturnNil for writing. The raw access ignores metamethods, so storing a new key
// can't lead back into a `__newindex` handler. The value is stored as the script passed it,
// without a conversion.
int SetInTable(lua_State* state) {
    std::string_view name = GetFunctionData<FieldAccess>(state).field->name;
    lua_pushlstring(state, name.data(), name.size());
    lua_pushvalue(state, 2);
    lua_rawset(state, 1);
    return 0;
}

// --- Finding members by name. The results are cached. Scripts can use static members also through an object.

const Methods* FindMethods(const Type& type, MemberAccess memberAccess, const std::string& name) {
    // The functions given to Lua keep pointers to these entries. A std::map doesn't move its
    // elements when others are added, but a vector or a flat map would.
    static std::map<std::tuple<const Type*, MemberAccess, std::string>, Methods> known;
    auto [found, isNew] =
        known.try_emplace({&type, memberAccess, name}, Methods{&type, JoinTexts(type.name, ".", name)});
    Methods& methods = found->second;
    if (isNew) methods.AddOverloads(type, 0, name, memberAccess == MemberAccess::Class);
    // Static methods are the second choice for a handle: they count only if there is no object
    // method with this name, and the two kinds never share one list of overloads. For a value,
    // static methods aren't searched.
    if (isNew && memberAccess == MemberAccess::Handle && methods.overloads.empty())
        methods.AddOverloads(type, 0, name, true);
    return methods.overloads.empty() ? nullptr : &methods;
}

// Searches the class itself before its bases, so that a field of a derived class hides one with
// the same name in a base. The cache ignores `memberAccess`, since the search result is the same
// for every kind of access.
const FieldAccess* FindField(const Type& type, MemberAccess memberAccess, const std::string& name) {
    static std::map<std::pair<const Type*, std::string>, FieldAccess> known;
    auto search = [&](auto& search, const Type& currentClass) -> FieldAccess {
        for (const Field& field : currentClass.fields)
            if (field.name == name && field.script)
                return {&type, &currentClass, &field, &ValueConverter::Of(field.type())};
        for (const Base& base : currentClass.bases)
            if (FieldAccess found = search(search, base.type()); found.field) return found;
        return {};
    };
    // Looks first and inserts later, because try_emplace would run the search on every call just
    // to build its argument.
    auto found = known.find({&type, name});
    if (found == known.end()) found = known.emplace(std::pair(&type, name), search(search, type)).first;
    const Field* field = found->second.field;
    // A static field, which has an address, can't be used through a value, and a field of an
    // object can't be used through the class. A handle gives access to both.
    if (!field || memberAccess == (field->address ? MemberAccess::Value : MemberAccess::Class)) return nullptr;
    return &found->second;
}

// The C functions that the finders return for one kind of access. `call` receives the arguments as
// the script wrote them. Getters receive the object or class table at index 1, and setters also
// the new value at index 2.
struct AccessFunctions {
    lua_CFunction call, getProperty, setProperty, getField, setField;
};

// Reading a property of a value uses GetFromValue, while methods and setters use CallOnValue,
// because only these two have to write changes back to the table.
const AccessFunctions& GetAccessFunctions(MemberAccess memberAccess) {
    static const AccessFunctions kHandle{CallOnHandle, CallOnHandle, CallOnHandle, GetField, SetField},
        kValue{CallOnValue, GetFromValue, CallOnValue, ReturnNil, SetInTable},
        kOfClass{CallStatic, AccessStaticProperty, AccessStaticProperty, GetField, SetField};
    return memberAccess == MemberAccess::Handle ? kHandle : memberAccess == MemberAccess::Value ? kValue : kOfClass;
}

// Works only in FindMember and FindSetter, which AddMemberLookup creates with two upvalues.
// Functions from PushFunctionWithData have just one.
MemberAccess GetMemberAccess(lua_State* state) {
    return static_cast<MemberAccess>(lua_tointeger(state, lua_upvalueindex(2)));
}

/// Adds the names of all members that scripts can use, so that an error message can suggest the right one.
void AddMemberNames(const Type& type, NameSuggestion& suggestion) {
    for (const Field& field : type.fields)
        if (field.script) suggestion.AddCandidate(field.name);
    for (const Method& method : type.methods) {
        if (!method.script || method.isConstructor) continue;
        // Scripts see get_health and set_health as "health", so the prefix of 4 characters is cut
        // off.
        const bool isProperty = method.name.starts_with("get_") || method.name.starts_with("set_");
        suggestion.AddCandidate(method.name.substr(isProperty ? 4 : 0));
    }
    for (const Base& base : type.bases) AddMemberNames(base.type(), suggestion);
}

// Tries the most specific explanation first: a member that needs an object, then a member that
// isn't available to scripts, then a similar name, and at last the list of enum values.
[[noreturn]] void ThrowUnknownMember(const Type& type, MemberAccess memberAccess, const std::string& name) {
    const bool objectsHaveMember = FindField(type, MemberAccess::Handle, name) ||
                                   std::ranges::any_of(std::array{"", "get_", "set_"}, [&](const char* prefix) {
                                       return FindMethods(type, MemberAccess::Handle, prefix + name);
                                   });
    if (memberAccess == MemberAccess::Class && objectsHaveMember)
        throw ScriptCallError(
            JoinTexts("\"", name, "\" needs an object of the class ", type.name, ", not the class itself"));
    // The lookups above skip members that aren't meant for scripts, so the type itself is asked
    // here to tell a hidden member from a missing one.
    const Field* field = type.FindField(name);
    const Method* method = type.FindMethod(name);
    if ((field && !field->script) || (method && !method->script))
        throw ScriptCallError(
            JoinTexts(type.name, " has no member \"", name, "\" for scripts, because it isn't marked SCRIPT"));
    NameSuggestion suggestion(name);
    AddMemberNames(type, suggestion);
    // With the values Red and Green, this becomes "; there are Red, Green". It stays empty for a
    // type without enum values and is shown only if no similar name was found.
    std::string enumValues;
    for (const EnumValue& value : type.values) {
        suggestion.AddCandidate(value.name);
        enumValues += (enumValues.empty() ? "; there are " : ", ") + std::string(value.name);
    }
    throw ScriptCallError(JoinTexts(type.name, " has no member \"", name, "\" for scripts",
                                    suggestion.HasMatch() ? suggestion.get_hint() : enumValues));
}

// Finds a member for a script. Returns a method or a nested class. For a property or field, returns nil and a function
// that reads it.
int FindMember(lua_State* state) {
    const auto& type = GetFunctionData<Type>(state);
    return ConvertExceptionsToLuaErrors(state, [&] {
        MemberAccess memberAccess = GetMemberAccess(state);
        const AccessFunctions& functions = GetAccessFunctions(memberAccess);
        // A key that gives no text becomes "?". No C++ member has this name, so the script gets
        // the error for an unknown member.
        std::string name = stack::ReadText(state, 1).value_or("?");
        if (const Methods* methods = FindMethods(type, memberAccess, name)) {
            PushFunctionWithData(state, functions.call, methods);
            return 1;
        }
        // Nested classes are registered under names such as "Outer.Inner" and can be reached only
        // through the class table.
        if (const Type* inner =
                memberAccess == MemberAccess::Class ? FindScriptClass(JoinTexts(type.name, ".", name)) : nullptr) {
            PushClassTable(state, *inner);
            return 1;
        }
        // The nil comes first, so that the caller can tell a getter function, which it has to run,
        // from a method, which is the result itself. A getter method takes precedence over a field
        // with the same name.
        lua_pushnil(state);
        if (const Methods* getter = FindMethods(type, memberAccess, "get_" + name))
            PushFunctionWithData(state, functions.getProperty, getter);
        else if (const FieldAccess* field = FindField(type, memberAccess, name))
            PushFunctionWithData(state, functions.getField, field);
        else if (FindMethods(type, memberAccess, "set_" + name))
            throw ScriptCallError(JoinTexts(type.name, ".", name, " can be changed, but not read"));
        else
            ThrowUnknownMember(type, memberAccess, name);
        return 2;
    });
}

// Finds the function that carries out an assignment, and returns it without calling it. A setter
// method takes precedence over a field. If there is only a getter or a method with this name, the
// member counts as read-only.
int FindSetter(lua_State* state) {
    const auto& type = GetFunctionData<Type>(state);
    return ConvertExceptionsToLuaErrors(state, [&] {
        MemberAccess memberAccess = GetMemberAccess(state);
        std::string name = stack::ReadText(state, 1).value_or("?");
        if (const Methods* setter = FindMethods(type, memberAccess, "set_" + name))
            PushFunctionWithData(state, GetAccessFunctions(memberAccess).setProperty, setter);
        else if (const FieldAccess* field = FindField(type, memberAccess, name))
            PushFunctionWithData(state, GetAccessFunctions(memberAccess).setField, field);
        else if (FindMethods(type, memberAccess, "get_" + name) || FindMethods(type, memberAccess, name))
            throw ScriptCallError(JoinTexts(type.name, ".", name, " is read-only"));
        else
            ThrowUnknownMember(type, memberAccess, name);
        return 1;
    });
}

}  // namespace

// A single overload is returned without rating the arguments, so its caller can't assume that they
// fit. With several, the highest rating wins, and in a tie the one that was added first, which
// AddOverloads takes from the class itself before its bases.
const Overload& ChooseOverload(const std::vector<Overload>& overloads, lua_State* state, int firstIndex) {
    if (overloads.size() == 1) return overloads[0];
    const Overload* best = nullptr;
    // For `object:Method(5, 6)`, the stack height is 3 and `firstIndex` is 2, so `count` is 2.
    // Since `bestFit` starts at 0, an overload needs a positive rating to be chosen.
    int bestFit = 0, count = lua_gettop(state) - firstIndex + 1;
    for (const Overload& overload : overloads)
        if (int fit = overload.signature.RateArgumentMatch(state, firstIndex, count); fit > bestFit)
            best = &overload, bestFit = fit;
    if (best) return *best;
    std::string given;
    for (int i = firstIndex; i < firstIndex + count; ++i)
        given += (given.empty() ? "" : ", ") + DescribeLuaValue(state, i);
    throw ScriptCallError(JoinTexts("no overload accepts these arguments (", given, ")"));
}

// The result refers to the handle inside the Lua value at index 1, so that value must stay on the
// stack while the reference is in use. `expected` only serves the error message; CallOnHandle
// compares the classes itself.
const ObjectHandle& GetLivingObject(lua_State* state, const Type& expected) {
    const ObjectHandle* handle = ObjectHandle::FromStack(state, 1);
    if (!handle) ThrowMissingObject(expected);
    if (!handle->IsAlive()) throw ScriptCallError(JoinTexts("this ", handle->type->name, " was destroyed"));
    return *handle;
}

// Lua stores just the address, so the data must outlive the function. GetFunctionData doesn't
// check the type and must be used with the same type that was bound here.
void PushFunctionWithData(lua_State* state, lua_CFunction function, const void* boundData) {
    lua_pushlightuserdata(state, const_cast<void*>(boundData));
    lua_pushcclosure(state, function, 1);
}

void AddMemberLookup(lua_State* state, const Type& type, MemberAccess memberAccess) {
    PushPreludeMember(state, "members");
    // The prelude function now lies above the metatable, which has therefore moved to index -2.
    lua_pushvalue(state, -2);
    for (lua_CFunction find : {FindMember, FindSetter}) {
        lua_pushlightuserdata(state, const_cast<Type*>(&type));
        lua_pushinteger(state, static_cast<int>(memberAccess));
        lua_pushcclosure(state, find, 2);
    }
    // Passes the metatable, FindMember and FindSetter, in this order. The call removes the
    // function and its arguments, so the metatable is on top again afterwards.
    lua_call(state, 3, 0);
}

}  // namespace brawl::engine
