// The state of the running sample world: plain data, changed by the handlers of the players' messages and by Tick.
#pragma once

#include <deque>
#include <functional>
#include <list>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "engine/base/Find.h"
#include "engine/io/FileLock.h"
#include "engine/math/Number.h"
#include "engine/math/Random.h"
#include "server/FeatureData.h"
#include "server/WorldData.h"

namespace QEND {
class Grid;
class MsgData;
}  // namespace QEND

namespace sample {

class Client;
struct Map;

struct Buff {
    int64_t id;
    int32_t configId;
    const BuffData* data;
    int64_t caster;
    double endsAt;
    double nextDamageAt;  // when it hurts its bearer next
};

// The skill that an entity casts at present.
struct Cast {
    const SkillData* skill = nullptr;
    int64_t target = 0;                 // 0 without one
    std::vector<int64_t> targets = {};  // ids that the caster's game has chosen; empty: everybody in the skill's area
    engine::Vec2 aim = {};
    engine::Vec2 from = {};  // where the caster stood when the cast began
    float facing = 0;        // the caster's yaw then, in degrees
    double castAt = 0;       // when the preparation ends
    size_t landedHits = 0;   // how many have landed
    double damageTaken = 0;  // damage that the caster has taken during the preparation
    bool hasLanded = false;  // the caster, who had risen, has come down on his target
};

// Anything that stands in a map: people, monsters, portals and all the rest.
struct Entity {
    int64_t id = 0;
    QEND::EnEntType kind = QEND::EnEntType_Player;
    Place place;
    std::optional<engine::Vec2> goal = {};     // where it walks to
    std::vector<engine::Vec2> waypoints = {};  // points on the way to `goal`, around obstacles
    Attributes attributes = {};                // without eaMaxHp nobody can hurt it
    int64_t owner = 0;                         // id of the entity that a pet, a helper or a drop belongs to; 0: none
    Map* map = nullptr;                        // null for a role that does not play
    bool isPresent = true;                     // false: nobody sees it, such as a monster that waits to return
    bool dead = false;
    std::vector<Buff> buffs = {};
    double baseSpeed = 0;  // metres a second without the buffs that change it
    std::optional<Cast> cast = {};
    std::map<int32_t, double> readyAt = {};  // when each skill is ready; groups of skills have negative numbers
    double foughtAt = -100;                  // when it last hit or was hit; EndFightAndHeal and ReviveRole set it, too
    double stunImmuneUntil = 0;              // until then nothing stuns a player again
    double staggersUntil = 0;                // it does nothing until then, as its attack was broken off
    double damageShare = 1;                  // the share of its strength with which it strikes

    // Returns who answers for what it does: the id of its owner, or its own.
    int64_t OwnerOrSelfId() const { return owner ? owner : id; }
    double Get(QEND::EStatType type) const { return engine::Lookup(attributes, type); }
    template <std::integral T = int32_t>
    T GetInt(QEND::EStatType type) const {
        return engine::ToInt<T>(Get(type));
    }
};

constexpr int32_t titleOfVips = 90;

struct Look {
    int32_t dress = 0, weapon = 0, mount = 0, wing = 0, magicKey = 0;
    int32_t crossbow = 0, formation = 0, title = 0, rank = 0, fashion = 0, divine = 0, cloak = 0;
    int32_t hidesFashion = 0;  // 1: others see what it wears under the fashion

    int32_t VisibleFashion() const { return hidesFashion ? 0 : fashion; }
    bool operator==(const Look&) const = default;

