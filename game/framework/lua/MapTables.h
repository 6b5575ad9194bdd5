#pragma once
#include <map>

#include "engine/script/LuaValue.h"
#include "game/framework/lua/LuaBehaviour.h"

namespace brawl {

// Functions that convert between std::map and Lua tables, because scripts can't use a std::map. The result is always a
// copy.

template <class Key, class T>
engine::LuaTable ToLuaTable(const std::map<Key, T>& map) {
    engine::LuaTable table = LuaBehaviour::GetLuaEnv()->NewTable();
    for (const auto& [key, value] : map) table.Set(key, value);
    return table;
}

template <class Key, class T>
void CopyTableToMap(const engine::LuaTable& table, std::map<Key, T>& map) {
    map.clear();
    if (!table) return;
    namespace stack = engine::stack;
    stack::StackGuard keep(table.get_machine()->runningThread);
    table.Push(keep.state);
    for (lua_pushnil(keep.state); lua_next(keep.state, keep.top + 1); lua_settop(keep.state, keep.top + 2)) {
        // Read a copy of the key, because reading may convert a number to text. lua_next needs the original key.
        lua_pushvalue(keep.state, -2);
        map[stack::Read<Key>(keep.state, -1)] = stack::Read<T>(keep.state, -2);
    }
}

}  // namespace brawl
