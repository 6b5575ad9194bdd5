// Lets scripts read and change C++ lists, and add functions to C++ callback lists.
#include "engine/script/Classes.h"
#include "engine/script/Members.h"

namespace brawl::engine {

namespace {

const Handle& GetList(lua_State* state, Kind kind) {
    const Handle* list = Handle::At(state, 1);
    if (!list || list->type->kind != kind) throw ScriptMistake("needs a list before the colon");
    return Living(state, *list->type);
}

/// Converts the index that a script uses for a list, which begins with 1, to a C++ index. Returns `count` if the index
/// is below 1.
size_t GetIndex(lua_State* state, size_t count) {
    if (lua_type(state, 2) != LUA_TNUMBER)
        throw ScriptMistake(Joined("lists have no member \"",
                                   stack::ReadText(state, 2).value_or(luaL_typename(state, 2)),
                                   "\"; use list[1], #list or ipairs(list)"));
    lua_Integer number = lua_tointeger(state, 2);
    return number >= 1 ? static_cast<size_t>(number - 1) : count;
}

int GetItem(lua_State* state) {
    return Guarded(state, [&] {
        const Handle& list = GetList(state, Kind::List);
        size_t count = list.type->count(list.self), elementIndex = GetIndex(state, count);
        if (elementIndex >= count) return 0;
        PushItem(state, list, elementIndex);
        return 1;
    });
}

// Changes an element of a list. As in a Lua table, a script can append an element behind the last one, and removes the
// last one by setting it to nil.
int SetItem(lua_State* state) {
    return Guarded(state, [&] {
        const Handle& list = GetList(state, Kind::List);
        const Type& type = *list.type;
        size_t count = type.count(list.self), elementIndex = GetIndex(state, count + 1);
        if (elementIndex > count || (elementIndex == count && !type.resize))
            throw ScriptMistake(Joined("the list has no element ", stack::ReadText(state, 2).value_or(""),
                                       ", because its length is ", std::to_string(count)));
        if (lua_isnil(state, 3) && type.resize && elementIndex + 1 == count) {
            type.resize(list.self, elementIndex);
            return 0;
        }
        const Carrier& item = Carrier::Of(type.element());
        DynamicValue value(type.element());
        if (!type.setItem || !item.Read(state, 3, value.get()))
            throw ScriptMistake("each element of the list must be " + item.Describe());
        if (elementIndex == count) type.resize(list.self, count + 1);
        type.setItem(list.self, elementIndex, value.get());
        return 0;
    });
}

int CountItems(lua_State* state) {
    return Guarded(state, [&] {
        const Handle& list = GetList(state, Kind::List);
        lua_pushnumber(state, static_cast<lua_Number>(list.type->count(list.self)));
        return 1;
    });
}

int AddOrRemoveListener(lua_State* state, void (*Type::*change)(void* list, const void* callback)) {
    return Guarded(state, [&] {
        const Handle& list = GetList(state, Kind::CallbackList);
        const Type& callback = list.type->element();
        DynamicValue listener(callback);
        if (!lua_isfunction(state, 2))
            throw ScriptMistake("Add and Remove need a function, for example list:Add(function() ... end)");
        Carrier::Of(callback).Read(state, 2, listener.get());
        (list.type->*change)(list.self, listener.get());
        return 0;
    });
}

int AddListener(lua_State* state) { return AddOrRemoveListener(state, &Type::addCallback); }
int RemoveListener(lua_State* state) { return AddOrRemoveListener(state, &Type::removeCallback); }

}  // namespace

void AddListFunctions(lua_State* state) {
    const luaL_Reg functions[] = {{"__index", GetItem}, {"__newindex", SetItem}, {"__len", CountItems}, {}};
    luaL_register(state, nullptr, functions);
}

void AddListenerFunctions(lua_State* state) {
    const luaL_Reg functions[] = {{"Add", AddListener}, {"Remove", RemoveListener}, {}};
    lua_newtable(state);
    luaL_register(state, nullptr, functions);
    lua_setfield(state, -2, "__index");
}

void PushItem(lua_State* state, const Handle& list, size_t index) {
    const Carrier& item = Carrier::Of(list.type->element());
    list.type->EditItem(list.self, index, [&](void* at) { item.Push(state, at); });
}

}  // namespace brawl::engine
