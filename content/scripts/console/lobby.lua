-- Adds no commands. Mods with an old copy of console/commands.lua load this module and call its function.
return function() end
