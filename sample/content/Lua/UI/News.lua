-- The last lines of what happened to the player, at the lower edge of the main screen.
local Widgets = require "Lua/UI/Widgets"
local QEND = Native.QEND
local MyLoc, GameEvent = QEND.MyLoc, QEND.GameEvent

local most = 4  -- lines

-- By the server's code. The buttons show by themselves what still cools down.
local refusals = {[3] = "UI.News.Cast3", [4] = "UI.News.Cast4", [5] = "UI.News.Cast5"}

local News = {}

function News.Open(object)
    local label, lines = object:GetComponent(QEND.RichLable), {}
    local function Tell(line)
        table.insert(lines, line)
        if #lines > most then table.remove(lines, 1) end
        label.text = table.concat(lines, "\n")
    end
    local function Won(_, parameter)
        local row = t_item[parameter.intParameter1] or t_equip[parameter.intParameter1]
        if not row then return end
        local colour = QEND.ConfigManager.Instance.BagItem:GetQualityColor(row.quality)
        local item = ("<image name=%s,1.4/><color=#%s>%s</color>"):format(row.dmeshid:match("[^#]*"), colour, row.name)
        Tell(MyLoc.Format("UI.News.Won", item, parameter.intParameter2))
    end
    local function Level() Tell(MyLoc.Format("UI.News.Level", QEND.PlayerData.Instance.BaseAttr.Level)) end
    -- The server did not let him cast.
    local function Refused(_, parameter)
        local why = refusals[parameter.msgParameter.ResultCode]
        if why then Tell(MyLoc.Get(why)) end
    end
    label.text = ""
    return Widgets.Listen {[GameEvent.GE_Drop_Item] = Won, [GameEvent.GE_PLAYER_LV] = Level,
                           [GameEvent.GE_SC_CASTSKILL] = Refused}
end

return News
