-- The tab of UIPeople with the player's letters, and what was sent with them.
local Chat = require "Lua/Model/Chat"
local OnEvent = require "Lua/OnEvent"
local Items = require "Lua/UI/Items"
local Now = require "Lua/Clock"
local Persons = require "Lua/UI/People/Persons"
local QEND = Native.QEND
local GameEvent, MyLoc = QEND.GameEvent, QEND.MyLoc

local mails, game = QEND.MailDataMgr.Instance, QEND.NetLogicGame.Instance

local Letters = {
    title = "UI.People.Letters",
    emptyText = "UI.People.NoLetters",
    events = {GameEvent.GE_GetMailResult, GameEvent.GE_OpenMailResult, GameEvent.GE_GetMailItemResult, GameEvent.GE_DelMail},
}

-- The ids of the letters in their order, new and unread ones first. A letter that he reads keeps its place until the
-- tab is opened again.
local order = {}
local function UpdateOrder()
    local isListed, sorted = {}, {}
    for _, id in ipairs(order) do isListed[id] = true end
    for _, id in ipairs(mails:GetMail()) do
        if not isListed[id] then table.insert(sorted, id) end
    end
    for _, id in ipairs(order) do
        if mails.Mail[id] then table.insert(sorted, id) end
    end
    order = sorted
end

function Letters.List()
    local list = {}
    UpdateOrder()
    for _, id in ipairs(order) do
        local mail = mails:GetMailVo(id)
        table.insert(list, {
            id = id, name = Persons.EscapeMarkup(mail:GetTitle()), mail = mail, mark = mail.read == 0 and "● " or nil,
            note = mail.item == 1 and "★" or (QEND.UiUtil.GetDateTimeStrigYMD(mail.sendTime):gsub(":", "-")),
        })
    end
    return list
end

-- The server sends what is in a letter when it is opened, and the next list removes it. If it hasn't come in time, the
-- client asks for it again.
local timeout = 5  -- seconds to wait for it
local requestedId, answerDueAt  -- the letter whose text is on its way, and when it should be here
OnEvent(GameEvent.GE_GetMailResult, function() requestedId = nil end)

function Letters.About(entry)
    if not entry then return #mails:GetMail() > 0 and MyLoc.Get("UI.People.LettersHint") or "" end
    local opened = entry.mail.openMail
    if not opened then
        if requestedId ~= entry.id or Now() > answerDueAt then
            requestedId, answerDueAt = entry.id, Now() + timeout
            game:SendReqOpenMail(entry.id)
        end
        return MyLoc.Get("UI.Wait")
    end
    requestedId = nil
    local parts = {Persons.EscapeMarkup(Chat.Translate(opened:GetContnet()))}
    for _, item in ipairs(entry.mail.item == 1 and opened.items or {}) do
        if item.itemcount > 0 then
            table.insert(parts, Items.Link(item.itemid) .. (item.itemcount > 1 and " x" .. item.itemcount or ""))
        end
    end
    return table.concat(parts, "\n")
end

-- A letter has only its writer's name, so the client asks the server who that is.
local answeredWriter
OnEvent(GameEvent.GE_FRIEND_FIND, function()
    local found = QEND.FriendData.Instance.FindRole
    if found.Name == answeredWriter then Persons.WriteLetter(found.ID, found.Name) end
    answeredWriter = nil
end)

function Letters.Actions(entry)
    if not entry then
        local idsWithItems = {}
        for id, mail in pairs(mails.Mail) do
            if mail.item == 1 then table.insert(idsWithItems, id) end
        end
        return #idsWithItems > 0 and {{"UI.People.TakeAll", function() game:SendReqGetMailItem(idsWithItems) end}} or {}
    end
    local actions = {entry.mail.item == 1 and {"UI.People.Take", function() game:SendReqGetMailItem({entry.id}) end} or
        Persons.ConfirmedAction("UI.People.Delete", function() game:SendReqDelMail({entry.id}) end)}
    if entry.mail.mailTxtId == 0 then  -- a player has written it: the title is his name
        table.insert(actions, {"UI.People.Answer", function()
            answeredWriter = entry.mail:GetTitle()
            QEND.FriendData.Instance:SendFindRequest(answeredWriter)
        end})
    end
    return actions
end

function Letters.HasNews() return mails:MainRed() or mails:IsHaveUnRead() end

function Letters.RequestData()
    order = {}
    game:SendReqGetMailList()
end

return Letters
