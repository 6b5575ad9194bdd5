-- The rules of a fight. The game calls these functions and uses their results. Fighters are given by their global ids,
-- and -1 stands for nobody. `game.MultiplayerManager.Instance:GetPlayerController(id)` returns the fighter.
-- To change a rule, change the result of its function. For example, let `GetCharAttackDamage` return `damage * 2`, and
-- every hit does twice the damage.

local achievements = require "match/achievements"
local bots = require "match/bots"
local hearts = require "match/hearts"
local hitReactions = require "match/hit_reactions"
local inputDevices = require "match/input_devices"

CSharpCallLuaManager = CSharpCallLuaManager or {}
local rules = CSharpCallLuaManager

--- The number of rounds that a player has to win to win the match.
rules.winsNeeded = 5

--- True while nobody can be hurt, for example on the podium. It keeps its value when this script runs again.
rules.isPeaceful = rules.isPeaceful or false

function rules:CanHurt() return not rules.isPeaceful end

--- Returns how much health a hit takes.
function rules:GetCharAttackDamage(attacker, target, damage)
    damage = bots.ReduceDamage(attacker, target, damage)
    rules.ApplyHitReactions(attacker, target, damage)
    return damage
end

--- Applies the other effects of a hit. In online matches, the target's device does this, too, when it receives the
-- message about the hit.
function rules.ApplyHitReactions(attacker, target, damage)
    hitReactions.OnHit(attacker, target, damage)
    inputDevices.VibrateOnHit(target, damage)
end

--- Returns a factor for how far the hits of this attacker throw their target.
function rules:GetImpaceAssistance(attacker, weapon) return 1 end

--- Returns a factor for how strongly a black hole attracts this fighter.
function rules:GetBlackHoleAttraction(fighter) return 1 end

--- Returns the health with which a fighter starts the next round.
function rules:GetCharHP(fighter, usual) return 100 end

--- Called before each hit. The cause "none" means a normal hit.
function rules:RecordAttack(weapon, cause, isFixed, bodyPart)
    hitReactions.SetHitCause(weapon, cause)
    achievements.SetHitCause(weapon, cause, bodyPart)
end

--- Called when a hit kills a fighter.
function rules:KillChar(attacker, target)
    achievements.OnKill(attacker, target)
    hitReactions.OnKill(attacker, target)
    hearts.Drop(attacker, target)
end

--- Called for each shot. `position` is where it starts.
function rules:OnWeaponShoot(fighter, weapon, position, direction) end

--- Called by a web page that the game has shown. `isDone` tells whether the player has finished with it.
function rules:QuestionCallBack(isDone) end
