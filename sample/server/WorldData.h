// The data of the sample world, read once from the game's own tables.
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
    Place spawnPlace;
    int32_t count;
    float spread;
    std::string name;                // of a likeness, or of a cart's leader
    int32_t job;                     // the profession of a likeness
    std::vector<engine::Vec2> path;  // points between which it walks, again and again
    double speed;                    // metres a second; monsters have it in their attributes
    std::optional<Place> to;         // where a portal leads; empty for everything else
    int32_t requiredLevel;           // the level that a portal asks for
    int32_t item;                    // the item that is gathered there
    double gatherSeconds;
    int32_t skill;  // the skill of a trap
    double trapAttack;
    double reuseSeconds;  // seconds until a plant or a trap can be used again
};

// Returns whether things of this kind fight, as a row of t_monster says.
inline bool UsesMonsterData(QEND::EnEntType kind) {
    return kind == QEND::EnEntType_Monster || kind == QEND::EntType_VirtualPlayer;
}

// Ground behind a door: nobody can enter it until `requiredWaves` waves of the dungeon are beaten.
struct GateData {
    int32_t requiredWaves;
    engine::Vec2 from, to;
};

// A rectangle of the ground, from one corner to the other.
struct Room {
    engine::Vec2 from, to;
};

struct MapData {
    Place start;
    int32_t pkMode;      // whom players fight there, by the game's PKMode; 0: as each of them has chosen
    int32_t activityId;  // the activity to which it belongs; 0 for the maps of the home server
    std::vector<ThingData> things;
    std::vector<GateData> gates = {};
    std::vector<Room> rooms = {};  // monsters only leave them where two of them meet; without any they go everywhere
    bool isDungeon = false;        // players get in only where a dungeon begins
    bool peaceful = false;         // players can't hurt each other
    int32_t requiredLevel = 0;     // the level that its portals ask for, and so does whatever else leads there
    std::string gridFile = {};     // the file in Data/MapData that tells where one can walk, without ".bytes"
    // Returns whether players come and go there as they like: not in dungeons and activities.
    bool IsOpen() const { return !isDungeon && activityId == 0; }
};

struct DropData {
    int32_t item;
    double chance;
    int32_t minCount, maxCount;
};

// A boss's shield. It appears once less than `healthShare` of his health is left, and takes half the damage of each
// hit, until it has taken `capacity` or `seconds` are over.
struct ShieldData {
    double healthShare = 0, capacity = 0, seconds = 0;
};

struct MonsterData {
    std::string name;
    Attributes attributes;
    std::vector<int32_t> skills;  // ids; it casts the first one that is ready
    float scale;                  // of its body; 1: usual
    float sightRange;             // metres within which it attacks players
    int32_t spares;               // players up to this level have to attack first
    float leash;                  // metres from its place that it hunts
    double experience;
    double respawnSeconds;  // seconds after its body has gone
    std::vector<DropData> drops;
    std::vector<int32_t> trophies;  // ids of items; each player who has hurt it gets one of them
    ShieldData shield = {};
    int32_t baseMonster = 0;  // the monster that it has grown from: quests count it as that one; 0: none
};

// How a skill moves enemies: all to one point ahead, over the caster's head, or to the end of a line.
enum class Displacement { None, Together, Behind, Along };

struct DisplacementData {
    Displacement way = Displacement::None;
    double at = 0;  // seconds after the preparation until they are there
    float size = 0, distance = 0;
};

// The area in which a skill works.
enum class Area { Target, Caster, Around, Fan, Aim, Line, Chain, Friends };

