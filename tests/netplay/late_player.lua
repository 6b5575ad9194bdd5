-- Tests a player who joins an online match while the others are fighting. The test itself sends the messages of the
-- relay.

local connection = require "online/connection"
local maps = require "match/maps"
local players = require "match/players"
local rounds = require "match/rounds"
local test = require "test"
local wardrobe = require "match/wardrobe"
require "online/match"

local ada, me = 1, 2
local returnKey = 4000000000 -- lets the relay recognize this game
local nobody = game.Network.Protocol.kNobody -- as the winner of the last round
local sentMessages = {} -- arguments of the last sent message and the id of its fighter, by the name of the message

function connection.Send(name, fighterId, ...) sentMessages[name] = {fighterId = fighterId, ...} end

local function WaitUntil(condition)
    for _ = 1, 1000 do
        if condition() then return end
        waitFrame()
    end
    error("the condition wasn't met within 1000 frames", 2)
end

--- Joins a match in which Ada has won twice. `otherPlayersLocation` is where the other players are, for example
-- "fight".
local function JoinMatch(otherPlayersLocation)
    wait(1)
    Relay2Game:Welcome(me, 2, 3, returnKey)
    Relay2Game:FighterCame(ada, 0, false, "Ada", 2, otherPlayersLocation)
    Relay2Game:FighterCame(3, 1, true, "Bonk", 0, otherPlayersLocation)
    Relay2Game:FighterCame(me, 2, false, "Bo", 0, otherPlayersLocation == "fight" and "waiting" or "home")
    Relay2Game:HostIs(ada)
    wait(1.5)
end

--- Returns the names of the visible fighters in the order of their slots, with "-" for hidden ones.
local function GetVisibleFighterNames()
    local names = {}
    for i, player in players.EachPlayerWithFighter() do names[i] = player.fighter.object.activeInHierarchy and player.name or "-" end
    return table.concat(names, " ")
end

JoinMatch "fight"

