-- What to do when the server has newer content, and when files here are damaged.

CheckVersionProcedure = CheckVersionProcedure or {}
ResourceUpdater = ResourceUpdater or {}
DownloadManager = DownloadManager or {}
local procedure = game.GameEntry.Procedure

function CheckVersionProcedure:UpdateVersionListSuccessCallback(path, address) procedure:CheckResources() end

--- The game also starts with what it has.
function CheckVersionProcedure:UpdateVersionListFailureCallback(address, reason)
    print("No updates from " .. address .. ": " .. reason)
    ProcedureManager:LoadScripts()
end

function CheckVersionProcedure:CheckResourcesCompleteCallback(needed, removed, count, length, packedLength)
    if not needed then return ProcedureManager:LoadScripts() end
    print(("Updating %d bundles, %.1f MB"):format(count, packedLength / 2 ^ 20))
    procedure:UpdateResources()
end

function CheckVersionProcedure:CheckResourcesFixCallback(damaged, packedLength)
    if damaged > 0 then procedure:UpdateResources() end
end

--- Bytes that have arrived, by bundle.
ResourceUpdater.progress = {}

function ResourceUpdater:ResourceUpdateStart(name, path, address, length, packedLength, retries)
    self.progress[name] = length
end

function ResourceUpdater:ResourceUpdateChanged(name, path, address, length, packedLength)
    self.progress[name] = length
end

function ResourceUpdater:ResourceUpdateSuccess(name, path, address, length, packedLength)
    self.progress[name] = packedLength
end

function ResourceUpdater:ResourceUpdateFailure(name, address, retries, mostRetries, reason)
    print(("%s did not arrive (%d of %d tries): %s"):format(name, retries, mostRetries, reason))
end

function ResourceUpdater:UpdateResourcesCompleteCallback() ProcedureManager:LoadScripts() end

--- Scripts that download something listen here under the download's number:
--- DownloadManager.listeners[id] = {progress = function(bytes) end, done = function(path) end, failed = function(reason) end}
DownloadManager.listeners = {}

local function tell(id, what, ...)
    local listener = DownloadManager.listeners[id]
    if what ~= "progress" then DownloadManager.listeners[id] = nil end
    if listener and listener[what] then listener[what](...) end
end

function DownloadManager:OnDownloadStart(id, address, path, bytes) tell(id, "progress", bytes) end
function DownloadManager:OnDownloadUpdate(id, address, path, bytes) tell(id, "progress", bytes) end
function DownloadManager:OnDownloadSuccess(id, address, path, bytes) tell(id, "done", path) end
function DownloadManager:OnDownloadFailure(id, address, path, reason) tell(id, "failed", reason) end
