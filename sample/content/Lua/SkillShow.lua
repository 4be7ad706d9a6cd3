-- A tour for somebody who wants to look at skills (`./play --skills 1011,1022 --slow 8 --screenshot a.png`): players of
-- each profession cast them at training dummies, and monsters cast theirs at the player. A picture is taken at each of
-- these moments of a cast, in seconds.
local moments = {0.05, 0.2, 0.35, 0.5, 0.7, 1.0, 1.4, 2.0}
local longMoments = {0.1, 1.0, 1.7, 2.2, 2.5, 3.3, 3.6, 5}
local longSkills = {[1102] = true, [1105] = true, [1110] = true, [1112] = true}

local TourActions = require "Lua/TourActions"
local QEND = Native.QEND
local WaitOrFail, Tap, Me = TourActions.WaitOrFail, TourActions.Tap, TourActions.Player
local game, tour = QEND.NetLogicGame.Instance, QEND.Tour.Instance
local jobs = {"Warrior", "Mage", "Assassin", "Archer"}
local hallMap = 110100001

-- Returns the players' skills by profession, and the monsters to meet: for each skill the first monster that has it.
local function SkillsToShow()
    local casts, meetings, requestedIds, coveredIds = {{}, {}, {}, {}}, {}, {}, {all = true}
    for id in tour.skills:gmatch("[^,]+") do requestedIds[tonumber(id) or id] = true end
    for id, row in pairs(t_skill) do
        if casts[row.job] and (requestedIds[id] or requestedIds.all and not row.follows) then
            table.insert(casts[row.job], id)
            coveredIds[id] = true
        end
    end
    for _, list in ipairs(casts) do table.sort(list) end
    local maps = {}
    for id in pairs(t_map) do table.insert(maps, id) end
    table.sort(maps)
    for _, map in ipairs(maps) do
        for _, thing in ipairs(t_map[map].things or {}) do
            local skills, monster = {}, t_monster[thing.monster]
            for id in (monster and monster.skill_id or ""):gmatch("%d+") do
                id = tonumber(id)
                if not coveredIds[id] and (requestedIds[id] or requestedIds.all) then skills[id], coveredIds[id] = true, true end
            end
            if next(skills) then
                table.insert(meetings, {monster = monster, map = map, x = thing.at[1], z = thing.at[2] - 3, skills = skills})
            end
        end
    end
    for id in pairs(requestedIds) do
        if not coveredIds[id] then error("no profession has the skill " .. id .. ", and no monster in the things of t_map", 0) end
    end
    return casts, meetings
end

local function WaitFor(seconds)
    local endTime = tour:Now() + seconds
    while tour:Now() < endTime do coroutine.yield() end
end

local function ShowCast(skill, times)
    local startTime = tour:Now()
    for _, time in ipairs(times) do
        while tour:Now() < startTime + time do coroutine.yield() end
        TourActions.ReportScreen(("%s %d at %.2f"):format(t_skill[skill].name, skill, time))
    end
end

-- Returns the skill that a monster of this kind has just begun, if it is among `skills`, or nil.
local lastCasts = {}  -- the skill that each monster cast at the last call, by its entity id
local function NewCast(configId, skills)
    local begun
    for _, monster in ipairs(QEND.CoreEntry.gActorMgr:GetAllMonsterActors()) do
        local cast = monster.ConfigID == configId and not monster:IsDeath() and monster.m_AttackState.m_curSkillID or 0
        if cast ~= lastCasts[monster.EntityID] and skills[cast] then begun = cast end
        lastCasts[monster.EntityID] = cast
    end
    return begun
end

-- Learns this skill, if the player has to learn it first.
local function Learn(skill)
    local skillData = QEND.PlayerData.Instance.SkillData
    for _, offer in ipairs(t_learn[QEND.PlayerData.Instance.Job]) do
        if offer.id == skill then
            skillData:SendLevelUpRequest(offer.raises)
            WaitOrFail(t_skill[skill].name .. " is not learned", function()
                return skillData:GetSkill(t_skill[skill].group_id) == skill
            end)
            WaitFor(4)  -- the message about it covers the place
        end
    end
end