test.RunCase("a player who joins late waits at home with local fighters", function()
    WaitUntil(function() return players.GetLocalPlayer().fighter end)
    test.Equal(#players.all, 3, "number of players")
    for _, player in ipairs(players.all) do test.Equal(player.fighter.HasControl, true, "whether the fighter is controlled on this device") end
    test.True(sentMessages.LooksShown, "the player's clothes were sent to the others")
end)

test.RunCase("a player without the host's arena stays at home", function()
    Relay2Game:MapChange(ada, nobody, 0, 1, "arenas/of_a_friend", "", 0, false, 4)
    test.Equal(sentMessages.CameHome[1], 4, "round in the sent message")
    Relay2Game:MatchStarts(ada, 4)
    wait(1)
    test.Equal(rounds.phase, "home", "phase of the local player")
end)

test.RunCase("a waiting player joins the next round, in the color of their slot", function()
    test.PressButton "Escape" -- pauses the game, so that the local opponents at home stand still
    Relay2Game:MapChange(ada, 0, 0, 77, "arenas/island", "", 0, false, 5)
    WaitUntil(function() return rounds.phase == "fight" end)
    test.Equal(engine.Scene.activeScene, "arenas/island", "arena")
    test.Equal(players.GetLocalPlayer(), players.all[3], "slot of the local player")
    for i, player in ipairs(players.all) do
        test.Equal(player.fighter.HasControl, player == players.GetLocalPlayer(), "whether the fighter is controlled on this device")
        test.Equal(wardrobe.GetColor(player.fighter), wardrobe.colors[i], "color of the fighter")
    end
end)

test.RunCase("a new player sees the wins and clothes of the others", function()
    Relay2Game:LooksShown(ada, "101 Japan")
    test.Equal(engine.Scene.Find("Hud"):Find("cards/card_1/body/wins"):GetComponent(engine.Text).text, "3", "shown wins of Ada")
    test.Equal(players.all[1].nation, "Japan", "nation of Ada")
    test.Equal(wardrobe.GetWornItemIds(players.all[1].fighter), "101", "clothes of Ada")
    test.Equal(engine.Scene.FindAll(game.Crown)[1].crownBarrer, players.all[1].fighter, "fighter with the crown")
end)

test.RunCase("players with equally many wins have the same order on all devices, which may have counted different kills", function()
    players.all[3].fighter:GetComponent(game.CharacterStats).kills = 9
    for place, rank in ipairs(CSharpCallLuaManager:GetRankPlayer()) do
        test.Equal(rank.controller, players.all[place].fighter, "fighter in place " .. place)
    end
end)

test.RunCase("the fight continues at normal speed when the relay starts the match", function()
    Relay2Game:MatchStarts(ada, 5)
    waitFrame() waitFrame()
    test.Equal(game.TimeHandler.managerTime, 1, "speed of the game")
end)

test.RunCase("the names of people and bots stay above their fighters", function()
    wait(3)
    for slot, name in ipairs {"Ada", "Bonk", "You"} do
        local header = engine.Scene.Find("headers/header_" .. slot)
        test.Equal(header.activeSelf, true, "whether a name is visible above fighter " .. slot)
        test.Equal(header:Find("plate/name"):GetComponent(engine.Text).text, name, "name above fighter " .. slot)
    end
end)

test.RunCase("a player without a country doesn't show the flag of the last player in this slot", function()
    local flag = engine.Scene.Find "headers/header_1/plate/flag"
    test.Equal(flag.activeSelf, true, "whether a flag is visible above a player from Japan")
    Relay2Game:LooksShown(ada, "101 ")
    waitFrame()
    test.Equal(flag.activeSelf, false, "whether a flag is visible above a player without a country")
end)

test.RunCase("a banner says that a weapon of the host isn't available", function()
    Relay2Game:WeaponSpawned(ada, 60000, 0, 9, 1, 40, 5)
    waitFrame()
    local banner = engine.Scene.Find("Hud/banner/words"):GetComponent(engine.Text)
    test.Equal(banner.text, "Weapon not available", "text of the banner")
end)

test.RunCase("a banner says that the connection to a player was lost, even if this happened during the change of maps", function()
    connection.lastReceived[ada] = 0
    waitReal(3.5)
    local banner = engine.Scene.Find("Hud/banner/words"):GetComponent(engine.Text)
    test.Equal(banner.text, "No connection to Ada", "text of the banner")
end)

test.RunCase("a player who is one round behind waits for the others in the next round", function()
    Relay2Game:MapChange(ada, nobody, 0, 77, "arenas/window_box", "", 0, false, 6)
    Relay2Game:MatchStarts(ada, 6)
    Relay2Game:MapChange(ada, nobody, 0, 77, "arenas/island", "", 0, false, 7)
    WaitUntil(function() return sentMessages.SendReadyUp and sentMessages.SendReadyUp[1] == 7 end)
    test.Equal(game.GameManager.inFight, false, "whether the fight has begun")
    local message = engine.Scene.Find("Hud/waiting_message")
    WaitUntil(function() return message.localScale.x == 1 end)
    Relay2Game:MatchStarts(ada, 7)
    WaitUntil(function() return rounds.phase == "fight" end)
end)

test.RunCase("the new host ends the round if the old host disconnects after the last fighter was beaten", function()
    Relay2Game:Die(ada, 3)
    Relay2Game:Die(3, ada)
    WaitUntil(function() return rounds.phase == "won" end)
    wait(20) -- the host is disconnected, but the relay only notices this after a while
    Relay2Game:HostIs(me)
    WaitUntil(function() return sentMessages.MapChange end)
    test.Equal(sentMessages.MapChange[1], 2, "sent slot of the winner")
    sentMessages.MapChange = nil
    Relay2Game:MapChange(me, 2, 0, 77, "arenas/island", "", 0, false, 8)
    WaitUntil(function() return rounds.phase == "fight" end)
    test.Equal(sentMessages.MapChange, nil, "message that would skip the new map")
    Relay2Game:HostIs(ada)
end)

local function StartRoundWithBrokenMap(roundNumber)
    local load = maps.Load
    function maps.Load()
        maps.Load = load
        error "the test doesn't load this map"
    end
    Relay2Game:MapChange(ada, nobody, 0, 77, "arenas/window_box", "", 0, false, roundNumber)
    WaitUntil(function() return maps.Load == load end)
end

test.RunCase("a player who can't load the map waits at home until the next round", function()
    StartRoundWithBrokenMap(9)
    sentMessages.CameHome = nil
    WaitUntil(function() return sentMessages.CameHome end)
    Relay2Game:MatchStarts(ada, 9)
    wait(1)
    test.Equal(rounds.phase, "home", "phase of the local player")
    Relay2Game:MapChange(ada, nobody, 0, 77, "arenas/island", "", 0, false, 10)
    WaitUntil(function() return rounds.phase == "fight" end)
    for _, player in ipairs(players.all) do test.Equal(player.fighter.object.activeInHierarchy, true, "visibility of " .. player.name) end
end)

test.RunCase("a remote fighter who returns home during a fight is out of the round", function()
    Relay2Game:CameHome(ada, 10)
    waitFrame()
    test.Equal(players.all[1].fighter.info.isDead, true, "whether Ada's fighter is dead")
    test.Equal(GetVisibleFighterNames(), "- - " .. players.GetLocalPlayer().name, "visible fighters")
end)

test.RunCase("a host who can't load the map changes to the next one", function()
    Relay2Game:HostIs(me)
    StartRoundWithBrokenMap(11)
    WaitUntil(function() return sentMessages.MapChange end)
end)

Cly2SvoConnection:OnDisConnected()

test.RunCase("if nobody wins a round, players who joined during it receive from the host who still has the crown", function()
    local function StartNextRound(host, roundNumber)
        Relay2Game:HostIs(host)
        Relay2Game:MapChange(host, nobody, 0, 77, "arenas/island", "", 0, false, roundNumber)
        WaitUntil(function() return rounds.phase == "travel" end)
        Relay2Game:CrownShown(ada, roundNumber)
        WaitUntil(function() return rounds.phase == "fight" end)
    end
    JoinMatch "fight"
    sentMessages.CrownShown = nil
    StartNextRound(ada, 4)
    test.Equal(engine.Scene.FindAll(game.Crown)[1].crownBarrer, players.all[1].fighter, "fighter with the crown")
    test.Equal(sentMessages.CrownShown, nil, "message from a player who isn't the host")
    StartNextRound(me, 5)
    test.Equal(sentMessages.CrownShown.fighterId, ada, "fighter with the crown in the message of the host")
end)

test.RunCase("the new host numbers the weapons of the map if the old host left while loading it", function()
    Relay2Game:HostIs(ada)
    Relay2Game:MapChange(ada, nobody, 0, 77, "arenas/night_museum", "", 0, false, 6)
    WaitUntil(function() return rounds.phase == "travel" end)
    WaitUntil(function() return rounds.phase == "fight" end)
    Relay2Game:HostIs(me)
    test.True(sentMessages.GroundWeapoinInit, "the new host has sent the numbers")
end)

test.RunCase("the host also sends its options if a script starts the next map", function()
    sentMessages.OptionsChanged, sentMessages.MapChange = nil, nil
    game.GameManager.Instance:ChangeMap(nobody)
    test.True(sentMessages.OptionsChanged, "the host has sent its options")
    test.True(sentMessages.MapChange, "the host has announced the map")
end)

test.RunCase("nobody wins if the last two fighters die together, but the messages about it arrive separately", function()
    for _, id in ipairs {ada, 3} do Relay2Game:Die(id, me) end
    WaitUntil(function() return rounds.phase == "won" end)
    sentMessages.MapChange = nil
    Relay2Game:Die(me, ada)
    WaitUntil(function() return sentMessages.MapChange end)
    test.Equal(sentMessages.MapChange[1], nobody, "sent slot of the winner")
    Relay2Game:MapChange(me, nobody, 0, 77, "arenas/island", "", 0, false, 7)
    WaitUntil(function() return rounds.phase == "fight" end)
end)

test.RunCase("messages stay on hold during a long download of a map, until the next round begins", function()
    local sharing = require "editor/sharing"
    local download = sharing.DownloadMap
    function sharing.DownloadMap() end -- the server doesn't answer
    Relay2Game:HostIs(ada)
    for _, id in ipairs {ada, 3} do Relay2Game:Die(id, me) end
    WaitUntil(function() return rounds.phase == "won" end)
    Relay2Game:MapChange(ada, 2, game.MapType.CustomOnline, 1, "", "Far away", 0, false, 8)
    sentMessages.SendPlayerFightingState, sentMessages.LooksShown = nil, nil
    waitReal(15)
    test.Equal(connection.IsMessageDeliveryPaused(), true, "whether messages are on hold")
    test.Equal(sentMessages.SendPlayerFightingState, nil, "sent position, which would move the fighter on the next map")
    test.True(sentMessages.LooksShown, "the others receive messages that show that the connection works")
    Relay2Game:WeaponPickUp(ada, 0, 99, 8) -- would log an error, because the map with this weapon isn't loaded
    Relay2Game:MapChange(ada, nobody, 0, 77, "arenas/island", "", 0, false, 9)
    WaitUntil(function() return rounds.phase == "fight" end)
    sharing.DownloadMap = download
end)

Cly2SvoConnection:OnDisConnected()

test.RunCase("after the last round, a player who joined late meets the others at home", function()
    JoinMatch "fight"
    Relay2Game:MapChange(ada, nobody, 0, 0, "", "", 0, true, 4)
    wait(1)
    test.Equal(rounds.phase, "home", "phase of the local player")
    test.Equal(players.all[1].name, "Ada", "player in the first slot")
    test.Equal(players.GetLocalPlayer(), players.all[3], "slot of the local player")
end)

test.RunCase("players who return home see the health of the others", function()
    wait(1)
    local ownHealth, adasHealth = players.GetLocalPlayer().fighter.HeaderHandler, players.all[1].fighter.HeaderHandler
    ownHealth.health, sentMessages.HealthShown = 30, nil
    Relay2Game:CameHome(ada, 4)
    WaitUntil(function() return sentMessages.HealthShown end)
    test.Near(sentMessages.HealthShown[1], 0.3, 1e-6, "sent health of the local fighter")
    test.Equal(sentMessages.HealthShown[2], 4, "sent round, without which the health could reach the others in the next fight")
    Relay2Game:HealthShown(ada, 0.6, 4)
    wait(0.1)
    test.Near(adasHealth.health, 60, 1e-3, "health of the remote fighter")
    ownHealth:RestoreHealth()
end)

test.RunCase("a player who becomes the host while the options are open can change them immediately", function()
    local menu = engine.Scene.FindAll(game.PauseManager)[1]
    menu:PauseGame()
    menu:Options()
    waitFrame()
    local health = engine.Scene.Find("Menus/options/content/view/list/HP/OptionsButton"):GetComponent(game.OptionsButton)
    for _, host in ipairs {ada, me, ada} do
        Relay2Game:HostIs(host)
        test.Equal(health.Locked, host ~= me, "whether the option for the health is locked")
    end
    menu:ClosePauseMenu()
end)

test.RunCase("a friend who joins doesn't make the bots attack the host, who is in the wardrobe", function()
    local wardrobeMenu, bot = require "match/wardrobe_menu", players.all[2].fighter:GetComponent(game.AI)
    Relay2Game:HostIs(me)
    wait(0.5)
    test.Equal(bot.enabled, true, "whether the bot fights before")
    wardrobeMenu.Open(players.GetLocalPlayer().fighter)
    Relay2Game:FighterCame(4, 3, false, "Cleo", 0, "home")
    wait(3)
    test.Equal(bot.enabled, false, "whether the bot fights while the host is in the wardrobe")
    wardrobeMenu.Close()
    Relay2Game:HostIs(ada)
end)

test.RunCase("damage between leaving home and the fight has no effect on the fight", function()
    wait(1)
    sentMessages.UnitWasDamaged = nil
    local health = players.GetLocalPlayer().fighter.HeaderHandler
    Relay2Game:MapChange(ada, nobody, 0, 77, "arenas/island", "", 0, false, 5)
    test.True(health:TakeDamage(30, nil, "Other", false), "the fighter can still be hit while the map changes")
    WaitUntil(function() return rounds.phase == "fight" end)
    test.Equal(health.health, 100, "health on this device")
    test.Equal(sentMessages.UnitWasDamaged, nil, "sent damage")
end)

test.RunCase("each player returns home from the podium separately, and is visible to players at the same location", function()
    local cleo = 4
    Relay2Game:FighterCame(cleo, 3, false, "Cleo", 0, "home")
    Relay2Game:MapChange(ada, nobody, 0, 77, "arenas/island", "", 0, false, 6)
    WaitUntil(function() return rounds.phase == "travel" end)
    WaitUntil(function() return rounds.phase == "fight" end)
    Relay2Game:MapChange(ada, 1, 0, 0, "", "", 0, true, 7)
    WaitUntil(function() return rounds.phase == "podium" and players.canMove end)
    local ownName = players.GetLocalPlayer().name
    test.Equal(GetVisibleFighterNames(), "Ada Bonk " .. ownName .. " Cleo", "visible fighters on the podium")
    Relay2Game:CameHome(ada, 7)
    waitFrame()
    test.Equal(GetVisibleFighterNames(), "- - " .. ownName .. " Cleo", "visible fighters after the host has returned home")
    Relay2Game:SendAddedForceAndPlayBlock(3, ada, 1, 0, 0, 0, 0, 0) -- the fighter isn't here, so this has no effect
    sentMessages.CameHome = nil
    startRoutine(function() game.GameManager.Instance:RestartGame() end)
    WaitUntil(function() return sentMessages.CameHome end)
    test.Equal(GetVisibleFighterNames(), "Ada Bonk " .. ownName .. " -", "visible fighters at home")
    Relay2Game:CameHome(cleo, 7)
    waitFrame()
    test.Equal(GetVisibleFighterNames(), "Ada Bonk " .. ownName .. " Cleo", "visible fighters after all have returned home")
end)

test.RunCase("the host's options also apply to players who come from the podium", function()
    local function StartFightWithHealthOption(roundNumber)
        Relay2Game:OptionsChanged(ada, 0, 2, 0, 0) -- the host sets health to 300 %
        Relay2Game:MapChange(ada, nobody, 0, 77, "arenas/island", "", 0, false, roundNumber)
        WaitUntil(function() return rounds.phase == "travel" end)
        WaitUntil(function() return rounds.phase == "fight" end)
    end
    StartFightWithHealthOption(8)
    Relay2Game:MapChange(ada, 1, 0, 0, "", "", 0, true, 9)
    WaitUntil(function() return rounds.phase == "podium" and players.canMove end)
    StartFightWithHealthOption(10)
    local health = players.GetLocalPlayer().fighter.HeaderHandler
    health:TakeDamage(30, nil, "Other", false)
    test.Equal(health.health, 90, "health")
end)

test.RunCase("a player who joins during the change of maps doesn't fight in the next round", function()
    for _, id in ipairs {ada, 3, 4} do Relay2Game:Die(id, me) end
    WaitUntil(function() return rounds.phase == "won" end)
    Relay2Game:MapChange(ada, 2, 0, 77, "arenas/window_box", "", 0, false, 11)
    Relay2Game:FighterCame(5, 1, false, "Dara", 0, "waiting")
    WaitUntil(function() return rounds.phase == "fight" end)
    test.Equal(players.all[2].name, "Bonk", "fighter in the slot that Dara gets in the next round")
end)

test.RunCase("the new host doesn't announce the podium again if the old host has just done so", function()
    for _, id in ipairs {ada, 3, 4} do Relay2Game:Die(id, me) end
    WaitUntil(function() return rounds.phase == "won" end)
    wait(5)
    Relay2Game:MapChange(ada, 2, 0, 0, "", "", 0, true, 12)
    waitFrame()
    sentMessages.MapChange = nil
    Relay2Game:HostIs(me)
    WaitUntil(function() return rounds.phase == "podium" and players.canMove end)
    test.Equal(sentMessages.MapChange, nil, "sent change of maps")
    Relay2Game:HostIs(ada)
    Relay2Game:MapChange(ada, nobody, 0, 77, "arenas/island", "", 0, false, 13)
    WaitUntil(function() return rounds.phase == "travel" end)
    WaitUntil(function() return rounds.phase == "fight" end)
end)

test.RunCase("a player without input during a fight is sent home after two minutes, but not while typing", function()
    test.PressButton "Return"
    for _ = 1, 125 do
        test.PressButton "N"
        waitReal(1)
    end
    test.PressButton "Escape"
    waitReal(110)
    test.Equal(players.isOnline, true, "online after typing")
    waitReal(20)
    test.Equal(players.isOnline, false, "online after two minutes without input")
end)

Cly2SvoConnection:OnDisConnected()

test.RunCase("a map that is downloaded after the player has left the match isn't opened", function()
    local tempMaps, mapWriter = game.LevelEditor.Utility.TempMapsPath, engine.Scene.New("writer"):AddComponent(game.MapEditData)
    mapWriter.bin = game.GameEntry.Resource:LoadAssetSynch("maps/editor", engine.TextAsset)
    mapWriter:SaveFiles("draft", tempMaps)
    local sharing, finishDownload = require "editor/sharing", nil
    local fetch = sharing.DownloadMap
    function sharing.DownloadMap(_, onDone) finishDownload = onDone end
    JoinMatch "home"
    Relay2Game:MapChange(ada, nobody, game.MapType.CustomOnline, 1, "", "Far away", 0, false, 4)
    WaitUntil(function() return finishDownload end)
    Cly2SvoConnection:OnDisConnected()
    finishDownload()
    wait(1)
    test.Equal(rounds.phase, "home", "phase of the local player")
    test.Equal(game.TimeHandler.managerTime, 1, "speed of the game")
    test.Equal(#maps.FindMapsInFolder(tempMaps), 1, "number of unfinished maps in the editor")
    sharing.DownloadMap = fetch
end)

test.RunCase("restarting the game while it connects to a match cancels the connection", function()
    local join, disconnect, hasDisconnected = connection.Join, connection.Disconnect, false
    function connection.Join() function connection.Disconnect() hasDisconnected = true end end -- the relay hasn't answered yet
    require("online/match").Join("brawl", "Bo", "127.0.0.1")
    WaitUntil(function() return connection.Disconnect ~= disconnect end)
    startRoutine(function() game.GameManager.Instance:RestartGame() end)
    wait(1)
    test.Equal(hasDisconnected, true, "whether the game has disconnected")
    test.Equal(rounds.phase, "home", "phase of the local player")
    connection.Join, connection.Disconnect = join, disconnect
end)

test.RunCase("the game leaves a relay with other messages, even if the match was joined in the debugger", function()
    local disconnect, hasDisconnected = connection.Disconnect, false
    function connection.Disconnect() hasDisconnected = true end
    Relay2Game:RelaySpeaks(0, connection.GetProtocolDescription())
    test.Equal(hasDisconnected, false, "whether the game has left a relay with the same messages")
    test.Equal(sentMessages.VersionMatches[1], returnKey, "key in the message with which the game joins the match")
    sentMessages.VersionMatches = nil
    Relay2Game:RelaySpeaks(0, "Join ss\n")
    test.Equal(hasDisconnected, true, "whether the game has left a relay with other messages")
    test.Equal(sentMessages.VersionMatches, nil, "message that would make the player join")
    connection.Disconnect = disconnect
end)

test.RunCase("a player who joins while the others are on the podium sees them when they return home", function()
    JoinMatch "podium"
    local ownName = players.GetLocalPlayer().name
    test.Equal(GetVisibleFighterNames(), "- - " .. ownName, "visible fighters at first")
    Relay2Game:CameHome(ada, 3)
    waitFrame()
    test.Equal(GetVisibleFighterNames(), "Ada Bonk " .. ownName, "visible fighters after the others have returned home")
end)

Cly2SvoConnection:OnDisConnected()

test.RunCase("a fighter who was beaten at home before a fight still wears their clothes in the next match", function()
    local me, cap = players.GetLocalPlayer(), wardrobe.rows[1].items[1]
    wait(1)
    wardrobe.Wear(me.fighter, wardrobe.rows[1], cap)
    wardrobe.Save(me.fighter)
    for delay = 1, 26 do -- the home scene checks its fighters four times a second
        me.fighter.HeaderHandler:TakeDamage(1000, nil, "Other", false)
        wait(0.3)
        rounds.StopMatch() -- like at the start of a fight
        wait(1.6 + 0.02 * delay)
        JoinMatch "home"
        test.Equal(wardrobe.GetWornItem(me.fighter, wardrobe.rows[1]), cap, "worn hat")
        Cly2SvoConnection:OnDisConnected()
        wait(1)
    end
end)

test.RunCase("of two players on one device, only the first takes part in online matches, and the second controls nobody", function()
    local pad = engine.VirtualGamepad()
    wait(1)
    test.PressButton("A")
    test.PressButton("Menu", pad)
    test.Equal(players.all[2].name, "Player 2", "second player at home")
    JoinMatch "home"
    local me = players.GetLocalPlayer().fighter
    local startZ = me.Torso.position.z
    pad:SetLeftStick(engine.Vector2(1, 0))
    wait(0.4)
    test.Near(me.Torso.position.z, startZ, 0.3, "position of the first player")
    test.PressButton("Menu", pad)
    test.Equal(game.PauseManager.isPaused, false, "whether the game is paused")
    Cly2SvoConnection:OnDisConnected()
    wait(1)
    test.Equal(players.all[2].name, "Player 2", "second player after the match")
end)

test.RunCase("a player isn't shown until all slots before theirs are used", function()
    Relay2Game:Welcome(me, 0, 3, returnKey)
    Relay2Game:FighterCame(me, 0, false, "Bo", 0, "home")
    Relay2Game:FighterCame(ada, 2, false, "Ada", 0, "home")
    Relay2Game:HostIs(me)
    wait(1)
    test.Equal(players.all[3], nil, "player in the third slot")
    Relay2Game:FighterCame(3, 1, true, "Bonk", 0, "home")
    test.Equal(players.all[3].name, "Ada", "player in the third slot")
end)

test.RunCase("the name of a remote player can't change the text size", function()
    Relay2Game:FighterCame(4, 3, false, "<size=900>Cleo", 0, "home")
    test.Equal(players.all[4].name:find "<size", nil, "position of the size tag in the name")
end)

test.RunCase("a player who leaves after going home from a fight doesn't take part in the next one", function()
    Relay2Game:FighterCame(4, 3, false, "Cleo", 0, "home")
    Relay2Game:MapChange(me, nobody, 0, 77, "arenas/island", "", 0, false, 4)
    WaitUntil(function() return rounds.phase == "travel" end)
    Relay2Game:CameHome(4, 4) -- Cleo's game can't load the map
    WaitUntil(function() return rounds.phase == "fight" end)
    Relay2Game:FighterLeft(4)
    Relay2Game:MapChange(me, nobody, 0, 77, "arenas/window_box", "", 0, false, 5)
    WaitUntil(function() return rounds.phase == "travel" end)
    test.Equal(#players.all, 3, "number of players")
end)

test.RunCase("a bot that replaces a waiting player appears in the next round", function()
    WaitUntil(function() return rounds.phase == "fight" end)
    Relay2Game:CameHome(ada, 5)
    Relay2Game:FighterCame(ada, 2, true, "Ada", 0, "waiting")
    test.Equal(players.all[3].fighter.object.activeInHierarchy, false, "visibility in this round")
    Relay2Game:MapChange(me, nobody, 0, 77, "arenas/island", "", 0, false, 6)
    WaitUntil(function() return rounds.phase == "fight" end)
    test.Equal(players.all[3].fighter.object.activeInHierarchy, true, "visibility in the next round")
end)

quit(test.GetExitCode())