struct SkillData {
    int32_t id;
    int32_t job;               // the profession that has it; 0 for skills of monsters, -1 for those of all players
    int32_t requiredForm;      // the transformation in which it can be cast, by t_change; 0 for most
    int32_t requiredVipLevel;  // the least VIP level that has it
    int32_t map;               // the only map where roles have it; 0 for most
    int32_t level;             // from this level on roles can learn it, or have it if it is for all professions
    bool isFollowUp;           // it only follows another skill, so games don't list it
    int32_t group;             // skills of one group cool down together; 0: none
    double cooldown, groupCooldown;
    float reach;  // metres to the target
    Area area;
    float size, angle;  // `size`: radius or width of the area; `angle`: degrees of a fan, or length of a line
    int32_t maxTargets;
    double power;              // damage of each hit, times the caster's attack; negative: it heals
    std::vector<double> hits;  // when each hit lands, in seconds after the preparation
    double castSeconds;
    double prepares, breaks;  // seconds before the cast, and the damage in this time that breaks it off
    int32_t buff, ownBuff;    // for those hit, and for the caster; 0: none
    float dashDistance, pushDistance;
    float deathKnockback;     // how many metres a player flies whom it kills
    double falls;             // seconds until the caster, who has risen, comes down on his target; 0 for most
    int32_t helper, helpers;  // the monster that it calls to help, 0: none, and how many of them
    double helpersStay;
    double projectileSpeed;  // metres a second of what flies or rolls from the caster; 0: it hits at once
    DisplacementData displacement;
    int32_t raises;        // the skill of which this one is the better form; 0: none
    double price;          // gold for which a role learns it; 0: it needs no learning
    Attributes gains;      // attributes of a role that has learned it
    bool isMagicKeySkill;  // a magic key casts it, whatever its owner does meanwhile
};

struct BuffData {
    double seconds;
    bool stuns;                // its bearer neither moves nor casts
    bool roots;                // its bearer can't walk
    bool silences;             // its bearer can't cast
    bool disarms;              // its bearer can't use plain attacks
    bool hides;                // hides its bearer from monsters
    double speedFactor;        // the bearer's speed is multiplied by this
    double guards;             // the share of damage that it keeps off
    double hurts;              // damage each second, times the caster's attack; negative: it heals
    double reviveHealthShare;  // the share of health with which its bearer returns to life, once; 0: he doesn't
    int32_t transformationId;  // what its bearer is transformed into, by t_change; 0 for most
};

// The numbers by which fights are calculated.
struct FightRules {
    double hitChance, hitChancePerPoint;    // chance to hit with equal skill, and what each point of difference adds
    double critChancePerPoint, critFactor;  // chance of a critical hit for each point, and the factor of its damage
    double damageSpread;                    // the share by which damage varies, up and down
    double halvingDefence;                  // points that halve the damage
    double recoveryPerSecond;               // the share of health that returns each second out of a fight
    double fightSeconds;                    // seconds after the last hit
    double bodySeconds, dropSeconds;        // how long they lie there
    float pickUpReach;
    // Seconds from the start of one buff that stuns or silences a player to that of the next.
    double stunImmunitySeconds;
    int32_t revivalBuff;      // the buff of a player who has just returned to life; 0: none
    int32_t pet, petMonster;  // the hero that everybody has with him, and the monster as which it fights; 0: none
};

struct ItemData {
    int32_t maxStack;
    int32_t price;
    bool isMoney;
    double healShare;  // the share of health that it restores
    double cooldown;
    int32_t cooldownGroup;
    int32_t slot;           // the slot in which it is worn; -1: it can't be worn
    int32_t requiredLevel;  // from this level on it can be worn
    Attributes gains;       // while worn
    int32_t magicKey;       // by t_magicKeyDataNew; 0: it is none
    int32_t wing;           // by t_newwing; 0: it has none
    int32_t set;            // the set to which it belongs, by t_equipgroup; 0 for most
    bool isGem;
    int32_t mount;         // the mount that it lends to whoever uses it; 0 for most
    int32_t mountSeconds;  // seconds that this mount stays
};

// Something that merchants sell.
struct GoodsData {
    int32_t item;
    double price;
    int32_t npc;  // the merchant
};

