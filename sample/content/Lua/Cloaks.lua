-- The cloaks that players have chosen hang on their backs, and on that of the player's picture in panels. A body changes with
-- clothes and maps, and serves one player after the other: so what hangs there is compared with who wears it, again and again.
local OnEvent = require "Lua/OnEvent"
local Widgets = require "Lua/UI/Widgets"
local QEND = Native.QEND
local core = QEND.CoreEntry
local cloakChangeType = 33  -- the number of cloaks among the changes of a player's look
local checkSeconds = 0.1    -- seconds between two looks at them

-- Returns the server's record of a player; nil for a likeness, which wears no cloak.
local function PlayerRecord(id)
    local record = core.gSceneObjMgr:GetEntityData(id)
    return record and record.ObjType == QEND.EnEntType.EnEntType_Player and record or nil
end

-- Returns the cloak that a player wears: 0 for none, also while he is transformed.
local function WornCloak(player)
    if core.gMorphMgr:IsInMorph(player.ServerID) then return 0 end
    if player == core.gActorMgr.MainPlayer then
        local cloakInfo = QEND.ShieldMgr.Instance.info
        return cloakInfo and cloakInfo.useLevel or 0
    end
    local record = PlayerRecord(player.ServerID)
    return record and record.PiFeng or 0
end

local function ShowCloak(back, wornId, layer)
    if not back then return end
    for id, row in pairs(t_pifeng) do
        local cloak = back:Find("Cloak" .. id)
        if cloak then
            cloak.gameObject:SetActive(id == wornId)
        elseif id == wornId then
            cloak = QEND.CommonTools.AddSubChild(back.gameObject, ConfigData.NpcConfig.Model[row.model].skl)
            cloak.name = "Cloak" .. id
            QEND.CommonTools.SetLayer(cloak, layer)
        end
    end
end

OnEvent(QEND.GameEvent.GE_SC_PLAYER_SHOW_CHANGED, function(change)
    local record = change.Type == cloakChangeType and PlayerRecord(change.RoleID)
    if record then record.PiFeng = change.Value end
end)

function Start()
    Widgets.After(self.gameObject, checkSeconds, Start)
    for _, player in ipairs(core.gActorMgr:GetAllPlayerActors()) do
        ShowCloak(player:GetChildTransform("E_back"), WornCloak(player), player.gameObject.layer)
    end
    local player, panelModel = core.gActorMgr.MainPlayer, QEND.PlayerModelShowInfo.CurModeShow
    if not IsAlive(player) or not IsAlive(panelModel) then return end
    ShowCloak(QEND.CommonTools.DeepFindChild(panelModel.transform, "E_back"), WornCloak(player), panelModel.gameObject.layer)
end
