-- The map. The player walks to a place that he touches on the map or in the list beside it; dots show his way.
local Faces = require "Lua/UI/Faces"
local QuestRun = require "Lua/Model/QuestRun"
local Shop = require "Lua/Model/Shop"
local Widgets = require "Lua/UI/Widgets"
local engine, QEND = Native.engine, Native.QEND

local view, pathDots = View:GetComponent(Native.Lui.LScrollView), Way:GetComponent(QEND.MapPath)
local places = Places:GetComponent(QEND.ReuseTable)
local pictureSize = 620  -- the width and height of the picture without zoom
local zoom, maxZoom = 1, 2.5
local margin = 80        -- the least distance of the player from the edge of the view while the picture follows him
local isFollowing        -- whether the picture follows the player: until a finger has moved it
local map                -- the map that is shown
local shownSigns         -- its row of t_mapsign
local rows = {}          -- all places of the list, those of this map first
local neededLevels = {}  -- the level that the player needs to get to each map

local function Player() return QEND.CoreEntry.gActorMgr.MainPlayer end

local function ToPicture(position)
    local scale = pictureSize * zoom / shownSigns.size
    return {x = position.x * scale, y = position.z * scale}
end

-- --- The picture

-- Takes the picture of the map from above, when the panel is opened on another map than last time.
local function TakePicture()
    local camera, halfSize = Eye:GetComponent(engine.Camera), shownSigns.size / 2
    Eye.transform.position = {x = halfSize, y = 40, z = halfSize}
    camera.orthographicSize = halfSize
    camera.target = engine.RenderTexture(1024, 1024)
    -- The actors will soon be elsewhere: the picture is taken without them.
    local positions = {}
    for _, actor in ipairs(QEND.CoreEntry.gActorMgr:GetAllActors()) do
        local body = actor.transform
        local position = body.position
        positions[body] = position
        body.position = {x = position.x, y = -100, z = position.z}
    end
    camera:Render()
    for body, position in pairs(positions) do body.position = position end
    Picture:GetComponent(engine.RawImage).texture = camera.target
end

local function ShowSigns()
    for number, sign in ipairs(shownSigns) do
        Signs.transform:Find(tostring(number)).anchoredPosition = ToPicture(sign)
    end
end

-- Returns a text that tells why the player can't get to this place yet, or nil if he can.
local function RefusalText(place, placeMap)
    local needed = neededLevels[place.map or placeMap] or 1
    return needed > QEND.PlayerData.Instance.BaseAttr.Level and QEND.MyLoc.Format("UI.Bag.Needs", needed)
end

local isWalking = false  -- whether he walks to a place that he has chosen here: the map closes when he is there
local function WalkTo(place, placeMap)
    if RefusalText(place, placeMap) then return Common.ShowTips(RefusalText(place, placeMap)) end
    isWalking = QuestRun.Walk(place, placeMap)
end

