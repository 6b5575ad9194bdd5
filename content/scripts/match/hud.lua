-- Shows everything that is displayed on top of a fight, such as large texts (banners), the players' health and
-- achievements. The layout is defined in the scene "match" and in content/hud.

local clock = require "match/clock"
local offscreenMarkers = require "match/offscreen_markers"
local hud = {}
local Text, Image, CanvasGroup, Rectangle = engine.Text, engine.Image, engine.CanvasGroup, engine.Rectangle
local Time, Vector2, Vector3, PauseManager = engine.Time, engine.Vector2, engine.Vector3, game.PauseManager

local canvas, banner, countdown, hint -- objects of the current match scene
local bannerRoutine, controlsTween
local bannerWidth = 1 -- the share of the screen width that is available for banners

--- Shows a text in the player's language. `text` can also be a number.
local function SetText(object, text) object:GetComponent(Text).text = Language.Translate(tostring(text)) end

local cream, ink = engine.Color(1, 0.965, 0.847), engine.Color(0.165, 0.125, 0.212)
local function IsDark(color) return 0.3 * color.r + 0.59 * color.g + 0.11 * color.b < 0.55 end

--- Returns the height of a banner on the screen, from 0 (bottom) to 1. `hud.ShowBanner` explains the options.
local function ChooseBannerHeight(options)
    if game.GameManager.stillInMenu then return 0.24 end -- the home scene only has room for texts at the bottom
    -- The winner usually stands in the middle of the screen, and the health bar of a boss is at the bottom.
    if options.winner then return (options.isHigh or engine.Scene.Find "boss_bar") and 0.74 or 0.27 end
    if canvas:Find("podium_messages").activeSelf then return 0.24 end -- the podium shows other texts at the top
    return 0.85 -- just below the players' cards, where texts cover the fewest fighters
end

--- Shows a banner, which is a large text, for the given number of seconds, or for 1.5 seconds if `seconds` is nil. The
-- optional table `options` can contain:
--   small    a smaller line below the text
--   winner   the slot of the player whose color is used as background
--   isHigh   true: shows the winner's text further up, because the winner stands low on the screen
function hud.ShowBanner(text, seconds, options)
    options = options or {}
    if bannerRoutine then bannerRoutine:Stop() end
    banner:SetActive(true)
    SetText(banner:Find("words"), text)
    SetText(banner:Find("small"), options.small or "")
    local height = ChooseBannerHeight(options)
    local rectangle, stripe = banner:GetComponent(Rectangle), banner:Find("stripe")
    rectangle.anchorMin, rectangle.anchorMax = Vector2(0, height), Vector2(bannerWidth, height)
    stripe:SetActive(options.winner ~= nil)
    if options.winner then
        local color = canvas:Find("cards/card_" .. options.winner .. "/body/head"):GetComponent(Image).color
        stripe:GetComponent(Image).color = color
        -- The game shows a remark about the winner. Its outline has to stand out from the winner's color.
        local winnerMessage = canvas:Find("winner_message")
        winnerMessage:GetComponent(Text).outlineColor = IsDark(color) and cream or ink
        local messageRectangle = winnerMessage:GetComponent(Rectangle)
        messageRectangle.anchorMin, messageRectangle.anchorMax = Vector2(0.5, height), Vector2(0.5, height)
    end
    local motion = banner:GetComponent(engine.Animator)
    motion:Play("slam")
    bannerRoutine = startRoutine(function()
        clock.WaitRealSeconds(seconds or 1.5)
        motion:Play("leave")
        waitReal(0.22)
        banner:SetActive(false)
    end)
end

--- Limits banners to the left part of the screen, because a menu covers the right part. `screenFraction` is the width
-- of the left part, from 0 to 1.
function hud.LimitBannerWidth(screenFraction)
    bannerWidth = screenFraction
    local rectangle = banner:GetComponent(Rectangle)
    rectangle.anchorMax = Vector2(bannerWidth, rectangle.anchorMax.y)
end

local function StopFadingControlHints()
    if not engine.Object.IsNull(controlsTween) then controlsTween:Stop() end
end

--- Fades the line that explains the controls in or out.
function hud.ShowControlHints(isShown)
    StopFadingControlHints()
    local from, to = hint.alpha, isShown and 1 or 0
    hint.object:SetActive(true)
    controlsTween = engine.Tween.Animate(hint.object, math.abs(to - from), function(progress)
        hint.alpha = from + (to - from) * progress
        if hint.alpha == 0 then hint.object:SetActive(false) end
    end)
    game.TweenImpl.SetAs(controlsTween, {ease = "InOutSine", ignoresTimeScale = true})
end

-- The names of buttons that differ from those on an Xbox controller, for each style of gamepad.
local buttonNames = {
    [engine.GamepadStyle.Sony] = {A = "✕", X = "□", Y = "△", LT = "L2", menu = "options", view = "share"},
    [engine.GamepadStyle.Nintendo] = {LT = "ZL", menu = "+", view = "−"},
}

