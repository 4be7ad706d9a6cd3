-- The login: the channel identifies the player, he chooses one of the servers, and goes on to his roles.
local Widgets = require "Lua/UI/Widgets"
local Servers = require "Lua/UI/Servers"
local Settings = require "Lua/Settings"
local QEND = Native.QEND
local GameEvent, StandInHost = QEND.GameEvent, QEND.StandInHost
local Connection = QEND.NetMgr.ConnectInfo
local Translate = QEND.MyLoc.Get

local account, game, channel = QEND.Account.Instance, QEND.NetLogicGame.Instance, QEND.SDKMgr.Instance
local panels = QEND.MainPanelMgr.Instance
local timeout = 15  -- seconds until a silent server counts as gone

local chosenServer
local isLoginRequested = false  -- whether the player himself has tapped "log in"
local loginTimer                -- the timer that waits for the server, or nil

local function ShowPage(page)
    for _, other in ipairs {SignInPage, AccountPage, ServerPage} do other:SetActive(other == page) end
end

-- --- Who plays

local function ShowAccount()
    if not channel:IsLogin() then return ShowPage(SignInPage) end
    Widgets.SetLine(Account, channel:GetSDKUserId(), Translate("UI.Login.Change"))
    Widgets.SetLine(Server, Translate(chosenServer and chosenServer.name or "UI.Login.NoServer"), Translate("UI.Login.Change"))
    ShowPage(AccountPage)
end

local function SignIn()
    if StandInHost.Serves then
        local name = Widgets.TypedText(Name)
        if name == "" then return Common.ShowTips(Translate("UI.Login.AccountHint")) end
        StandInHost.Account = name
        channel:SetNoneSdkUid(name)  -- the channel for tests accepts this name
    end
    isLoginRequested = true
    channel:Login()
end

local function OnChannelLogin(_, parameter)
    if parameter.intParameter == 1 and isLoginRequested then Common.ShowTips(Translate("UI.Login.ChannelRefused")) end
    isLoginRequested = false
    ShowAccount()
end

-- --- Which server

local function ShowServers()
    Widgets.Fill(List, Servers.All(), "UI/Prefabs/Common/Row", function(row, entry)
        Widgets.SetLine(row, Translate(entry.name), Servers.IsRecent(entry) and Translate("UI.Login.Recent") or "")
        Widgets.Part(row, "Chosen"):SetActive(entry == chosenServer)
        Widgets.OnClick(row, function()
            chosenServer = entry
            ShowAccount()
        end)
    end)
    ShowPage(ServerPage)
end

-- --- Into the game

local function StopWaiting(text)
    if not loginTimer then return end
    loginTimer:Cancel()
    loginTimer = nil
    panels:HideDialog("UIWaitDialog")
    if text then Common.ShowTipSinginDlg(Translate("UI.Login.Failed"), Translate(text)) end
end

local function OnNoAnswer()
    StopWaiting("UI.Login.NoAnswer")
end

local function EnterGame()
    if not chosenServer then return Common.ShowTips(Translate("UI.Login.NoServer")) end
    account.Username, account.ServerIP, account.ServerPort = channel:GetSDKUserId(), chosenServer.host, chosenServer.port
    account.ServerId, account.ServerName = chosenServer.id, Translate(chosenServer.name)
    panels:ShowDialog("UIWaitDialog")
    loginTimer = Widgets.After(self.gameObject, timeout, function()
        OnNoAnswer()
        QEND.CoreEntry.netMgr:disconnect()
    end)
    game:connectGame(chosenServer.host, chosenServer.port)
    QEND.CoreEntry.netMgr:bindConnect(function(successful)
        if not successful then OnNoAnswer() end
    end)
end

local function OnConnection(_, parameter)
    if loginTimer and parameter.intParameter == Connection.connectedlogin_Successfull then
        game:SendReqcLogin(account.Username, "pc", "game", account.ServerId, 0, 1, "", channel:GetSDKToken(), "", "1.0", "")
    end
end

local refusals = {[2] = "UI.Login.Taken", [3] = "UI.Login.Full"}

local function OnLogin(_, parameter)
    local result = parameter.msgParameter.ResultCode
    if result ~= 0 and result ~= -1 then StopWaiting(refusals[result] or "UI.Login.Refused") end
end

local function OnRolesReceived()
    if not loginTimer then return end
    StopWaiting()
    QEND.MapMgr.Instance:EnterRoleSelectScene()
end

OnRegisterEvent, OnRemoveEvent = Widgets.ListenFunctions {
    [GameEvent.GE_THIRDPARTY_LOGIN] = OnChannelLogin,
    [GameEvent.GE_CONNECTINFO] = OnConnection,
    [GameEvent.GE_CONNECT_CLOSE] = OnNoAnswer,
    [GameEvent.GE_LOGIN_MSG] = OnLogin,
    [GameEvent.GE_SC_ROLE_INFO] = OnRolesReceived,
}

-- --- The panel

local function OtherLanguage()
    for _, choice in ipairs(Settings.language.choices) do
        if choice[1] ~= Settings.language.Get() then return table.unpack(choice) end
    end
end

function OnLanguage()
    Widgets.SetText(Language, select(2, OtherLanguage()), "Label")
    ShowAccount()
end

function OnCancel()
    if ServerPage.activeSelf then ShowAccount() end
end

function OnSubmit() Widgets.Tap(SignInPage.activeSelf and Enter or Play) end

function Awake()
    Widgets.OnClick(Enter, SignIn)
    QEND.UIEventListener.Get(Name).onSubmit = SignIn
    Widgets.OnClick(Account, function() channel:Logout() end)
    Widgets.OnClick(Server, ShowServers)
    Widgets.OnClick(Back, ShowAccount)
    Widgets.OnClick(Play, EnterGame)
    Widgets.OnClick(Language, function() Settings.language.Set((OtherLanguage())) end)
    Widgets.OpenOnClick(Setting, "UISetting")
end

function OnShow()
    local last = Servers.LastRecord()
    Name:GetComponent(Native.engine.InputField).text = last and last.username or ""
    chosenServer = Servers.SuggestedServer()
    OnLanguage()
    -- The channel may still know a player who logged in last time: he needn't do it again.
    if not channel:IsLogin() then channel:Login() end
end
