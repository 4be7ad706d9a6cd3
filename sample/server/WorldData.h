// What the sample world is made of, read once from the game's own tables.
#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "engine/math/Vector.h"
#include "net/msg/Player.h"
#include "net/msg/SceneObject.h"

namespace sample {

using Attributes = std::map<QEND::EStatType, double>;

// Positions are client x and z; a facing is a yaw in degrees.
struct Place {
    int32_t map = 0;
    engine::Vec2 at;
    float facing = 0;
};

struct ThingData {
    QEND::EnEntType kind;
    int32_t config;
    Place at;
    int32_t count;
    float spread;
    std::string name;                // of a likeness, or of a cart's leader
    int32_t job;                     // of a likeness
    std::vector<engine::Vec2> path;  // what it walks along, again and again
    double speed;                    // of what is no monster
    std::optional<Place> to;         // where a portal leads
    int32_t level;                   // that it asks for
    int32_t item;                    // that is gathered there
    double takes;                    // seconds to gather it
    int32_t skill;                   // of a trap
    double attack;
    double rests;  // seconds until it can be used again
};

// What fights as a row of t_monster says.
inline bool IsFighter(QEND::EnEntType kind) {
    return kind == QEND::EnEntType_Monster || kind == QEND::EntType_VirtualPlayer;
}

// Ground that nobody enters before so many waves are beaten: what lies behind a door.
struct GateData {
    int32_t after;
    engine::Vec2 from, to;
};

// Of the ground, from one corner to the other.
struct Room {
    engine::Vec2 from, to;
};

struct MapData {
    Place start;
    int32_t pkMode;    // whom players may fight there, by the game's PKMode
    int32_t activity;  // 0 for the maps of the home server
    std::vector<ThingData> things;
    std::vector<GateData> gates = {};
    std::vector<Room> rooms = {};  // monsters only leave them where two of them meet; without any they go everywhere
    bool isDungeon = false;        // one gets in only where a dungeon begins
    bool peaceful = false;         // players can't hurt each other
    int32_t level = 0;             // that its portals ask for, and whatever else leads there
    std::string grid = {};         // that tells where one can walk, by its name in the content
    // Everybody comes and goes there as he likes.
    bool IsOpen() const { return !isDungeon && activity == 0; }
};

struct DropData {
    int32_t item;
    double chance;
    int32_t least, most;
};

// Comes up below this share of the health and takes half of each blow, until it breaks or its time is over.
struct ShieldData {
    double below = 0, value = 0, seconds = 0;
};

struct MonsterData {
    std::string name;
    Attributes attributes;
    std::vector<int32_t> skills;  // the first that is ready comes next
    float scale;                  // of its body
    float sees;                   // from how far it comes
    int32_t spares;               // up to this level players begin the fight
    float leash;                  // how far from its place it hunts
    double experience;
    double returns;  // seconds after its death
    std::vector<DropData> drops;
    std::vector<int32_t> trophies;  // everybody who has fought it gets one of them
    ShieldData shield = {};
    int32_t young = 0;  // the one that it has grown from: quests mean that one
};

// A skill that takes enemies elsewhere: all to one point ahead, over the caster's head, or to the end of a line.
enum class Sweep { None, Together, Behind, Along };

struct SweepData {
    Sweep way = Sweep::None;
    double at = 0;  // when they are there
    float size = 0, ahead = 0;
};

// Where a skill works.
enum class Area { Target, Caster, Around, Fan, Aim, Line, Chain, Friends };

struct SkillData {
    int32_t id;
    int32_t job;    // 0 for those of monsters, -1 for those of all players
    int32_t form;   // into which the caster has to be transformed, by t_change; 0 for most
    int32_t vip;    // the least VIP level
    int32_t map;    // the only one where roles have it; 0 for most
    int32_t level;  // from which on a role has it
    bool follows;   // only comes after another one, so no role learns it
    int32_t group;  // of skills that cool down together
    double cooldown, groupCooldown;
    float reach;  // to the target
    Area area;
    float size, angle;         // of the area: its radius or width; of a fan, or the length of a line
    int32_t most;              // targets
    double power;              // of each hit, in attacks; a healing one is negative
    std::vector<double> hits;  // when they land
    double lasts;
    double prepares, breaks;  // the time before the cast, and the damage that breaks it off
    int32_t buff, ownBuff;    // for those hit, and for the caster
    float dash, push;
    float throwsDead;         // how far he flies whom it kills
    double falls;             // when the caster, who has risen, comes down on his target; 0 for most
    int32_t helper, helpers;  // monsters that come to help, and how many
    double helpersStay;
    double travels;  // units a second from the caster on, for what does not hit all at once
    SweepData sweep;
    int32_t raises;    // the skill that this one is a better form of
    double price;      // for which a role learns it; 0 for what it knows by itself
    Attributes gains;  // of who has learned it
    bool ofKey;        // a magic key does it, whatever its owner does meanwhile
};

struct BuffData {
    double seconds;
    bool holds;       // neither moves nor casts
    bool roots;       // goes nowhere
    bool idles;       // casts nothing
    bool disarms;     // strikes no plain blows
    bool hides;       // from monsters
    double speed;     // times its own
    double guards;    // the share of damage that it keeps off
    double hurts;     // each second, in attacks of the caster; healing when negative
    double revives;   // with this share of the life, once
    int32_t becomes;  // what its bearer is transformed into, by t_change; 0 for most
};

// How fights are reckoned.
struct FightRules {
    double hitChance, hitShare;   // with equal skill, and for each point more
    double critShare, critTimes;  // chance for each point, and what it does
    double spread;                // of damage, both ways
    double defence;               // points that halve the damage
    double recovers;              // share of the life, each second out of a fight
    double fightLasts;            // seconds after the last blow
    double bodyStays, dropStays;
    float pickUpReach;
    double steady;           // seconds from when somebody takes a player's will until the next one can
    int32_t protects;        // the buff of who has just come back to life
    int32_t pet, petFights;  // the hero that everybody has with him, and the monster as which it fights
};

struct ItemData {
    int32_t stack;
    int32_t price;
    bool isMoney;
    double heals;  // share of the life
    double cooldown;
    int32_t group;
    int32_t slot;      // of the worn equipment, -1 for everything else
    int32_t level;     // from which on it can be worn
    Attributes gains;  // while worn
    int32_t magicKey;  // by t_magicKeyDataNew, 0 for everything else
    int32_t wing;      // by t_newwing, 0 for everything else
    int32_t set;       // of equipment that counts together, 0 for most
    bool isGem;
    int32_t ride;       // a mount that comes to who uses it, 0 for most
    int32_t rideLasts;  // and stays for so many seconds
};

// What merchants sell.
struct GoodsData {
    int32_t item;
    double price;
    int32_t npc;  // the merchant
};

// How equipment is made better.
struct EquipmentData {
    double strengthens = 1;   // into so many parts each gain is cut, and each level of the slot adds one
    double price = 0;         // of the first one, and so much more for each further
    int32_t most = 0;         // levels
    Attributes refines = {};  // what each point of refining brings
    double refinePrice = 0, refineMost = 0;
    std::map<int32_t, std::map<int32_t, Attributes>> sets = {};  // what so many pieces of each give
};

enum class GuestAct { Walk, Rest, Fight, Wear, Ride, Team, Leave, Say, Buff };

// One of the things that a guest does.
struct GuestStep {
    GuestAct act;
    engine::Vec2 to;                      // Walk
    int32_t number;                       // the dress, the mount or the buff
    double seconds;                       // how long it takes
    std::vector<std::string> words = {};  // Say: one of these
};

// A player that the server plays.
struct GuestData {
    std::string name;
    int32_t job;
    Place start;
    std::vector<GuestStep> routine;  // again and again
    int32_t wing, magicKey;          // what he wears besides
    double vip;                      // his level
    int32_t crossbow, formation, title, rank;
};

// Something that a role trains step by step.
struct TrainingData {
    int32_t level;         // from which on
    int32_t most;          // steps
    double price, dearer;  // gold for the first, and more for each further one
    int32_t item;          // that one takes, 0 for none
    int32_t points;        // of the rank, for each step
    Attributes gains;      // of each
    int32_t power;         // its kind of MsgData_sModleFightChange, 0 for none
};

// What is won from a boss in a map of its own.
struct CrownData {
    int32_t after;  // the one that has to be won before, 0 for none
    int32_t map, boss;
    std::map<int32_t, Attributes> gifts;  // one of them at a time
};

struct GrowthData {
    int32_t worldLevel;
    std::vector<double> next;  // what each level asks for, from the first on
    Attributes gains;          // with each new level
    Attributes power;          // what each attribute is worth
    std::map<std::string, TrainingData> training;
    Attributes companion;  // what it brings while it is out with its player
    // From which steps on the divine weapon and the cloak have each of their looks.
    std::vector<int32_t> weaponLooks, cloakLooks;
    std::map<int32_t, Attributes> realm;  // what a point brings, by nodes
    std::map<int32_t, CrownData> crowns;
};

struct RewardData {
    double gold = 0, experience = 0;
    int32_t item = 0, items = 0;  // 0 without one
    double vip = 0;               // levels
    int32_t level = 1;
    std::vector<RewardData> grown = {};  // the same for those of higher levels

