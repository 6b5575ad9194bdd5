-- Simple rules for scenes in which fighters get hurt. The game calls these functions, for example before and after each
-- hit. The rules of real matches are in content/scripts/match/rules.lua.
local rules = {}
_G.CSharpCallLuaManager = rules

function rules:CanHurt() return true end
function rules:GetCharAttackDamage(attacker, target, damage) return damage end
function rules:GetImpaceAssistance() return 1 end
function rules:GetBlackHoleAttraction() return 1 end
function rules:RecordAttack() end
function rules:KillChar() end
function rules:OnWeaponShoot() end

-- Some components only do something during a fight.
game.GameManager.inFight, game.GameManager.stillInMenu = true, false