    // Writes the look into any record that tells it. Only some records can tell that a fashion is there, but hidden.
    template <typename Record>
    void WriteTo(Record& record) const {
        record.Dress = dress;
        record.Weapon = weapon;
        record.Wing = wing;
        record.FashionDress = VisibleFashion();
        if constexpr (requires { record.FashionState; }) {
            record.FashionDress = fashion;
            record.FashionState = hidesFashion;
        }
    }
};

struct Item {
    int64_t uid;
    int32_t id;
    int32_t count;
    int32_t bag, pos;
    int32_t refinePoints = 0;   // of equipment: the points that refining has brought this piece
    int32_t offeredPoints = 0;  // the most points that refining has offered, until the owner takes them
};

struct Role : Entity {
    std::string name;
    int32_t job = 0;
    int32_t icon = 0;
    int64_t created = 0;  // Unix time
    int64_t lastLogin = 0;
    Look look;
    // Parts of the look that changed while its own game couldn't be told.
    std::map<QEND::EModelChange, int32_t> pendingLookChanges = {};
    std::vector<Item> items;
    std::vector<Item> itemsSetAside;  // today's tables lack their rows, or no slot was free; tried again at each start
    std::map<int32_t, int32_t> bagSizes;
    int64_t team = 0;    // id of its leader; 0: none
    int32_t pkMode = 0;  // whom it wants to fight, by the game's PKMode
    // Where `ReturnFromVisit` brings it; empty unless it was taken to its present map (`Visit`).
    std::optional<Place> placeBeforeVisit;
    Place placeBeforeLoading;      // where it goes on if its game never loads the map that it is sent to
    bool isOnCrossServer = false;  // it has come to its map by way of the cross server
    // The role has logged in or come back, and has neither walked nor struck since: monsters spare it.
    bool justReturned = false;
    bool hasLoadedMap = false;
    bool diedSinceLastMove = false;  // it has died since its game last walked it
    std::set<int64_t> knownIds;      // ids of the entities that its game knows of
    bool isGuest = false;            // the server plays it
    Client* client = nullptr;        // null for guests, and while the connection is lost
    double disconnectedAt = 0;       // when the last connection ended
    // Returns whether others can talk to the role and take it along.
    bool IsOnline() const { return map && (client || isGuest); }
    // Returns whether both are in the same team.
    bool IsTeammateOf(const Role& other) const { return team && team == other.team; }
    // Returns whether the role was taken to this map, and is still there.
    bool IsVisiting(int32_t mapId) const { return placeBeforeVisit && place.map == mapId; }

    std::vector<int32_t> learnedSkills;     // ids of skills that it has learned for gold
    std::map<int32_t, double> itemReadyAt;  // when items of each group can be used again ("groupcd" in t_item)
    // When his last line of chat counts as said: earlier after a silence, so that some lines may come together.
    double lastChatAt = -100;
    double bagSlotOpensAt = 0;  // when the next slot of the bag opens
    bool isBagSlotOffered = false;
    bool fightsPlayers = false;
    bool hasMapSkill = false;      // some skill can be used only in this map, though perhaps not by this role
    int64_t gatheringPlantId = 0;  // id of the plant that it gathers; 0: none
    double gathersUntil = 0;

    FeatureData featureData;  // data of features with files of their own

    engine::Vec2 reportedPlace;         // the place that its game has reported last
    double allowedDistance = 0;         // how many metres from `reportedPlace` its game may report it by now
    double correctionPendingUntil = 0;  // until then its game may report places from before the server's correction
};

// A player that the server plays.
struct Guest : Role {
    const GuestData* data = nullptr;
    size_t routineStep = 0;       // index of the present step of its routine
    std::vector<int32_t> skills;  // ids, those with the longest cooldown first
    double busyUntil = 0;
    bool followsTeammate = false;  // it follows a player of its team
    bool isLeftBehind = false;     // that player has gone where the guest can't follow
};

struct Account {
    std::string name;
    int64_t guid;
    std::deque<Role> roles;  // a deque, as roles must stay where they are in memory
    int32_t selectedRole = 0;
    Client* client = nullptr;
    int64_t loginKey = 0;   // proves to a new connection that its player is logged in; 0 when he is not
    std::string cookie;     // lets a new connection go on in the game; made anew at each login
    std::string secret;     // digest of the proof that the player's game sends at login; empty until one has come
    std::string host = {};  // the address from which it was made, in this run of the server
};

// Everything in a map but the players: monsters, pets, villagers, portals, drops and the like.
struct Thing : Entity {
    int32_t configId = 0;
    int32_t count = 1;                     // how many items a drop has
    const ThingData* data = nullptr;       // null for things that came later, such as drops and helpers
    const MonsterData* monster = nullptr;  // null for things that do not fight
    engine::Vec2 home;                     // where it comes back to after a hunt
    size_t nextPathPoint = 0;              // index of the next point of its path
    double restsUntil = 0;
    double staysUntil = 1e300;    // then it is removed for good
    int64_t prey = 0;             // id of the entity that it hunts; 0: none
    bool goesHome = false;        // it is on its way back from a hunt, and attacks only those who attack it
    std::set<int64_t> attackers;  // ids of those who have hurt it since its last hunt ended
    double shieldedUntil = 0;     // 0: it has had no shield yet
};

// A hit that is still to come, whatever its caster does next: each leap of a lightning takes its time.
struct PendingHit {
    double at;
    int64_t caster, target;  // target 0: the skill moves the enemies that it takes along (`DisplacementData`)
    const SkillData* skill;
    engine::Vec2 from = {};  // where the caster stood when the cast began
    float facing = 0;
};

struct Map {
    const MapData* data;
    std::shared_ptr<const QEND::Grid> walkGrid = {};  // where one can walk; null: everywhere
    std::vector<Thing> things = {};
    std::vector<Thing> newThings = {};  // the next step puts them into `things`
    std::vector<Role*> roles = {};
    std::vector<PendingHit> pendingHits = {};
    bool isTemporary = false;      // a copy for somebody, removed when nobody is in it any more
    int32_t wavesBeaten = 0;       // how many waves of the dungeon that runs there are beaten
    FeatureData featureData = {};  // data of features
};

struct World {
    // Reads the content. With an `accountsFile`, accounts and roles are kept from one run to the next.
    explicit World(const std::string& content, std::string accountsFile = {});
    World(const World&) = delete;
    ~World();

