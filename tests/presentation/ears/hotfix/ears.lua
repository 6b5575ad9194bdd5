-- HotfixDll 1
-- Writes down what sounds, where the test can read it: " jump1 interface3". Of several clips that are alike, the first.

local function Note(name) engine.Settings.SetString("heard", engine.Settings.GetString "heard" .. " " .. name) end

local Fight = class("HotfixDll.Fight", ReplaceType "AudioManager")
Fight:holder "__Hotfix_PlayFrom"
Fight:method(ReplaceFunction())
function Fight.PlayFrom(from, clips, ...)
    if #clips > 0 then Note(clips[1].name:match "[^/]+$") end
    return Fight.__Hotfix_PlayFrom:Invoke(nil, from, clips, ...)
end

local Interface = class("HotfixDll.Interface", ReplaceType "MusicHandler")
Interface:holder "__Hotfix_PlayerUISoundEffect"
Interface:method(ReplaceFunction())
function Interface.PlayerUISoundEffect(self, number)
    Note("interface" .. number)
    return Interface.__Hotfix_PlayerUISoundEffect:Invoke(self, number)
end
