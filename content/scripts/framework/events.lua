-- Lets scripts listen to events of the game:
--   EventManager.Listen(game.GameRuntime.CharacterForwardChangeEventArgs.EventID, function(arguments, sender)
--       print(sender, arguments.LookingRight)
--   end)
-- Each listener has its own routine, so that an error in one listener doesn't stop the others.

EventManager = EventManager or {}
local EventProxy = game.GameRuntime.EventProxy
local listeners = {} -- for each event id: a list of functions

function EventManager.Listen(eventId, listener)
    if not listeners[eventId] then
        listeners[eventId] = {}
        EventProxy.Subscribe(eventId)
    end
    table.insert(listeners[eventId], listener)
end

function EventManager.Unlisten(eventId, listener)
    local eventListeners = listeners[eventId] or {}
    for i = #eventListeners, 1, -1 do
        if eventListeners[i] == listener then table.remove(eventListeners, i) end
    end
    if listeners[eventId] and #eventListeners == 0 then
        listeners[eventId] = nil
        EventProxy.Unsubscribe(eventId)
    end
end

--- Called by the game for each event that has a listener.
function EventManager:FireFromCSharp(eventId)
    local arguments, sender = EventProxy.LastEventArgs, EventProxy.LastSender
    for _, listener in ipairs({unpack(listeners[eventId] or {})}) do startRoutine(listener, arguments, sender) end
end
