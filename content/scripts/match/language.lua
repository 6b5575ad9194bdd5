-- What the game says, in the player's language. The texts stand in content/texts/menus.json: in English, as templates and
-- scripts write them, and in every other language.

local Settings = engine.Settings

Language = Language or {}

-- The languages by their number in the options, and what fonts call them where that is another name
local order = {"en", "zh_Hans", "zh_Hant", "jp", "kr", "fr", "de", "ru", "pb", "es", "th", "vn"}
local readers = {zh_Hans = "zh-Hans", zh_Hant = "zh-Hant", jp = "ja", kr = "ko", pb = "pt", vn = "vi"}
local shown
local words, sentences = {}, {}
local said = {} -- what was asked for before: names on the cards in every frame

--- The number of the language that the player's system speaks, or of English.
local function OfTheSystem()
    local names = {"English", "ChineseSimplified", "ChineseTraditional", "Japanese", "Korean", "French", "German",
        "Russian", "Portuguese", "Spanish", "Thai", "Vietnamese"}
    for i, name in ipairs(names) do
        if name == game.CSCall.getNativeLanguage() then return i end
    end
    return 1
end

if not order[tonumber(Settings.GetString("language_index", ""))] then -- nobody has chosen yet, or it went with its mod
    local index = OfTheSystem()
    Settings.SetString("language_index", tostring(index))
    if game.UmboUIManager.Instance then game.UmboUIManager.Instance:SetLanguage(index) end
end

--- "%s wins!" also stands for what it says of anybody.
local function Pattern(text)
    return "^" .. text:gsub("[%^%$%(%)%.%[%]%*%+%-%?]", "%%%0"):gsub("%%s", "(.+)") .. "$"
end

--- A file with a mistake in it changes nothing.
local function Read(name)
    local works, texts = pcall(game.LanguageTextComponent.ReadTexts, name, shown)
    if not works then return startRoutine(error, texts, 0) end
    words, sentences, said = {}, {}, {}
    for i = 1, #texts, 2 do
        local english, text = texts[i], texts[i + 1]
        words[english] = text
        if english:find("%s", 1, true) then sentences[#sentences + 1] = {pattern = Pattern(english), text = text} end
    end
end

local function Translate(text)
    if words[text] then return words[text] end
    for _, sentence in ipairs(sentences) do
        local name = text:match(sentence.pattern)
        if name then return sentence.text:format(words[name] or name) end
    end
    return ""
end

--- The text in the player's language, or nothing when it is to stay as it is.
function Language:GetLanguageContent(text)
    local wanted = order[tonumber(Settings.GetString("language_index", "1"))] or "en"
    if wanted ~= shown then
        shown = wanted
        engine.Font.set_language(readers[shown] or shown)
        Read "texts/menus"
    end
    said[text] = said[text] or Translate(text)
    return said[text]
end

--- The same for what scripts write themselves, also between tags. Names and numbers for each "%s" follow, and are left as
-- they are.
function Language.Say(text, ...)
    local open, words, close = text:match("^(<[^>]+>)(.*)(</[^>]+>)$")
    if words then return open .. Language.Say(words, ...) .. close end
    local said = Language:GetLanguageContent(text)
    said = said ~= "" and said or text
    return select("#", ...) > 0 and said:format(...) or said
end

--- A font below "game/artist/ui" for titles, buttons and so on; none: the template's.
function Language:GetLanguageResName(kind) return "" end

if not Language.Refresh then -- this script may have run before
    engine.Assets.refreshed:Add(function(asset) Language.Refresh(asset.name) end)
end

--- Mended words are seen at once.
function Language.Refresh(file)
    if file ~= "texts/menus" then return end
    Read(file)
    game.LanguageTextComponent.TranslateAll()
end
