-- Corrects the address of a server that a player has typed, and finds its IP address.

local serverAddress = {}
local maxSearchSeconds = 5

--- Corrects what players often type differently, and removes what they copy with the address, such as "http://" and
-- spaces. Chinese and Japanese input methods type wide characters, so "１９２．１６８．０．７" becomes "192.168.0.7".
function serverAddress.CorrectTypedAddress(typedAddress)
    local function ToAscii(lastByte) return string.char(lastByte:byte() - 0x60) end
    local address = typedAddress:gsub("\239\188([\129-\191])", ToAscii):gsub("。", "."):gsub("　", "")
    return (address:gsub(",", "."):gsub("%s", ""):gsub("^%a+://", ""):gsub("/.*", ""):gsub("%.+$", ""))
end

--- Returns an address like "192.168.0.7" or "192.168.0.7:5012". Players can also type the name of a computer, such as
-- "annas-pc.local". This function then waits until the system has found its address. Returns nil if there is none.
function serverAddress.Find(typedAddress)
    local computer, port = serverAddress.CorrectTypedAddress(typedAddress):match "^([^:]+)(:?%d*)$"
    if not computer or computer:find "^[%d.]+$" then return computer and computer .. port end
    local deadline, ip = engine.Time.unscaledTime + maxSearchSeconds, ""
    repeat
        ip = engine.Device.LookUpAddress(computer)
        if ip == "" then waitFrame() end
    until ip ~= "" or engine.Time.unscaledTime > deadline
    return ip:find "^[%d.]+$" and ip .. port or nil
end

return serverAddress
