-- Starts the game step by step: finds the installed content, looks for updates, downloads them, and loads the scripts.
-- Each step calls a function of the C++ class `ProcedureComponent`, which calls a function of this script or of
-- updates.lua when it is done.

ProcedureManager = ProcedureManager or {}
local manager = ProcedureManager
local GameEntry = game.GameEntry
local procedure = GameEntry.Procedure
local nextStep -- the function that starts the next step; called in the next frame

-- The game starts at most this many seconds after it has begun to look for updates. A longer download continues while
-- the game is running, and the update is used from the next start on. Tests change this limit, so that their results
-- don't depend on the speed of the computer.
local maxUpdateSeconds = engine.Settings.GetFloat("MaxUpdateSeconds", 5)
local updateDeadline -- real time at which the game starts without the update; nil while it isn't waiting for one

function manager:Start()
    self.isLoading = false
    ResourceUpdater:ShowLoadingScreen("Loading")
    procedure:SetUpdateLuaProcedure(true)
    nextStep = function() procedure:InitResources() end
end

--- Called by the game in every frame until the scripts are loaded. A step that fails isn't repeated, but logged.
function manager:Update(seconds, realSeconds)
    if updateDeadline and engine.Time.realtimeSinceStartup > updateDeadline then
        print(("The update isn't complete after %d seconds. The game starts with its current content, "
            .. "and the download continues"):format(maxUpdateSeconds))
        self:LoadScripts()
    end
    local currentStep = nextStep
    nextStep = nil
    if currentStep then currentStep() end
end

--- Called by the game when it has read the list of installed bundles. Looks for updates if a server is set.
function manager:OnInitResources()
    local resource = GameEntry.Resource
    if resource.UpdatePrefixUri == "" then resource.UpdatePrefixUri = engine.Settings.GetString("UpdateServer") end
    GameEntry.Download:Init(3, 2 ^ 20, 10) -- parallel downloads, bytes per write to disk, timeout in seconds
    if resource.UpdatePrefixUri == "" then return self:LoadScripts() end
    ResourceUpdater:SetText("Checking for updates")
    nextStep = function()
        updateDeadline = engine.Time.realtimeSinceStartup + maxUpdateSeconds
        -- The zeros skip the check of the list's size and hash, because the list is signed.
        procedure:UpdateVersionList(0, 0, 0, 0)
    end
end

--- Loads the scripts, either from the updated content or from the installed one. Does nothing if that has already
-- begun.
function manager:LoadScripts()
    if self.isLoading then return end
    self.isLoading, updateDeadline = true, nil
    nextStep = function() procedure:LoadLuaBundle() end
end

--- Called by the game when the bundle with all other scripts is loaded. Starts the game.
function manager:OnLuaBundleLoaded()
    nextStep = function()
        procedure:SetUpdateLuaProcedure(false)
        -- An update can contain a patch, which replaces C++ methods.
        if engine.Assets.Has("hotfix/start") then
            game.HotPatch.RuntimeLoad.InitHotfixRunner(engine.Assets.Load("hotfix/start"))
        end
        require "framework/services"
        require "main"
        GameEntry.Lua:StartGame()
        ResourceUpdater:HideLoadingScreen()
    end
end

--- Called after `procedure:GrantPermission`. `result` is 1 if the player has granted the permission.
function manager:OnPermissionGrantCallBack(result) end
