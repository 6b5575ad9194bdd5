-- Defines the rules of a fight. The game calls these functions and uses their results. To change a rule, change the
-- result of its function. For example, if `GetCharAttackDamage` returns `damage * 2`, every hit does twice the damage.
-- Fighters are given by their global ids, and -1 stands for nobody.
-- `game.MultiplayerManager.Instance:GetPlayerController(id)` returns the fighter.

local achievements = require "match/achievements"
local bots = require "match/bots"
local hearts = require "match/hearts"
local hitReactions = require "match/hit_reactions"

CSharpCallLuaManager = CSharpCallLuaManager or {}
local rules = CSharpCallLuaManager

--- Number of won rounds that a player needs to win the match.
rules.winsNeeded = 5

local peacefulPhases = {won = true, travel = true, podium = true} -- the phases of a match in which nobody can be hurt

function rules:CanHurt() return not peacefulPhases[require("match/rounds").phase] end

--- Returns how much health a hit takes. `damage` is the amount without this rule. If the hit only damages the weapon in
-- the hand of `target`, the result is the damage of the weapon.
function rules:GetCharAttackDamage(attacker, target, damage)
    damage = bots.ReduceDamageToPlayers(attacker, target, damage)
    return damage
end

--- Returns a factor for the knockback of this attacker's hits.
function rules:GetImpaceAssistance(attacker, weapon) return 1 end

--- Returns a factor for the force with which a black hole attracts this fighter.
function rules:GetBlackHoleAttraction(fighter) return 1 end

--- Returns the health with which a fighter starts the next round. `usual` is the health without this rule.
-- While the option "Health regeneration" is on, fighters have at most 100.
function rules:GetCharHP(fighter, usual) return 100 end

--- Called before each hit. Stores the cause of the hit, for example "throwWeapon", or "none" for a punch or a shot.
function rules:RecordAttack(weapon, cause, isFixed, bodyPart)
    hitReactions.SetNextHitCause(weapon, cause, bodyPart)
end

--- Called when a hit kills a fighter. Throws the dead fighter through the air, and drops a heart for the killer.
function rules:KillChar(attacker, target)
    achievements.OnKill(attacker, target)
    hitReactions.OnKill(attacker, target)
    hearts.SendHeartToKiller(attacker, target)
end

--- Called for each shot. `position` is the starting point of the shot.
function rules:OnWeaponShoot(fighter, weapon, position, direction) end

--- Called when a web page that the game has opened reports its result. `isDone` is true if the player has completed the
-- page.
function rules:QuestionCallBack(isDone) end
