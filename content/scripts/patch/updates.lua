-- Downloads new content from the update server, repairs damaged files, and shows the progress on the loading screen.

CheckVersionProcedure = CheckVersionProcedure or {}
ResourceUpdater = ResourceUpdater or {}
DownloadManager = DownloadManager or {}
PathLoading = PathLoading or {}
local procedure = game.GameEntry.Procedure

--- Called by the game when it has downloaded the server's list of bundles. Compares it with the installed bundles.
function CheckVersionProcedure:UpdateVersionListSuccessCallback(path, address) procedure:CheckResources() end

--- Called by the game when it can't get a valid list of bundles from the update server. The game starts with the
-- installed content.
function CheckVersionProcedure:UpdateVersionListFailureCallback(address, reason)
    print(("Can't check %s for updates: %s"):format(address, reason))
    ProcedureManager:LoadScripts()
end

--- Called by the game when it has compared the installed bundles with those on the server. Downloads the `count`
-- bundles that are new, missing or damaged, if there are any. The lengths are in bytes.
function CheckVersionProcedure:CheckResourcesCompleteCallback(needsUpdate, removedCount, count, length, packedLength)
    if not needsUpdate then return ProcedureManager:LoadScripts() end
    print(("Updating %d bundles, %.1f MB"):format(count, packedLength / 2 ^ 20))
    ResourceUpdater:DownloadBundles(packedLength, function() ProcedureManager:LoadScripts() end)
end

--- Called by the game after `procedure:CheckResourceFix()` has looked for damaged bundles. Downloads them again.
function CheckVersionProcedure:CheckResourcesFixCallback(damagedCount, packedLength)
    if damagedCount == 0 then return print("No content file is damaged") end
    if game.GameEntry.Resource.UpdatePrefixUri == "" then
        return print(damagedCount .. " content files are damaged. To repair them, set \"UpdateServer\" in settings.json; "
            .. "see docs/releases.md")
    end
    ResourceUpdater:ShowLoadingScreen("Downloading update")
    ResourceUpdater:DownloadBundles(packedLength, function()
        game.GameEntry.Resource:CheckResourceFix(function(remainingCount)
            print(remainingCount == 0 and "The damaged content files were downloaded again"
                or remainingCount .. " content files are still damaged")
        end)
        ResourceUpdater:HideLoadingScreen()
    end)
end

-- Load the installed translations for the texts of the loading screen. The module is loaded again when the game starts,
-- because an update can contain other translations.
local hasTranslations = pcall(require, "match/language")
package.loaded["match/language"] = nil

function ResourceUpdater:ShowLoadingScreen(text)
    self.isOpen = true
    self.screen = game.GameEntry.Procedure.object:Find("Loading")
    self.screen:SetActive(true)
    self.screen:GetComponent("Animator"):Play("shown")
    self.screen:GetComponent("CanvasGroup").catchesPointer = true
    self.screen:Find("rail"):SetActive(false)
    self:SetText(text)
end

--- Changes the text of the loading screen. The optional `progress` is appended without being translated.
function ResourceUpdater:SetText(text, progress)
    if hasTranslations then text = Language.Translate(text) end
    self.screen:Find("text"):GetComponent("Text").text = text .. (progress or "")
end

function ResourceUpdater:HideLoadingScreen()
    self.isOpen = false
    self.screen:GetComponent("Animator"):Play("going")
    self.screen:GetComponent("CanvasGroup").catchesPointer = false -- allows clicks while the screen fades out
end

--- Downloads the missing bundles and shows the progress. Calls `onFinished` at the end, even if the download has
-- failed.
function ResourceUpdater:DownloadBundles(totalBytes, onFinished)
    self.totalBytes, self.onFinished, self.receivedBytes = totalBytes, onFinished, {}
    self.screen:Find("rail"):SetActive(true)
    self:ShowProgress("Downloading update")
    procedure:UpdateResources()
end

--- Updates the progress bar, and shows a text with the size of the download.
function ResourceUpdater:ShowProgress(text)
    local bytes = 0
    for _, bundleBytes in pairs(self.receivedBytes) do bytes = bytes + bundleBytes end
    self.screen:Find("rail/bar"):GetComponent("Image").fillAmount = bytes / self.totalBytes
    self:SetText(text, (": %.1f / %.1f MB"):format(bytes / 2 ^ 20, self.totalBytes / 2 ^ 20))
end

-- The game calls the following functions while it downloads the bundles. `length` is the number of received bytes.

function ResourceUpdater:ResourceUpdateStart(name, path, address, length, packedLength, retries)
    self:ResourceUpdateChanged(name, path, address, length, packedLength)
end

function ResourceUpdater:ResourceUpdateChanged(name, path, address, length, packedLength)
    self.receivedBytes[name] = length
    self:ShowProgress("Downloading update")
end

function ResourceUpdater:ResourceUpdateSuccess(name, path, address, length, packedLength)
    self:ResourceUpdateChanged(name, path, address, length, packedLength)
end

function ResourceUpdater:ResourceUpdateFailure(name, address, retries, maxRetries, reason)
    print(("Can't download %s (retry %d of %d): %s"):format(name, retries, maxRetries, reason))
    self:ShowProgress("Waiting for the server")
end

function ResourceUpdater:UpdateResourcesCompleteCallback()
    if self.isOpen then game.CSCall.PlaySplashSound("arrived") end
    self.onFinished()
end

--- Called by the animation of the loading screen. The event "gone" means that the screen has faded out.
function PathLoading:SplashAnimTrigger(eventName)
    if eventName == "gone" then ResourceUpdater.screen:SetActive(false) end
end

--- Callbacks for downloads that scripts have started, by the id of the download. All of them are optional:
--   DownloadManager.listeners[id] = {
--       progress = function(bytes) end, done = function(path) end, failed = function(reason) end,
--   }
DownloadManager.listeners = {}

--- Calls one of the callbacks of a download. The callbacks are removed when the download has ended.
local function CallDownloadListener(id, eventName, ...)
    local listener = DownloadManager.listeners[id]
    if eventName ~= "progress" then DownloadManager.listeners[id] = nil end
    if listener and listener[eventName] then listener[eventName](...) end
end

function DownloadManager:OnDownloadStart(id, address, path, bytes) CallDownloadListener(id, "progress", bytes) end
function DownloadManager:OnDownloadUpdate(id, address, path, bytes) CallDownloadListener(id, "progress", bytes) end
function DownloadManager:OnDownloadSuccess(id, address, path, bytes) CallDownloadListener(id, "done", path) end
function DownloadManager:OnDownloadFailure(id, address, path, reason) CallDownloadListener(id, "failed", reason) end
