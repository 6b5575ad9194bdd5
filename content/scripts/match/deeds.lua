-- Honours for the people who play here: what the program and the rules tell of a fight unlocks achievements. What these
-- are called stands in "match/achievements.json".

local players = require "match/players"
local weapons = require "match/weapons"
local GameManager, Scene = game.GameManager, engine.Scene
local deeds = {}

local sprees = {[3] = "KillingSpree", [6] = "Rampage", [9] = "Dominating", [12] = "Unstoppable", [15] = "Genocide", [20] = "Godlike"}
local inAHurry = {[2] = "DoubleKill", [3] = "TripleKill"}
local byWeapon = {["weapons/ice_gun"] = "IceAge", ["weapons/laser"] = "Lightsaber", ["weapons/heat_ray"] = "Lightsaber"}
local byCause = {blackHole = "Blackhole", throwWeapon = "Bounce"}

local unlocked = {} -- since the program began: nobody needs to hear of it twice

local function Unlock(name)
    if not name or unlocked[name] then return end
    unlocked[name] = true
    game.SteamStatsAndAchievements.Instance:UnlockAchievement(game.EAchievement[name])
end

--- Only in fights. The computer's fighters, and people on other devices, have no honours here.
local function PersonOf(fighterId)
    if GameManager.stillInMenu then return end
    local _, player = players.Find(game.MultiplayerManager.Instance:GetPlayerController(fighterId))
    return player and player.actions and player
end

local function StatsOf(player) return player.fighter:GetComponent(game.CharacterStats) end

--- A fight begins. A spree lasts from match to match, until one is out.
function deeds.Begin()
    for _, player in players.Present() do
        if player.isOut then player.spree = 0 end
        player.isHurt, player.blocksBefore = false, StatsOf(player).blocks
    end
end

local blow = {weapon = -2, cause = "none"} -- the one that was told last; at first by nothing

function deeds.Announce(weapon, cause, bodyPart) blow.weapon, blow.cause, blow.bodyPart = weapon, cause, bodyPart end

--- Somebody got the last blow from somebody.
function deeds.Finish(attacker, target)
    local person = PersonOf(attacker)
    local victim = game.MultiplayerManager.Instance:GetPlayerController(target)
    if not person or attacker == target or not victim or not victim.fighting then return end
    local line = blow.weapon >= 0 and weapons.Of {WeaponId = blow.weapon}
    Unlock(byCause[blow.cause])
    if line and blow.cause ~= "throwWeapon" then
        Unlock(byWeapon[line[1]])
        if line.kind == "guns" and blow.bodyPart == "head" then Unlock "Headshot" end
        if line[1] == "weapons/sniper" then game.SteamStatsAndAchievements.Instance:CountSniperKill() end
    elseif blow.weapon == -1 and victim.fighting.weapon and victim.fighting.weapon.isGun then
        Unlock "YourKungFuIsStrong"
    end
end

local heard = {
    CumulativeKill = function() -- whatever did it, an abyss too
        if blow.cause:lower():find("kill", 1, true) and Scene.Find("crocodile") then Unlock "Crocwrangler" end
    end,
    MultiKill = function(_, count) Unlock(inAHurry[count]) end,
    KillingSpree = function(person)
        person.spree = (person.spree or 0) + 1
        Unlock(sprees[person.spree])
    end,
    RoundKills = function(person, count)
        if count < 2 or count < #players.all - 1 then return end
        Unlock "Ace"
        if not person.isHurt then Unlock "RoyalAce" end
    end,
    DamageTaken = function(person, damage) person.isHurt = damage > 0 end,
    BlinkDaggerKills = function() Unlock "BlinkDagger" end,
}

--- Everything that fighters remember of their deeds, each time it changes.
CollectionDataMgr = {}
function CollectionDataMgr.ControllerPut(fighterId, key, value)
    local person = heard[key] and PersonOf(fighterId)
    if person then heard[key](person, value) end
end
function CollectionDataMgr.ControllerTake(fighterId, key) end

CSCallback = CSCallback or {}
function CSCallback.OnWonWithRicochet(fighterId)
    if PersonOf(fighterId) then Unlock "Ricochet" end
end

--- Somebody has won the round, and perhaps the match.
function deeds.Win(player, isLast)
    if not player or not player.actions then return end
    local stats = StatsOf(player)
    if not player.isHurt then Unlock "Walkover" end
    if stats.blocks > (player.blocksBefore or 0) then Unlock "Riposte" end
    if Scene.Find("snake_nest") then Unlock "Snake" end
    if isLast and stats.weaponsPickedUp == 0 then Unlock "WickedStick" end
end

return deeds