// The numbers for better equipment.
struct EquipmentData {
    double slotLevelDivisor = 1;  // each level of a slot adds the piece's own gains divided by this
    double slotLevelPrice = 0;    // gold for the first level of a slot; each further one costs so much more
    int32_t maxSlotLevel = 0;
    Attributes gainsPerRefinePoint = {};  // attributes for each point of refining
    double refinePrice = 0, maxRefinePoints = 0;
    std::map<int32_t, std::map<int32_t, Attributes>> sets = {};  // by set and number of worn pieces
};

enum class GuestAct { Walk, Rest, Fight, Wear, Ride, Team, Leave, Say, Buff };

// One step of a guest's routine.
struct GuestStep {
    GuestAct act;
    engine::Vec2 to;                      // Walk
    int32_t number;                       // id of the dress, the mount or the buff
    double seconds;                       // how long the step takes
    std::vector<std::string> words = {};  // Say: one of these
};

// A player that the server plays.
struct GuestData {
    std::string name;
    int32_t job;
    Place start;
    std::vector<GuestStep> routine;  // repeated again and again
    int32_t wing, magicKey;          // 0: none
    double vip;                      // VIP level
    int32_t crossbow, formation, title, rank;
};

// A kind of training, which a role does step by step.
struct TrainingData {
    int32_t requiredLevel;  // the role's level from which on it is possible
    int32_t maxSteps;
    double price, priceIncrease;  // gold for the first step, and how much more each further one costs
    int32_t item;                 // the item that each step takes; 0: none
    int32_t rankPoints;   // points for ranks that the first step asks for; each further one asks for so many more
    Attributes gains;     // attributes for each step
    int32_t powerModule;  // its number in MsgData_sModleFightChange; 0: games aren't told its power
};

// A crown, which is won from a boss in a map of its own.
struct CrownData {
    int32_t requiredCrown;  // the crown that has to be won before; 0: none
    int32_t map, boss;
    std::map<int32_t, Attributes> gifts;  // attributes of each gift; a role has one of them at a time
};

struct GrowthData {
    int32_t worldLevel;
    std::vector<double> levelExperience;  // experience that each level asks for, from the first on
    Attributes gains;                     // attributes for each new level
    Attributes powerPerPoint;             // how much power a point of each attribute is worth
    std::map<std::string, TrainingData> training;
    Attributes companionGains;  // attributes while the companion is out with its player
    // The training steps from which on the divine weapon and the cloak have each of their looks.
    std::vector<int32_t> weaponLookSteps, cloakLookSteps;
    std::map<int32_t, Attributes> realmGains;  // attributes for a point, by nodes
    std::map<int32_t, CrownData> crowns;
};

struct RewardData {
    double gold = 0, experience = 0;
    int32_t item = 0, items = 0;  // the item, and how many of it; 0: none
    double vip = 0;               // VIP levels
    int32_t level = 1;
    std::vector<RewardData> grown = {};  // the same for players of higher levels, each from its `level` on

    const RewardData& ForLevel(double roleLevel) const;
};

// The kind of a quest's goal. For Talk, the player only has to go to the NPC with whom the quest ends.
enum class Goal { Talk = 1, Kill = 2, Gather = 4, Bring = 5, Reach = 6, Dungeon = 14 };  // as in t_questgoal

struct QuestData {
    int32_t id;
    int32_t requiredLevel;  // from this level on it is offered
    Goal goal;
    int32_t targetId, count;  // the monster, place or item, and how many
    bool givesItem;           // the player gets the item that he has to bring
    Place place;              // the place to reach, or where the dungeon begins
    float radius;
    int32_t finishNpc;  // the NPC with whom it ends; 0: it ends anywhere
    RewardData reward;
};

struct WantedData {
    int32_t id, requiredLevel;
    int32_t monster, count;
    int32_t score;
    RewardData reward;
};

// A part of the day's work, by t_dailyActivy. Each time that somebody does it brings points, but for no more than
// `maxTimes` times. The points open chests.
struct DailyTaskData {
    int32_t id, maxTimes, points;
};
struct ChestData {
    int32_t id, points;
    RewardData reward;
};

// A prayer, which each member of a guild can say once a day.
struct PrayerData {
    double price;
    RewardData reward;
};

