-- The login: a name, one of the servers, and on to the roles.
local Widgets = require "Lua/UI/Widgets"
local Servers = require "Lua/UI/Servers"
local QEND = Native.QEND
local GameEvent = QEND.GameEvent
local Connection = QEND.NetMgr.ConnectInfo
local Translate = QEND.MyLoc.Get

local account, game = QEND.Account.Instance, QEND.NetLogicGame.Instance
local panels = QEND.MainPanelMgr.Instance
local server
local entering = false

-- --- Which server

local function NameOf(entry)
    return Translate(entry.name)
end

local function Choose(entry)
    server = entry
    Widgets.SetText(Server, entry and NameOf(entry) or Translate("UI.Login.NoServer"), "Name")
    Account:SetActive(true)
    ServerPage:SetActive(false)
end

local function ShowServers()
    Widgets.Fill(List, Servers.All(), "UI/Prefabs/Common/Row", function(row, entry)
        Widgets.SetText(row, NameOf(entry), "Name")
        Widgets.SetText(row, Servers.IsRecent(entry) and Translate("UI.Login.Recent") or "", "Note")
        row.transform:Find("Chosen").gameObject:SetActive(entry == server)
        Widgets.OnClick(row, function() Choose(entry) end)
    end)
    Account:SetActive(false)
    ServerPage:SetActive(true)
end

-- --- Into the game

local function Stop(text)
    if not entering then return end
    entering = false
    panels:HideDialog("UIWaitDialog")
    if text then Common.ShowTipSinginDlg(Translate("UI.Login.Failed"), Translate(text)) end
end

local function OnConnected(successful)
    if not successful then Stop("UI.Login.NoAnswer") end
end

local function OnClosed()
    Stop("UI.Login.NoAnswer")
end

local function EnterGame()
    local name = Name:GetComponent(Native.engine.InputField).text:match("^%s*(.-)%s*$")
    if name == "" then return Common.ShowTips(Translate("UI.Login.AccountHint")) end
    if not server then return Common.ShowTips(Translate("UI.Login.NoServer")) end
    entering = true
    account.Username, account.ServerIP, account.ServerPort = name, server.host, server.port
    account.ServerId, account.ServerName = server.id, NameOf(server)
    panels:ShowDialog("UIWaitDialog")
    game:connectGame(server.host, server.port)
    QEND.CoreEntry.netMgr:bindConnect(OnConnected)
end

local function OnConnection(_, parameter)
    if entering and parameter.intParameter == Connection.connectedlogin_Successfull then
        game:SendReqcLogin(account.Username, "pc", "game", account.ServerId, 0, 1, "", "", "", "1.0", "")
    end
end

local function OnLogin(_, parameter)
    local result = parameter.msgParameter.ResultCode
    if result ~= 0 and result ~= -1 then Stop("UI.Login.Refused") end
end

local function OnRoles()
    if not entering then return end
    Stop()
    QEND.MapMgr.Instance:EnterRoleSelectScene()
end

OnRegisterEvent, OnRemoveEvent = Widgets.Listen {
    [GameEvent.GE_CONNECTINFO] = OnConnection,
    [GameEvent.GE_CONNECT_CLOSE] = OnClosed,
    [GameEvent.GE_LOGIN_MSG] = OnLogin,
    [GameEvent.GE_SC_ROLE_INFO] = OnRoles,
}

-- --- The panel

-- The texts of the panel are translated when they appear.
local function ChangeLanguage()
    local current = QEND.MyLoc.CurrentLanguage
    for _, language in ipairs(QEND.MyLoc.GetAllLanguages(true)) do
        if language ~= current then
            QEND.MyLoc.CurrentLanguage = language
            break
        end
    end
    for _, part in ipairs {Title, Frame} do
        part:SetActive(false)
        part:SetActive(true)
    end
    Choose(server)
end

function Awake()
    Widgets.OnClick(Enter, EnterGame)
    Widgets.OnClick(Server, ShowServers)
    Widgets.OnClick(Back, function() Choose(server) end)
    Widgets.OnClick(Language, ChangeLanguage)
end

function OnShow()
    entering = false
    local last = Servers.Last()
    Name:GetComponent(Native.engine.InputField).text = last and last.username or ""
    Choose(Servers.Latest())
end
