-- A tour for somebody who wants to look at skills (`./play --skills 1011,1022 --slow 8 --screenshot a.png`): players of
-- each job cast them at straw men, and monsters theirs at the player. A picture is taken at each of these moments of a
-- cast, in seconds.
local moments = {0.05, 0.2, 0.35, 0.5, 0.7, 1.0, 1.4, 2.0}
local longMoments = {0.1, 1.0, 1.7, 2.2, 2.5, 3.3, 3.6, 5}
local long = {[1102] = true, [1105] = true, [1110] = true, [1112] = true}

local Hands = require "Lua/Hands"
local QEND = Native.QEND
local Until, Tap, Me = Hands.Until, Hands.Tap, Hands.Player
local game, tour = QEND.NetLogicGame.Instance, QEND.Tour.Instance
local jobs = {"Warrior", "Mage", "Assassin", "Archer"}
local hall, bite, boss = 110100001, 1101, 201
-- Monsters with skills of their own, and where the player meets them.
local hunters = {
    {config = 104, map = 1003, x = 21, z = 54},
    {config = 102, map = 1002, x = 17, z = 32},
    {config = 107, map = 1002, x = 43, z = 36},
    {config = boss, map = 1004, x = 25, z = 22},
}

-- Other monsters are met where the maps have them, when one of their skills is named.
local function Others(named)
    local others, known = {}, {[boss] = true}
    for _, hunter in ipairs(hunters) do known[hunter.config] = true end
    for id, map in pairs(t_map) do
        for _, thing in ipairs(map.things or {}) do
            local row = not known[thing.monster] and t_monster[thing.monster]
            for skill in (row and row.skill_id or ""):gmatch("%d+") do
                skill = tonumber(skill)
                if named[skill] and not t_skill[skill].job and not known[thing.monster] then
                    known[thing.monster] = true
                    table.insert(others, {config = thing.monster, map = id, x = thing.at[1], z = thing.at[2] - 3})
                end
            end
        end
    end
    return others
end

