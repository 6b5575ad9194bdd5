-- From here to the running game, step by step. The program does the work of each step and reports its end.

ProcedureManager = ProcedureManager or {}
local manager = ProcedureManager
local GameEntry = game.GameEntry
local procedure = GameEntry.Procedure
local step

-- So many seconds a server has for its news. What comes later goes on coming while the game runs, and counts from the
-- next start on.
local patience = 5
local due

function manager:Start()
    self.isLoading = false
    ResourceUpdater:Open("Loading")
    procedure:SetUpdateLuaProcedure(true)
    step = function() procedure:InitResources() end
end

--- Every frame until the game has started. A step that fails is not tried again: the log says why.
function manager:Update(seconds, realSeconds)
    if due and engine.Time.realtimeSinceStartup > due then
        print "The news takes its time: the game begins with what is here"
        self:LoadScripts()
    end
    local now = step
    step = nil
    if now then now() end
end

--- The list of all bundles is there. Without a server to ask, it is the one that came with the game.
function manager:OnInitResources()
    local resource = GameEntry.Resource
    if resource.UpdatePrefixUri == "" then resource.UpdatePrefixUri = engine.Settings.GetString("UpdateServer") end
    GameEntry.Download:Init(3, 2 ^ 20, 10) -- at a time; bytes before they are written; seconds of silence
    if resource.UpdatePrefixUri == "" then return self:LoadScripts() end
    ResourceUpdater:Say("Looking for new content")
    due = engine.Time.realtimeSinceStartup + patience
    step = function() procedure:UpdateVersionList(0, 0, 0, 0) end -- the list is signed; its size needs no check
end

--- Everything is up to date, or as good as it gets. An update that comes later finds the game running.
function manager:LoadScripts()
    if self.isLoading then return end
    self.isLoading, due = true, nil
    step = function() procedure:LoadLuaBundle() end
end

function manager:OnLuaBundleLoaded()
    step = function()
        procedure:SetUpdateLuaProcedure(false)
        -- An update may bring a patch for the program itself
        if engine.Assets.Has("hotfix/start") then
            game.HotPatch.RuntimeLoad.InitHotfixRunner(engine.Assets.Load("hotfix/start"))
        end
        require "framework/services"
        require "main"
        GameEntry.Lua:StartGame()
        ResourceUpdater:Close()
    end
end

--- 1 when the player granted what `procedure:GrantPermission` asked for.
function manager:OnPermissionGrantCallBack(answer) end
