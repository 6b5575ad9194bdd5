-- Unlocks achievements for the players on this device. The names and descriptions of the achievements are in
-- content/match/achievements.json.

local hitReactions = require "match/hit_reactions"
local players = require "match/players"
local weapons = require "match/weapons"
local GameManager, Scene = game.GameManager, engine.Scene
local achievements = {
    SetNextHitCause = hitReactions.SetNextHitCause, -- mods with an old copy of rules.lua call this function
}

-- Achievements for killing sprees, which are several kills without dying, by the number of kills.
local sprees = {
    [3] = "KillingSpree", [6] = "Rampage", [9] = "Dominating", [12] = "Unstoppable", [15] = "Genocide", [20] = "Godlike",
}
local multiKills = {[2] = "DoubleKill", [3] = "TripleKill"} -- for several kills within a short time
-- Achievements for kills, by the file of the weapon and by the cause of death.
local byWeapon = {["weapons/ice_gun"] = "IceAge", ["weapons/laser"] = "Lightsaber", ["weapons/heat_ray"] = "Lightsaber"}
local byCause = {blackHole = "Blackhole", throwWeapon = "Bounce"}

local unlocked = {} -- achievements that were unlocked since the game was started, by name

local function Unlock(name)
    if not name or unlocked[name] then return end
    unlocked[name] = true
    game.SteamStatsAndAchievements.Instance:UnlockAchievement(game.EAchievement[name])
end

--- Returns the player on this device who controls this fighter. Returns nil or false for bots and remote players, and
-- in the home scene, where nobody can earn achievements.
local function FindLocalPlayer(fighterId)
    if GameManager.stillInMenu then return end
    local _, player = players.FindByFighter(game.MultiplayerManager.Instance:GetPlayerController(fighterId))
    return player and player.actions and player
end

local function GetStatistics(player) return player.fighter:GetComponent(game.CharacterStats) end

--- Called when a fight begins. A killing spree is the number of kills without dying, so it ends for players who died in
-- the last fight. The other players continue theirs, even in the next match.
function achievements.OnFightStart()
    for _, player in players.EachPlayerWithFighter() do
        if player.isOut then player.spree = 0 end
        player.isHurt, player.blocksBefore = false, GetStatistics(player).blocks
    end
end

--- Called when a fighter is killed. Unlocks the achievements that depend on the weapon or the cause of death.
function achievements.OnKill(attackerId, targetId)
    local player = FindLocalPlayer(attackerId)
    local victim = game.MultiplayerManager.Instance:GetPlayerController(targetId)
    if not player or attackerId == targetId or not victim or not victim.fighting then return end
    local lastHit = hitReactions.lastHit
    local weapon = lastHit.weapon >= 0 and weapons.GetInfo {WeaponId = lastHit.weapon}
    Unlock(byCause[lastHit.cause])
    if weapon and lastHit.cause ~= "throwWeapon" then
        Unlock(byWeapon[weapon[1]])
        if weapon.kind == "guns" and lastHit.bodyPart == "head" then Unlock "Headshot" end
        if weapon[1] == "weapons/sniper" then game.SteamStatsAndAchievements.Instance:CountSniperKill() end
    elseif lastHit.weapon == game.CommonDefinition.HandAttackWeaponId and victim.fighting.weapon and victim.fighting.weapon.isGun then
        Unlock "YourKungFuIsStrong"
    end
end

local statisticHandlers = {
    CumulativeKill = function() -- called for every killed player, even after a fall into an abyss
        -- The cause contains "kill" if the victim has fallen into an abyss. The crocodiles wait there.
        if hitReactions.lastHit.cause:lower():find("kill", 1, true) and Scene.Find("crocodile") then Unlock "Crocwrangler" end
    end,
    MultiKill = function(_, count) Unlock(multiKills[count]) end,
    KillingSpree = function(player)
        player.spree = (player.spree or 0) + 1
        Unlock(sprees[player.spree])
    end,
    RoundKills = function(player, count)
        if count < 2 or count < players.CountParticipants() - 1 then return end
        Unlock "Ace"
        if not player.isHurt then Unlock "RoyalAce" end
    end,
    DamageTaken = function(player, damage) player.isHurt = damage > 0 end,
    BlinkDaggerKills = function() Unlock "BlinkDagger" end,
}

--- The game calls the functions of this table when a statistic of a fighter changes, for example the number of kills.
CollectionDataMgr = {}
function CollectionDataMgr.ControllerPut(fighterId, key, value)
    local player = statisticHandlers[key] and FindLocalPlayer(fighterId)
    if player then statisticHandlers[key](player, value) end
end
function CollectionDataMgr.ControllerTake(fighterId, key) end

CSCallback = CSCallback or {}
function CSCallback.OnWonWithRicochet(fighterId)
    if FindLocalPlayer(fighterId) then Unlock "Ricochet" end
end

--- Called at the end of a round. `player` is the winner, or nil. `hasWonMatch` is true if this player has also won the
-- match.
function achievements.OnRoundWon(player, hasWonMatch)
    if not player or not player.actions then return end
    local stats = GetStatistics(player)
    if not player.isHurt then Unlock "Walkover" end
    if stats.blocks > (player.blocksBefore or 0) then Unlock "Riposte" end
    if Scene.Find("snake_nest") then Unlock "Snake" end
    if hasWonMatch and stats.weaponsPickedUp == 0 then Unlock "WickedStick" end
end

return achievements
