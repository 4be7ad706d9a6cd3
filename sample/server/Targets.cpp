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

// Tells whether a place lies in the area of a cast. Players and their pets get `bodyWidth` on top
// of each range, while monsters have to reach the exact place.
bool IsInArea(const SkillData& skill, const Entity& caster, const Cast& cast, Vec2 at) {
    const Vec2 from = caster.place.at;
    const float distance = Distance(from, at);
    const bool isMonster = caster.kind == QEND::EnEntType_Monster;
    const float tolerance = isMonster ? 0 : bodyWidth;
    switch (skill.area) {
        case Area::Aim:
            return Distance(cast.aim, at) <= skill.size + tolerance;
        case Area::Fan: {
            // The remainder brings the difference into -180 to 180. With a facing of 350 and a
            // target at yaw 10, -340 becomes 20, so a fan works across north.
            float angle = std::remainder(YawTo(from, at) - caster.place.facing, 360.0f);
            // Within the tolerance the direction doesn't count, because the yaw to somebody so
            // close says little. A fan of 60 degrees reaches 30 to each side for a monster and 40
            // for others.
            return distance <= tolerance || (distance <= skill.size + tolerance &&
                                             std::abs(angle) <= skill.angle / 2 + (isMonster ? 0 : extraFanAngle));
        }
        case Area::Line: {
            Vec2 ahead = Direction(caster.place.facing), offset = at - cast.from;  // he may have dashed along it
            // `ahead` has the length 1, so the two products are distances: how far along the line
            // the target stands, and how far beside it. For a line, `skill.angle` holds the length
            // and `skill.size` the full width.
            float along = offset.x * ahead.x + offset.y * ahead.y,
                  aside = std::abs(offset.x * ahead.y - offset.y * ahead.x);
            return along >= -tolerance && along <= skill.angle + tolerance && aside <= skill.size / 2 + tolerance;
        }
        default:
            return distance <= skill.size + tolerance;
    }
}

void SortByDistance(std::vector<Entity*>& entities, Vec2 from) {
    std::ranges::sort(entities, {}, [&](const Entity* entity) { return Distance(entity->place.at, from); });
}

// Returns the targets of a chain: each has to be within reach of the one before.
std::vector<Entity*> PickChainTargets(std::vector<Entity*> candidates, Vec2 from, const SkillData& skill) {
    // The order is set once, by the distance from the start, and isn't renewed after a link.
    SortByDistance(candidates, from);
    std::vector<Entity*> chain;
    for (Entity* next : candidates) {
        // A candidate out of reach is skipped for good, but later ones can still follow. With a
        // reach of 5 and candidates at 4, -5 and 8 on a line, 4 is hit, -5 is 9 away from there
        // and drops out, and 8 is hit.
        if (Distance(from, next->place.at) > skill.size + bodyWidth) continue;
        chain.push_back(next);
        from = next->place.at;
    }
    return chain;
}

}  // namespace

// Yaw 0 points along y and yaw 90 along x, so the sine belongs to x.
engine::Vec2 Direction(float yaw) {
    const float angle = engine::ToRadians(yaw);
    return {std::sin(angle), std::cos(angle)};
}

// Friends have to be not hostile, and targets of other areas hostile, which the one comparison
// covers. The caster isn't hostile to himself, so a skill for friends reaches him, too. CanBeHurt
// comes first because Spares needs the target's map.
bool CanTarget(const SkillData& skill, const Entity& caster, const Entity& target) {
    if (!CanBeHurt(target)) return false;
    if (skill.area == Area::Caster) return &target == &caster;
    return IsHostileTo(caster, target) == (skill.area != Area::Friends) && !Spares(caster, target);
}

std::vector<Entity*> TargetsOf(Entity& caster, const Cast& cast) {
    const SkillData& skill = *cast.skill;
    Map& map = *caster.map;
    std::vector<Entity*> found;
    if (skill.area == Area::Caster) return {&caster};
    if (skill.area == Area::Target) {
        Entity* target = FindEntity(map, cast.target);
        if (target && CanTarget(skill, caster, *target)) found.push_back(target);
        return found;
    }
    const auto consider = [&](Entity& entity) {
        if (!CanTarget(skill, caster, entity)) return;
        // An empty list means that the cast names nobody in particular. Skills for friends ignore
        // the list.
        const bool isChosen =
            cast.targets.empty() || skill.area == Area::Friends || engine::Contains(cast.targets, entity.id);
        // A chain takes all candidates here, since PickChainTargets measures its reach from link
        // to link.
        if (skill.area == Area::Chain || (isChosen && IsInArea(skill, caster, cast, entity.place.at)))
            found.push_back(&entity);
    };
    for (Thing& thing : map.things) consider(thing);
    for (Role* role : map.roles) consider(*role);
    if (skill.area == Area::Chain)
        found = PickChainTargets(std::move(found), caster.place.at, skill);
    else
        SortByDistance(found, skill.area == Area::Aim ? cast.aim : caster.place.at);
    // The list is in order by now, so the cut keeps the nearest targets, or the first links of a
    // chain.
    if (found.size() > static_cast<size_t>(skill.maxTargets)) found.resize(static_cast<size_t>(skill.maxTargets));
    return found;
}

