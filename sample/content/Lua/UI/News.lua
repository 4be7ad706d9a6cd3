-- The last lines of what happened to the player, at the lower edge of the main screen.
local Widgets = require "Lua/UI/Widgets"
local QEND = Native.QEND
local MyLoc, GameEvent = QEND.MyLoc, QEND.GameEvent

local most = 4  -- lines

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
    label.text = ""
    return Widgets.Listen {[GameEvent.GE_Drop_Item] = Won, [GameEvent.GE_PLAYER_LV] = Level}
end

return News