-- Casts the skill at a training dummy, from a place from which it reaches: from farther away the player would run there
-- by himself.
local function CastAtDummy(skill)
    local row, castPosition = t_skill[skill], {x = 30, y = 0, z = 22 - math.min(t_skill[skill].min_dis + 1, 8)}
    Me():MoveToPos(castPosition, true)
    WaitOrFail("nobody gets to the straw men", function()
        local position = Me().transform.position
        return math.abs(position.x - castPosition.x) + math.abs(position.z - castPosition.z) < 1
    end)
    Me():StopMove(true)
    local dummy
    WaitOrFail("there are no straw men", function()
        dummy = TourActions.NearestMonster(110)
        return dummy ~= nil
    end)
    Me():SelectTarget(dummy)
    Me():FaceTo(dummy.transform.position)
    WaitFor(0.5)
    local casts = QEND.ModuleServer.MS.GSkillCastMgr
    casts:ShowSkillScope(skill)
    coroutine.yield()
    TourActions.ReportScreen(("%s %d reaches"):format(row.name, skill))
    casts:HideSkillScope(skill)
    WaitOrFail(row.name .. " is not cast", function()
        if Me().curCastSkillID == skill then return true end
        casts:CastSkill(skill)
        return Me().curCastSkillID == skill or "it waits"
    end)
    ShowCast(skill, moments)
    WaitFor(1)
end

-- Revives the player if he has been defeated, and returns whether he had been.
local function ReviveIfFallen()
    if not TourActions.HasFallen(Me()) then return false end
    game:SendReqRevive(1, 0)
    WaitOrFail("nobody gets up", function() return not TourActions.HasFallen(Me()) end)
    return true
end

local function ShowMonsterSkills(meeting)
    local name, skills = meeting.monster.name, meeting.skills
    local function TravelThere()
        game:SendTeleportRequest(0, meeting.map, meeting.x, meeting.z)
        TourActions.ReportMap(name, meeting.map)
    end
    TravelThere()
    while next(skills) do
        local cast
        WaitOrFail(name .. " does not cast", function()
            if ReviveIfFallen() then TravelThere() end
            QEND.CoreEntry.gAutoAIMgr.AutoFight = false  -- else the monsters would not live long
            cast = NewCast(meeting.monster.id, skills)
            return cast ~= nil
        end)
        skills[cast] = nil
        ShowCast(cast, longSkills[cast] and longMoments or moments)
    end
    ReviveIfFallen()
end

return function()
    local jobSkills, meetings = SkillsToShow()
    TourActions.ReportPanel("login", "LoginPanel")
    TourActions.Type("LoginPanel", "Frame/SignIn/Name", "skills")
    Tap("LoginPanel", "Frame/SignIn/Enter")
    Tap("LoginPanel", "Frame/Account/Play")
    local isFirstRole = true
    for job, skills in ipairs(jobSkills) do
        if #skills > 0 or (job == 1 and #meetings > 0) then
            if not isFirstRole then
                Tap("UIMain", "FunctionBarHolder/Bag/Setting")
                Tap("UISetting", "Frame/WaysOut/ChangeRole")
                Tap("UICommonTk", "Frame/Ok")
                Tap("UIRoleSelect", "Frame/PageRoleSelect/New")
            end
            isFirstRole = false
            TourActions.MakeRole(jobs[job], job)
            Tap("UIRoleSelect", "Frame/PageRoleSelect/Start/Play")
            TourActions.ReportMap("the village", 1001)
            for id in pairs(ConfigData.CommonConfig.Animation) do  -- no scripted scenes in this tour
                QEND.CutSceneManager.Instance:SetHavePlay(id)
            end
            -- Some skills need a level.
            QEND.GmMgr.SendGMCommand(QEND.PlayerData.Instance.RoleID, "/experience/1000000")
            if #skills > 0 then
                game:SendTeleportRequest(0, hallMap, 30, 14)
                TourActions.ReportMap("the hall", hallMap)
                for _, skill in ipairs(skills) do
                    Learn(skill)
                    CastAtDummy(skill)
                end
            end
            if job == 1 then
                for _, meeting in ipairs(meetings) do ShowMonsterSkills(meeting) end
            end
        end
    end
end
