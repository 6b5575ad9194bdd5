-- Shares maps with friends. A saved map is uploaded to the map server, which returns a number. Friends download the map
-- with this number.

local Utility, Settings = game.LevelEditor.Utility, engine.Settings
local sharing = {}

--- Returns the computer on which the friends' account service runs, or "" for this computer.
local function GetFriendsComputer()
    -- The port in this setting belongs to the account service, so it is left out.
    return Settings.GetString("Friends Address"):match "^[^:]*"
end

--- Returns the address of the map server. By default, it runs on the same computer as the friends' account service.
-- `matchComputer` is the result of `sharing.FindMatchComputer` if the map belongs to an online match, otherwise nil.
local function GetStoreAddress(matchComputer)
    local computer = matchComputer or GetFriendsComputer()
    return Settings.GetString("MapStore", computer ~= "" and "https://" .. computer .. ":8093" or "http://127.0.0.1:8090")
end

local matchCertificate = "" -- the certificate of the computer that `FindMatchComputer` has returned last

--- Returns the computer whose map server must be used for the maps of an online match, or "" for this computer. All
-- players need the same map server, because each one numbers its maps itself. Returns nil if this is the map server that
-- the player uses anyway, or if there is none on the computer of the match.
function sharing.FindMatchComputer(relayIp)
    local computer = engine.Device.IsOwnAddress(relayIp) and "" or relayIp
    if computer == GetFriendsComputer() or Settings.HasKey "MapStore" then return nil end
    matchCertificate = ""
    if computer == "" then return computer end
    local certificate
    game.CSCall.TrustServersOn(computer, function(result) certificate = result end)
    while not certificate do waitFrame() end
    matchCertificate = certificate
    return certificate ~= "" and computer or nil
end

local function GetNoAnswerText(matchComputer)
    local address = Settings.GetString("MapStore", matchComputer or Settings.GetString("Friends Address"))
    return require("online/connection").GetConnectionErrorText(address)
end

--- Returns the name of the setting that stores the token for the current map server. Each server gets its own token,
-- because its administrator could otherwise change the player's maps on other servers. Servers on other computers are
-- identified by their certificate, because another computer may use the same address later.
local function GetTokenSettingName(matchComputer)
    local usesFriendsServer = not Settings.HasKey("MapStore") and GetFriendsComputer() ~= ""
    local certificate = matchComputer and matchCertificate or usesFriendsServer and Settings.GetString("Friends Certificate") or ""
    return "MapToken " .. GetStoreAddress(matchComputer) .. certificate:gsub("%s", "")
end

--- Returns a secret token, which proves to the map server that a map belongs to this player. Creates it if necessary.
local function GetOrCreateToken(matchComputer)
    local key = GetTokenSettingName(matchComputer)
    if not Settings.HasKey(key) then
        Settings.SetString(key, ("%d-%d"):format(os.time(), engine.Random.RangeInt(1, 1000000000)))
    end
    return Settings.GetString(key)
end

--- Keeps using the token that an earlier version of the game has stored, so that the player can still change their
-- maps. The first versions stored one token for all map servers, and later versions stored one for each address. Call
-- this function before the address of the map server changes, because the old token belongs to the old address.
function sharing.AdoptOldToken()
    local key = GetTokenSettingName()
    for _, oldKey in ipairs {"MapToken", "MapToken " .. GetStoreAddress()} do
        if oldKey ~= key and Settings.HasKey(oldKey) then
            if not Settings.HasKey(key) then Settings.SetString(key, Settings.GetString(oldKey)) end
            Settings.DeleteKey(oldKey)
        end
    end
end

local function GetNumberSettingName(name, matchComputer)
    return "SharedMap " .. (matchComputer and matchComputer .. "/" or "") .. name
end

--- Returns the number of the player's map on the map server, or nil if it isn't shared.
function sharing.GetMapNumber(name, matchComputer)
    local number = Settings.GetString(GetNumberSettingName(name, matchComputer), "")
    return number ~= "" and number or nil
end

--- Uploads a map, or replaces its older version on the server. Calls `onFinished` with the map's number, or with nil
-- and an error message.
function sharing.UploadMap(folder, name, onFinished, matchComputer)
    -- A map from a friend can have the same name as a map of the player. Its folder identifies it.
    if folder:find(Utility.WorkshopMapsPath, 1, true) then name = folder end
    if not require("match/maps").GetSaveTime(game.CSCall.GetPngFilePath(folder)) then
        return onFinished(nil, "This map has no preview. Open it and save it again")
    end
    local number = sharing.GetMapNumber(name, matchComputer)
    local address = GetStoreAddress(matchComputer) .. "/maps" .. (number and "/" .. number or "")
    game.CSCall.PostMapFile(address, GetOrCreateToken(matchComputer), folder, function(errorMessage, status, responseText)
        -- The server doesn't know the map's number, or the number belongs to another player. This happens when the
        -- player has changed the address of the map server. Upload the map as a new one.
        if number and (status == 404 or status == 403) then
            Settings.SetString(GetNumberSettingName(name, matchComputer), "")
            return sharing.UploadMap(folder, name, onFinished, matchComputer)
        end
        if status == 0 then return onFinished(nil, GetNoAnswerText(matchComputer)) end
        number = errorMessage == "" and (number or responseText:match("^%s*(%d+)%s*$"))
        if not number then return onFinished(nil, "The map server rejected this map") end
        Settings.SetString(GetNumberSettingName(name, matchComputer), number)
        onFinished(number)
    end)
end

--- Downloads a map of another player. `folder` is optional. Calls `onFinished` with an error message, or without
-- arguments after a success.
function sharing.DownloadMap(number, onFinished, folder, matchComputer)
    folder = folder or Utility.WorkshopMapsPath .. number
    game.CSCall.DownloadMapFile(GetStoreAddress(matchComputer) .. "/maps/" .. number, folder, function(errorMessage, status)
        if errorMessage == "" then return onFinished() end
        onFinished(status == 0 and GetNoAnswerText(matchComputer) or status == 404 and "There is no map with this number"
            or "This map can't be loaded")
    end)
end

--- Deletes a map of the player from the map server, but not from the disk. Calls `onFinished` with an error message,
-- or with nil after a success.
function sharing.DeleteFromStore(name, onFinished)
    local number = sharing.GetMapNumber(name)
    if not number then return onFinished() end
    game.CSCall.DeleteFile(GetStoreAddress() .. "/maps/" .. number, GetOrCreateToken(), function(errorMessage, status)
        if errorMessage == "" or status == 404 then Settings.SetString(GetNumberSettingName(name), "") end
        onFinished(errorMessage ~= "" and errorMessage or nil)
    end)
end

return sharing
