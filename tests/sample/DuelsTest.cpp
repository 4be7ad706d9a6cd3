// Single fights between players and monsters of their own level, reckoned by the server's rules: what they cost
// somebody who leaves them to the game, and somebody who steps out of blows, breaks them off and eats in time. The
// numbers of the sample world are tuned by this table (docs/fights.md).
#include <gmock/gmock.h>

#include <array>
#include <cmath>
#include <iostream>

#include "engine/text/Format.h"
#include "server/Fight.h"
#include "server/Growth.h"
#include "server/Hits.h"
#include "server/Learning.h"
#include "server/Maps.h"
#include "server/Things.h"
#include "server/View.h"
#include "server/World.h"

namespace sample {
namespace {

using engine::Vec2;

constexpr Vec2 middle{25, 25};  // of the ring
constexpr int32_t levels = 20, jobs = 4, rounds = 30, potion = 110120001;

struct Outcome {
    double lostHealthShare = 0;  // of one's life, for each fight
    double seconds = 0;
    double deathShare = 0;  // share of the fights

    void operator+=(const Outcome& other) {
        lostHealthShare += other.lostHealthShare;
        seconds += other.seconds;
        deathShare += other.deathShare;
    }
};

class Duels : public testing::Test {
protected:
    // Gives a role the best weapon and the best clothes that quests bring up to this level.
    void WearBestEquipment(Role& role, int32_t level) {
        const int32_t weapon = level >= 14 ? 6 : level >= 7 ? 5 : level >= 2 ? 3 : 1;
        const int32_t clothes = level >= 17 ? 2004 : level >= 8 ? 2003 : level >= 3 ? 2002 : 2001;
        for (int32_t item : {weapon, clothes}) AddAttributes(world, role, world.data.items.at(item).gains);
    }
    Role MakeFighter(int32_t job, int32_t level) {
        Role role = world.MakeRole("Anna", job);
        AddAttributes(world, role, world.data.growth.gains, level - 1);
        role.attributes[QEND::eaLevel] = level;
        WearBestEquipment(role, level);
        role.attributes[QEND::eaHp] = role.Get(QEND::eaMaxHp);
        role.map = &ring;
        role.hasLoadedMap = true;
        role.place.at = middle;
        return role;
    }
    // Returns the monster for a level, and its attributes. Between the levels of two monsters they lie between theirs.
    int32_t MonsterForLevel(int32_t level, Attributes& attributes) const {
        std::map<int32_t, int32_t> byLevel;
        for (const auto& [id, data] : world.data.monsters) {
            if (id < 120 && !data.skills.empty()) byLevel[static_cast<int32_t>(data.attributes.at(QEND::eaLevel))] = id;
        }
        auto above = byLevel.lower_bound(level);
        if (above == byLevel.end()) --above;
        auto below = above->first == level || above == byLevel.begin() ? above : std::prev(above);
        attributes = world.data.monsters.at(below->second).attributes;
        if (above == below) return below->second;
        const double share = static_cast<double>(level - below->first) / (above->first - below->first);
        for (auto [type, value] : world.data.monsters.at(above->second).attributes)
            attributes[type] += (value - attributes[type]) * share;
        return below->second;
    }

    void EatWhenWounded(Role& role, double healthShare) {
        const ItemData& food = world.data.items.at(potion);
        const double maxHp = role.Get(QEND::eaMaxHp);
        double& readyAt = role.itemReadyAt[food.cooldownGroup];
        if (role.Get(QEND::eaHp) > maxHp * healthShare || world.now < readyAt) return;
        readyAt = world.now + food.cooldown;
        role.attributes[QEND::eaHp] = std::min(maxHp, role.Get(QEND::eaHp) + maxHp * food.healShare);
    }

    // Returns whether a blow is coming and the player has had the time to see it.
    bool CanSeeComingHit(const Thing& monster) const {
        constexpr double reactionSeconds = 0.35;
        if (!monster.cast) return false;
        const SkillData& skill = *monster.cast->skill;
        return monster.cast->landedHits < skill.hits.size() &&
               world.now >= monster.cast->castAt - skill.prepares + reactionSeconds;
    }

