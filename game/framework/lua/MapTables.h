#pragma once
#include <map>

#include "engine/script/LuaValue.h"
#include "game/framework/lua/LuaBehaviour.h"

namespace brawl {

// Scripts see no std::map. What they read of one is a table of its own, and they may give such a table back.

template <class Key, class T>
engine::LuaTable ToTable(const std::map<Key, T>& map) {
    engine::LuaTable table = LuaBehaviour::GetLuaEnv()->NewTable();
    for (const auto& [key, value] : map) table.Set(key, value);
    return table;
}

template <class Key, class T>
void ReadMap(const engine::LuaTable& table, std::map<Key, T>& to) {
    to.clear();
    if (!table) return;
    namespace stack = engine::stack;
    stack::Keep keep(table.get_machine()->running);
    table.Push(keep.state);
    for (lua_pushnil(keep.state); lua_next(keep.state, keep.top + 1); lua_settop(keep.state, keep.top + 2)) {
        lua_pushvalue(keep.state, -2);  // reading a key may change it, and then the next one isn't found
        to[stack::Read<Key>(keep.state, -1)] = stack::Read<T>(keep.state, -2);
    }
}

}  // namespace brawl
