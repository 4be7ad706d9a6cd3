-- The game servers that players choose from. The client settings have the address of the sample world's server.
local settings = Native.QEND.ClientSetting.Instance
local account = Native.QEND.Account.Instance

local Servers = {}

local servers = {}
local host = settings:GetStringValue("GameServerHost")
if host then
    servers[1] = {id = 1, name = "UI.Server.Meadow", host = host, port = settings:GetIntValue("GameServerPort")}
end

function Servers.All()
    return servers
end

-- Returns the record of the server where the player was last, with the name of his account, or nil for a new player.
function Servers.LastRecord()
    return account.RecordServers[1]
end

local function FindByRecord(record)
    for _, server in ipairs(servers) do
        if server.host == record.ip and server.port == record.port then return server end
    end
end

function Servers.IsRecent(server)
    for _, record in ipairs(account.RecordServers) do
        if FindByRecord(record) == server then return true end
    end
    return false
end

-- Returns the server to offer first.
function Servers.SuggestedServer()
    local last = Servers.LastRecord()
    return last and FindByRecord(last) or servers[1]
end

return Servers