    // Lets the player step out of a coming blow, as soon as his own one is over. Returns whether he does.
    bool StepAside(Role& role, const Thing& monster) {
        constexpr double hitSeconds = 0.35;
        constexpr float beside = 0.3f;
        if (!CanSeeComingHit(monster) || (role.cast && world.now < role.cast->castAt + hitSeconds)) return false;
        const Cast& cast = *monster.cast;
        const SkillData& skill = *cast.skill;
        if (skill.breaks > 0 && world.now < cast.castAt - 1) return false;  // there is time to break it off
        const Vec2 centre = skill.area == Area::Aim ? cast.aim : monster.place.at;
        const float distance = Distance(centre, role.place.at);
        // If the blow comes down on him, he goes towards the middle, where there is room.
        const float yaw = YawTo(centre, skill.area == Area::Aim && distance < 1 ? middle : role.place.at);
        if (skill.area == Area::Target || distance > skill.size + beside) return false;
        role.goal = centre + Direction(yaw) * (skill.size + 2 * beside);
        if (skill.area == Area::Fan) {  // beside it is often nearer than behind it
            const float angle = std::remainder(yaw - monster.place.facing, 360.0f);
            const float angleToSide = engine::ToRadians(std::max(0.0f, skill.angle / 2 - std::abs(angle)));
            if (angleToSide == 0) return false;
            const float distanceToSide = distance * std::sin(std::min(angleToSide, 1.5f)) + 2 * beside;
            const float side = monster.place.facing + std::copysign(skill.angle / 2 + 90, angle);
            if (distanceToSide < Distance(*role.goal, role.place.at))
                role.goal = role.place.at + Direction(side) * distanceToSide;
        }
        role.cast.reset();
        return true;
    }

    // Returns whether a skill helps now: a guard or a stun against a coming blow, healing for the wounded, or a helper.
    bool IsHelpfulNow(const Role& role, const Thing& monster, const SkillData& skill) const {
        const auto buff = [&](int32_t id) { return id ? world.data.buffs.at(id) : BuffData{}; };
        const bool isHurt = role.Get(QEND::eaHp) < role.Get(QEND::eaMaxHp) * 0.75;
        if (skill.power < 0 || buff(skill.ownBuff).hurts < 0) return isHurt;
        if (skill.helper) return true;
        return (buff(skill.ownBuff).guards > 0 || buff(skill.buff).stuns) && CanSeeComingHit(monster);
    }
    bool CastHelpfulSkill(Role& role, const Thing& monster) {
        for (const auto& [id, skill] : world.data.skills) {
            if (skill.job != role.job || skill.price > 0 || skill.isFollowUp || !KnowsSkill(world, role, skill))
                continue;
            if (!IsHelpfulNow(role, monster, skill)) continue;
            const bool strikes = skill.power > 0;
            if (strikes && Distance(role.place.at, monster.place.at) > skill.reach) continue;
            role.place.facing = YawTo(role.place.at, monster.place.at);
            if (StartCast(world, role, {.skill = &skill, .aim = monster.place.at}) == CAST_OK) return true;
        }
        return false;
    }

    // Returns the average outcome of fights against a monster of the player's level, or against `boss`.
    Outcome Fight(int32_t job, int32_t level, bool isManual, int32_t boss = 0) {
        Outcome sum;
        for (int32_t round = 0; round < rounds; ++round) {
            Role role = MakeFighter(job, level);
            std::vector<int32_t> skills;
            for (const auto& [id, skill] : world.data.skills) {
                if (skill.job == job && skill.price == 0 && !skill.isFollowUp && KnowsSkill(world, role, skill) &&
                    skill.power > 0)
                    skills.push_back(id);
            }
            std::ranges::sort(skills, std::greater(), [&](int32_t id) { return world.data.skills.at(id).cooldown; });
            std::vector<int32_t> standing = skills;
            std::erase_if(standing, [&](int32_t id) { return world.data.skills.at(id).dashDistance > 0; });
            ring.roles = {&role};
            ring.things.clear();
            Attributes attributes = boss ? world.data.monsters.at(boss).attributes : Attributes{};
            const int32_t config = boss ? boss : MonsterForLevel(level, attributes);
            SpawnMonsters(world, role, config, 1);
            AddNewThings(ring);
            const int64_t id = ring.things.back().id;
            ring.things.back().attributes = attributes;
            ring.things.back().prey = role.id;
            const double begun = world.now, most = role.Get(QEND::eaMaxHp);
            while (world.now < begun + 400) {
                world.now += World::stepLength;
                const double before = role.Get(QEND::eaHp);
                UpdateThings(world, ring);
                ApplyDueHits(world, ring);
                UpdateMovement(role);
                sample::UpdateCastAndBuffs(world, role);
                EndFightAndHeal(world, role);
                sum.lostHealthShare += std::max(0.0, before - role.Get(QEND::eaHp)) / most / rounds;
                auto* monster = static_cast<Thing*>(FindEntity(ring, id));
                if (role.dead || !monster || monster->dead) break;
                EatWhenWounded(role, isManual ? 0.5 : 0.3);
                if (isManual && !role.cast && CastHelpfulSkill(role, *monster)) continue;
                if (isManual && StepAside(role, *monster)) continue;
                if (!role.cast && !IsStunned(role)) {
                    const bool waits = isManual && CanSeeComingHit(*monster);  // he does not run into it
                    if (isManual && !monster->cast) role.goal.reset();
                    PursueOrAttack(world, role, *monster, waits ? standing : skills);
                    if (waits) role.goal.reset();
                }
            }
            sum.seconds += (world.now - begun) / rounds;
            sum.deathShare += static_cast<double>(role.dead) / rounds;
        }
        ring.roles.clear();
        ring.things.clear();
        return sum;
    }

