-- Loads the global tables that all scripts can use, for example `EventManager` and `TickSystem`.
require "framework/modules"
require "framework/events"
require "framework/ticks"
require "framework/loading"
require "framework/live_reload"