-- The players' skills by job, and whom to meet for those of monsters.
local function Wanted()
    local casts, named, found = {{}, {}, {}, {}}, {}, {all = true}
    for id in tour.skills:gmatch("[^,]+") do named[tonumber(id) or id] = true end
    for id in pairs(t_skill) do
        local job = id > 3000000 and 1 or id // 10 % 10
        local follows = id == 3000002 or id == 3000003
        if (named[id] or tour.skills == "all" and not follows) and casts[job] then
            table.insert(casts[job], id)
            found[id] = true
        end
    end
    for _, list in ipairs(casts) do table.sort(list) end
    local meetings = {}
    local others = Others(named)
    for _, hunter in ipairs(table.move(others, 1, #others, #hunters + 1, hunters)) do
        local skills = {}
        for id in t_monster[hunter.config].skill_id:gmatch("%d+") do
            id = tonumber(id)
            if named[id] or tour.skills == "all" and id ~= bite then skills[id], found[id] = true, true end
        end
        if next(skills) then table.insert(meetings, {hunter = hunter, skills = skills}) end
    end
    for id in pairs(named) do
        if not found[id] then error("nobody casts the skill " .. id, 0) end
    end
    return casts, meetings
end

local function WaitFor(seconds)
    local over = tour:Now() + seconds
    while tour:Now() < over do coroutine.yield() end
end

local function ShowCast(skill, times)
    local start = tour:Now()
    for _, time in ipairs(times) do
        while tour:Now() < start + time do coroutine.yield() end
        Hands.Show(("%s %d at %.2f"):format(t_skill[skill].name, skill, time))
    end
end

-- The skill that one of them has just begun, if it is among `skills`.
local last = {}  -- by the monsters' ids
local function Begun(config, skills)
    local begun
    for _, monster in ipairs(QEND.CoreEntry.gActorMgr:GetAllMonsterActors()) do
        local cast = monster.ConfigID == config and not monster:IsDeath() and monster.m_AttackState.m_curSkillID or 0
        if cast ~= last[monster.EntityID] and skills[cast] then begun = cast end
        last[monster.EntityID] = cast
    end
    return begun
end

-- What he has to learn first, he learns.
local function Learn(skill)
    local known = QEND.PlayerData.Instance.SkillData
    for _, offer in ipairs(t_learn[QEND.PlayerData.Instance.Job]) do
        if offer.id == skill then
            known:SendLevelUpRequest(offer.raises)
            Until(t_skill[skill].name .. " is not learned", function()
                return known:GetSkill(t_skill[skill].group_id) == skill
            end)
            WaitFor(4)  -- the news covers the place
        end
    end
end

-- From where the skill reaches: he runs there by himself when it is farther.
local function CastAtStraw(skill)
    local row, place = t_skill[skill], {x = 30, y = 0, z = 22 - math.min(t_skill[skill].min_dis + 1, 8)}
    Me():MoveToPos(place, true)
    Until("nobody gets to the straw men", function()
        local at = Me().transform.position
        return math.abs(at.x - place.x) + math.abs(at.z - place.z) < 1
    end)
    Me():StopMove(true)
    local straw
    Until("there are no straw men", function()
        straw = Hands.Prey(110)
        return straw ~= nil
    end)
    Me():SelectTarget(straw)
    Me():FaceTo(straw.transform.position)
    WaitFor(0.5)
    local casts = QEND.ModuleServer.MS.GSkillCastMgr
    casts:ShowSkillScope(skill)
    coroutine.yield()
    Hands.Show(("%s %d reaches"):format(row.name, skill))
    casts:HideSkillScope(skill)
    Until(row.name .. " is not cast", function()
        if Me().curCastSkillID == skill then return true end
        casts:CastSkill(skill)
        return Me().curCastSkillID == skill or "it waits"
    end)
    ShowCast(skill, moments)
    WaitFor(1)
end

local function Meet(hunter, skills)
    local name = t_monster[hunter.config].name
    game:SendTeleportRequest(0, hunter.map, hunter.x, hunter.z)
    Hands.ArriveInMap(name, hunter.map)
    while next(skills) do
        local cast
        Until(name .. " does not cast", function()
            if hunter.config ~= boss then QEND.CoreEntry.gAutoAIMgr.AutoFight = false end  -- they would not live long
            cast = Begun(hunter.config, skills)
            return cast ~= nil
        end)
        skills[cast] = nil
        ShowCast(cast, long[cast] and longMoments or moments)
    end
end

return function()
    local jobSkills, meetings = Wanted()
    Hands.Arrive("login", "LoginPanel")
    Hands.Type("LoginPanel", "Frame/SignIn/Name", "skills")
    Tap("LoginPanel", "Frame/SignIn/Enter")
    Tap("LoginPanel", "Frame/Account/Play")
    local first = true
    for job, list in ipairs(jobSkills) do
        if #list > 0 or (job == 1 and #meetings > 0) then
            if not first then
                Tap("UIMain", "FunctionBarHolder/Bag/Setting")
                Tap("UISetting", "Frame/WaysOut/ChangeRole")
                Tap("UICommonTk", "Frame/Ok")
                Tap("UIRoleSelect", "Frame/PageRoleSelect/New")
            end
            first = false
            Hands.MakeRole(jobs[job], job)
            Tap("UIRoleSelect", "Frame/PageRoleSelect/Start/Play")
            Hands.ArriveInMap("the village", 1001)
            for id in pairs(ConfigData.CommonConfig.Animation) do  -- nobody has come for the stories
                QEND.CutSceneManager.Instance:SetHavePlay(id)
            end
            if #list > 0 then
                game:SendTeleportRequest(0, hall, 30, 14)
                Hands.ArriveInMap("the hall", hall)
                for _, skill in ipairs(list) do
                    Learn(skill)
                    CastAtStraw(skill)
                end
            end
            if job == 1 then
                for _, meeting in ipairs(meetings) do Meet(meeting.hunter, meeting.skills) end
            end
        end
    end
end
