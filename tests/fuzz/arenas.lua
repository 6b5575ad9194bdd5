-- Loads an empty arena, in which FuzzArenas.cpp builds its maps.
require("test").CreateEmptyArena()