local function MakeSigns()
    QEND.CommonTools.CleanUpChild(Signs.transform)
    for number, sign in ipairs(shownSigns) do
        local object = QEND.CommonTools.AddSubChild(Signs, "UI/Prefabs/Map/Sign")
        object.name = tostring(number)
        Faces.Show(Widgets.Part(object, "Face"), (Faces.DescribeSign(sign)))
        Widgets.Part(object, "Shop"):SetActive(sign.npc ~= nil and #Shop.GoodsOf(sign.npc) > 0)
        Widgets.OnClick(object, function() WalkTo(sign, map) end)
    end
    ShowSigns()
end

-- Changes the zoom. `middlePoint` comes to the middle of the view. Without it, what is there now stays there.
local function Zoom(newZoom, middlePoint)
    local size, zoomBefore = View.transform.size, zoom
    local offset = view:getContentOffset()
    middlePoint = middlePoint or {x = (size.x / 2 - offset.x) / zoomBefore, y = (size.y / 2 - offset.y) / zoomBefore}
    zoom = math.max(1, math.min(newZoom, maxZoom))
    view:setContainerSize({x = pictureSize * zoom, y = pictureSize * zoom})
    view:setContentOffset({x = size.x / 2 - middlePoint.x * zoom, y = size.y / 2 - middlePoint.y * zoom})
    ShowSigns()
end

-- Moves the picture just so far that this point stays in view.
local function KeepInView(point)
    local size, offset = View.transform.size, view:getContentOffset()
    local function Within(offsetAlong, pointAlong, length) return math.max(margin - pointAlong, math.min(offsetAlong, length - margin - pointAlong)) end
    local x, y = Within(offset.x, point.x, size.x), Within(offset.y, point.y, size.y)
    if x ~= offset.x or y ~= offset.y then view:setContentOffset({x = x, y = y}) end
end

local function ShowPlayer()
    local player = Player()
    if not IsAlive(player) then return end
    local position = player.transform.position
    Me.transform.anchoredPosition = ToPicture(position)
    if isFollowing then KeepInView(ToPicture(position)) end
    Me.transform.localEulerAngles = {x = 0, y = 0, z = -player.transform.eulerAngles.y}
    local points = {}
    for number, point in ipairs(player:GetRestPathPos()) do points[number] = ToPicture(point) end
    if #points > 0 then table.insert(points, 1, ToPicture(position)) end
    pathDots:SetPathForLua(points)
end

-- Shows the teammates that are within the player's sight.
local function ShowMates()
    local team, dots = QEND.TeamData.Instance, Mates:Children()
    local number = 0
    for _, mate in ipairs(team.Members) do
        local body = mate.RoleID ~= QEND.PlayerData.Instance.RoleID and QEND.CoreEntry.gActorMgr:GetActorByServerID(mate.RoleID)
        if body and dots[number + 1] then
            number = number + 1
            dots[number]:SetActive(true)
            dots[number].transform.anchoredPosition = ToPicture(body.transform.position)
            Widgets.SetText(dots[number], mate.RoleName, "Name")
        end
    end
    for index = number + 1, #dots do dots[index]:SetActive(false) end
end

-- --- The list

local function FillPlace(index, item)
    local row, parts = rows[index + 1], item.gameObject:GetComponent(QEND.ItemCfg)
    local face, name, note = Faces.DescribeSign(row.sign)
    Faces.Show(parts.ImageCfgs[1].gameObject, face)
    parts.TextCfgs[1].text = name
    parts.TextCfgs[1].color = Widgets.Colour(row.map == map and "F3DFA8" or "B9C6D1")
    parts.TextCfgs[2].text = t_map[row.map].name .. "  " .. (RefusalText(row.sign, row.map) or note)
    item.gameObject.name = tostring(index + 1)
    Widgets.OnCellClick(item.gameObject, item.gameObject, function(number)
        local chosen = rows[number]
        WalkTo(chosen.sign, chosen.map)
    end)
end

local function ListPlaces()
    rows, neededLevels = {}, {[map] = 1}
    for id, signs in pairs(t_mapsign) do
        for _, sign in ipairs(signs) do
            if not sign.map then table.insert(rows, {map = id, sign = sign}) end
        end
    end
    -- If several portals lead to a map, the list has the one on the shortest way.
    local reachedMaps = {map}
    for _, id in ipairs(reachedMaps) do
        for _, sign in ipairs(t_mapsign[id] or {}) do
            if sign.map and not neededLevels[sign.map] then
                neededLevels[sign.map] = math.max(neededLevels[id], sign.level)
                table.insert(reachedMaps, sign.map)
                table.insert(rows, {map = id, sign = sign})
            end
        end
    end
    table.sort(rows, function(a, b)
        if a.map ~= b.map then return a.map == map or b.map ~= map and a.map < b.map end
        return a.sign.z < b.sign.z
    end)
    places.Count = #rows
end

local function Show()
    Widgets.SetText(MapName, t_map[map] and t_map[map].name or "")
    ListPlaces()
end

OnLanguage = Show

OnRegisterEvent, OnRemoveEvent = Widgets.ListenFunctions {[QEND.GameEvent.GE_PLAYER_LV] = function() places:RefreshAllItem() end}

function Awake()
    places:AddItemUpdateListener(FillPlace)
    view.onScrollBeginHandler = function() isFollowing = false end
    Widgets.OnClick(Picture, function()
        local clickedAt, scale = Picture:GetComponent(engine.Button).clickedAt, pictureSize * zoom / shownSigns.size
        local size = Picture.transform.size
        WalkTo({x = (clickedAt.x + size.x / 2) / scale, z = (clickedAt.y + size.y / 2) / scale}, map)
    end)
    Nearer:GetComponent(QEND.OnButtonPressed).action = function() Zoom(zoom * 1.08) end
    Farther:GetComponent(QEND.OnButtonPressed).action = function() Zoom(zoom / 1.08) end
end

function OnShow()
    isWalking, isFollowing = false, true
    local id = QEND.MapMgr.Instance:GetCurSceneID()
    if id ~= map then
        map, shownSigns = id, t_mapsign[id] or {size = 60}
        TakePicture()
        MakeSigns()
    end
    local player, middle = Player(), {x = pictureSize / 2, y = pictureSize / 2}
    if IsAlive(player) then
        local position = player.transform.position
        middle = {x = position.x / shownSigns.size * pictureSize, y = position.z / shownSigns.size * pictureSize}
    end
    Zoom(1.4, middle)
    Show()
end

function Update()
    if not self.IsShown then return end
    ShowPlayer()
    ShowMates()
    if isWalking and not QuestRun.StatusText() then self:Close() end
end
