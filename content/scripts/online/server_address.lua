-- Corrects the address of a server that a player has typed, and finds its IP address.

local serverAddress = {}
local maxSearchSeconds = 5

--- Corrects common typing mistakes, such as a comma instead of a point. Also removes parts that don't belong to the
-- address, such as "http://" and spaces. Chinese and Japanese input methods type wide characters, so "１９２．１６８．０．７"
-- becomes "192.168.0.7".
function serverAddress.CorrectTypedAddress(typedAddress)
    local address = typedAddress:gsub("　", ""):gsub("。", ".")
        :gsub("\239\188([\129-\191])", function(lastByte) return string.char(lastByte:byte() - 0x60) end)
        :gsub("\239\189([\129-\154])", function(lastByte) return string.char(lastByte:byte() - 0x20) end) -- ａ to ｚ
    return (address:gsub(",", "."):gsub("%s", ""):gsub("^%a+://", ""):gsub("/.*", ""):gsub("%.+$", ""))
end

--- Returns the IP address in a corrected address, without the port. If the player has typed the name of a computer, such
-- as "annas-pc.local", this function waits until the system has found its IP address. Returns nil if there is none.
function serverAddress.FindIpAddress(address)
    local computer = address:match "^([^:]+):?%d*$"
    if not computer or computer:find "^[%d.]+$" then return computer end
    local ip
    engine.Device.LookUpAddress(computer, function(foundIp) ip = foundIp end)
    local deadline = engine.Time.unscaledTime + maxSearchSeconds
    while not ip and engine.Time.unscaledTime < deadline do waitFrame() end
    return ip ~= "" and ip or nil
end

return serverAddress
