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
#include "server/Learning.h"
#include "server/Maps.h"
#include "server/Things.h"
#include "server/View.h"
#include "server/World.h"

namespace sample {
namespace {

using engine::Vec2;

constexpr int32_t levels = 20, jobs = 4, rounds = 30, remedy = 110120001;

struct Outcome {
    double lost = 0;  // of one's life, for each fight
    double seconds = 0;
    double falls = 0;  // share of the fights

    void operator+=(const Outcome& other) {
        lost += other.lost;
        seconds += other.seconds;
        falls += other.falls;
    }
};

class Duels : public testing::Test {
protected:
    // The best that quests have left by then, of each kind.
    void Dress(Role& role, int32_t level) {
        const int32_t weapon = level >= 14 ? 6 : level >= 7 ? 5 : level >= 2 ? 3 : 1;
        const int32_t clothes = level >= 17 ? 2004 : level >= 8 ? 2003 : level >= 3 ? 2002 : 2001;
        for (int32_t item : {weapon, clothes}) Grow(world, role, world.data.items.at(item).gains);
    }
    Role MakeFighter(int32_t job, int32_t level) {
        Role role = world.MakeRole("Anna", job);
        Grow(world, role, world.data.growth.gains, level - 1);
        role.attributes[QEND::eaLevel] = level;
        Dress(role, level);
        role.attributes[QEND::eaHp] = role.Get(QEND::eaMaxHp);
        role.map = &ring;
        role.shown = true;
        role.place.at = {25, 25};
        return role;
    }
    // Between two monsters of the world the numbers lie between theirs.
    int32_t Equal(int32_t level, Attributes& attributes) const {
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

    void Eat(Role& role, double below) {
        const ItemData& food = world.data.items.at(remedy);
        const double most = role.Get(QEND::eaMaxHp);
        double& readyAt = role.itemReadyAt[food.group];
        if (role.Get(QEND::eaHp) > most * below || world.now < readyAt) return;
        readyAt = world.now + food.cooldown;
        role.attributes[QEND::eaHp] = std::min(most, role.Get(QEND::eaHp) + most * food.heals);
    }

    // Steps out of what comes, as soon as he has seen it and his own blow is over. True while he does.
    bool StepsAside(Role& role, const Thing& monster) {
        constexpr double sees = 0.25, strikes = 0.35;
        if (!monster.cast || (role.cast && world.now < role.cast->castAt + strikes)) return false;
        const Cast& cast = *monster.cast;
        const SkillData& skill = *cast.skill;
        if (skill.hits.empty() || cast.hits == skill.hits.size() || world.now < cast.castAt - skill.prepares + sees)
            return false;
        if (skill.breaks > 0 && world.now < cast.castAt - 1) return false;  // there is time to break it off
        const Vec2 centre = skill.area == Area::Aim ? cast.aim : monster.place.at;
        if (skill.area == Area::Target || Distance(centre, role.place.at) > skill.size + 0.3f) return false;
        Vec2 away = role.place.at - centre;
        const float length = std::hypot(away.x, away.y);
        away = length > 0.1f ? away * (1 / length) : Vec2{0, 1};
        role.cast.reset();
        role.goal = centre + away * (skill.size + 1);
        return true;
    }

    Outcome Fight(int32_t job, int32_t level, bool byHand) {
        Outcome sum;
        for (int32_t round = 0; round < rounds; ++round) {
            Role role = MakeFighter(job, level);
            std::vector<int32_t> skills;
            for (const auto& [id, skill] : world.data.skills) {
                if (skill.job == job && skill.price == 0 && !skill.follows && Knows(world, role, skill) &&
                    skill.power > 0)
                    skills.push_back(id);
            }
            std::ranges::sort(skills, std::greater(), [&](int32_t id) { return world.data.skills.at(id).cooldown; });
            ring.roles = {&role};
            ring.things.clear();
            Attributes attributes;
            const int32_t config = Equal(level, attributes);
            CallMonsters(world, role, config, 1);
            TakeArrivals(ring);
            const int64_t id = ring.things.back().id;
            ring.things.back().attributes = attributes;
            ring.things.back().prey = role.id;
            const double begun = world.now, most = role.Get(QEND::eaMaxHp);
            while (world.now < begun + 120) {
                world.now += World::stepLength;
                const double before = role.Get(QEND::eaHp);
                MoveThings(world, ring);
                LandStrikes(world, ring);
                Walk(role);
                sample::Fight(world, role);
                sum.lost += std::max(0.0, before - role.Get(QEND::eaHp)) / most / rounds;
                auto* monster = static_cast<Thing*>(FindBeing(ring, id));
                if (role.dead || !monster || monster->dead) break;
                Eat(role, byHand ? 0.5 : 0.3);
                if (byHand && StepsAside(role, *monster)) continue;
                if (!role.cast && !IsHeld(role)) {
                    if (byHand && !monster->cast) role.goal.reset();
                    Hunt(world, role, *monster, skills);
                }
            }
            sum.seconds += (world.now - begun) / rounds;
            sum.falls += static_cast<double>(role.dead) / rounds;
        }
        ring.roles.clear();
        ring.things.clear();
        return sum;
    }

    World world{"sample/content"};
    Map& ring = *world.FindMap(1005);
};

// The table is for docs/fights.md.
TEST_F(Duels, AHandIsWorthMoreThanTheAutomaticFight) {
    std::array<Outcome, jobs> itself, hand;
    std::cout << "| level | warrior | mage | assassin | archer |\n|---|---|---|---|---|\n";
    for (int32_t level = 1; level <= levels; ++level) {
        std::cout << "| " << level;
        for (int32_t job = 0; job < jobs; ++job) {
            const Outcome left = Fight(job + 1, level, false), fought = Fight(job + 1, level, true);
            std::cout << engine::Format(" | {0:0} / {1:0} %, {2:0} s", left.lost * 100, fought.lost * 100,
                                        left.seconds);
            itself[static_cast<size_t>(job)] += left;
            hand[static_cast<size_t>(job)] += fought;
        }
        std::cout << " |\n";
    }
    for (size_t job = 0; job < jobs; ++job) {
        SCOPED_TRACE(job + 1);
        EXPECT_LT(hand[job].lost, itself[job].lost * 0.9);
        EXPECT_LT(itself[job].falls, levels * 0.05) << "one alone can be beaten by the automatic fight";
        EXPECT_GT(itself[job].lost, levels * 0.1) << "but not for nothing";
    }
}

}  // namespace
}  // namespace sample
