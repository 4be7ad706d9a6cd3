-- The wanted list: the man who is looked for, and the reward for him.
local Items = require "Lua/UI/Items"
local QuestRun = require "Lua/Model/QuestRun"
local Widgets = require "Lua/UI/Widgets"
local QEND = Native.QEND
local GameEvent, MyLoc, wanted = QEND.GameEvent, QEND.MyLoc, QEND.TongJiMgr.Instance

local openState, huntedState, foundState = 0, 1, 2  -- states
local menPerDay = 5

local function GoThere(row)
    self:Close()
    QuestRun.Walk({x = row.place.x, z = row.place.z, monster = row.monster_id}, row.place.map)
end

local function ButtonsFor(row, info)
    if info.state == foundState then
        return {{MyLoc.Get("UI.Quest.Collect"), function() wanted:Send_CS_GetTongJiReward(info.id, 0) end}}
    elseif info.state == huntedState then
        return {{MyLoc.Get("UI.Quest.Go"), function() GoThere(row) end},
                {MyLoc.Get("UI.Quest.GiveUp"), function() Common.Ask("UI.Quest.GiveUp", function() wanted:Send_CS_GiveUpTongJi(info.id) end) end}}
    end
    local secondsLeft = wanted:GetCurLeftTime()
    return {{MyLoc.Get("UI.Quest.Take"), function() wanted:Send_CS_AcceptTongJi(info.id) end},
            {secondsLeft > 0 and MyLoc.Format("UI.Wanted.AnotherIn", secondsLeft) or MyLoc.Get("UI.Wanted.Another"),
             secondsLeft == 0 and function() wanted:Send_CS_TongJiRefresh(1) end or nil}}
end

local function Show()
    local info = wanted.info
    local maxMen = info.buyCount + menPerDay
    local about, row = MyLoc.Format("UI.Wanted.Today", info.finishCount, maxMen, info.curScore), t_fengyao[info.id]
    if info.state == openState and info.finishCount >= maxMen then
        about, row = about .. "\n" .. MyLoc.Get("UI.Wanted.Over"), nil
    end
    Widgets.SetText(About, about)
    local lines = row and {
        {t_monster[row.monster_id].name, ("%d / %d"):format(info.state == foundState and row.count or info.nParam, row.count)},
        {t_map[row.place.map].name, Items.RewardText(Items.RewardForLevel(row.reward))},
    } or {}
    for _, box in ipairs(t_wantedbox) do
        local isReady = info.curScore >= box.score and not wanted:IsHaveBoxId(box.id)
        table.insert(lines, {
            MyLoc.Format("UI.Wanted.Box", box.score),
            wanted:IsHaveBoxId(box.id) and MyLoc.Get("UI.Wanted.BoxTaken") or isReady and MyLoc.Get("UI.Quest.Collect")
                or Items.RewardText(Items.RewardForLevel(box.reward)),
            isReady and function() wanted:Send_CS_GetTongJiBox(box.id) end or nil,
        })
    end
    Widgets.FillLines(List, lines, function(line) return table.unpack(line) end)
    Widgets.FillButtons(Buttons, row and ButtonsFor(row, info) or {})
end

-- Counts down the seconds until the player can choose another wanted man. The buttons stay: a finger may be on one.
local shownSeconds = 0
function Update()
    local secondsLeft = self.IsShown and wanted.info.state == openState and wanted:GetCurLeftTime() or 0
    local anotherButton = Buttons.transform:Find("2")
    if secondsLeft == shownSeconds or not anotherButton then return end
    shownSeconds = secondsLeft
    if secondsLeft == 0 then return Show() end
    Widgets.SetText(anotherButton.gameObject, MyLoc.Format("UI.Wanted.AnotherIn", secondsLeft), "Label")
end

local function RewardListener(rows, key)
    return function(_, parameter)
        local answer = parameter.msgParameter
        if answer.result == 0 then Items.ShowRewardOf(rows[answer[key]]) end
    end
end

OnRegisterEvent, OnRemoveEvent = Widgets.ListenFunctions {
    [GameEvent.GE_CC_TongJiUpdate] = Show,
    [GameEvent.GE_PLAYER_LV] = Show,
    [GameEvent.GE_SC_GetTongJiReward] = RewardListener(t_fengyao, "id"),
    [GameEvent.GE_SC_GetTongJiBoxResult] = RewardListener(t_wantedbox, "boxId"),
}
OnShow, OnLanguage = Show, Show
