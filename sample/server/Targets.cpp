// Decides who can be hurt, who is whose enemy, and whom a cast reaches.
#include <algorithm>
#include <cmath>

#include "data/PlayerData.h"
#include "engine/base/Find.h"
#include "server/Hits.h"
#include "server/View.h"

namespace sample {
namespace {

using engine::Vec2;

constexpr float extraFanAngle = 10;  // degrees by which a player's fan is wider here than in his game

bool IsInArea(const SkillData& skill, const Entity& caster, const Cast& cast, Vec2 at) {
    const Vec2 from = caster.place.at;
    const float distance = Distance(from, at);
    const bool ofMonster = caster.kind == QEND::EnEntType_Monster;
    const float body = ofMonster ? 0 : bodyWidth;
    switch (skill.area) {
        case Area::Aim:
            return Distance(cast.aim, at) <= skill.size + body;
        case Area::Fan: {
            float turn = std::remainder(YawTo(from, at) - caster.place.facing, 360.0f);
            return distance <= body || (distance <= skill.size + body &&
                                        std::abs(turn) <= skill.angle / 2 + (ofMonster ? 0 : extraFanAngle));
        }
        case Area::Line: {
            Vec2 ahead = Direction(caster.place.facing), way = at - cast.from;  // he may have dashed along it
            float along = way.x * ahead.x + way.y * ahead.y, aside = std::abs(way.x * ahead.y - way.y * ahead.x);
            return along >= -body && along <= skill.angle + body && aside <= skill.size / 2 + body;
        }
        default:
            return distance <= skill.size + body;
    }
}

template <class F>
void ForEachFighter(Map& map, F&& each) {
    for (Thing& thing : map.things) {
        if (CanBeHurt(thing)) each(thing);
    }
    for (Role* role : map.roles) {
        if (CanBeHurt(*role)) each(*role);
    }
}

void SortByDistance(std::vector<Entity*>& beings, Vec2 from) {
    std::ranges::sort(beings, {}, [&](const Entity* being) { return Distance(being->place.at, from); });
}

// Returns the targets of a chain: each has to be within reach of the one before.
std::vector<Entity*> PickChainTargets(std::vector<Entity*> near, Vec2 from, const SkillData& skill) {
    SortByDistance(near, from);
    std::vector<Entity*> chain;
    for (Entity* next : near) {
        if (Distance(from, next->place.at) > skill.size + bodyWidth) continue;
        chain.push_back(next);
        from = next->place.at;
    }
    return chain;
}

}  // namespace

engine::Vec2 Direction(float yaw) {
    const float angle = engine::ToRadians(yaw);
    return {std::sin(angle), std::cos(angle)};
}

bool CanTarget(const SkillData& skill, const Entity& caster, const Entity& target) {
    if (skill.area == Area::Caster) return &target == &caster;
    return AreEnemies(caster, target) == (skill.area != Area::Friends) && !Spares(caster, target);
}

std::vector<Entity*> TargetsOf(Entity& caster, const Cast& cast) {
    const SkillData& skill = *cast.skill;
    Map& map = *caster.map;
    std::vector<Entity*> found;
    if (skill.area == Area::Caster) return {&caster};
    if (skill.area == Area::Target) {
        Entity* target = FindEntity(map, cast.target);
        if (target && CanBeHurt(*target) && CanTarget(skill, caster, *target)) found.push_back(target);
        return found;
    }
    ForEachFighter(map, [&](Entity& being) {
        const bool wanted = CanTarget(skill, caster, being);
        bool chosen = cast.targets.empty() || skill.area == Area::Friends || engine::Contains(cast.targets, being.id);
        if (wanted && (skill.area == Area::Chain || (chosen && IsInArea(skill, caster, cast, being.place.at))))
            found.push_back(&being);
    });
    if (skill.area == Area::Chain)
        found = PickChainTargets(std::move(found), caster.place.at, skill);
    else
        SortByDistance(found, skill.area == Area::Aim ? cast.aim : caster.place.at);
    if (found.size() > static_cast<size_t>(skill.most)) found.resize(static_cast<size_t>(skill.most));
    return found;
}

Thing* FindThing(Map& map, int64_t id) {
    Thing* thing = engine::Find(map.things, id, &Thing::id);
    return thing && thing->isPresent ? thing : nullptr;
}

Entity* FindEntity(Map& map, int64_t id) {
    if (id == 0) return nullptr;  // most things have no prey and no owner
    if (Thing* thing = FindThing(map, id)) return thing;
    Role* role = engine::Find(map.roles, id, &Role::id);
    return role && role->hasLoadedMap ? role : nullptr;
}

Role* AsRole(Entity& being) { return being.kind == QEND::EnEntType_Player ? static_cast<Role*>(&being) : nullptr; }
const Role* AsRole(const Entity& being) {
    return being.kind == QEND::EnEntType_Player ? static_cast<const Role*>(&being) : nullptr;
}
Thing* AsThing(Entity& being) { return being.kind == QEND::EnEntType_Player ? nullptr : static_cast<Thing*>(&being); }
const Thing* AsThing(const Entity& being) {
    return being.kind == QEND::EnEntType_Player ? nullptr : static_cast<const Thing*>(&being);
}

bool CanBeHurt(const Entity& being) {
    const Role* role = AsRole(being);
    return being.isPresent && !being.dead && being.map && being.Get(QEND::eaMaxHp) > 0 && (!role || role->hasLoadedMap);
}

int32_t PkModeOf(const Role& role) {
    const MapData* map = role.map ? role.map->data : nullptr;
    if (map && map->peaceful) return QEND::PKMode::PK_MODE_PEACE;
    return map && map->pkMode ? map->pkMode : role.pkMode;
}

bool AreEnemies(const Entity& a, const Entity& b) {
    if (a.OwnerOrSelfId() == b.OwnerOrSelfId()) return false;
    auto roleOf = [&](const Entity& being) -> const Role* {
        return engine::Find(a.map->roles, being.OwnerOrSelfId(), &Role::id);
    };
    const Role *first = roleOf(a), *second = roleOf(b);
    if (!first || !second) return (first != nullptr) != (second != nullptr);
    // A pet doesn't begin a fight between players.
    if (a.owner && !(first->fightsPlayers && second->fightsPlayers)) return false;
    return PkModeOf(*first) == QEND::PKMode::PK_MODE_TEAM && !first->IsMateOf(*second);
}

bool Spares(const Entity& monster, const Entity& whom) {
    if (monster.kind != QEND::EnEntType_Monster) return false;
    const Thing& thing = *AsThing(monster);
    const Entity* master = whom.owner ? FindEntity(*whom.map, whom.owner) : &whom;
    const Role* player = master ? AsRole(*master) : nullptr;
    if (!thing.monster || !player) return false;
    const bool isPeaceful = thing.goesHome || player->Get(QEND::eaLevel) <= thing.monster->spares;
    return player->dead || player->justReturned || (isPeaceful && !thing.attackers.contains(player->id));
}

}  // namespace sample