--- Returns the name of a button as it is printed on this gamepad. `name` is its name on an Xbox controller: "A", "X", "Y",
-- "LT", "menu" or "view".
function hud.GetButtonName(name, gamepad)
    local names = gamepad and buttonNames[gamepad.style]
    return names and names[name] or name
end

local labelledGamepads = {} -- for each line of the hints: the gamepad whose button names it shows

local function ShowButtonNames(line, names, gamepad)
    if labelledGamepads[line] == gamepad then return end
    labelledGamepads[line] = gamepad
    for _, name in ipairs(names) do
        hint.object:Find(line .. "/" .. name .. "/cap"):GetComponent(Text).text = hud.GetButtonName(name, gamepad)
    end
end

--- Selects the hint that explains the keys of an input device, "keyboard" or "controller". There is no hint for other
-- devices, or while a menu is open, because the keys have other functions there. A second hint, which says that friends
-- can join, is also shown below the pause menu, but not in online matches. The hints show the button names of the given
-- gamepads, if any.
function hud.SelectControlHints(inputDevice, isOnline, gamepad, friendsGamepad)
    ShowButtonNames("controller", {"A", "X", "Y", "LT", "menu"}, gamepad)
    ShowButtonNames("friends", {"menu", "view"}, friendsGamepad)
    local menu = engine.Menu.current
    for _, name in ipairs {"keyboard", "controller"} do
        hint.object:Find(name):SetActive(not menu and name == inputDevice)
    end
    hint.object:Find("friends"):SetActive(not isOnline and (not menu or menu.object.name == "pause"))
end

--- Returns the name of a player as it is displayed. Names such as "You" and "Player 2" are translated, but not names
-- that players typed.
function hud.GetDisplayName(player) return player.isRemote and player.name or Language.Translate(player.name) end

local cards = {} -- a card for each player, with the name, the health and the number of won rounds

local function FindPlayerCardParts(card)
    local function Part(name, class) return card:Find("body/" .. name):GetComponent(class) end
    return {
        object = card, group = card:GetComponent(CanvasGroup), body = card:Find("body"):GetComponent(Rectangle),
        head = Part("head", Image), name = Part("name", Text), wins = Part("wins", Text), flash = Part("flash", CanvasGroup),
        health = Part("health", Image), trail = Part("trail", Image),
        eyes = card:Find("body/head/eyes"), dead = card:Find("body/head/dead"),
        before = 1, -- health in the last frame, from 0 to 1
        pain = 0, -- how much the card shakes and flashes, from 0 to 1
        sinceHit = 0, -- seconds since the last hit
    }
end

--- Gives a card the color of its player's fighter. Text and health bar get a lighter shade, because their background
-- is dark.
local function SetCardColor(card, color)
    if card.color and card.color == color then return end
    card.color = color
    local function Lighter(part) return part + (1 - part) * 0.35 end
    local light = engine.Color(Lighter(color.r), Lighter(color.g), Lighter(color.b))
    card.head.color, card.wins.color, card.health.color, card.health.lowColor = color, light, light, color
end

--- Updates the health on a card. After a hit, the card shakes and flashes, and the lost health stays visible in white
-- for a moment.
local function ShowHealth(card, health)
    local seconds = game.TimeHandler.playedDeltaTime
    if health < card.before then
        card.pain = math.min(card.pain + 0.35 + (card.before - health) * 2, 1)
        card.sinceHit = 0
    end
    card.before = health
    card.sinceHit = card.sinceHit + seconds
    card.pain = math.max(card.pain - seconds * 2.5, 0)

    card.health.fillAmount = health
    if card.sinceHit > 0.4 then card.trail.fillAmount = card.trail.fillAmount - seconds * 0.8 end
    card.trail.fillAmount = math.max(card.trail.fillAmount, health)
    card.flash.alpha = card.pain * 0.7
    local wave = card.pain * 22 -- changes as long as the pain fades, which shakes the card
    card.body.anchoredPosition = Vector2(math.sin(wave) * card.pain * 7, math.cos(wave * 1.3) * card.pain * 4)

    local isDead = health <= 0
    card.eyes:SetActive(not isDead)
    card.dead:SetActive(isDead)
end

