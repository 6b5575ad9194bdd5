-- Plays a short match and compares the display with the state of the game in every frame, including a draw and the
-- podium.

local test = require "test"
local fighters, hud = require "match/fighters", require "match/hud"
local players, rounds = require "match/players", require "match/rounds"
local Scene, Time = engine.Scene, engine.Time

local wins = {0, 0, 0} -- as counted here

local function Text(object) return object:GetComponent(engine.Text).text end
local function Color(object) return tostring(object:GetComponent(engine.Image).color) end
local function Filled(object) return object:GetComponent(engine.Image).fillAmount end
local function ColorOf(player) return tostring(player.fighter.info:GetCharMaterial().color) end

--- How far beyond the rim of the picture somebody is; below 0 within it.
local function Beyond(fighter)
    local camera = engine.Camera.main
    local off, height = fighter.Torso.position - camera.object.position, camera.orthographicSize
    return math.max(math.abs(off.y) - height, math.abs(off.z) - height * engine.Window.width / engine.Window.height)
end

--- What a player's card or the mark at the rim shows, and what is so.
local claims = {
    name = function(card, _, player) return Text(card:Find "name"), hud.GetDisplayName(player) end,
    colour = function(card, _, player) return Color(card:Find "head"), ColorOf(player) end,
    ["rounds won"] = function(card, _, _, i) return Text(card:Find "wins"), tostring(wins[i]) end,
    ["length of the bar"] = function(card, _, player)
        local health = player.fighter.HeaderHandler
        return math.abs(Filled(card:Find "health") - math.max(0, health.health / health.maxHealth)) < 0.01, true
    end,
    ["crosses for eyes"] = function(card, _, player) return card:Find("head/dead").activeSelf, player.fighter.info.isDead end,
    ["open eyes"] = function(_, _, player)
        return player.fighter.object:Find("line_renderers/head/eye_1").activeSelf, not player.fighter.info.isDead
    end,
    ["mark at the rim"] = function(_, mark, player)
        local beyond, isDead = Beyond(player.fighter), player.fighter.info.isDead
        if isDead or math.abs(beyond) > 1.5 then return mark.activeSelf, not isDead and beyond > 0 end -- else a limb may be seen
    end,
}

local wrong = {} -- for so many frames; a blink takes six

local function Watch(seconds)
    local screen = Scene.Find "Hud"
    for _ = 1, seconds * 50 do
        waitFrame()
        for i, player in ipairs(players.all) do
            local card, mark = screen:Find("cards/card_" .. i), screen:Find("strays/stray_" .. i)
            test.True(card.activeInHierarchy, "a card for " .. player.name)
            for what, claim in pairs(claims) do
                local shown, known = claim(card:Find "body", mark, player, i)
                local key = what .. " of " .. player.name
                wrong[key] = shown ~= known and (wrong[key] or 0) + 1 or 0
                if wrong[key] > 10 then test.Equal(shown, known, key) end
            end
        end
    end
end

--- By nothing: the computer's fighters spare people.
local function Hit(i, damage) players.all[i].fighter.HeaderHandler:TakeDamage(damage, nil, "Other", false) end

--- Returns when the next place is on its way.
local function ReadBanner(words, winner)
    local banner, isRead, began = Scene.Find("Hud"):Find "banner", false, Time.unscaledTime
    while rounds.phase == "fight" or rounds.phase == "won" do
        waitFrame()
        local isColored = not winner or banner:Find("stripe").activeInHierarchy and Color(banner:Find "stripe") == ColorOf(winner)
        isRead = isRead or banner.activeSelf and isColored and Text(banner:Find "words"):find(words, 1, true)
        test.True(Time.unscaledTime - began < 8, "it goes on")
    end
    test.True(isRead, "the banner reads " .. words)
end

CSharpCallLuaManager.winsNeeded = 2
for round, winner in ipairs {2, false, 2} do
    test.Case(("round %d, won by %s"):format(round, winner or "nobody"), function()
        test.WaitForFight()
        players.DeactivateBots() -- or they would decide the round themselves
        for _, player in ipairs(players.all) do
            local health = player.fighter.HeaderHandler
            test.Equal(health.health, health.maxHealth, "health of " .. player.name)
            test.True(Beyond(player.fighter) < 0, player.name .. " is in the picture")
        end
        Watch(1.2) -- nobody can be hurt at first
        Hit(1, 30)
        Watch(0.3)
        local card = Scene.Find("Hud"):Find "cards/card_1/body"
        test.True(Filled(card:Find "trail") > Filled(card:Find "health") + 0.2, "what a hit took stays white for a moment")
        fighters.SetTorsoPosition(players.all[3].fighter, engine.Vector3(0, 60, 0))
        Watch(0.3)
        if not winner then
            for i = 1, 3 do Hit(i, 1000) end
            return ReadBanner "Nobody"
        end
        Hit(3, 1000)
        Watch(0.6)
        Hit(1, 1000)
        wins[winner] = wins[winner] + 1
        ReadBanner(players.all[winner].name, players.all[winner])
    end)
end

test.Case("the podium shows the winner on top", function()
    test.Equal(rounds.phase, "podium", "where everybody is")
    while not players.canMove do waitFrame() end -- then they may jump
    local top = players.all[2].fighter.Torso.position.y
    for _, i in ipairs {1, 3} do
        test.True(players.all[i].fighter.Torso.position.y < top, players.all[i].name .. " stands lower")
    end
    wait(1)
    test.Equal(rounds.phase, "podium", "where everybody still is")
end)

quit(test.Result())
