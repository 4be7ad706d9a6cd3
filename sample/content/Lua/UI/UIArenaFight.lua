-- Shows who fights in the arena, and their health. The player can skip the rest of the fight, and then leave.
local Arena = require "Lua/Model/Arena"
local Widgets = require "Lua/UI/Widgets"
local engine, QEND = Native.engine, Native.QEND
local MyLoc, arena, actors = QEND.MyLoc, QEND.ArenaMgr.Instance, QEND.CoreEntry.gActorMgr

local function ShowFighter(bar, name, health, maxHealth)
    Widgets.SetText(bar, name, "Name")
    bar:GetComponent(engine.ProgressBar).value = maxHealth > 0 and health / maxHealth or 0
end

local function ShowActor(bar, actor)
    if not IsAlive(actor) then  -- beaten and gone, or not there yet
        bar:GetComponent(engine.ProgressBar).value = 0
        return
    end
    ShowFighter(bar, actor.mBaseAttr.Name, actor.mBaseAttr.CurHP, actor.mBaseAttr.MaxHP)
end

local function IsOver() return arena.IsArenaFight and (arena.CurHP[1] <= 0 or arena.CurHP[2] <= 0) end

-- Returns whether the player sees the result. That window has its own button that leaves.
local function IsResultShown()
    local panels = QEND.MainPanelMgr.Instance
    return panels:IsShow("UIArenaSuccess") or panels:IsShow("UIArenaFail")
end

function Update()
    if not self.IsShown then return end
    local isResultShown = IsResultShown()
    Skip:SetActive(not isResultShown)
    Note:SetActive(not isResultShown and not IsOver())
    if arena.IsArenaFight then
        for number, bar in ipairs {Own, Other} do
            ShowFighter(bar, arena.ArenaFighters[number].Name, arena.CurHP[number], Arena.startHealth[number])
        end
    elseif arena.IsArena then
        local attributes = QEND.PlayerData.Instance.BaseAttr
        ShowFighter(Own, attributes.Name, attributes.CurHP, attributes.MaxHP)
        ShowActor(Other, arena:GetVirtualPlayer())
    end
end

local function ShowButton()
    Widgets.SetText(Skip, MyLoc.Get(IsOver() and "UI.Arena.Leave" or arena.IsArenaFight and "UI.Arena.Skip" or "UI.Arena.GiveUp"), "Label")
end
OnLanguage = ShowButton
OnRegisterEvent, OnRemoveEvent = Widgets.ListenFunctions {[QEND.GameEvent.GE_ARENA_HP_REFRESH] = ShowButton}

-- Leaves the arena. If the fight isn't over, the player is asked before, while the fight goes on. The question closes when
-- the fight ends.
function OnCancel()
    if IsOver() then return Arena.Leave() end
    local function IsFightOn() return not IsResultShown() end
    Common.ShowTipDlg(MyLoc.Get("UI.Arena.GiveUp"), MyLoc.Get("UI.Arena.GiveUpAsk"), Arena.Leave, nil, nil, nil, IsFightOn)
end

-- Whether the player has skipped this fight, which then ends when the server says so. If he touches the button again
-- before that, he can only give up.
local hasSkipped
function OnShow()
    hasSkipped = false
    ShowButton()
end

function Awake()
    Widgets.OnClick(Skip, function()
        if hasSkipped or not arena.IsArenaFight or IsOver() then return OnCancel() end
        hasSkipped = true
        arena:DoSkipFight()
    end)
end
