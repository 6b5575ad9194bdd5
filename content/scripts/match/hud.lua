-- What stands on the screen during a fight. How it looks is in the scene "match" and in content/hud.

local clock = require "match/clock"
local strays = require "match/strays"
local hud = {}
local Text, Image, CanvasGroup, Rectangle = engine.Text, engine.Image, engine.CanvasGroup, engine.Rectangle
local Time, Vector2, Vector3, PauseManager = engine.Time, engine.Vector2, engine.Vector3, game.PauseManager

local canvas, banner, countdown, hint -- of the match scene that is loaded
local shown, fading
local room = 1 -- the share of the width that big words have

local function Write(object, text) object:GetComponent(Text).text = Language.Say(text) end

local cream, ink = engine.Color(1, 0.965, 0.847), engine.Color(0.165, 0.125, 0.212)
local function IsDark(color) return 0.3 * color.r + 0.59 * color.g + 0.11 * color.b < 0.55 end

--- Big words that slam onto the screen and go after a while.
-- `more` may hold `small`, a line below them, `winner`, the player whose colour lies behind them, `isLow` for what must
-- not cover a fight that goes on, and `isHigh` for what leaves room for a countdown.
function hud.Shout(text, seconds, more)
    more = more or {}
    if shown then shown:Stop() end
    banner:SetActive(true)
    Write(banner:Find("words"), text)
    Write(banner:Find("small"), more.small or "")
    local isAtHome = game.GameManager.stillInMenu -- where people stand high and low, but not in the ground
    local isBelowQuips = canvas:Find("quips").activeSelf and not more.winner -- and below the podium
    local height = (isAtHome or isBelowQuips) and 0.24 or more.winner and 0.27 -- winners stand in the middle
        or more.isLow and 0.31 or more.isHigh and 0.85 or 0.74
    local place, stripe = banner:GetComponent(Rectangle), banner:Find("stripe")
    place.anchorMin, place.anchorMax = Vector2(0, height), Vector2(room, height)
    stripe:SetActive(more.winner ~= nil)
    if more.winner then
        local color = canvas:Find("cards/card_" .. more.winner .. "/body/head"):GetComponent(Image).color
        stripe:GetComponent(Image).color = color
        -- The program's remark comes in the same colour.
        canvas:Find("remark"):GetComponent(Text).outlineColor = IsDark(color) and cream or ink
    end
    local motion = banner:GetComponent(engine.Animator)
    motion:Play("slam")
    shown = startRoutine(function()
        while seconds > 0 do
            waitFrame()
            if not PauseManager.isPaused then seconds = seconds - Time.unscaledDeltaTime end
        end
        motion:Play("leave")
        waitReal(0.22)
        banner:SetActive(false)
    end)
end

--- A panel stands at the right, and leaves that share of the width.
function hud.LeaveRoom(share)
    room = share
    local place = banner:GetComponent(Rectangle)
    place.anchorMax = Vector2(room, place.anchorMax.y)
end

local function StopFading()
    if not engine.Object.IsNull(fading) then fading:Stop() end
end

--- The line that tells the keys comes and goes softly.
function hud.ShowHint(isShown)
    StopFading()
    local from, to = hint.alpha, isShown and 1 or 0
    hint.object:SetActive(true)
    fading = engine.Tween.On(hint.object, math.abs(to - from), function(share)
        hint.alpha = from + (to - from) * share
        if hint.alpha == 0 then hint.object:SetActive(false) end
    end)
    game.TweenImpl.SetAs(fading, {ease = "InOutSine", ignoresTimeScale = true})
end

--- Of "keyboard" or "controller"; of neither with another name. In menus they mean something else, and online nobody joins
-- in by them.
function hud.ShowKeysOf(device, isOnline)
    local isPlaying = not engine.Menu.current
    for _, name in ipairs {"keyboard", "controller"} do hint.object:Find(name):SetActive(isPlaying and name == device) end
    hint.object:Find("friends"):SetActive(isPlaying and not isOnline)
end

--- What somebody typed as a name is left as it is; "You" and "Player 2" are the game's own words.
function hud.NameOf(player) return player.isRemote and player.name or Language.Say(player.name) end

local cards = {}

local function MakeCard(card)
    local function Part(name, class) return card:Find("body/" .. name):GetComponent(class) end
    return {
        object = card, group = card:GetComponent(CanvasGroup), body = card:Find("body"):GetComponent(Rectangle),
        head = Part("head", Image), name = Part("name", Text), wins = Part("wins", Text), flash = Part("flash", CanvasGroup),
        health = Part("health", Image), trail = Part("trail", Image),
        eyes = card:Find("body/head/eyes"), dead = card:Find("body/head/dead"),
        before = 1, pain = 0, sinceHit = 0,
    }
end

--- In the fighter's colour; what stands on the dark plate is a lighter shade of it.
local function Paint(card, color)
    if card.color and card.color == color then return end
    card.color = color
    local function Lighter(part) return part + (1 - part) * 0.35 end
    local light = engine.Color(Lighter(color.r), Lighter(color.g), Lighter(color.b))
    card.head.color, card.wins.color, card.health.color, card.health.lowColor = color, light, light, color
end