    const RewardData& For(double roleLevel) const;
};

// What a quest asks for. Who only has to talk goes to whom it ends with.
enum class Goal { Talk = 1, Kill = 2, Gather = 4, Bring = 5, Reach = 6, Dungeon = 14 };  // as in t_questgoal

struct QuestData {
    int32_t id;
    int32_t level;  // from which on it is offered
    Goal goal;
    int32_t what, count;  // the monster, place or item, and how many
    bool given;           // the item to bring comes with the quest
    Place place;          // to reach, or where the dungeon begins
    float within;
    int32_t npc;  // with whom it ends; 0 for anywhere
    RewardData reward;
};

struct WantedData {
    int32_t id, level;
    int32_t monster, count;
    int32_t score;
    RewardData reward;
};

// A part of the day's work, by t_dailyActivy. Each time that somebody does it brings points, but for no more than
// `most` times. The points open chests.
struct WorkData {
    int32_t id, most, points;
};
struct ChestData {
    int32_t id, points;
    RewardData reward;
};

// What a guild prays for, once a day.
struct PrayerData {
    double price;
    RewardData reward;
};

// What its members pay.
struct GuildCost {
    double found, refineAid, raiseAid;  // gold
    double raise, teach;                // gold of the guild
    int32_t lesson;                     // of what he has given
};

// One of those whom one fights in the arena, from the first on.
struct FighterData {
    ThingData likeness;
    int32_t level, power, weapon, dress;
    bool steered;  // by the server; else the game shows a fight whose end is decided
};
struct ArenaData {
    Place start;
    int32_t tries;    // a day
    double cooldown;  // seconds
    double lasts;
    RewardData win, lose;
    std::vector<FighterData> fighters;
};

// A boss in the open, whom all who are there fight together.
struct ActivityData {
    int32_t id = 0, level = 1;
    ThingData boss = {};
    std::map<int32_t, int32_t> elders = {};  // as which monster he fights players from these levels on
    double returns = 0, announced = 0;       // seconds after his fall, and before he comes
    RewardData reward;
    std::vector<int32_t> digs;  // by the places of those who have hurt him most, the last for all others
    std::vector<RewardData> treasures;
};

// By the messages that tell of it.
enum class DungeonKind { Route, Boss, Waves, Secret, Treasure, Resources, Rides, Beasts };
constexpr int32_t stagesOfChapter = 10000;  // for resources: the id begins with the chapter

struct DungeonData {
    DungeonKind kind;
    int32_t id;  // among those of its kind
    Place start;
    int32_t level;              // that it asks for
    int32_t tries;              // a day
    double lasts;               // seconds
    std::vector<double> stars;  // within so many seconds one more each
    RewardData reward;
    std::vector<std::vector<ThingData>> waves;
    std::vector<DungeonData> grown = {};  // the same for those of higher levels