// The prices in a guild, and its daily gold.
struct GuildCost {
    double foundGuild, refineAid, raiseAid;  // gold of the player
    double raiseGuild, raiseSkill;           // gold of the guild
    int32_t learnSkill;                      // taken from what the member has contributed
    double dailyGold;                        // for each member, times his level and the guild's
};

// An opponent in the arena. They are listed by rank, from the first on.
struct FighterData {
    ThingData likeness;
    int32_t level, power, weapon, dress;
    bool steered;  // the server plays him; otherwise the game shows a fight whose end is decided
};
struct ArenaData {
    Place start;
    int32_t triesPerDay;
    double cooldown;  // seconds
    double fightSeconds;
    RewardData winReward, loseReward;
    std::vector<FighterData> fighters;
};

// A boss in the open, whom all players there fight together.
struct ActivityData {
    int32_t id = 0, requiredLevel = 1;
    ThingData boss = {};
    // The monster as which he fights, by the level of the strongest player there.
    std::map<int32_t, int32_t> monstersByLevel = {};
    // Seconds from his defeat until he returns, and how long before that he is announced.
    double respawnSeconds = 0, announceSeconds = 0;
    RewardData reward;
    // The numbers of treasures that players may dig for: one for each rank among those who have hurt the boss most, and
    // the last one for all others.
    std::vector<int32_t> digsByRank;
    std::vector<RewardData> treasures;
};

// The kinds of dungeons. Each has messages of its own.
enum class DungeonKind { Route, Boss, Waves, Secret, Treasure, Resources, Rides, Beasts };
// The id of a dungeon for resources is its chapter times this, plus its number there.
constexpr int32_t idsPerChapter = 10000;

struct DungeonData {
    DungeonKind kind;
    int32_t id;  // unique among the dungeons of its kind
    Place start;
    int32_t level;                  // the least level of its players
    int32_t tries;                  // a day
    double timeLimit;               // seconds
    std::vector<double> starTimes;  // each of these times, in seconds, brings one more star if it is kept
    RewardData reward;
    std::vector<std::vector<ThingData>> waves;
    std::vector<DungeonData> grown = {};  // the same for players of higher levels, each from its `level` on

    const DungeonData& ForLevel(double roleLevel) const;
};

struct WorldData {
    // Reads the tables of a content folder. Throws a text that names the row and the column of a mistake.
    static WorldData Read(const std::string& content);
    const MapData* FindMap(int32_t id) const;

    std::vector<MapData> maps;
    std::map<int32_t, MonsterData> monsters;
    std::map<int32_t, SkillData> skills;
    std::map<int32_t, BuffData> buffs;
    std::map<int32_t, ItemData> items;
    std::map<int32_t, GoodsData> goods;  // by ids of t_shop
    EquipmentData equipment;
    FightRules fight;
    std::map<int32_t, int32_t> startBagSizes;             // the first size of each bag
    std::vector<std::pair<int32_t, int32_t>> startItems;  // ids, and how many of each a new role has
    double secondsPerBagSlot, slotPrice;                  // seconds until a slot opens by itself, or what it costs
    std::map<int32_t, Attributes> jobAttributes;
    GrowthData growth;
    std::vector<GuestData> guests;
    std::vector<QuestData> story;       // one after the other
    std::vector<QuestData> sideQuests;  // each can be done once, in any order
    std::vector<QuestData> dailyQuests;
    std::vector<WantedData> wanted;
    std::vector<ChestData> wantedBoxes;  // they open at a score of the wanted list
    std::vector<DailyTaskData> dailyTasks;
    std::vector<ChestData> chests;
    std::vector<PrayerData> prayers;
    std::vector<Attributes> guildLessons;
    GuildCost guildCost;
    ArenaData arena;
    std::vector<ActivityData> activities;
    std::vector<DungeonData> dungeons;
    std::vector<ChestData> routeChests;  // they open at a number of stars won on the route
};

}  // namespace sample
