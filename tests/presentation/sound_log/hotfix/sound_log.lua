-- HotfixDll 1
-- This patch writes the names of all sounds that are played into the setting "playedSounds", for example
-- " jump1 interface3". If the game chooses a random clip from a list, the name of the first clip is used.

local function LogSound(soundName)
    engine.Settings.SetString("playedSounds", engine.Settings.GetString "playedSounds" .. " " .. soundName)
end

local FightSounds = class("HotfixDll.FightSounds", ReplaceType "AudioManager")
FightSounds:holder "__Hotfix_PlayFrom"
FightSounds:method(ReplaceFunction())
function FightSounds.PlayFrom(object, clips, ...)
    if #clips > 0 then LogSound(clips[1].name:match "[^/]+$") end
    return FightSounds.__Hotfix_PlayFrom:Invoke(nil, object, clips, ...)
end

local MenuSounds = class("HotfixDll.MenuSounds", ReplaceType "MusicHandler")
MenuSounds:holder "__Hotfix_PlayerUISoundEffect"
MenuSounds:method(ReplaceFunction())
function MenuSounds.PlayerUISoundEffect(self, number)
    LogSound("interface" .. number)
    return MenuSounds.__Hotfix_PlayerUISoundEffect:Invoke(self, number)
end
