-- Somebody who comes into an online match while the others fight. What the relay would say is said here.

local connection = require "online/connection"
local maps = require "match/maps"
local players = require "match/players"
local rounds = require "match/rounds"
local test = require "test"
local wardrobe = require "match/wardrobe"
require "online/match"

local ada, me = 1, 2
local said = {} -- by message: its arguments

function connection.Send(name, _, ...) said[name] = {...} end

local function WaitFor(isTrue)
    for _ = 1, 1000 do
        if isTrue() then return end
        waitFrame()
    end
    error("that takes too long", 2)
end

--- Ada has won twice. `where` she is says the relay.
local function Visit(where)
    wait(1)
    Relay2Game:Welcome(me, 2, 3)
    Relay2Game:FighterCame(ada, 0, false, "Ada", 2, where)
    Relay2Game:FighterCame(3, 1, true, "Bonk", 0, where)
    Relay2Game:FighterCame(me, 2, false, "Bo", 0, where == "fight" and "waiting" or "home")
    Relay2Game:HostIs(ada)
    wait(1.5)
end

--- Whom one sees, in the order of their places.
local function Seen()
    local seen = {}
    for i, player in players.EachPlayerWithFighter() do seen[i] = player.fighter.object.activeInHierarchy and player.name or "-" end
    return table.concat(seen, " ")
end

Visit "fight"

