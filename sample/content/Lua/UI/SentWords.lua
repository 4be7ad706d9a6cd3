-- Keeps the words that the player has sent last: if they get lost, or the server refuses them, they come back into
-- their field. Panels call these functions through Widgets.
local Now = require "Lua/Clock"
require "Lua/Net"
local QEND = Native.QEND

local SentWords = {}

local lastSent            -- the latest words: {input, text, at, panel, purpose}
local purposes = {}       -- what the field of each panel is for at present
local returnedWords = {}  -- by purposes: words that came back while their field was for something else

-- Tells for what the field of this panel is from now on, such as a letter to somebody. Words that have come back for
-- that are put into the field.
function SentWords.SetFieldPurpose(panel, purpose)
    purposes[panel] = purpose
    local words = returnedWords[purpose]
    if not words or not IsAlive(words.input) or words.input.text ~= "" then return end
    words.input.text = words.text
    returnedWords[purpose] = nil
end

-- Puts the latest words back into their field, now or when the field is for the same thing again. Returns false when
-- there are none, or something else has been written there.
function SentWords.RestoreSent()
    local words = lastSent
    lastSent = nil
    if not words or Now() - words.at >= 30 or not IsAlive(words.input) then return false end
    if words.purpose ~= purposes[words.panel] then
        returnedWords[words.purpose] = words
        return true
    end
    if words.input.text ~= "" then return false end
    words.input.text = words.text
    local panels = QEND.MainPanelMgr.Instance
    if not panels:IsShow(words.panel) then panels:ShowDialog(words.panel) end
    return true
end

-- The server has refused the words, and sends the reason by another message.
Net.handlers[15003] = function() SentWords.RestoreSent() end

local function OnConnectionLost()
    if SentWords.RestoreSent() then Common.ShowTips(QEND.MyLoc.Get("UI.NotSent")) end
end

-- Empties the field, whose words were sent. If the connection breaks right then, the server may not have got them: they
-- come back, and their panel opens again. A panel that closes by itself needs `cache` in MainPanelUI.lua for that.
function SentWords.ClearSent(field, panel)
    local input, net = field:GetComponent(Native.engine.InputField), QEND.CoreEntry.netMgr
    lastSent = {input = input, text = input.text, at = Now(), panel = panel, purpose = purposes[panel]}
    input.text = ""
    net:bindConnectError(OnConnectionLost)
    if net.Reconnect:IsStartReconnect() then OnConnectionLost() end
end

return SentWords
