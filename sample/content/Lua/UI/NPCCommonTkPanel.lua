-- What somebody of the world says when he is touched, and what he has for the player: quests to take, rewards, and goods.
local Quests = require "Lua/Model/Quests"
local Shop = require "Lua/Model/Shop"
local Widgets = require "Lua/UI/Widgets"
local QEND = Native.QEND
local MyLoc = QEND.MyLoc

local npc
local thanks  -- for what the player has done
local takes = false  -- he has taken a quest in this talk, which ends when no other is left

-- The talk fills the screen, so the world's panel has to come back after it.
local function EndTalk() QEND.MainPanelMgr.Instance:ShowPanel("UIMain") end

local goods = "goods"
local place = Offers.transform.anchoredPosition
local tallest = 0  -- how high the list has been in this talk: its first line stays there while he takes one after the other

-- What he wants done, if he has something to do.
local function Words(offer)
    local request = offer and not Quests.IsDone(offer) and Quests.Request(offer)
    return request and thanks and thanks .. " " .. request or request or thanks or Quests.Talk(npc)
end

local function ShowOffers()
    local offers = Quests.With(npc)
    Widgets.SetText(Text, Words(offers[1]))
    if #Shop.Of(npc) > 0 then table.insert(offers, goods) end
    Widgets.Fill(Offers, offers, "UI/Prefabs/Main/Offer", function(row, id)
        if id == goods then
            Widgets.SetLine(row, MyLoc.Get("UI.Shop.Title"), MyLoc.Get("UI.Shop.Look"))
            Widgets.OnClick(row, function()
                local merchant = npc
                EndTalk()
                QEND.MainPanelMgr.Instance:ShowDialog("UIShop"):GetEnvTable().Open(merchant)
            end)
            return
        end
        local isDone = Quests.IsDone(id)
        Widgets.SetLine(row, Quests.Title(id), MyLoc.Get(isDone and "UI.Quest.Collect" or "UI.Quest.Take"))
        Widgets.OnClick(row, function()
            if isDone then return Quests.Collect(id) end
            takes = true
            QEND.TaskMgr.Instance:Send_CS_AcceptQuest(id)
        end)
    end)
    local height = Offers.transform.sizeDelta.y
    tallest = math.max(tallest, height)
    Offers.transform.anchoredPosition = {x = place.x, y = place.y + tallest - height}
    if takes and #offers == 0 then EndTalk() end
end

local function Talk(_, parameter)
    npc, takes, tallest = parameter.intParameter, false, 0
    thanks = Quests.TakeThanks(npc)
    QEND.MainPanelMgr.Instance:HideDialog("JoystickPanel", true)  -- comes back with the world's panel
    Widgets.SetText(Name, t_npc[npc].name)
    local look = ConfigData.NpcConfig.Model[t_npc[npc].look]
    if look then QEND.NpcCameraShow.ShowModel(look.skl) end
    Picture:SetActive(look ~= nil)
    ShowOffers()
end

function OnHide()
    takes = false
    QEND.NpcCameraShow.DestroyNpcCamera()
end

OnRegisterEvent, OnRemoveEvent = Widgets.Listen {
    [QEND.GameEvent.GE_CC_OPENTONPCMSG] = Talk,
    [QEND.GameEvent.GE_CC_TaskUpdate] = function()
        if not npc or not self.IsShown then return end  -- the film of a quest ends the talk at once
        thanks = Quests.TakeThanks(npc) or thanks
        ShowOffers()
    end,
}

function Awake()
    Widgets.OnClick(Leave, EndTalk)
end

-- Nobody talks with somebody who has fallen.
function Update()
    local player = QEND.CoreEntry.gActorMgr.MainPlayer
    if self.IsShown and IsAlive(player) and player:IsDeath() then EndTalk() end
end