--- Returns the screen positions of fighters that are so high up that the cards would cover them.
local function FindFighterPositionsBehindCards()
    local positions, camera, height = {}, engine.Camera.main, engine.Window.height
    for _, player in ipairs(hud.players) do
        local fighter = player.fighter
        local position = fighter and not fighter.info.isDead and camera:WorldToScreenPoint(fighter.Torso.position)
        if position and position.y > height * 0.85 then positions[#positions + 1] = Vector2(position.x, height * 0.95) end
    end
    return positions
end

--- Makes a card transparent if its fighter is dead, or if it covers a living fighter.
local function UpdateCardOpacity(card, fighterPositions)
    local targetAlpha = card.before <= 0 and card.pain == 0 and 0.55 or 1
    for _, position in ipairs(fighterPositions) do
        if card.body:Contains(position) then targetAlpha = 0.3 end
    end
    card.group.alpha = card.group.alpha + (targetAlpha - card.group.alpha) * math.min(Time.unscaledDeltaTime * 12, 1)
end

local achievementPanel -- shows the current achievement

--- Moves the achievement further down on the podium, so that it doesn't cover the texts about the players at the top.
local function PlaceAchievementPanel()
    if not achievementPanel or engine.Object.IsNull(achievementPanel) then return end
    local isOnPodium = canvas:Find("podium_messages").activeSelf
    achievementPanel:GetComponent(Rectangle).anchoredPosition = Vector2(20, isOnPodium and -200 or -76)
end

--- Updates the banners, and the name and health of each player. Called in every frame. The C++ class `WinCounterUI`
-- updates the number of won rounds.
function hud:Update()
    for _, words in ipairs {banner, countdown} do -- banners are hidden during a pause
        words.localScale = Vector3(1, 1, 1) * (PauseManager.isPaused and 0 or 1)
    end
    local positionsBehindCards = FindFighterPositionsBehindCards()
    for i, card in ipairs(cards) do
        local player = hud.players[i]
        local isSlotEmpty = not player or not (player.fighter or player.actions or player.isRemote)
        card.object:SetActive(not isSlotEmpty and not game.GameManager.stillInMenu)
        if player then
            local fighter = player.fighter
            local health = fighter and fighter.HeaderHandler
            if fighter then SetCardColor(card, fighter.info:GetCharMaterial().color) end
            ShowHealth(card, health and math.max(0, math.min(health.health / health.maxHealth, 1)) or 1)
            card.name.text = hud.GetDisplayName(player)
            UpdateCardOpacity(card, positionsBehindCards)
        end
    end
    offscreenMarkers.Update(canvas:Find("offscreen_markers"), hud.players)
    PlaceAchievementPanel()
end

local achievements, achievementsRoutine = {}, nil -- the achievements to show, and the routine that shows them

local function ShowAchievementPanel(name, description)
    local panel = engine.Scene.Copy(engine.Assets.Load("hud/award").root, canvas)
    achievementPanel = panel
    local group = panel:GetComponent(CanvasGroup)
    SetText(panel:Find("title"), name)
    SetText(panel:Find("about"), description or "")
    game.AudioManager.PlayOneOf({engine.Assets.Load("sounds/pickup")}, 0.6)
    -- Fade the panel in, and then out. Each entry contains the opacity before and after the change, and the seconds
    -- from the beginning of the change to the next step.
    for _, fade in ipairs {{0, 1, 4.2}, {1, 0, 0.3}} do
        if engine.Object.IsNull(panel) then return end -- it was destroyed together with its scene
        local tween = engine.Tween.Animate(panel, 0.25, function(progress) group.alpha = fade[1] + (fade[2] - fade[1]) * progress end)
        game.TweenImpl.SetAs(tween, {ease = "InOutSine", ignoresTimeScale = true})
        clock.WaitRealSeconds(fade[3])
    end
    if not engine.Object.IsNull(panel) then engine.Scene.Destroy(panel) end
end

--- Shows an achievement in a corner of the screen. Several achievements are shown one after another.
function hud.ShowAchievement(name, description)
    table.insert(achievements, {name, description})
    if achievementsRoutine and not achievementsRoutine.done then return end
    achievementsRoutine = startRoutine(function()
        while #achievements > 0 do ShowAchievementPanel(unpack(table.remove(achievements, 1))) end
    end)
end

CSCallback = CSCallback or {}
function CSCallback.OnAchievementUnlocked(name, description) hud.ShowAchievement(name, description) end

local namesRoutine

--- Shows the names of the players above their fighters for the given number of seconds. In online matches, the names
-- stay visible.
function hud.ShowPlayerNames(seconds)
    if namesRoutine then namesRoutine:Stop() end
    game.CSCall.OnlinePlayerUIActive(true)
    game.CSCall.OnlinePlayerUIInit()
    if game.MatchmakingHandler.IsNetworkMatch then return end
    namesRoutine = startRoutine(function()
        wait(seconds)
        game.CSCall.OnlinePlayerUIActive(false)
    end)
end

--- Shows or hides the hint that players can hold the jump button to return to the home scene.
function hud.ShowReturnHomeHint(isShown) canvas:Find("return_home_hint"):SetActive(isShown) end

--- Connects this module to the texts and cards of a match scene that was just loaded. Each of the given players gets a
-- card.
function hud.SetUp(players)
    hud.players, bannerWidth, labelledGamepads = players, 1, {}
    canvas = engine.Scene.Find("Hud")
    banner, countdown, hint = canvas:Find("banner"), canvas:Find("countdown"), canvas:Find("hint"):GetComponent(CanvasGroup)
    for i = 1, 4 do cards[i] = FindPlayerCardParts(canvas:Find("cards/card_" .. i)) end
end

--- Hides the banner, the hints about the controls and the players' names, and stops their animations.
function hud.HideAllTexts()
    StopFadingControlHints()
    for _, routine in pairs {bannerRoutine, namesRoutine} do routine:Stop() end
    if engine.Object.IsNull(canvas) then return end -- the next scene isn't loaded yet
    for _, object in ipairs {banner, hint.object} do object:SetActive(false) end
    game.CSCall.OnlinePlayerUIActive(false)
end

return hud
