-- What stands on the screen during a fight.

local hud = {}
local canvas = engine.Scene.Find("Hud")
local banner, hint = canvas:Find("banner"), canvas:Find("hint")
local shown

local function Label(object, text) object:GetComponent(engine.Text).text = text end

--- Big words that pop up and go after a while.
function hud.Shout(text, seconds)
    if shown then shown:Stop() end
    banner:SetActive(false)
    Label(banner, text)
    banner:SetActive(true)
    shown = startRoutine(function()
        waitReal(seconds)
        banner:SetActive(false)
    end)
end

function hud.Hint(text) Label(hint, text) end

--- One card for each player: name, health, rounds won.
function hud.Show(players)
    for i = 1, 4 do
        local card, player = canvas:Find("card_" .. i), players[i]
        card:SetActive(player ~= nil)
        if player then
            local fighter = player.fighter
            local health = fighter and math.max(fighter.HeaderHandler.health, 0) / 100 or 1
            card:Find("health"):GetComponent(engine.Image).fillAmount = math.min(health, 1)
            card:GetComponent(engine.CanvasGroup).alpha = health > 0 and 1 or 0.45
            Label(card:Find("name"), player.name)
            Label(card:Find("wins"), tostring(player.wins))
        end
    end
end

return hud
