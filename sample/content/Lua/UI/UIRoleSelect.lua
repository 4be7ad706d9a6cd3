-- The roles of the account: play one of them, or make a new one.
local Widgets = require "Lua/UI/Widgets"
local QEND = Native.QEND
local GameEvent = QEND.GameEvent
local Translate = QEND.MyLoc.Get

local account = QEND.Account.Instance
local panels = QEND.MainPanelMgr.Instance
local jobs = {1, 2, 3, 4}
local job = jobs[1]
local maxNameBytes, maxRoles = 31, 4  -- bytes, and roles of an account, as the server takes them
local twoBladesJob = 4  -- the profession that has a weapon in each hand

-- Returns the name of a profession. The server may know professions that the tables lack: they have no name, and nobody
-- stands on the platform.
local function NameOfJob(id)
    return t_playerinfo[id] and Translate("UI.Role.Job." .. id) or ""
end

-- Shows a role in what it wears, and a new role in what its profession begins with.
local modelLoader = self.gameObject:GetComponent(QEND.UIModelLoader)
local sceneLoader = QEND.SceneLoader

local function ShowBody(role)
    local jobRow = t_playerinfo[role.Job]
    if not jobRow then return end
    local clothes = sceneLoader.GetClothesModelID(role.FashionDress, role.Dress, role.Job, role.EquipStarMin)
    if clothes == 0 then clothes = sceneLoader.GetClothesModelID(0, 0, role.Job, 0) end  -- the tables don't know what he wears
    local weapon = sceneLoader.GetWeaponModelID(role.FashionWeapon, role.HonourWeapon, role.MagicWeapon, role.Weapon, role.Job)
    local wing = sceneLoader.GetWingModelID(role.FashionHead, role.Wing, role.Job)
    modelLoader:SetModel(table.concat(jobRow.shows, "#"), clothes, weapon, wing, role.Job == twoBladesJob, 0, 0, true)
    Turn:GetComponent(QEND.RoleSelectDrag):SetModel(modelLoader.mRoleModel)
end

local function ShowJob()
    Widgets.SetText(JobName, NameOfJob(job))
    local names = {}
    for _, id in ipairs(t_playerinfo[job].shows) do table.insert(names, t_skill[id].name) end
    Widgets.SetText(Skills, table.concat(names, "  ·  "))
    local beginner = QEND.MsgData_sLoginRole()
    beginner.Job = job
    ShowBody(beginner)
end

local function ShowPage(isCreating)
    RolePage:SetActive(not isCreating)
    CreatePage:SetActive(isCreating)
    Turn:SetActive(not isCreating)
    Present:SetActive(isCreating)
    if isCreating then ShowJob() else ShowBody(account:GetCurrRoleInfo()) end
end

local listedCount    -- how many roles the page shows
local requestedRole  -- the role that he has asked to play, until he does something else
local chosenId       -- the id of the role that he has touched, or nil