test.Case("until the next round one has company at home", function()
    WaitFor(function() return players.GetLocalPlayer().fighter end)
    test.Equal(#players.all, 3, "fighters")
    for _, player in ipairs(players.all) do test.Equal(player.fighter.HasControl, true, "lives here") end
    test.True(said.LooksShown, "the others know by then what one wears")
end)

test.Case("who lacks the host's arena lets the others fight", function()
    Relay2Game:MapChange(ada, 255, 0, 1, "arenas/of_a_friend", "", 0, false, 4)
    test.Equal(said.CameHome[1], 4, "out of round")
    Relay2Game:MatchStarts(ada, 4)
    wait(1)
    test.Equal(rounds.phase, "home", "where one is")
end)

test.Case("then one is among the others, in the colour of one's place", function()
    test.Press "Escape" -- a pause in which one's company at home stands still
    Relay2Game:MapChange(ada, 0, 0, 77, "arenas/island", "", 0, false, 5)
    WaitFor(function() return rounds.phase == "fight" end)
    test.Equal(engine.Scene.activeScene, "arenas/island", "arena")
    test.Equal(players.GetLocalPlayer(), players.all[3], "place")
    for i, player in ipairs(players.all) do
        test.Equal(player.fighter.HasControl, player == players.GetLocalPlayer(), "lives here")
        test.Equal(wardrobe.GetColor(player.fighter), wardrobe.colors[i], "colour")
    end
end)

test.Case("and sees what they have won before, and what they wear", function()
    Relay2Game:LooksShown(ada, "101 Japan")
    test.Equal(engine.Scene.Find("Hud"):Find("cards/card_1/body/wins"):GetComponent(engine.Text).text, "3", "wins")
    test.Equal(players.all[1].nation, "Japan", "flag")
    test.Equal(wardrobe.GetWornItemIds(players.all[1].fighter), "101", "clothes")
    test.Equal(engine.Scene.FindAll(game.Crown)[1].crownBarrer, players.all[1].fighter, "who wears the crown")
end)

test.Case("a fight goes on when somebody arrives late", function()
    Relay2Game:MatchStarts(ada, 5)
    waitFrame() waitFrame()
    test.Equal(game.TimeHandler.managerTime, 1, "speed")
end)

test.Case("players are told that they lack the host's mod with its weapons", function()
    Relay2Game:WeaponSpawned(ada, 60000, 0, 9, 1, 40, 5)
    waitFrame()
    local banner = engine.Scene.Find("Hud/banner/words"):GetComponent(engine.Text)
    test.Equal(banner.text, "This weapon is missing", "banner")
end)

test.Case("whoever was a round behind waits for the others in the next one", function()
    Relay2Game:MapChange(ada, 255, 0, 77, "arenas/window_box", "", 0, false, 6)
    Relay2Game:MatchStarts(ada, 6)
    Relay2Game:MapChange(ada, 255, 0, 77, "arenas/island", "", 0, false, 7)
    WaitFor(function() return said.SendReadyUp and said.SendReadyUp[1] == 7 end)
    test.Equal(game.GameManager.inFight, false, "fights")
    Relay2Game:MatchStarts(ada, 7)
    WaitFor(function() return rounds.phase == "fight" end)
end)

test.Case("a round counts also when its host has gone before leading on", function()
    Relay2Game:Die(ada, 3)
    Relay2Game:Die(3, ada)
    WaitFor(function() return rounds.phase == "won" end)
    wait(5) -- the line is dead, which takes the relay a while to see
    Relay2Game:HostIs(me)
    WaitFor(function() return said.MapChange end)
    test.Equal(said.MapChange[1], 2, "the winner's place")
    Relay2Game:HostIs(ada)
end)

local function LoseTheWay(round)
    local bring = maps.Load
    function maps.Load()
        maps.Load = bring
        error "this map can't be built here"
    end
    Relay2Game:MapChange(ada, 255, 0, 77, "arenas/window_box", "", 0, false, round)
    WaitFor(function() return maps.Load == bring end)
end

test.Case("who can't build the map doesn't fight on another one", function()
    LoseTheWay(8)
    said.CameHome = nil
    WaitFor(function() return said.CameHome end)
    Relay2Game:MatchStarts(ada, 8)
    wait(1)
    test.Equal(rounds.phase, "home", "where one is")
    Relay2Game:MapChange(ada, 255, 0, 77, "arenas/island", "", 0, false, 9)
    WaitFor(function() return rounds.phase == "fight" end)
    for _, player in ipairs(players.all) do test.Equal(player.fighter.object.activeInHierarchy, true, player.name) end
end)

test.Case("whoever goes home in a fight is out here, too", function()
    Relay2Game:CameHome(ada, 9)
    waitFrame()
    test.Equal(players.all[1].fighter.info.isDead, true, "Ada is out")
    test.Equal(Seen(), "- - " .. players.GetLocalPlayer().name, "whom one sees")
end)

test.Case("a host who can't build the map calls all to the next", function()
    Relay2Game:HostIs(me)
    LoseTheWay(10)
    WaitFor(function() return said.MapChange end)
end)

Cly2SvoConnection:OnDisConnected()

test.Case("after the last round one meets the others at home", function()
    Visit "fight"
    Relay2Game:MapChange(ada, 255, 0, 0, "", "", 0, true, 4)
    wait(1)
    test.Equal(rounds.phase, "home", "where one is")
    test.Equal(players.all[1].name, "Ada", "the first")
    test.Equal(players.GetLocalPlayer(), players.all[3], "place")
end)

test.Case("players who come home see how badly the others are hurt", function()
    wait(1)
    local mine, adas = players.GetLocalPlayer().fighter.HeaderHandler, players.all[1].fighter.HeaderHandler
    mine.health, said.HealthShown = 30, nil
    Relay2Game:CameHome(ada, 4)
    WaitFor(function() return said.HealthShown end)
    test.Near(said.HealthShown[1], 0.3, 1e-6, "the health that the others receive")
    Relay2Game:HealthShown(ada, 0.6)
    wait(0.1)
    test.Near(adas.health, 60, 1e-3, "the health of the remote fighter")
    mine:RestoreHealth()
end)

test.Case("a blow on the way out takes nothing off in the fight", function()
    wait(1)
    said.UnitWasDamaged = nil
    local health = players.GetLocalPlayer().fighter.HeaderHandler
    Relay2Game:MapChange(ada, 255, 0, 77, "arenas/island", "", 0, false, 5)
    test.True(health:TakeDamage(30, nil, "Other", false), "the door is open, but one can still be hit")
    WaitFor(function() return rounds.phase == "fight" end)
    test.Equal(health.health, 100, "health here")
    test.Equal(said.UnitWasDamaged, nil, "what others take off")
end)

test.Case("from the podium everybody goes home by themselves, and is seen where they are", function()
    local cleo = 4
    Relay2Game:FighterCame(cleo, 3, false, "Cleo", 0, "home")
    Relay2Game:MapChange(ada, 255, 0, 77, "arenas/island", "", 0, false, 6)
    WaitFor(function() return rounds.phase == "travel" end)
    WaitFor(function() return rounds.phase == "fight" end)
    Relay2Game:MapChange(ada, 1, 0, 0, "", "", 0, true, 7)
    WaitFor(function() return rounds.phase == "podium" and players.canMove end)
    local me = players.GetLocalPlayer().name
    test.Equal(Seen(), "Ada Bonk " .. me .. " Cleo", "on the podium")
    Relay2Game:CameHome(ada, 7)
    waitFrame()
    test.Equal(Seen(), "- - " .. me .. " Cleo", "once the host has gone")
    Relay2Game:SendAddedForceAndPlayBlock(3, ada, 1, 0, 0, 0, 0, 0) -- which hits nobody here
    said.CameHome = nil
    startRoutine(function() game.GameManager.Instance:RestartGame() end)
    WaitFor(function() return said.CameHome end)
    test.Equal(Seen(), "Ada Bonk " .. me .. " -", "at home")
    Relay2Game:CameHome(cleo, 7)
    waitFrame()
    test.Equal(Seen(), "Ada Bonk " .. me .. " Cleo", "when all are there")
end)

test.Case("whoever is called from the podium fights by the host's options, too", function()
    local function Fight(round)
        Relay2Game:OptionsChanged(ada, 0, 2, 0, 0) -- 300 % health
        Relay2Game:MapChange(ada, 255, 0, 77, "arenas/island", "", 0, false, round)
        WaitFor(function() return rounds.phase == "travel" end)
        WaitFor(function() return rounds.phase == "fight" end)
    end
    Fight(8)
    Relay2Game:MapChange(ada, 1, 0, 0, "", "", 0, true, 9)
    WaitFor(function() return rounds.phase == "podium" and players.canMove end)
    Fight(10)
    local health = players.GetLocalPlayer().fighter.HeaderHandler
    health:TakeDamage(30, nil, "Other", false)
    test.Equal(health.health, 90, "health")
end)

test.Case("a player who joins during the change of maps doesn't fight in the next round", function()
    for _, id in ipairs {ada, 3, 4} do Relay2Game:Die(id, me) end
    WaitFor(function() return rounds.phase == "won" end)
    Relay2Game:MapChange(ada, 2, 0, 77, "arenas/window_box", "", 0, false, 11)
    Relay2Game:FighterCame(5, 1, false, "Dara", 0, "waiting")
    WaitFor(function() return rounds.phase == "fight" end)
    test.Equal(players.all[2].name, "Bonk", "the fighter in the place that Dara gets later")
end)

test.Case("who writes for minutes isn't away, and who does nothing in a fight is sent home", function()
    test.Press "Return"
    for _ = 1, 125 do
        test.Press "N"
        waitReal(1)
    end
    test.Press "Escape"
    waitReal(110)
    test.Equal(players.isOnline, true, "still with the others")
    waitReal(20)
    test.Equal(players.isOnline, false, "still there after two minutes without a key")
end)

Cly2SvoConnection:OnDisConnected()

test.Case("who has left isn't led to a map that comes later, and finds the editor as it was", function()
    local builders, writer = game.LevelEditor.Utility.TempMapsPath, engine.Scene.New("writer"):AddComponent(game.MapEditData)
    writer.bin = game.GameEntry.Resource:LoadAssetSynch("maps/flat", engine.TextAsset)
    writer:SaveFiles("draft", builders)
    local sharing, arrive = require "editor/sharing", nil
    local fetch = sharing.Fetch
    function sharing.Fetch(_, done) arrive = done end
    Visit "home"
    Relay2Game:MapChange(ada, 255, game.MapType.CustomOnline, 1, "", "Far away", 0, false, 4)
    WaitFor(function() return arrive end)
    Cly2SvoConnection:OnDisConnected()
    arrive()
    wait(1)
    test.Equal(rounds.phase, "home", "where one is")
    test.Equal(game.TimeHandler.managerTime, 1, "speed")
    test.Equal(#maps.FindMapsInFolder(builders), 1, "unfinished maps")
    sharing.Fetch = fetch
end)

test.Case("whoever starts over while waiting to be let in stays at home", function()
    local join, leave, hasLeft = connection.Join, connection.Disconnect, false
    function connection.Join() function connection.Disconnect() hasLeft = true end end -- no relay answers yet
    require("online/match").Join("brawl", "Bo", "127.0.0.1")
    WaitFor(function() return connection.Disconnect ~= leave end)
    startRoutine(function() game.GameManager.Instance:RestartGame() end)
    wait(1)
    test.Equal(hasLeft, true, "the relay hears of it")
    test.Equal(rounds.phase, "home", "where one is")
    connection.Join, connection.Disconnect = join, leave
end)

test.Case("who comes while the others stand on the podium meets them as they come home", function()
    Visit "podium"
    local me = players.GetLocalPlayer().name
    test.Equal(Seen(), "- - " .. me, "at first")
    Relay2Game:CameHome(ada, 3)
    waitFrame()
    test.Equal(Seen(), "Ada Bonk " .. me, "then")
end)

Cly2SvoConnection:OnDisConnected()

test.Case("whoever fell at home before a fight comes dressed to the next friends", function()
    local me, cap = players.GetLocalPlayer(), wardrobe.rows[1].items[1]
    wait(1)
    wardrobe.Wear(me.fighter, wardrobe.rows[1], cap)
    wardrobe.Save(me.fighter)
    for frames = 1, 26 do -- home looks after its people four times a second
        me.fighter.HeaderHandler:TakeDamage(1000, nil, "Other", false)
        wait(0.3)
        rounds.Stop() -- as for a fight
        wait(1.6 + 0.02 * frames)
        Visit "home"
        test.Equal(wardrobe.GetWornItem(me.fighter, wardrobe.rows[1]), cap, "on the head")
        Cly2SvoConnection:OnDisConnected()
        wait(1)
    end
end)

test.Case("of two on one sofa, the second waits at home, and moves nobody meanwhile", function()
    local pad = engine.VirtualGamepad()
    wait(1)
    test.Press("A")
    test.Press("Menu", pad)
    test.Equal(players.all[2].name, "Player 2", "who joined")
    Visit "home"
    local me = players.GetLocalPlayer().fighter
    local from = me.Torso.position.z
    pad:SetLeftStick(engine.Vector2(1, 0))
    wait(0.4)
    test.Near(me.Torso.position.z, from, 0.3, "where the first stands")
    test.Press("Menu", pad)
    test.Equal(game.PauseManager.isPaused, false, "paused")
    Cly2SvoConnection:OnDisConnected()
    wait(1)
    test.Equal(players.all[2].name, "Player 2", "who is there again")
end)

test.Case("behind a place that a relay leaves empty, nobody stands without a name", function()
    Relay2Game:Welcome(me, 0, 3)
    Relay2Game:FighterCame(me, 0, false, "Bo", 0, "home")
    Relay2Game:FighterCame(ada, 2, false, "Ada", 0, "home")
    Relay2Game:HostIs(me)
    wait(1)
    test.Equal(players.all[3], nil, "who stands there")
    Relay2Game:FighterCame(3, 1, true, "Bonk", 0, "home")
    test.Equal(players.all[3].name, "Ada", "once it is taken")
end)

test.Case("the name of a remote player can't change the text size", function()
    Relay2Game:FighterCame(4, 3, false, "<size=900>Cleo", 0, "home")
    test.Equal(players.all[4].name:find "<size", nil, "size tag in the name")
end)

quit(test.Result())
