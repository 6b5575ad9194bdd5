-- Undoes changes in the level editor. The C++ class `LevelOperationHandler` stores the changes of objects. This script
-- adds functions for everything else, for example for the landscape.

local undo = {}
local restoreFunctions = {} -- The keys are the lengths of the undo history directly after the changes.

local function GetHistory() return game.LevelOperationHandler.Instance end

--- Adds a function that is called when the newest command of the history is undone.
function undo.AddRestoreFunction(restore) restoreFunctions[GetHistory().CommandCount] = restore end

--- Records a change that concerns no object. `restore` is called when the player undoes this change.
function undo.RecordChange(restore)
    GetHistory():AddCommand {operation_command_type = "kExecuteAll"} -- undoing this command changes no object
    undo.AddRestoreFunction(restore)
end

--- Undoes the newest command of the history.
function undo.UndoLastCommand()
    local commandCount = GetHistory().CommandCount
    GetHistory():Undo()
    local restore = restoreFunctions[commandCount]
    restoreFunctions[commandCount] = nil
    if restore then restore() end
end

--- Deletes the history, because the player has opened another map.
function undo.Clear()
    GetHistory():ClearCommand()
    restoreFunctions = {}
end

return undo
