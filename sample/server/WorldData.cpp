#include "server/WorldData.h"

#include <algorithm>
#include <stdexcept>

#include "engine/io/Files.h"
#include "engine/text/Json.h"
#include "engine/text/Numbers.h"
#include "engine/type/Type.h"

namespace sample {
namespace {

using engine::Json;

[[noreturn]] void Refuse(const Json& where, const std::string& what) {
    throw std::runtime_error("line " + std::to_string(where.Line()) + ": " + what);
}

template <class E>
E Named(const std::string& name, const Json& where) {
    auto number = engine::TypeOf<E>().NumberOf(name);
    if (!number) Refuse(where, "there is no " + name);
    return static_cast<E>(*number);
}

bool IsOneOf(QEND::EnEntType kind, std::initializer_list<QEND::EnEntType> kinds) {
    return std::ranges::find(kinds, kind) != kinds.end();
}

template <class T>
std::map<int32_t, T> ReadNumbered(const Json& json, T (*read)(const Json&)) {
    std::map<int32_t, T> all;
    for (const auto& [name, value] : json.Members()) all[engine::Parse<int32_t>(name)] = read(value);
    return all;
}

engine::Vec2 ReadPoint(const Json& json) {
    const auto& numbers = json.Items();
    if (numbers.size() != 2) Refuse(json, "a point needs two numbers");
    return {static_cast<float>(numbers[0].Number()), static_cast<float>(numbers[1].Number())};
}

template <class T>
T Numbers(const Json& json, std::string_view name) {
    T numbers;
    if (const Json* list = json.Find(name)) {
        for (const Json& number : list->Items())
            numbers.push_back(static_cast<typename T::value_type>(number.Number()));
    }
    return numbers;
}

float Float(const Json& json, std::string_view name, double missing = 0) {
    return static_cast<float>(json.Number(name, missing));
}
int32_t Int(const Json& json, std::string_view name, int32_t missing = 0) {
    return static_cast<int32_t>(json.Int(name, missing));
}

MonsterData ReadMonster(const Json& json) {
    MonsterData monster{json.At("name").Text(),
                        ReadAttributes(json.At("attributes")),
                        Numbers<std::vector<int32_t>>(json, "skills"),
                        Float(json, "sees"),
                        Float(json, "leash", 20),
                        json.Number("experience", 0),
                        json.Number("returns", 15),
                        {}};
    monster.attributes[QEND::eaHp] = monster.attributes[QEND::eaMaxHp];
    if (const Json* shield = json.Find("shield"))
        monster.shield = {shield->Number("below", 1), shield->Number("value", 0), shield->Number("seconds", 10)};
    if (const Json* drops = json.Find("drops")) {
        for (const Json& drop : drops->Items())
            monster.drops.push_back(
                {Int(drop, "item"), drop.Number("chance", 1), Int(drop, "least", 1), Int(drop, "most", 1)});
    }
    return monster;
}

template <class T, size_t count>
T Word(const Json& json, std::string_view name, const char* missing,
       const std::pair<std::string_view, T> (&words)[count]) {
    const std::string word = json.Text(name, missing);
    auto known = std::ranges::find(words, word, &std::pair<std::string_view, T>::first);
    if (known == std::end(words)) Refuse(json, "there is no " + std::string(name) + ' ' + word);
    return known->second;
}

SweepData ReadSweep(const Json& json) {
    constexpr std::pair<std::string_view, Sweep> ways[] = {
        {"together", Sweep::Together}, {"behind", Sweep::Behind}, {"along", Sweep::Along}};
    return {Word(json, "way", "", ways), json.Number("at", 0), Float(json, "size"), Float(json, "ahead")};
}

SkillData ReadSkill(const Json& json) {
    constexpr std::pair<std::string_view, Area> areas[] = {
        {"target", Area::Target}, {"caster", Area::Caster}, {"around", Area::Around}, {"fan", Area::Fan},
        {"aim", Area::Aim},       {"line", Area::Line},     {"chain", Area::Chain},   {"friends", Area::Friends}};
    SkillData skill{};
    skill.area = Word(json, "area", "target", areas);
    skill.job = Int(json, "job");
    skill.form = Int(json, "form");
    skill.vip = Int(json, "vip");
    skill.map = Int(json, "map");
    skill.level = Int(json, "level", 1);
    skill.follows = json.Bool("follows", false);
    skill.group = Int(json, "group");
    skill.cooldown = json.Number("cooldown", 0);
    skill.groupCooldown = json.Number("groupCooldown", 0);
    skill.reach = Float(json, "reach", 3);
    skill.size = Float(json, "size", 3);
    skill.angle = Float(json, "angle", 120);
    skill.most = Int(json, "most", 1);
    skill.power = json.Number("power", 0);
    skill.hits = Numbers<std::vector<double>>(json, "hits");
    skill.lasts = json.Number("lasts", 1);
    skill.prepares = json.Number("prepares", 0);
    skill.breaks = json.Number("breaks", 0);
    skill.buff = Int(json, "buff");
    skill.ownBuff = Int(json, "ownBuff");
    skill.dash = Float(json, "dash");
    skill.push = Float(json, "push");
    skill.falls = json.Number("falls", 0);
    skill.helper = Int(json, "helper");
    skill.helpers = Int(json, "helpers", 1);
    skill.helpersStay = json.Number("helpersStay", 20);
    skill.travels = json.Number("travels", 0);
    if (const Json* sweep = json.Find("sweeps")) skill.sweep = ReadSweep(*sweep);
    skill.ofKey = json.Bool("ofKey", false);
    skill.raises = Int(json, "raises");
    skill.price = json.Number("price", 0);
    if (const Json* gains = json.Find("gains")) skill.gains = ReadAttributes(*gains);
    return skill;
}

BuffData ReadBuff(const Json& json) {
    auto does = [&](std::string_view what) { return json.Bool(what, false); };
    return {json.Number("seconds", 1),
            does("holds"),
            does("roots"),
            does("idles"),
            does("disarms"),
            does("hides"),
            json.Number("speed", 1),
            json.Number("guards", 0),
            json.Number("hurts", 0),
            json.Number("revives", 0),
            Int(json, "becomes")};
}

ItemData ReadItem(const Json& json) {
    ItemData item{Int(json, "stack", 1),      Int(json, "price"), json.Bool("money", false), json.Number("heals", 0),
                  json.Number("cooldown", 0), Int(json, "group"), Int(json, "slot", -1),     {},
                  Int(json, "magicKey"),      Int(json, "wing"),  Int(json, "set"),          json.Bool("gem", false)};
    if (const Json* gains = json.Find("gains")) item.gains = ReadAttributes(*gains);
    return item;
}

EquipmentData ReadEquipment(const Json& json) {
    EquipmentData data{json.At("strengthens").Number(),
                       json.At("price").Number(),
                       Int(json, "most"),
                       ReadAttributes(json.At("refines")),
                       json.At("refinePrice").Number(),
                       json.At("refineMost").Number(),
                       {}};
    for (const auto& [set, bonuses] : json.At("sets").Members())
        data.sets[engine::Parse<int32_t>(set)] = ReadNumbered(bonuses, ReadAttributes);
    return data;
}

FightRules ReadFight(const Json& json) {
    auto number = [&](std::string_view name) { return json.At(name).Number(); };
    return {number("hitChance"),
            number("hitShare"),
            number("critShare"),
            number("critTimes"),
            number("spread"),
            number("defence"),
            number("recovers"),
            number("fightLasts"),
            number("bodyStays"),
            number("dropStays"),
            static_cast<float>(number("pickUpReach")),
            static_cast<int32_t>(number("protects")),
            static_cast<int32_t>(number("pet")),
            static_cast<int32_t>(number("petFights"))};
}

GuestStep ReadGuestStep(const Json& json) {
    constexpr std::pair<std::string_view, GuestAct> acts[] = {
        {"walk", GuestAct::Walk},   {"rest", GuestAct::Rest}, {"fight", GuestAct::Fight},
        {"team", GuestAct::Team},   {"wear", GuestAct::Wear}, {"ride", GuestAct::Ride},
        {"leave", GuestAct::Leave}, {"say", GuestAct::Say},   {"buff", GuestAct::Buff}};
    for (auto [name, act] : acts) {
        const Json* value = json.Find(name);
        if (!value) continue;
        GuestStep step{act, {}, 0, json.Number("seconds", 1)};
        if (act == GuestAct::Walk)
            step.to = ReadPoint(*value);
        else if (act == GuestAct::Rest || act == GuestAct::Fight || act == GuestAct::Leave)
            step.seconds = value->Number();
        else if (act == GuestAct::Say)
            step.text = value->Text();
        else if (act != GuestAct::Team)
            step.number = static_cast<int32_t>(value->Int());
        return step;
    }
    Refuse(json, "a guest can't do that");
}

GuestData ReadGuest(const Json& json) {
    GuestData guest{json.At("name").Text(),
                    static_cast<int32_t>(json.At("job").Int()),
                    ReadPlace(json, static_cast<int32_t>(json.At("map").Int())),
                    {},
                    Int(json, "wing"),
                    Int(json, "magicKey"),
                    json.Number("vip", 0),
                    Int(json, "crossbow"),
                    Int(json, "formation"),
                    Int(json, "title"),
                    Int(json, "rank")};
    for (const Json& step : json.At("routine").Items()) guest.routine.push_back(ReadGuestStep(step));
    if (guest.routine.empty()) Refuse(json, guest.name + " has nothing to do");
    return guest;
}

ThingData ReadThing(const Json& item, int32_t map, const WorldData& world) {
    ThingData thing{};
    thing.kind = Named<QEND::EnEntType>(item.Text("kind", "EnEntType_Monster"), item);
    thing.config = static_cast<int32_t>(item.At("config").Int());
    thing.at = ReadPlace(item, map);
    thing.count = Int(item, "count", 1);
    thing.spread = Float(item, "spread");
    thing.name = item.Text("name", "");
    thing.job = Int(item, "job", 1);
    if (const Json* path = item.Find("path")) {
        for (const Json& point : path->Items()) thing.path.push_back(ReadPoint(point));
    }
    thing.speed = item.Number("speed", 0);
    thing.item = Int(item, "item");
    thing.takes = item.Number("takes", 2);
    thing.skill = Int(item, "skill");
    thing.attack = item.Number("attack", 0);
    thing.rests = item.Number("rests", 10);
    if (!IsOneOf(thing.kind,
                 {QEND::EnEntType_Monster, QEND::EnEntType_NPC, QEND::EnEntType_StaticObj, QEND::EnEntType_GatherObj,
                  QEND::EnEntType_Trap, QEND::EnEntType_BiaoChe, QEND::EntType_VirtualPlayer}))
        Refuse(item, "no map holds a " + item.At("kind").Text());
    if (IsFighter(thing.kind) && !world.monsters.contains(thing.config))
        Refuse(item, "there is no monster " + std::to_string(thing.config));
    if (thing.kind == QEND::EnEntType_Trap && !world.skills.contains(thing.skill)) Refuse(item, "a trap needs a skill");
    if (thing.item && !world.items.contains(thing.item)) Refuse(item, "there is no item " + std::to_string(thing.item));
    if (const Json* to = item.Find("to")) thing.to = ReadPlace(*to, static_cast<int32_t>(to->At("map").Int()), "at");
    return thing;
}

std::vector<ThingData> ReadThings(const Json& json, int32_t map, const WorldData& world) {
    std::vector<ThingData> things;
    for (const Json& item : json.Items()) things.push_back(ReadThing(item, map, world));
    return things;
}

MapData ReadMap(const Json& json, int32_t id, const WorldData& world) {
    MapData map{ReadPlace(json, id, "start"), Int(json, "pkMode"), Int(json, "activity"),
                ReadThings(json.At("things"), id, world)};
    map.peaceful = json.Bool("peaceful", false);
    map.level = Int(json, "level");
    return map;
}

RewardData ReadReward(const Json& json, const WorldData& world) {
    RewardData reward{json.Number("gold", 0), json.Number("experience", 0), Int(json, "item"), Int(json, "items", 1),
                      json.Number("vip", 0)};
    if (reward.item && !world.items.contains(reward.item))
        Refuse(json, "there is no item " + std::to_string(reward.item));
    return reward;
}

void CheckMonster(const Json& json, const WorldData& world, int32_t monster) {
    if (!world.monsters.contains(monster)) Refuse(json, "there is no monster " + std::to_string(monster));
}

QuestData ReadQuest(const Json& json, const WorldData& world) {
    constexpr std::pair<std::string_view, Goal> goals[] = {{"talk", Goal::Talk},     {"kill", Goal::Kill},
                                                           {"gather", Goal::Gather}, {"bring", Goal::Bring},
                                                           {"reach", Goal::Reach},   {"dungeon", Goal::Dungeon}};
    QuestData quest{Int(json, "id"),
                    Int(json, "level", 1),
                    Word(json, "goal", "talk", goals),
                    Int(json, "what"),
                    Int(json, "count", 1),
                    json.Bool("given", false),
                    {},
                    Float(json, "within", 5),
                    Int(json, "npc"),
                    ReadReward(json, world)};
    if (quest.goal == Goal::Kill || quest.goal == Goal::Dungeon) CheckMonster(json, world, quest.what);
    if (quest.goal == Goal::Bring && !world.items.contains(quest.what))
        Refuse(json, "there is no item " + std::to_string(quest.what));
    if (quest.goal == Goal::Reach || quest.goal == Goal::Dungeon) {
        quest.place = ReadPlace(json, static_cast<int32_t>(json.At("map").Int()));
        if (!world.FindMap(quest.place.map)) Refuse(json, "there is no map " + std::to_string(quest.place.map));
    }
    return quest;
}

WantedData ReadWanted(const Json& json, const WorldData& world) {
    WantedData wanted{Int(json, "id"),       Int(json, "level", 1), Int(json, "monster"),
                      Int(json, "count", 1), Int(json, "score", 1), ReadReward(json, world)};
    CheckMonster(json, world, wanted.monster);
    return wanted;
}

ChestData ReadChest(const Json& json, const WorldData& world) {
    return {Int(json, "id"), Int(json, "points"), ReadReward(json, world)};
}

WorkData ReadWork(const Json& json, const WorldData&) {
    return {Int(json, "id"), Int(json, "most", 1), Int(json, "points", 1)};
}

template <class T>
void ReadRows(const Json& json, const WorldData& world, std::vector<T>& rows,
              T (*read)(const Json&, const WorldData&)) {
    for (const Json& row : json.Items()) rows.push_back(read(row, world));
}

ArenaData ReadArena(const Json& json, const WorldData& world) {
    ArenaData arena{ReadPlace(json, Int(json, "map")),
                    Int(json, "tries", 3),
                    json.Number("cooldown", 0),
                    json.Number("lasts", 60),
                    ReadReward(json.At("win"), world),
                    ReadReward(json.At("lose"), world),
                    {}};
    if (!world.FindMap(arena.start.map)) Refuse(json, "the arena needs its map");
    for (const Json& row : json.At("fighters").Items()) {
        FighterData fighter{{},
                            Int(row, "level", 1),
                            Int(row, "power"),
                            Int(row, "weapon"),
                            Int(row, "dress"),
                            row.Bool("steered", false)};
        fighter.likeness.kind = QEND::EntType_VirtualPlayer;
        fighter.likeness.config = Int(row, "monster");
        fighter.likeness.at = ReadPlace(json, arena.start.map, "opponent");
        fighter.likeness.count = 1;
        fighter.likeness.name = row.At("name").Text();
        fighter.likeness.job = Int(row, "job", 1);
        CheckMonster(row, world, fighter.likeness.config);
        arena.fighters.push_back(std::move(fighter));
    }
    return arena;
}

DungeonData ReadDungeon(const Json& json, const WorldData& world) {
    constexpr std::pair<std::string_view, DungeonKind> kinds[] = {
        {"route", DungeonKind::Route},   {"boss", DungeonKind::Boss},         {"waves", DungeonKind::Waves},
        {"secret", DungeonKind::Secret}, {"treasure", DungeonKind::Treasure}, {"resources", DungeonKind::Resources},
        {"rides", DungeonKind::Rides},   {"beasts", DungeonKind::Beasts}};
    DungeonData dungeon{Word(json, "kind", "", kinds),
                        Int(json, "id"),
                        world.FindMap(Int(json, "map"))->start,
                        Int(json, "level", 1),
                        Int(json, "tries", 3),
                        json.Number("lasts", 300),
                        Numbers<std::vector<double>>(json, "stars"),
                        ReadReward(json.At("reward"), world),
                        {}};
    if (json.Has("at")) dungeon.start = ReadPlace(json, dungeon.start.map);
    for (const Json& wave : json.At("waves").Items())
        dungeon.waves.push_back(ReadThings(wave, dungeon.start.map, world));
    if (dungeon.waves.empty()) Refuse(json, "nobody waits there");
    return dungeon;
}

// Several dungeons may lie on the same ground, each in a map of its own.
void ReadDungeons(const Json& json, WorldData& world) {
    for (const Json& dungeon : json.At("dungeons").Items()) {
        const int32_t id = Int(dungeon, "map");
        if (!world.FindMap(id)) {
            const Json& ground = json.At("grounds").At(dungeon.At("ground").Text());
            MapData map = ReadMap(ground, id, world);
            map.isDungeon = true;
            for (const Json& gate : ground.At("gates").Items())
                map.gates.push_back({Int(gate, "after"), ReadPoint(gate.At("from")), ReadPoint(gate.At("to"))});
            for (const Json& room : ground.At("rooms").Items())
                map.rooms.push_back({ReadPoint(room.At("from")), ReadPoint(room.At("to"))});
            world.maps.push_back(std::move(map));
        }
        world.dungeons.push_back(ReadDungeon(dungeon, world));
    }
    ReadRows(json.At("routeChests"), world, world.routeChests, ReadChest);
}

CrownData ReadCrown(const Json& json) {
    return {Int(json, "after"), Int(json, "map"), Int(json, "boss"), ReadNumbered(json.At("gifts"), ReadAttributes)};
}

GrowthData ReadGrowth(const Json& json) {
    GrowthData growth;
    growth.worldLevel = Int(json, "worldLevel");
    growth.gains = ReadAttributes(json.At("gains"));
    growth.power = ReadAttributes(json.At("power"));
    growth.realm = ReadNumbered(json.At("realm"), ReadAttributes);
    growth.companion = ReadAttributes(json.At("companion"));
    growth.crowns = ReadNumbered(json.At("crowns"), ReadCrown);
    for (const Json& step : json.At("weaponLooks").Items())
        growth.weaponLooks.push_back(static_cast<int32_t>(step.Int()));
    for (const Json& next : json.At("next").Items()) growth.next.push_back(next.Number());
    for (const auto& [name, entry] : json.At("training").Members()) {
        growth.training[name] = {
            Int(entry, "level"), Int(entry, "most"),   entry.Number("price", 0),          entry.Number("dearer", 0),
            Int(entry, "item"),  Int(entry, "points"), ReadAttributes(entry.At("gains")), Int(entry, "power")};
    }
    return growth;
}

template <class F>
void ReadFile(const std::string& path, F&& read) {
    try {
        read(Json::ParseContent(engine::files::ReadText(path)));
    } catch (const std::exception& failure) {
        throw std::runtime_error(path + ": " + failure.what());
    }
}

// What monsters and new roles name has to be there.
void Check(const std::string& path, const WorldData& world) {
    auto need = [&](const auto& all, int32_t id, const char* what) {
        if (!all.contains(id)) throw std::runtime_error(path + ": there is no " + what + ' ' + std::to_string(id));
    };
    for (const auto& [id, monster] : world.monsters) {
        for (int32_t skill : monster.skills) need(world.skills, skill, "skill");
        for (const DropData& drop : monster.drops) need(world.items, drop.item, "item");
    }
    for (auto [item, count] : world.startItems) need(world.items, item, "item");
    for (const auto& [id, item] : world.items) {
        if (item.set) need(world.equipment.sets, item.set, "set");
    }
    for (const auto& [id, crown] : world.growth.crowns) {
        need(world.monsters, crown.boss, "monster");
        if (crown.after) need(world.growth.crowns, crown.after, "crown");
    }
    need(world.monsters, world.fight.petFights, "monster");
    need(world.buffs, world.fight.protects, "buff");
}

}  // namespace

Place ReadPlace(const Json& json, int32_t map, const char* position) {
    return {map, ReadPoint(json.At(position)), static_cast<float>(json.Number("facing", 0))};
}

Attributes ReadAttributes(const Json& json) {
    Attributes attributes;
    for (const auto& [name, value] : json.Members()) attributes[Named<QEND::EStatType>(name, value)] = value.Number();
    return attributes;
}

WorldData WorldData::Read(const std::string& folder) {
    WorldData world;
    ReadFile(folder + "/jobs.json", [&](const Json& json) { world.jobs = ReadNumbered(json, ReadAttributes); });
    ReadFile(folder + "/growth.json", [&](const Json& json) { world.growth = ReadGrowth(json); });
    ReadFile(folder + "/monsters.json", [&](const Json& json) { world.monsters = ReadNumbered(json, ReadMonster); });
    ReadFile(folder + "/buffs.json", [&](const Json& json) { world.buffs = ReadNumbered(json, ReadBuff); });
    ReadFile(folder + "/skills.json", [&](const Json& json) {
        world.skills = ReadNumbered(json, ReadSkill);
        for (auto& [id, skill] : world.skills) {
            skill.id = id;
            if (skill.raises && !world.skills.contains(skill.raises))
                Refuse(json, "there is no skill " + std::to_string(skill.raises));
            for (int32_t buff : {skill.buff, skill.ownBuff})
                if (buff && !world.buffs.contains(buff)) Refuse(json, "there is no buff " + std::to_string(buff));
            if (skill.helper && !world.monsters.contains(skill.helper))
                Refuse(json, "there is no monster " + std::to_string(skill.helper));
        }
    });
    ReadFile(folder + "/fight.json", [&](const Json& json) { world.fight = ReadFight(json); });
    ReadFile(folder + "/equipment.json", [&](const Json& json) { world.equipment = ReadEquipment(json); });
    ReadFile(folder + "/items.json", [&](const Json& json) {
        world.items = ReadNumbered(json.At("items"), ReadItem);
        for (const auto& [name, size] : json.At("bags").Members())
            world.bags[engine::Parse<int32_t>(name)] = static_cast<int32_t>(size.Int());
        for (const auto& [name, count] : json.At("start").Members())
            world.startItems.push_back({engine::Parse<int32_t>(name), static_cast<int32_t>(count.Int())});
        world.slotOpens = json.At("slotOpens").Number();
        world.slotPrice = json.At("slotPrice").Number();
    });
    Check(folder + "/monsters.json", world);
    ReadFile(folder + "/maps.json", [&](const Json& json) {
        for (const Json& map : json.Items()) world.maps.push_back(ReadMap(map, Int(map, "id"), world));
        if (world.maps.empty()) Refuse(json, "a world needs a map");
        for (const MapData& map : world.maps) {
            for (const ThingData& thing : map.things) {
                if (thing.to && !world.FindMap(thing.to->map))
                    Refuse(json, "a portal leads to the missing map " + std::to_string(thing.to->map));
            }
        }
    });
    for (const auto& [id, crown] : world.growth.crowns) {
        if (!world.FindMap(crown.map))
            throw std::runtime_error(folder + "/growth.json: there is no map " + std::to_string(crown.map));
    }
    ReadFile(folder + "/guests.json", [&](const Json& json) {
        for (const Json& guest : json.Items()) {
            world.guests.push_back(ReadGuest(guest));
            if (!world.FindMap(world.guests.back().start.map) || !world.jobs.contains(world.guests.back().job))
                Refuse(guest, world.guests.back().name + " needs a map and a job that exist");
        }
    });
    ReadFile(folder + "/quests.json", [&](const Json& json) {
        ReadRows(json.At("story"), world, world.story, ReadQuest);
        ReadRows(json.At("sides"), world, world.sides, ReadQuest);
        ReadRows(json.At("dailies"), world, world.dailies, ReadQuest);
        world.dailyRounds = Int(json, "dailyRounds", 3);
        ReadRows(json.At("wanted"), world, world.wanted, ReadWanted);
        ReadRows(json.At("wantedBoxes"), world, world.wantedBoxes, ReadChest);
        ReadRows(json.At("work"), world, world.work, ReadWork);
        ReadRows(json.At("chests"), world, world.chests, ReadChest);
    });
    ReadFile(folder + "/arena.json", [&](const Json& json) { world.arena = ReadArena(json, world); });
    ReadFile(folder + "/dungeons.json", [&](const Json& json) { ReadDungeons(json, world); });
    return world;
}

const MapData* WorldData::FindMap(int32_t id) const {
    auto found = std::ranges::find(maps, id, [](const MapData& map) { return map.start.map; });
    return found == maps.end() ? nullptr : &*found;
}

}  // namespace sample
