-- Translates texts into the player's language. The file content/texts/menus.json contains the English texts that
-- scripts and templates use, and their translations.

local Settings = engine.Settings

Language = Language or {}

-- Codes of the languages in the order of the options menu. Fonts use different codes for some of them.
local languages = {"en", "zh_Hans", "zh_Hant", "jp", "kr", "fr", "de", "ru", "pb", "es", "th", "vn"}
local fontLanguages = {zh_Hans = "zh-Hans", zh_Hant = "zh-Hant", jp = "ja", kr = "ko", pb = "pt", vn = "vi"}
local currentLanguage
local words, sentences = {}, {}
local translated = {} -- cache of translated texts, because some are needed in every frame

--- Returns the index of the operating system's language in `languages`, or 1 for English if the game doesn't support
-- it.
local function GetSystemLanguageIndex()
    local names = {"English", "ChineseSimplified", "ChineseTraditional", "Japanese", "Korean", "French", "German",
        "Russian", "Portuguese", "Spanish", "Thai", "Vietnamese"}
    for i, name in ipairs(names) do
        if name == game.CSCall.getNativeLanguage() then return i end
    end
    return 1
end

-- Use the language of the operating system if the player has chosen none, or if the chosen one was added by a mod that
-- no longer exists.
if not languages[tonumber(Settings.GetString("language_index", ""))] then
    local index = GetSystemLanguageIndex()
    Settings.SetString("language_index", tostring(index))
    if game.UmboUIManager.Instance then game.UmboUIManager.Instance:SetLanguage(index) end
end

--- Turns a text with placeholders into a pattern, so that "%s wins!" matches "Ada wins!".
local function MakeSearchPattern(textWithPlaceholders)
    return "^" .. textWithPlaceholders:gsub("[%^%$%(%)%.%[%]%*%+%-%?]", "%%%0"):gsub("%%s", "(.+)") .. "$"
end

--- Returns the placeholders of a text, such as "%s", in their order.
local function FindPlaceholders(text)
    local placeholders = {}
    for placeholder in text:gsub("%%%%", ""):gmatch "%%[%d.]*.?" do placeholders[#placeholders + 1] = placeholder end
    return table.concat(placeholders, " ")
end

--- Reads the translations into the current language from a file. If the file contains a mistake, the error is logged
-- and the old translations stay in use. A translation with wrong placeholders is replaced by the English text. Otherwise,
-- this text would lack a name, or each use of it would fail.
local function ReadTranslations(fileName)
    local works, texts = pcall(game.LanguageTextComponent.ReadTranslations, fileName, currentLanguage)
    if not works then return startRoutine(error, texts, 0) end
    words, sentences, translated = {}, {}, {}
    for i = 1, #texts, 2 do
        local english, text = texts[i], texts[i + 1]
        if english:find("%s", 1, true) then
            if FindPlaceholders(text) ~= FindPlaceholders(english) then
                startRoutine(error, ('%s.json: "%s" must contain the same placeholders as "%s"'):format(fileName, text, english), 0)
                text = english
            end
            sentences[#sentences + 1] = {pattern = MakeSearchPattern(english), text = text}
        end
        words[english] = text
    end
end

local function FindTranslation(englishText)
    if words[englishText] then return words[englishText] end
    for _, sentence in ipairs(sentences) do
        local names = {englishText:match(sentence.pattern)}
        if names[1] then return sentence.text:format(unpack(names)) end
    end
    return ""
end

--- Called by the game. Returns the translation of an English text, or an empty text if there is none.
function Language:GetLanguageContent(text)
    local wanted = languages[tonumber(Settings.GetString("language_index", "1"))] or "en"
    if wanted ~= currentLanguage then
        currentLanguage = wanted
        engine.Font.set_language(fontLanguages[currentLanguage] or currentLanguage)
        ReadTranslations "texts/menus"
    end
    translated[text] = translated[text] or FindTranslation(text)
    return translated[text]
end

--- Translates a text that a script wants to show. The text may be enclosed in tags such as <size=46>. Further arguments
-- replace each "%s" and aren't translated. Texts without a translation stay in English.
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

if not Language.Refresh then -- don't add a second listener when this script runs again
    engine.Assets.refreshed:Add(function(asset) Language.Refresh(asset.name) end)
end

--- Reloads the translations when a developer has changed their file.
function Language.Refresh(file)
    if file ~= "texts/menus" then return end
    ReadTranslations(file)
    game.LanguageTextComponent.TranslateAllLabels()
end
