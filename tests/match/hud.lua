-- Plays a short match and compares the display with the state of the game in every frame, including a draw and the
-- podium.

local test = require "test"
local fighters, hud = require "match/fighters", require "match/hud"
local players, rounds = require "match/players", require "match/rounds"
local Scene, Time = engine.Scene, engine.Time

local wonRounds = {0, 0, 0} -- how many rounds each player has won, counted by this test

local function GetText(object) return object:GetComponent(engine.Text).text end
local function GetImageColor(object) return tostring(object:GetComponent(engine.Image).color) end
local function GetFillAmount(object) return object:GetComponent(engine.Image).fillAmount end
local function GetFighterColor(player) return tostring(player.fighter.info:GetCharMaterial().color) end

--- Returns the distance between a fighter and the visible area. The result is negative if the fighter is inside.
local function GetDistanceToVisibleArea(fighter)
    local camera = engine.Camera.main
    local offset, height = fighter.Torso.position - camera.object.position, camera.orthographicSize
    return math.max(math.abs(offset.y) - height, math.abs(offset.z) - height * engine.Window.width / engine.Window.height)
end

--- Each of these functions returns what the display shows about a player, and what it should show. `marker` is the
-- object at the edge of the screen that points to the player's fighter.
local displayedValues = {
    name = function(card, _, player) return GetText(card:Find "name"), hud.GetDisplayName(player) end,
    color = function(card, _, player) return GetImageColor(card:Find "head"), GetFighterColor(player) end,
    ["rounds won"] = function(card, _, _, i) return GetText(card:Find "wins"), tostring(wonRounds[i]) end,
    ["health bar has the right length"] = function(card, _, player)
        local health = player.fighter.HeaderHandler
        return math.abs(GetFillAmount(card:Find "health") - math.max(0, health.health / health.maxHealth)) < 0.01, true
    end,
    ["crosses instead of eyes"] = function(card, _, player)
        return card:Find("head/dead").activeSelf, player.fighter.info.isDead
    end,
    ["open eyes"] = function(_, _, player)
        return player.fighter.object:Find("line_renderers/head/eye_1").activeSelf, not player.fighter.info.isDead
    end,
    ["marker at the edge"] = function(_, marker, player)
        local distance, isDead = GetDistanceToVisibleArea(player.fighter), player.fighter.info.isDead
        -- Skip fighters near the edge of the screen. The marker only appears when the whole body is outside the screen, but
        -- `distance` is the distance of the torso.
        if isDead or math.abs(distance) > 1.5 then return marker.activeSelf, not isDead and distance > 0 end
    end,
}

local wrongFrames = {} -- for how many frames each displayed value has been wrong

--- Compares the display with the state of the game during the given time. A value may be wrong for up to ten frames,
-- because fighters blink for six frames.
local function CompareHudWithGameState(seconds)
    local screen = Scene.Find "Hud"
    for _ = 1, seconds * 50 do
        waitFrame()
        for i, player in ipairs(players.all) do
            local card, marker = screen:Find("cards/card_" .. i), screen:Find("offscreen_markers/marker_" .. i)
            test.True(card.activeInHierarchy, "the card of " .. player.name .. " is visible")
            for name, getValues in pairs(displayedValues) do
                local displayed, expected = getValues(card:Find "body", marker, player, i)
                local key = name .. " of " .. player.name
                wrongFrames[key] = displayed ~= expected and (wrongFrames[key] or 0) + 1 or 0
                if wrongFrames[key] > 10 then test.Equal(displayed, expected, key) end
            end
        end
    end
end

--- Damages a player's fighter. The damage has no attacker, because attacks by bots do less damage to human players.
local function DamagePlayer(playerNumber, damage)
    players.all[playerNumber].fighter.HeaderHandler:TakeDamage(damage, nil, "Other", false)
end

--- Waits until the game continues after the round, and checks that a banner has shown this text, in the color of the
-- winner.
local function CheckBannerAfterRound(expectedText, winner)
    local banner, wasShown, startTime = Scene.Find("Hud"):Find "banner", false, Time.unscaledTime
    while rounds.phase == "fight" or rounds.phase == "won" do
        waitFrame()
        local stripe = banner:Find "stripe"
        local isColored = not winner or stripe.activeInHierarchy and GetImageColor(stripe) == GetFighterColor(winner)
        wasShown = wasShown or banner.activeSelf and isColored and GetText(banner:Find "words"):find(expectedText, 1, true)
        test.True(Time.unscaledTime - startTime < 8, "the game continues within eight seconds")
    end
    test.True(wasShown, "a banner has shown the text " .. expectedText)
end

CSharpCallLuaManager.winsNeeded = 2
for round, winner in ipairs {2, false, 2} do
    local winnerName = winner and "player " .. winner or "nobody"
    test.RunCase(("the display is correct in round %d, which %s wins"):format(round, winnerName), function()
        test.WaitForFight()
        players.DeactivateBots() -- so that only this test decides who wins
        for _, player in ipairs(players.all) do
            local health = player.fighter.HeaderHandler
            test.Equal(health.health, health.maxHealth, "health of " .. player.name)
            test.True(GetDistanceToVisibleArea(player.fighter) < 0, player.name .. " is on the screen")
        end
        CompareHudWithGameState(1.2) -- new fighters can't be hurt for half a second
        DamagePlayer(1, 30)
        CompareHudWithGameState(0.3)
        local card = Scene.Find("Hud"):Find "cards/card_1/body"
        test.True(GetFillAmount(card:Find "trail") > GetFillAmount(card:Find "health") + 0.2,
                  "the lost health is still visible in white")
        fighters.SetTorsoPosition(players.all[3].fighter, engine.Vector3(0, 60, 0))
        CompareHudWithGameState(0.3)
        if not winner then
            for i = 1, 3 do DamagePlayer(i, 1000) end
            return CheckBannerAfterRound "Nobody"
        end
        DamagePlayer(3, 1000)
        CompareHudWithGameState(0.6)
        DamagePlayer(1, 1000)
        wonRounds[winner] = wonRounds[winner] + 1
        CheckBannerAfterRound(players.all[winner].name, players.all[winner])
    end)
end

test.RunCase("the podium shows the winner on top", function()
    test.Equal(rounds.phase, "podium", "phase after the last round")
    while not players.canMove do waitFrame() end
    local winnerHeight = players.all[2].fighter.Torso.position.y
    for _, i in ipairs {1, 3} do
        local height = players.all[i].fighter.Torso.position.y
        test.True(height < winnerHeight, players.all[i].name .. " stands lower than the winner")
    end
    wait(1)
    test.Equal(rounds.phase, "podium", "phase one second later")
end)

test.RunCase("a player who falls off the stage of the podium comes back", function()
    fighters.SetTorsoPosition(players.all[1].fighter, engine.Vector3(0, -10, 16))
    wait(1.5)
    test.True(players.all[1].fighter.Torso.position.y > -5, "the player is on the stage again")
end)

quit(test.GetExitCode())