    // Lets time pass, in steps of equal length.
    void Tick(double seconds);

    // Returns the copy of a map that is there for everybody, or null when no map has this id.
    Map* FindMap(int32_t id);
    // Opens another copy of a map. Somebody has to enter it at once: empty copies are removed at the end of each step.
    Map& AddMapCopy(int32_t id);
    // Reads from the packed content where one can walk. Without it nothing stands in anybody's way.
    void LoadWalkGrids(const std::string& packedContent);
    Account* FindLoggedInAccount(int64_t loginKey);
    // Returns a role or a guest, also one that does not play now; null when nobody has this id.
    Role* FindRole(int64_t id);
    // Calls `each` for the roles of all accounts, and for the guests.
    template <class F>
    void ForEachRole(F&& each) {
        for (auto& [name, account] : accounts) {
            for (Role& role : account.roles) each(role);
        }
        for (Guest& guest : guests) each(guest);
    }
    // Calls `each` for all players whose games have loaded their map.
    template <class F>
    void ForEachPlayerWithLoadedMap(F&& each) {
        for (Map& map : maps) {
            for (size_t i = 0; i < map.roles.size(); ++i) {  // `each` may send one to another map
                if (Role* role = map.roles[i]; role->client && role->hasLoadedMap) each(*role);
            }
        }
    }
    // Returns one entry of the list, by chance.
    template <class List>
    const auto& PickRandom(const List& list) {
        return list[static_cast<size_t>(random.Range(0, static_cast<int32_t>(std::size(list))))];
    }
    // Calls `then` after so many seconds, such as for the answer of a guest who thinks first.
    void RunAfter(double seconds, std::function<void()> then) { later_.emplace(now + seconds, std::move(then)); }
    // Makes a role of a profession, at the place where all begin. It belongs to no account yet.
    Role MakeRole(const std::string& name, int32_t job);
    // Saves the accounts in the next step rather than within a minute.
    void SaveSoon() { saveAt_ = 0; }
    // Returns the Unix time in seconds.
    static int64_t UnixTime();
    // Returns the seconds until a time of this world (`now`), rounded up: 0 only when it is over.
    int32_t SecondsUntil(double time) const;

    static constexpr double stepLength = 0.1;  // seconds

    const WorldData data;
    std::map<std::string, Account> accounts;
    std::list<Map> maps;
    std::deque<Guest> guests;
    double now = 0;
    int64_t nextObjectId = 5'000'000'001;  // id of the next thing, item, letter or buff
    int64_t nextRoleId = 1'000'001;        // id of the next role or account
    engine::Random random{1};
    FeatureData featureData;           // data of features for the whole world
    std::vector<std::string> testers;  // names of accounts; "*" for all
    // Called for every valid request before it is answered, but for those that only scripts know. The request is null
    // when its body is empty.
    std::function<void(int16_t cmd, const QEND::MsgData* request)> onRequest;

private:
    void Step();

    const std::string accountsFile_;
    std::optional<engine::FileLock> accountsLock_;  // keeps other servers from writing over the file
    std::multimap<double, std::function<void()>> later_;
    double unsteppedTime_ = 0;  // time that has not yet made a whole step
    double saveAt_ = 0;
};

// Returns the days since 1970, by the server's clock.
int64_t Today();

// Returns whether this account may use the testers' commands, and teleport into every map.
bool IsTester(const World& world, const Account& account);

}  // namespace sample