    const DungeonData& For(double roleLevel) const;
};

struct WorldData {
    // Of a content folder. Fails with a text that names the row and the column.
    static WorldData Read(const std::string& content);
    const MapData* FindMap(int32_t id) const;

    std::vector<MapData> maps;
    std::map<int32_t, MonsterData> monsters;
    std::map<int32_t, SkillData> skills;
    std::map<int32_t, BuffData> buffs;
    std::map<int32_t, ItemData> items;
    std::map<int32_t, GoodsData> shop;  // by t_shop
    EquipmentData equipment;
    FightRules fight;
    std::map<int32_t, int32_t> bags;                      // their first sizes
    std::vector<std::pair<int32_t, int32_t>> startItems;  // and how many of them a new role has
    double slotOpens, slotPrice;                          // seconds until a slot opens by itself, or what it costs
    std::map<int32_t, Attributes> jobs;
    GrowthData growth;
    std::vector<GuestData> guests;
    std::vector<QuestData> story;  // one after the other
    std::vector<QuestData> sides;  // once each, in any order
    std::vector<QuestData> dailies;
    std::vector<WantedData> wanted;
    std::vector<ChestData> wantedBoxes;  // for the score
    std::vector<WorkData> work;
    std::vector<ChestData> chests;
    std::vector<PrayerData> prayers;
    std::vector<Attributes> guildLessons;
    GuildCost guildCost;
    ArenaData arena;
    std::vector<ActivityData> activities;
    std::vector<DungeonData> dungeons;
    std::vector<ChestData> routeChests;  // for the stars of all stages of the route
};

}  // namespace sample
