-- What the game asks before and after somebody is hurt: here everybody may be. content/scripts/match/rules.lua has the
-- real answers.
local rules = {}
_G.CSharpCallLuaManager = rules

function rules:CanHurt() return true end
function rules:GetCharAttackDamage(attacker, target, damage) return damage end
function rules:GetImpaceAssistance() return 1 end
function rules:GetBlackHoleAttraction() return 1 end
function rules:RecordAttack() end
function rules:KillChar() end
function rules:OnWeaponShoot() end
