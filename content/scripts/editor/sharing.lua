-- Shares maps with friends. A saved map is uploaded to the map server, which returns a number. Friends download the map
-- with this number.

local Utility, Settings = game.LevelEditor.Utility, engine.Settings
local sharing = {}

--- Describes the map server on a computer. `computer` is its address without a port, or "" for this computer.
local function DescribeServer(computer, certificate)
    local isThisComputer = computer == ""
    local address = isThisComputer and "http://127.0.0.1:8090" or "https://" .. computer .. ":8093"
    return {
        computer = computer,
        address = address,
        -- Each server gets its own token, because its administrator could otherwise change the player's maps on other
        -- servers. Servers on other computers are identified by their certificate, because their address can change, and
        -- another computer may use it later.
        tokenSetting = "MapToken " .. ((isThisComputer or certificate == "") and address or certificate:gsub("%s", "")),
        numberPrefix = "SharedMap ", -- begins the names of the settings that store the numbers of the player's maps
    }
end

--- Returns the map server with which the player shares maps. By default, it runs on the same computer as the friends'
-- account service. The setting "MapStore" can contain the address of another one.
local function GetFriendsServer()
    -- The port in this setting belongs to the account service, so it is left out.
    local computer = Settings.GetString("Friends Address"):match "^[^:]*"
    local server = DescribeServer(computer, Settings.GetString "Friends Certificate")
    if Settings.HasKey "MapStore" then
        server.address = Settings.GetString "MapStore"
        server.computer, server.tokenSetting = server.address, "MapToken " .. server.address
    end
    return server
end

--- Returns the map server for the maps of an online match. All players need the same map server, because each server
-- numbers its maps itself. `computer` is that of the relay, or "" for this computer. If no server answers on another
-- computer, returns the friends' server.
function sharing.FindMatchServer(computer)
    local friendsServer = GetFriendsServer()
    if computer == friendsServer.computer or Settings.HasKey "MapStore" then return friendsServer end
    local certificate
    if computer ~= "" then
        game.CSCall.TrustServersOn(computer, function(result) certificate = result end)
        while not certificate do waitFrame() end
        if certificate == "" then return friendsServer end
    end
    local server = DescribeServer(computer, certificate)
    server.numberPrefix = server.numberPrefix .. computer .. "/"
    return server
end

local function GetNoAnswerText(server) return require("online/connection").GetConnectionErrorText(server.computer) end

--- Returns a secret token, which proves to the map server that a map belongs to this player. Creates it if necessary.
local function GetOrCreateToken(server)
    local key = server.tokenSetting
    if not Settings.HasKey(key) then
        Settings.SetString(key, ("%d-%d"):format(os.time(), engine.Random.RangeInt(1, 1000000000)))
    end
    return Settings.GetString(key)
end

--- Keeps using the token that an earlier version of the game has stored, so that the player can still change their
-- maps. The first versions stored one token for all map servers. Later versions stored one for each address, then one
-- for each address and certificate. Call this function before the address of the map server changes, because the old
-- token belongs to the old address.
function sharing.AdoptOldToken()
    local server = GetFriendsServer()
    local key, addressKey = server.tokenSetting, "MapToken " .. server.address
    local certificate = Settings.GetString("Friends Certificate"):gsub("%s", "")
    -- Begin with the newest key, because only the first token is kept.
    for _, oldKey in ipairs {addressKey .. certificate, addressKey, "MapToken"} do
        if oldKey ~= key and Settings.HasKey(oldKey) then
            if not Settings.HasKey(key) then Settings.SetString(key, Settings.GetString(oldKey)) end
            Settings.DeleteKey(oldKey)
        end
    end
end

--- Returns the number of the player's map on the map server, or nil if it isn't shared. Like in the functions below,
-- `server` is optional. By default, it is the friends' server.
function sharing.GetMapNumber(name, server)
    local number = Settings.GetString((server or GetFriendsServer()).numberPrefix .. name, "")
    return number ~= "" and number or nil
end

--- Uploads a map, or replaces its older version on the server. Calls `onFinished` with the map's number, or with nil
-- and an error message.
function sharing.UploadMap(folder, name, onFinished, server)
    server = server or GetFriendsServer()
    -- A map from a friend can have the same name as a map of the player. Its folder identifies it.
    if folder:find(Utility.WorkshopMapsPath, 1, true) then name = folder end
    if not require("match/maps").GetSaveTime(game.CSCall.GetPngFilePath(folder)) then
        return onFinished(nil, "This map has no preview. Open it and save it again")
    end
    local number = sharing.GetMapNumber(name, server)
    local address = server.address .. "/maps" .. (number and "/" .. number or "")
    game.CSCall.PostMapFile(address, GetOrCreateToken(server), folder, function(errorMessage, status, responseText)
        -- The server doesn't know the map's number, or the number belongs to another player. This happens when the
        -- player has changed the address of the map server. Upload the map as a new one.
        if number and (status == 404 or status == 403) then
            Settings.SetString(server.numberPrefix .. name, "")
            return sharing.UploadMap(folder, name, onFinished, server)
        end
        if status == 0 then return onFinished(nil, GetNoAnswerText(server)) end
        number = errorMessage == "" and (number or responseText:match("^%s*(%d+)%s*$"))
        if not number then return onFinished(nil, "The map server rejected this map") end
        -- If the server was restored from an old backup, another map of the player may have had this number before.
        for _, map in ipairs(require("match/maps").FindMapsInFolder(Utility.LocalMapsPath)) do
            if sharing.GetMapNumber(map.name, server) == number then Settings.DeleteKey(server.numberPrefix .. map.name) end
        end
        Settings.SetString(server.numberPrefix .. name, number)
        onFinished(number)
    end)
end

--- Downloads a map of another player. `folder` is optional. Calls `onFinished` with an error message, or without
-- arguments after a success.
function sharing.DownloadMap(number, onFinished, folder, server)
    server = server or GetFriendsServer()
    folder = folder or Utility.WorkshopMapsPath .. number
    game.CSCall.DownloadMapFile(server.address .. "/maps/" .. number, folder, function(errorMessage, status)
        if errorMessage == "" then return onFinished() end
        onFinished(status == 0 and GetNoAnswerText(server) or status == 404 and "There is no map with this number"
            or "This map can't be loaded")
    end)
end

--- Deletes a map of the player from the map server, but not from the disk. Calls `onFinished` with an error message,
-- or with nil after a success.
function sharing.DeleteFromStore(name, onFinished)
    local server, number = GetFriendsServer(), sharing.GetMapNumber(name)
    if not number then return onFinished() end
    game.CSCall.DeleteFile(server.address .. "/maps/" .. number, GetOrCreateToken(server), function(errorMessage, status)
        if errorMessage == "" or status == 404 then Settings.SetString(server.numberPrefix .. name, "") end
        onFinished(errorMessage ~= "" and errorMessage or nil)
    end)
end

return sharing
