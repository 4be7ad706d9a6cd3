-- Shows a person's words when the player touches him, and what he has for the player: quests to take, rewards, and
-- goods.
local Quests = require "Lua/Model/Quests"
local Shop = require "Lua/Model/Shop"
local Widgets = require "Lua/UI/Widgets"
local QEND = Native.QEND
local MyLoc = QEND.MyLoc

local npc
local thanks  -- the person's thanks for a quest that the player has done, or nil
local hasTaken = false  -- whether the player has taken a quest in this talk, which then ends when no other is left

-- Ends the talk. It has filled the screen, so UIMain has to come back.
local function EndTalk() QEND.MainPanelMgr.Instance:ShowPanel("UIMain") end

local goodsEntry = "goods"
local listPosition = Offers.transform.anchoredPosition
-- The greatest height of the list in this talk: its first line keeps its place while the player takes one quest after
-- the other.
local maxListHeight = 0

-- Returns the person's words: his thanks, and his request if he has a quest, or what he says otherwise.
local function TalkText(offer)
    local request = offer and not Quests.IsGoalReached(offer) and Quests.OpeningText(offer)
    return request and thanks and thanks .. " " .. request or request or thanks or Quests.SmallTalkText(npc)
end

local function ShowOffers()
    local offers = Quests.FindByPerson(npc)
    Widgets.SetText(Text, TalkText(offers[1]))
    if #Shop.GoodsOf(npc) > 0 then table.insert(offers, goodsEntry) end
    Widgets.Fill(Offers, offers, "UI/Prefabs/Main/Offer", function(row, id)
        if id == goodsEntry then
            Widgets.SetLine(row, MyLoc.Get("UI.Shop.Title"), MyLoc.Get("UI.Shop.Look"))
            Widgets.OnClick(row, function()
                local merchant = npc
                EndTalk()
                QEND.MainPanelMgr.Instance:ShowDialog("UIShop"):GetEnvTable().Open(merchant)
            end)
            return
        end
        local isDone = Quests.IsGoalReached(id)
        Widgets.SetLine(row, Quests.Title(id), MyLoc.Get(isDone and "UI.Quest.Collect" or "UI.Quest.Take"))
        Widgets.OnClick(row, function()
            if isDone then return Quests.RequestReward(id) end
            hasTaken = true
            QEND.TaskMgr.Instance:Send_CS_AcceptQuest(id)
        end)
    end)
    local height = Offers.transform.sizeDelta.y
    maxListHeight = math.max(maxListHeight, height)
    Offers.transform.anchoredPosition = {x = listPosition.x, y = listPosition.y + maxListHeight - height}
    if hasTaken and #offers == 0 then EndTalk() end
end

local function OnTalk(_, parameter)
    npc, hasTaken, maxListHeight = parameter.intParameter, false, 0
    thanks = Quests.PopThanks(npc)
    QEND.MainPanelMgr.Instance:HideDialog("JoystickPanel", true)  -- comes back with UIMain
    Widgets.SetText(Name, t_npc[npc].name)
    local model = ConfigData.NpcConfig.Model[t_npc[npc].look]
    if model then QEND.NpcCameraShow.ShowModel(model.skl) end
    Picture:SetActive(model ~= nil)
    ShowOffers()
end

function OnHide()
    hasTaken = false
    QEND.NpcCameraShow.DestroyNpcCamera()
end

OnRegisterEvent, OnRemoveEvent = Widgets.ListenFunctions {
    [QEND.GameEvent.GE_CC_OPENTONPCMSG] = OnTalk,
    [QEND.GameEvent.GE_CC_TaskUpdate] = function()
        if not npc or not self.IsShown then return end  -- the scripted scene of a quest ends the talk at once
        thanks = Quests.PopThanks(npc) or thanks
        ShowOffers()
    end,
}

function Awake()
    Widgets.OnClick(Leave, EndTalk)
end

-- Ends the talk when the player is defeated.
function Update()
    local player = QEND.CoreEntry.gActorMgr.MainPlayer
    if self.IsShown and IsAlive(player) and player:IsDeath() then EndTalk() end
end
