-- What to do when the server has newer content, and when files here are damaged.

CheckVersionProcedure = CheckVersionProcedure or {}
ResourceUpdater = ResourceUpdater or {}
DownloadManager = DownloadManager or {}
PathLoading = PathLoading or {}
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
    ResourceUpdater:Begin(packedLength, function() ProcedureManager:LoadScripts() end)
end

--- The answer to `procedure:CheckResourceFix()`, which may be asked at any time.
function CheckVersionProcedure:CheckResourcesFixCallback(damaged, packedLength)
    if damaged == 0 then return print("All content is sound") end
    if game.GameEntry.Resource.UpdatePrefixUri == "" then return print(damaged .. " bundles are damaged, and no server is set") end
    ResourceUpdater:Open("Loading new content")
    ResourceUpdater:Begin(packedLength, function()
        print("Repaired")
        ResourceUpdater:Close()
    end)
end

-- The words of the content that is here. An update may bring others, so they are read anew once the game starts.
local hasWords = pcall(require, "match/language")
package.loaded["match/language"] = nil

--- Shows the loading screen, from the first picture on until the game runs.
function ResourceUpdater:Open(what)
    self.isOpen = true
    self.screen = game.GameEntry.Procedure.object:Find("Loading")
    self.screen:SetActive(true)
    self.screen:GetComponent("Animator"):Play("shown")
    self.screen:GetComponent("CanvasGroup").catchesPointer = true
    self.screen:Find("rail"):SetActive(false)
    self:Say(what)
end

function ResourceUpdater:Say(what, amount)
    if hasWords then what = Language.Translate(what) end
    self.screen:Find("text"):GetComponent("Text").text = what .. (amount or "")
end

function ResourceUpdater:Close()
    self.isOpen = false
    self.screen:GetComponent("Animator"):Play("going")
    self.screen:GetComponent("CanvasGroup").catchesPointer = false -- what appears below can be clicked at once
end

--- Loads what is missing, shows how far it is, and then calls `after`: with the new content, or with what there was.
function ResourceUpdater:Begin(length, after)
    self.length, self.after, self.arrived = length, after, {}
    self.screen:Find("rail"):SetActive(true)
    self:Show("Loading new content")
    procedure:UpdateResources()
end

function ResourceUpdater:Show(what)
    local bytes = 0
    for _, part in pairs(self.arrived) do bytes = bytes + part end
    self.screen:Find("rail/bar"):GetComponent("Image").fillAmount = bytes / self.length
    self:Say(what, (": %.1f / %.1f MB"):format(bytes / 2 ^ 20, self.length / 2 ^ 20))
end

function ResourceUpdater:ResourceUpdateStart(name, path, address, length, packedLength, retries)
    self:ResourceUpdateChanged(name, path, address, length, packedLength)
end

function ResourceUpdater:ResourceUpdateChanged(name, path, address, length, packedLength)
    self.arrived[name] = length
    self:Show("Loading new content")
end

function ResourceUpdater:ResourceUpdateSuccess(name, path, address, length, packedLength)
    self:ResourceUpdateChanged(name, path, address, length, packedLength)
end

function ResourceUpdater:ResourceUpdateFailure(name, address, retries, mostRetries, reason)
    print(("%s did not arrive (%d of %d retries): %s"):format(name, retries, mostRetries, reason))
    self:Show("Waiting for the server")
end

function ResourceUpdater:UpdateResourcesCompleteCallback()
    if self.isOpen then game.CSCall.PlaySplashSound("arrived") end
    self.after()
end

--- The loading screen tells how its animation goes.
function PathLoading:SplashAnimTrigger(what)
    if what == "gone" then ResourceUpdater.screen:SetActive(false) end
end

--- Scripts that download something listen here under the download's number:
-- DownloadManager.listeners[id] = {progress = function(bytes) end, done = function(path) end, failed = function(reason) end}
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
