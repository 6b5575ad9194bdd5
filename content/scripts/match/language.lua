-- Translates texts into the player's language. The file content/texts/menus.json contains each text in English, as
-- scripts and templates use it, and its translations.

local Settings = engine.Settings

Language = Language or {}

-- The languages in the order of the options menu, and the codes that fonts use for them if they differ.
local languages = {"en", "zh_Hans", "zh_Hant", "jp", "kr", "fr", "de", "ru", "pb", "es", "th", "vn"}
local fontLanguages = {zh_Hans = "zh-Hans", zh_Hant = "zh-Hant", jp = "ja", kr = "ko", pb = "pt", vn = "vi"}
local currentLanguage
local words, sentences = {}, {}
local translated = {} -- texts that were already translated, because some are needed in every frame

--- Returns the number of the operating system's language, or 1 for English if the game doesn't support it.
local function GetSystemLanguage()
    local names = {"English", "ChineseSimplified", "ChineseTraditional", "Japanese", "Korean", "French", "German",
        "Russian", "Portuguese", "Spanish", "Thai", "Vietnamese"}
    for i, name in ipairs(names) do
        if name == game.CSCall.getNativeLanguage() then return i end
    end
    return 1
end

-- Use the language of the operating system if none is chosen yet, or if a mod that added the chosen one was removed.
if not languages[tonumber(Settings.GetString("language_index", ""))] then
    local index = GetSystemLanguage()
    Settings.SetString("language_index", tostring(index))
    if game.UmboUIManager.Instance then game.UmboUIManager.Instance:SetLanguage(index) end
end

--- Turns a text with placeholders into a pattern, so that "%s wins!" matches "Ada wins!".
local function MakePattern(text)
    return "^" .. text:gsub("[%^%$%(%)%.%[%]%*%+%-%?]", "%%%0"):gsub("%%s", "(.+)") .. "$"
end

--- Reads all translations. If the file contains a mistake, the error is logged and the old ones stay in use.
local function ReadTexts(name)
    local works, texts = pcall(game.LanguageTextComponent.ReadTexts, name, currentLanguage)
    if not works then return startRoutine(error, texts, 0) end
    words, sentences, translated = {}, {}, {}
    for i = 1, #texts, 2 do
        local english, text = texts[i], texts[i + 1]
        words[english] = text
        if english:find("%s", 1, true) then sentences[#sentences + 1] = {pattern = MakePattern(english), text = text} end
    end
end

local function FindTranslation(text)
    if words[text] then return words[text] end
    for _, sentence in ipairs(sentences) do
        local name = text:match(sentence.pattern)
        if name then return sentence.text:format(words[name] or name) end
    end
    return ""
end

--- Called by the game. Returns the translation of an English text, or an empty text if there is none.
function Language:GetLanguageContent(text)
    local wanted = languages[tonumber(Settings.GetString("language_index", "1"))] or "en"
    if wanted ~= currentLanguage then
        currentLanguage = wanted
        engine.Font.set_language(fontLanguages[currentLanguage] or currentLanguage)
        ReadTexts "texts/menus"
    end
    translated[text] = translated[text] or FindTranslation(text)
    return translated[text]
end

--- Returns the translation of a text that a script wants to show. It may be enclosed in tags, such as <size=46>. The
-- further arguments replace each "%s"; they aren't translated.
function Language.Translate(text, ...)
    local open, words, close = text:match("^(<[^>]+>)(.*)(</[^>]+>)$")
    if words then return open .. Language.Translate(words, ...) .. close end
    local translated = Language:GetLanguageContent(text)
    translated = translated ~= "" and translated or text
    return select("#", ...) > 0 and translated:format(...) or translated
end

--- Called by the game. Returns the font from "game/artist/ui" for this kind of text. An empty name keeps the font of
-- the template.
function Language:GetLanguageResName(kind) return "" end

if not Language.Refresh then -- only once, although this script runs again when it is changed
    engine.Assets.refreshed:Add(function(asset) Language.Refresh(asset.name) end)
end

--- Shows the new texts when a developer has changed the file.
function Language.Refresh(file)
    if file ~= "texts/menus" then return end
    ReadTexts(file)
    game.LanguageTextComponent.TranslateAll()
end