--- Hits shake the card and light it up; what they took stays white for a moment before it runs out.
local function ShowHealth(card, health)
    local step = game.TimeHandler.playedDeltaTime
    if health < card.before then
        card.pain = math.min(card.pain + 0.35 + (card.before - health) * 2, 1)
        card.sinceHit = 0
    end
    card.before = health
    card.sinceHit = card.sinceHit + step
    card.pain = math.max(card.pain - step * 2.5, 0)

    card.health.fillAmount = health
    if card.sinceHit > 0.4 then card.trail.fillAmount = card.trail.fillAmount - step * 0.8 end
    card.trail.fillAmount = math.max(card.trail.fillAmount, health)
    card.flash.alpha = card.pain * 0.7
    local wave = card.pain * 22 -- runs as the pain fades
    card.body.anchoredPosition = Vector2(math.sin(wave) * card.pain * 7, math.cos(wave * 1.3) * card.pain * 4)

    local isDead = health <= 0
    card.eyes:SetActive(not isDead)
    card.dead:SetActive(isDead)
end

--- Where on the screen somebody flies so high that the cards hang before them.
local function HighFlyers()
    local places, camera, height = {}, engine.Camera.main, engine.Window.height
    for _, player in ipairs(hud.players) do
        local fighter = player.fighter
        local at = fighter and not fighter.info.isDead and camera:WorldToScreenPoint(fighter.Torso.position)
        if at and at.y > height * 0.85 then places[#places + 1] = Vector2(at.x, height * 0.95) end
    end
    return places
end

--- Pale are the cards of the dead, and those that would hide somebody.
local function Fade(card, flyers)
    local wanted = card.before <= 0 and card.pain == 0 and 0.55 or 1
    for _, place in ipairs(flyers) do
        if card.body:Contains(place) then wanted = 0.3 end
    end
    card.group.alpha = card.group.alpha + (wanted - card.group.alpha) * math.min(Time.unscaledDeltaTime * 12, 1)
end

--- Every frame. One card for each player, with name and health; the rounds won are written by the program.
function hud:Update()
    for _, words in ipairs {banner, countdown} do -- big words wait until a pause ends
        words.localScale = Vector3(1, 1, 1) * (PauseManager.isPaused and 0 or 1)
    end
    local flyers = HighFlyers()
    for i, card in ipairs(cards) do
        local player = hud.players[i]
        card.object:SetActive(player ~= nil and not game.GameManager.stillInMenu)
        if player then
            local fighter = player.fighter
            local health = fighter and fighter.HeaderHandler
            if fighter then Paint(card, fighter.info:GetCharMaterial().color) end
            ShowHealth(card, health and math.max(0, math.min(health.health / health.maxHealth, 1)) or 1)
            card.name.text = hud.NameOf(player)
            Fade(card, flyers)
        end
    end
    strays.Update(canvas:Find("strays"), hud.players)
end

local awards, showing = {}, nil -- those that wait, and the routine that shows one after another

local function ShowAward(name, about)
    local award = engine.Scene.Copy(engine.Assets.Load("hud/award").root, canvas)
    local group = award:GetComponent(CanvasGroup)
    Write(award:Find("title"), name)
    Write(award:Find("about"), about)
    game.AudioManager.PlayOneOf({engine.Assets.Load("sounds/pickup")}, 0.6)
    for _, way in ipairs {{0, 1, 4.2}, {1, 0, 0.3}} do
        if engine.Object.IsNull(award) then return end -- it went with its scene
        local fade = engine.Tween.On(award, 0.25, function(share) group.alpha = way[1] + (way[2] - way[1]) * share end)
        game.TweenImpl.SetAs(fade, {ease = "InOutSine", ignoresTimeScale = true})
        clock.Wait(way[3])
    end
    if not engine.Object.IsNull(award) then engine.Scene.Destroy(award) end
end

--- In a corner, as a platform tells of an achievement.
function hud.Award(name, about)
    table.insert(awards, {name, about})
    if showing and not showing.done then return end
    showing = startRoutine(function()
        while #awards > 0 do ShowAward(unpack(table.remove(awards, 1))) end
    end)
end

CSCallback = CSCallback or {}
function CSCallback.OnAchievementUnlocked(name, about) hud.Award(name, about) end

local tagging

--- Shows for a while whose fighter is whose.
function hud.ShowTags(seconds)
    if tagging then tagging:Stop() end
    game.CSCall.OnlinePlayerUIActive(true)
    game.CSCall.OnlinePlayerUIInit()
    tagging = startRoutine(function()
        wait(seconds)
        game.CSCall.OnlinePlayerUIActive(false)
    end)
end

--- Whether a button leads home now.
function hud.ShowAgain(isShown) canvas:Find("again"):SetActive(isShown) end

--- Writes from now on into the match scene that was just loaded, about these players.
function hud.Open(players)
    hud.players, room = players, 1
    canvas = engine.Scene.Find("Hud")
    banner, countdown, hint = canvas:Find("banner"), canvas:Find("countdown"), canvas:Find("hint"):GetComponent(CanvasGroup)
    for i = 1, 4 do cards[i] = MakeCard(canvas:Find("cards/card_" .. i)) end
end

--- Ends all that moves by itself.
function hud.Clear()
    StopFading()
    for _, routine in pairs {shown, tagging} do routine:Stop() end
    if engine.Object.IsNull(canvas) then return end -- the next scene isn't open yet
    for _, object in ipairs {banner, hint.object} do object:SetActive(false) end
    game.CSCall.OnlinePlayerUIActive(false)
end

return hud
