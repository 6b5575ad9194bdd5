-- Events of the game, for scripts:
--   EventManager.Listen(game.GameRuntime.CharacterForwardChangeEventArgs.EventID, function(arguments, sender)
--       print(sender, arguments.LookingRight)
--   end)
-- The arguments hold until the end of the frame. Each listener runs as a routine, so that an error ends only that one.

EventManager = EventManager or {}
local EventProxy = game.GameRuntime.EventProxy
local listeners = {}

function EventManager.Listen(event, listener)
    if not listeners[event] then
        listeners[event] = {}
        EventProxy.Subscribe(event)
    end
    table.insert(listeners[event], listener)
end

function EventManager.Unlisten(event, listener)
    local all = listeners[event] or {}
    for i = #all, 1, -1 do
        if all[i] == listener then table.remove(all, i) end
    end
    if listeners[event] and #all == 0 then
        listeners[event] = nil
        EventProxy.Unsubscribe(event)
    end
end

function EventManager:FireFromCSharp(event)
    local arguments, sender = EventProxy.LastEventArgs, EventProxy.LastSender
    for _, listener in ipairs({unpack(listeners[event] or {})}) do startRoutine(listener, arguments, sender) end
end
