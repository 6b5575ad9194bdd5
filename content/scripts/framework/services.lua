-- What every script may use, and the program calls.
require "framework/modules"
require "framework/events"
require "framework/ticks"
require "framework/loading"
require "framework/live"