local function ShowRoles()
    local roles = {}
    listedCount = account.RoleNum
    if not account:GetRoleInfo(account.SelectIndex) then account.SelectIndex = 0 end  -- the server remembers no role
    for i = 1, account.RoleNum do
        roles[i] = {index = i - 1, role = account:GetRoleInfo(i - 1)}
        if roles[i].role.ID == chosenId then account.SelectIndex = i - 1 end
    end
    Widgets.Fill(List, roles, "UI/Prefabs/Common/Row", function(row, entry)
        Widgets.SetLine(row, entry.role.Name, NameOfJob(entry.role.Job) .. "  " .. QEND.MyLoc.Format("UI.Role.Level", entry.role.Level))
        Widgets.Part(row, "Chosen"):SetActive(entry.index == account.SelectIndex)
        Widgets.OnClick(row, function()
            chosenId, requestedRole = entry.role.ID, nil
            ShowRoles()
        end)
    end)
    Play:SetActive(#roles > 0)
    ShowPage(#roles == 0)
end

local function ShowJobs()
    Widgets.Fill(Jobs, jobs, "UI/Prefabs/Common/Row", function(row, id)
        Widgets.SetText(row, NameOfJob(id), "Name")
        Widgets.Part(row, "Chosen"):SetActive(id == job)
        Widgets.OnClick(row, function()
            job = id
            ShowJobs()
            ShowJob()
        end)
    end)
end

local function AskToPlay()
    panels:ShowDialog("UIWaitDialog")
    account:SendReqEnterGame(account.Username, "", "", "", "", "", account.ServerId, 1, 0, 0, requestedRole)
end

local function EnterGame()
    requestedRole = account:GetCurrRoleInfo().ID
    AskToPlay()
end

local function MakeRole()
    local name = Widgets.TypedText(Name)
    if name == "" then return Common.ShowTips(Translate("UI.Role.Name")) end
    if #name > maxNameBytes then return Common.ShowTips(Translate("UI.Role.TooLong")) end
    panels:ShowDialog("UIWaitDialog")
    account:SendReqCreateRole(name, job, 1, "", "")
end

local function OnRoleCreated(_, parameter)
    panels:HideDialog("UIWaitDialog")
    if parameter.msgParameter.Result ~= 0 then return Common.ShowTips(Translate("UI.Role.Refused")) end
    Name:GetComponent(Native.engine.InputField).text = ""
    chosenId = nil
    ShowRoles()
end

-- The roles come once more after a lost connection: the answer about a new role may have got lost with it, or the
-- request to play. A player who is making a role goes on.
local function OnRolesReceived()
    if account.RoleNum ~= listedCount then
        chosenId = nil
        panels:HideDialog("UIWaitDialog")
    elseif CreatePage.activeSelf then
        return
    end
    ShowRoles()
    if requestedRole then AskToPlay() end
end

-- Tells the player when his role can't play now. If it can, it goes on into its map, and this panel closes.
local function OnEnterAnswer(_, parameter)
    if parameter.msgParameter.ResultCode == 0 then return end
    requestedRole = nil
    panels:HideDialog("UIWaitDialog")
    Common.ShowTips(Translate("UI.Role.NotNow"))
end

OnRegisterEvent, OnRemoveEvent = Widgets.ListenFunctions {
    [GameEvent.GE_SC_ROLE_INFO] = OnRolesReceived,
    [GameEvent.GE_SC_CREATE_ROLE] = OnRoleCreated,
    [GameEvent.GE_SC_ENTER_GAME] = OnEnterAnswer,
}

local function LeaveForLogin() QEND.MapMgr.Instance:EnterLoginScene() end

function OnCancel()
    if account.RoleNum > 0 then ShowPage(false) end
end

-- Without a chosen role, Return only chooses one and tells its name. The next Return plays it.
function OnSubmit()
    if CreatePage.activeSelf then return Widgets.Tap(Make) end
    if chosenId then return Widgets.Tap(Play) end
    local role = account:GetCurrRoleInfo()
    chosenId = role.ID
    Common.ShowTips(QEND.MyLoc.Format("UI.Role.OnceMore", role.Name))
end

function Awake()
    Widgets.OnClick(Play, EnterGame)
    Widgets.OnClick(New, function()
        requestedRole = nil
        if account.RoleNum >= maxRoles then return Common.ShowTips(Translate("UI.Role.Full")) end
        ShowPage(true)
    end)
    Widgets.OnClick(Back, LeaveForLogin)
    Widgets.OnClick(Make, MakeRole)
    -- A player without roles has none to choose from, and goes back to the login.
    Widgets.OnClick(Cancel, function()
        if account.RoleNum == 0 then LeaveForLogin() else ShowPage(false) end
    end)
    QEND.UIEventListener.Get(Name).onSubmit = MakeRole
end

function OnShow()
    chosenId, requestedRole = nil, nil
    ShowRoles()
    ShowJobs()
end
