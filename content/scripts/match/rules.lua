-- The rules that the game asks for while a fight runs. Fighters are named by their global ids; -1 is nobody, and
-- `game.MultiplayerManager.Instance:GetPlayerController(id)` is the fighter.
-- Change an answer and the game plays differently: let `GetCharAttackDamage` return `damage * 2`, and everybody hits
-- twice as hard.

local blows = require "match/blows"
local bots = require "match/bots"
local deeds = require "match/deeds"
local devices = require "match/devices"
local hearts = require "match/hearts"

CSharpCallLuaManager = CSharpCallLuaManager or {}
local rules = CSharpCallLuaManager

--- Who has won so many rounds wins the match.
rules.winsNeeded = 5

--- On the podium people may push each other, but nobody is hurt. Stays when this script is saved and runs again.
rules.isPeaceful = rules.isPeaceful or false

--- May anybody be hurt now?
function rules:CanHurt() return not rules.isPeaceful end

--- What a hit takes off.
function rules:GetCharAttackDamage(attacker, target, damage)
    damage = bots.Soften(attacker, target, damage)
    rules.Feel(attacker, target, damage)
    return damage
end

--- What a hit does besides that. Online, the target's own device does it, too, once it has heard of the hit.
function rules.Feel(attacker, target, damage)
    blows.Land(attacker, target, damage)
    devices.Feel(target, damage)
end

--- How much further this attacker's hits throw.
function rules:GetImpaceAssistance(attacker, weapon) return 1 end

--- How strongly a black hole pulls this fighter.
function rules:GetBlackHoleAttraction(fighter) return 1 end

--- The health a fighter starts the next round with.
function rules:GetCharHP(fighter, usual) return 100 end

--- The cause of the damage that comes next: "none" is a plain hit.
function rules:RecordAttack(weapon, cause, isFixed, bodyPart)
    blows.Announce(weapon, cause)
    deeds.Announce(weapon, cause, bodyPart)
end

--- Somebody got the last blow.
function rules:KillChar(attacker, target)
    deeds.Finish(attacker, target)
    blows.Finish(attacker, target)
    hearts.Drop(attacker, target)
end

--- Somebody shoots, from there and to there.
function rules:OnWeaponShoot(fighter, weapon, position, direction) end

--- A web page that the program showed tells whether the player is done with it. Nothing here waits for one.
function rules:QuestionCallBack(isDone) end