    World world{"sample/content"};
    Map& ring = *world.FindMap(1005);
};

// Fighting by hand costs a player less than the automatic fight. The table that this prints is for docs/fights.md.
TEST_F(Duels, ManualFightsCostLessLifeThanAutoFights) {
    std::array<Outcome, jobs> itself;
    std::cout << "| level | warrior | mage | assassin | archer |\n|---|---|---|---|---|\n";
    for (int32_t level = 1; level <= levels; ++level) {
        std::cout << "| " << level;
        for (int32_t job = 0; job < jobs; ++job) {
            const Outcome left = Fight(job + 1, level, false), fought = Fight(job + 1, level, true);
            EXPECT_LT(fought.lostHealthShare, left.lostHealthShare * 0.75) << "job " << job + 1 << ", level " << level;
            std::cout << engine::Format(" | {0:0} / {1:0} %, {2:0} s", left.lostHealthShare * 100,
                                        fought.lostHealthShare * 100, left.seconds);
            itself[static_cast<size_t>(job)] += left;
        }
        std::cout << " |\n";
    }
    for (size_t job = 0; job < jobs; ++job) {
        SCOPED_TRACE(job + 1);
        EXPECT_LT(itself[job].deathShare, levels * 0.05) << "one alone can be beaten by the automatic fight";
        EXPECT_GT(itself[job].lostHealthShare, levels * 0.02) << "but not for nothing";
    }
}

TEST_F(Duels, FinalStoryBossIsHardestButBeatable) {
    constexpr int32_t winter = 201, level = 7;  // that the quests before have led to
    for (int32_t job = 1; job <= jobs; ++job) {
        SCOPED_TRACE(job);
        const Outcome last = Fight(job, level, true, winter);
        EXPECT_EQ(last.deathShare, 0) << "whoever steps out of his blows beats him";
        EXPECT_GT(last.seconds, 40);
        for (int32_t monster : {101, 103, 106, 104, 105, 102, 107})
            EXPECT_GT(last.lostHealthShare, 2 * Fight(job, level, true, monster).lostHealthShare) << monster;
    }
}

// The monsters of dungeons grow by steps, and the player with each level: a new step must not cost him much more.
TEST_F(Duels, LevelUpDoesNotMakeDungeonsMuchHarder) {
    for (const DungeonData& dungeon : world.data.dungeons) {
        for (int32_t level : {6, 11, 16}) {
            SCOPED_TRACE(engine::Format("map {0}, level {1}", dungeon.start.map, level));
            const auto cost = [&](int32_t at) {
                double lostHealthShare = 0;
                for (int32_t job = 1; job <= jobs; ++job)
                    lostHealthShare +=
                        Fight(job, at, false, dungeon.ForLevel(at).waves.back().front().config).lostHealthShare / jobs;
                return lostHealthShare;
            };
            const double before = cost(level - 1);
            EXPECT_LT(cost(level), before * 1.4 + 0.02);
        }
    }
}

TEST_F(Duels, ValeLordRequiresManualFighting) {
    constexpr int32_t lord = 204;
    double fallen = 0;
    for (int32_t job = 1; job <= jobs; ++job) {
        SCOPED_TRACE(job);
        const Outcome left = Fight(job, levels, false, lord), fought = Fight(job, levels, true, lord);
        EXPECT_GT(left.lostHealthShare, fought.lostHealthShare * 1.5);
        EXPECT_EQ(fought.deathShare, 0);
        fallen += left.deathShare / jobs;
    }
    EXPECT_GT(fallen, 0.7) << "by itself most of them fall";
}

}  // namespace
}  // namespace sample