Thing* FindThing(Map& map, int64_t id) {
    Thing* thing = engine::Find(map.things, id, &Thing::id);
    return thing && thing->isPresent ? thing : nullptr;
}

// A role that is still loading its map isn't found, nor is a thing that isn't present, so callers
// have to expect null even for a known id.
Entity* FindEntity(Map& map, int64_t id) {
    if (id == 0) return nullptr;  // most things have no prey and no owner
    if (Thing* thing = FindThing(map, id)) return thing;
    Role* role = engine::Find(map.roles, id, &Role::id);
    return role && role->hasLoadedMap ? role : nullptr;
}

// These casts rely on `kind` alone: whatever has the player's kind must be a Role, and everything
// else a Thing.
Role* AsRole(Entity& entity) { return entity.kind == QEND::EnEntType_Player ? static_cast<Role*>(&entity) : nullptr; }
const Role* AsRole(const Entity& entity) {
    return entity.kind == QEND::EnEntType_Player ? static_cast<const Role*>(&entity) : nullptr;
}
Thing* AsThing(Entity& entity) {
    return entity.kind == QEND::EnEntType_Player ? nullptr : static_cast<Thing*>(&entity);
}
const Thing* AsThing(const Entity& entity) {
    return entity.kind == QEND::EnEntType_Player ? nullptr : static_cast<const Thing*>(&entity);
}

bool CanBeHurt(const Entity& entity) {
    const Role* role = AsRole(entity);
    return entity.isPresent && !entity.dead && entity.map && entity.Get(QEND::eaMaxHp) > 0 &&
           (!role || role->hasLoadedMap);
}

// A peaceful map overrules its own mode, and a mode of the map overrules the player's choice. A
// mode of 0 on the map leaves the choice to him.
int32_t EffectivePkMode(const Role& role) {
    const MapData* map = role.map ? role.map->data : nullptr;
    if (map && map->peaceful) return QEND::PKMode::PK_MODE_PEACE;
    return map && map->pkMode ? map->pkMode : role.pkMode;
}

bool IsHostileTo(const Entity& attacker, const Entity& target) {
    if (attacker.OwnerOrSelfId() == target.OwnerOrSelfId()) return false;
    auto roleOf = [&](const Entity& entity) -> const Role* {
        // A pet counts as its master here, but only while the master is on the attacker's map.
        return engine::Find(attacker.map->roles, entity.OwnerOrSelfId(), &Role::id);
    };
    const Role *first = roleOf(attacker), *second = roleOf(target);
    // Without two players, exactly one side must be a player's: a monster and a pet are enemies,
    // two monsters aren't.
    if (!first || !second) return (first != nullptr) != (second != nullptr);
    // A pet doesn't begin a fight between players, and ends it when its master falls.
    if (attacker.owner && (first->dead || !first->fightsPlayers || !second->fightsPlayers)) return false;
    // Only the attacker's mode counts, so hostility between players can go one way.
    return EffectivePkMode(*first) == QEND::PKMode::PK_MODE_TEAM && !first->IsTeammateOf(*second);
}

bool Spares(const Entity& monster, const Entity& target) {
    if (monster.kind != QEND::EnEntType_Monster) return false;
    const Thing& thing = *AsThing(monster);
    // A pet is spared when its master is. If he can't be found, nothing is spared.
    const Entity* owner = target.owner ? FindEntity(*target.map, target.owner) : &target;
    const Role* player = owner ? AsRole(*owner) : nullptr;
    if (!thing.monster || !player) return false;
    // With `spares` at 30, a player of level 30 is left alone until he is among the attackers, and
    // one of level 31 isn't.
    const bool isPeaceful = thing.goesHome || player->Get(QEND::eaLevel) <= thing.monster->spares;
    return player->dead || player->justReturned || (isPeaceful && !thing.attackers.contains(player->id));
}

}  // namespace sample
