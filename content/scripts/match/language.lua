-- What the game says, in the player's language. The words stand in content/texts, one line each: as the templates and
-- scripts write them, and then in every other language.

local Settings = engine.Settings

Language = {}

local order = {"en", "zh_Hans"} -- the languages by their number in the options
local shown, words

local function Number() return tonumber(Settings.GetString("language_index", "1")) or 1 end

local function Read(name)
    local columns
    for line in (engine.Assets.Load(name).text .. "\n"):gmatch("(.-)\r?\n") do
        local cells = {}
        for cell in (line .. "\t"):gmatch("(.-)\t") do cells[#cells + 1] = cell end
        if not columns then
            columns = {}
            for place, language in ipairs(cells) do columns[language] = place end
        elseif #cells > 1 then
            words[cells[1]] = cells[columns[shown] or 1]
        end
    end
end

--- The text in the player's language, or nothing when it is to stay as it is.
function Language:GetLanguageContent(text)
    local wanted = order[Number()] or "en"
    if wanted ~= shown then
        shown, words = wanted, {}
        engine.Font.set_language(shown == "zh_Hans" and "zh-Hans" or shown)
        Read "texts/menus"
    end
    return words[text] or ""
end

--- A font below "game/artist/ui" for titles, buttons and so on; none: the template's.
function Language:GetLanguageResName(kind) return "" end
