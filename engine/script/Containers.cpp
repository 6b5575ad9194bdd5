// Lets scripts read and change C++ lists, and add functions to C++ callback lists.
#include "engine/script/Classes.h"
#include "engine/script/Members.h"

namespace brawl::engine {

namespace {

// Takes the list from argument 1. The kind is compared first, because a script can take a function
// out of one metatable and call it with another value. Such a call ends in a script error before
// any function of the type runs.
const ObjectHandle& GetList(lua_State* state, Kind kind) {
    const ObjectHandle* list = ObjectHandle::FromStack(state, 1);
    if (!list || list->type->kind != kind) throw ScriptCallError("needs a list before the colon");
    return GetLivingObject(state, *list->type);
}

/// Converts the index that a script uses for a list, which begins with 1, to a C++ index. Returns `count` if the index
/// is below 1.
size_t GetIndex(lua_State* state, size_t count) {
    // Tests the type itself, because lua_isnumber would also accept a text such as "1".
    if (lua_type(state, 2) != LUA_TNUMBER)
        throw ScriptCallError(JoinTexts("lists have no member \"",
                                        stack::ReadText(state, 2).value_or(luaL_typename(state, 2)),
                                        "\"; use list[1], #list or ipairs(list)"));
    lua_Integer number = lua_tointeger(state, 2);
    return number >= 1 ? static_cast<size_t>(number - 1) : count;
}

int GetItem(lua_State* state) {
    return ConvertExceptionsToLuaErrors(state, [&] {
        const ObjectHandle& list = GetList(state, Kind::List);
        size_t count = list.type->count(list.address), elementIndex = GetIndex(state, count);
        // No result counts as nil in Lua, so reading behind the end acts as it does for a table.
        if (elementIndex >= count) return 0;
        PushListElement(state, list, elementIndex);
        return 1;
    });
}

// Changes an element of a list. As in a Lua table, a script can append an element behind the last one, and removes the
// last one by setting it to nil.
int SetItem(lua_State* state) {
    return ConvertExceptionsToLuaErrors(state, [&] {
        const ObjectHandle& list = GetList(state, Kind::List);
        const Type& type = *list.type;
        // Passing count + 1 keeps indices below 1 apart from appending. In a list of 3 elements,
        // list[4] becomes 3, the place behind the last one, while list[0] becomes 4 and is
        // refused.
        size_t count = type.count(list.address), elementIndex = GetIndex(state, count + 1);
        if (elementIndex > count || (elementIndex == count && !type.resize))
            throw ScriptCallError(JoinTexts("the list has no element ", stack::ReadText(state, 2).value_or(""),
                                            ", because its length is ", std::to_string(count)));
        // Only the last element can be removed, so that no gap arises. In a list of 3, list[3] =
        // nil resizes it to 2. Elsewhere, nil goes through the converter like other values.
        if (lua_isnil(state, 3) && type.resize && elementIndex + 1 == count) {
            type.resize(list.address, elementIndex);
            return 0;
        }
        const ValueConverter& item = ValueConverter::Of(type.element());
        DynamicValue value(type.element());
        // The value is converted before the list changes, so a value of the wrong type leaves the
        // length as it was.
        if (!type.setItem || !item.Read(state, 3, value.get()))
            throw ScriptCallError("each element of the list must be " + item.DescribeExpectedValue());
        // When appending, the new element must exist before setItem can write to it.
        if (elementIndex == count) type.resize(list.address, count + 1);
        type.setItem(list.address, elementIndex, value.get());
        return 0;
    });
}

int CountItems(lua_State* state) {
    return ConvertExceptionsToLuaErrors(state, [&] {
        const ObjectHandle& list = GetList(state, Kind::List);
        lua_pushnumber(state, static_cast<lua_Number>(list.type->count(list.address)));
        return 1;
    });
}

// `change` selects the field of Type that holds the function to run, so adding and removing share
// the same checks and conversion.
int AddOrRemoveListener(lua_State* state, void (*Type::*change)(void* list, const void* callback)) {
    return ConvertExceptionsToLuaErrors(state, [&] {
        const ObjectHandle& list = GetList(state, Kind::CallbackList);
        const Type& callback = list.type->element();
        DynamicValue listener(callback);
        if (!lua_isfunction(state, 2))
            throw ScriptCallError("Add and Remove need a function, for example list:Add(function() ... end)");
        ValueConverter::Of(callback).Read(state, 2, listener.get());
        (list.type->*change)(list.address, listener.get());
        return 0;
    });
}

int AddListener(lua_State* state) { return AddOrRemoveListener(state, &Type::addCallback); }
int RemoveListener(lua_State* state) { return AddOrRemoveListener(state, &Type::removeCallback); }

}  // namespace

// Since `__index` is a function here, a name such as list.size also reaches GetItem, and GetIndex
// answers it with a hint.
void AddListFunctions(lua_State* state) {
    const luaL_Reg functions[] = {{"__index", GetItem}, {"__newindex", SetItem}, {"__len", CountItems}, {}};
    luaL_register(state, nullptr, functions);
}

void AddCallbackListFunctions(lua_State* state) {
    const luaL_Reg functions[] = {{"Add", AddListener}, {"Remove", RemoveListener}, {}};
    lua_newtable(state);
    luaL_register(state, nullptr, functions);
    // Sets the field in the metatable, now below the new table, and pops the new table. With a
    // table as `__index`, Lua finds Add and Remove without calling C++.
    lua_setfield(state, -2, "__index");
}

// Doesn't check `index`, so the caller must compare it with the count first, as GetItem does.
void PushListElement(lua_State* state, const ObjectHandle& list, size_t index) {
    const ValueConverter& item = ValueConverter::Of(list.type->element());
    list.type->EditItem(list.address, index, [&](void* at) { item.Push(state, at); });
}

}  // namespace brawl::engine
