-- Maps between players: a saved one is sent to the map store, which gives it a number for friends to fetch it by.

local Utility, Settings = game.LevelEditor.Utility, engine.Settings
local sharing = {}

--- Where friends meet, unless the player has chosen another one.
local function Store()
    local friends = Settings.GetString("Friends Address"):match "^[^:]*" -- a port there is that of the accounts
    return Settings.GetString("MapStore", friends ~= "" and "https://" .. friends .. ":8093" or "http://127.0.0.1:8090")
end

local function WhyNobodyAnswers()
    local address = Settings.GetString("MapStore", Settings.GetString("Friends Address"))
    return require("online/connection").GetConnectionErrorText(address)
end

--- Each store hears another token, or its owner could change one's maps elsewhere. That of friends is known by its
-- certificate: another machine may answer at the same address one day.
local function KeyOfToken()
    local isFriends = not Settings.HasKey("MapStore") and Settings.GetString("Friends Address") ~= ""
    return "MapToken " .. Store() .. (isFriends and Settings.GetString("Friends Certificate"):gsub("%s", "") or "")
end

--- Tells the store whose maps are whose.
local function Token()
    local key = KeyOfToken()
    if not Settings.HasKey(key) then
        Settings.SetString(key, ("%d-%d"):format(os.time(), engine.Random.RangeInt(1, 1000000000)))
    end
    return Settings.GetString(key)
end

--- Once all stores heard the same token, and then all at one address. It stays with this one, before friends meet elsewhere.
function sharing.KeepFormerToken()
    local key = KeyOfToken()
    for _, former in ipairs {"MapToken", "MapToken " .. Store()} do
        if former ~= key and Settings.HasKey(former) then
            if not Settings.HasKey(key) then Settings.SetString(key, Settings.GetString(former)) end
            Settings.DeleteKey(former)
        end
    end
end

local function KeyOf(name) return "SharedMap " .. name end

--- The number of an own map in the store, or nothing.
function sharing.NumberOf(name)
    local number = Settings.GetString(KeyOf(name), "")
    return number ~= "" and number or nil
end

--- Sends a map, or its newer form. `done` hears the number, or nothing and why.
function sharing.Send(folder, name, done)
    if folder:find(Utility.WorkshopMapsPath, 1, true) then name = folder end -- a friend's, whatever one's own are called
    if not require("match/maps").GetSaveTime(game.CSCall.GetPngFilePath(folder)) then
        return done(nil, "It has no picture yet. Open it and save it once more")
    end
    local number = sharing.NumberOf(name)
    game.CSCall.PostMapFile(Store() .. "/maps" .. (number and "/" .. number or ""), Token(), folder, function(problem, status, answer)
        if number and (status == 404 or status == 403) then -- the store has begun anew, or is another one
            Settings.SetString(KeyOf(name), "")
            return sharing.Send(folder, name, done)
        end
        if status == 0 then return done(nil, WhyNobodyAnswers()) end
        number = problem == "" and (number or answer:match("^%s*(%d+)%s*$"))
        if not number then return done(nil, "The map store doesn't take this map") end
        Settings.SetString(KeyOf(name), number)
        done(number)
    end)
end

--- Brings a map of somebody else, to the player's own ones or into another folder. `done` hears what went wrong, if anything.
function sharing.Fetch(number, done, folder)
    folder = folder or Utility.WorkshopMapsPath .. number
    game.CSCall.DownloadMapFile(Store() .. "/maps/" .. number, folder, function(problem, status)
        if problem == "" then return done() end
        done(status == 0 and WhyNobodyAnswers() or status == 404 and "Nobody shares a map with this number"
            or "This map can't be read")
    end)
end

--- Out of the store again; the own copy stays.
function sharing.TakeBack(name, done)
    local number = sharing.NumberOf(name)
    if not number then return done() end
    game.CSCall.DeleteFile(Store() .. "/maps/" .. number, Token(), function(problem, status)
        if problem == "" or status == 404 then Settings.SetString(KeyOf(name), "") end
        done(problem ~= "" and problem or nil)
    end)
end

return sharing
