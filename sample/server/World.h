// The state of the running sample world: plain data, changed by the handlers of the players' messages and by Tick.
#pragma once

#include <algorithm>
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
#include "server/Kept.h"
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
    int32_t config;
    const BuffData* data;
    int64_t caster;
    double until;
    double hurtsAt;  // next
};

// A skill on its way to its last hit.
struct Cast {
    const SkillData* skill = nullptr;
    int64_t target = 0;                 // 0 without one
    std::vector<int64_t> targets = {};  // as the caster's game has chosen them; whoever stands there without any
    engine::Vec2 aim = {};
    engine::Vec2 from = {};  // where the caster stood
    float facing = 0;        // and how
    double castAt = 0;       // the end of the preparation
    size_t hits = 0;         // that have landed
    double hurt = 0;         // what the caster has taken since it began
    bool fell = false;
};

// Whatever stands in a map: people, monsters, portals and all the rest.
struct Being {
    int64_t id = 0;
    QEND::EnEntType kind = QEND::EnEntType_Player;
    Place place;
    std::optional<engine::Vec2> goal = {};  // it walks there
    std::vector<engine::Vec2> turns = {};   // on its way, around what stands between
    Attributes attributes = {};             // none for what nobody can hurt
    int64_t owner = 0;                      // whom a pet or a cart belongs to
    Map* map = nullptr;                     // none for a role that does not play
    bool here = true;                       // no while it waits to come back
    bool dead = false;
    std::vector<Buff> buffs = {};
    double ownSpeed = 0;  // without the buffs that change it
    std::optional<Cast> cast = {};
    std::map<int32_t, double> readyAt = {};  // its skills, and their groups by negative numbers
    double foughtAt = -100;                  // last
    double steadyUntil = 0;                  // until then nothing stuns a player again
    double staggersUntil = 0;                // since its blow was broken
    double effort = 1;                       // the share of its strength with which it strikes

    // Who answers for what it does: whom it belongs to, or it itself.
    int64_t Master() const { return owner ? owner : id; }
    double Get(QEND::EStatType type) const { return engine::Lookup(attributes, type); }
    template <std::integral T = int32_t>
    T Whole(QEND::EStatType type) const {
        return engine::ToInt<T>(Get(type));
    }
};

constexpr int32_t titleOfVips = 90;

struct Look {
    int32_t dress = 0, weapon = 0, mount = 0, wing = 0, magicKey = 0;
    int32_t crossbow = 0, formation = 0, title = 0, rank = 0, fashion = 0, divine = 0, cloak = 0;
    int32_t hidesFashion = 0;  // 1: what it wears under it is seen

    int32_t SeenFashion() const { return hidesFashion ? 0 : fashion; }
    bool operator==(const Look&) const = default;

    // What it wears, in any record that tells so. Only some can tell that a fashion is there, but hidden.
    template <typename Record>
    void Tell(Record& record) const {
        record.Dress = dress;
        record.Weapon = weapon;
        record.Wing = wing;
        record.FashionDress = SeenFashion();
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
    int32_t refined = 0;  // of equipment: what refining has made of this piece
    int32_t offer = 0;    // and what it could make of it, until its owner takes that
};

struct Role : Being {
    std::string name;
    int32_t job = 0;
    int32_t icon = 0;
    int64_t created = 0;  // Unix time
    int64_t lastLogin = 0;
    Look look;
    std::map<QEND::EModelChange, int32_t> changed = {};  // parts of it that its own game has not heard of
    std::vector<Item> items;
    std::vector<Item> unknown;  // what today's tables lack comes back with its row
    std::map<int32_t, int32_t> bagSizes;
    int64_t team = 0;              // its leader's id
    int32_t pkMode = 0;            // whom it may fight, by the game's PKMode
    std::optional<Place> outside;  // where it was last by itself; none while it still is (`Visit`)
    Place stood;                   // where it goes on if its game never loads the map that it is sent to
    bool isAcross = false;         // it is elsewhere by way of the cross server
    bool isBack = false;           // from elsewhere or anew, and has neither walked nor struck since: monsters spare it
    bool shown = false;            // its game has loaded the map
    bool fell = false;             // it has died since its game last walked it
    std::set<int64_t> seen;        // what its game knows of
    bool isGuest = false;          // the server plays it
    Client* client = nullptr;      // none for guests, and while the connection is lost
    double lostAt = 0;             // the end of the last connection
    // Whether others can talk to it and take it along.
    bool IsHere() const { return map && (client || isGuest); }
    // Whether both go with the same team.
    bool IsMateOf(const Role& other) const { return team && team == other.team; }
    // Whether it was taken to this map, and is still there.
    bool Visits(int32_t id) const { return outside && place.map == id; }

    std::vector<int32_t> learned;           // skills, for gold
    std::map<int32_t, double> itemReadyAt;  // by the groups of t_item
    double saidAt = -100;                   // the last line of chat; earlier for who has been silent
    double slotOpensAt = 0;                 // the next of the bag
    bool slotOffered = false;
    bool fightsPlayers = false;
    bool taughtByPlace = false;  // it has a skill that is known there alone
    int64_t gathers = 0;         // the plant, until it is done
    double gathersUntil = 0;

    Kept kept;  // by features with files of their own

    engine::Vec2 told;        // where its game said last that it is
    double stride = 0;        // how far from there it may be by now
    double doubtedUntil = 0;  // what its game says of places until then is older than the server's correction
};

// A player that the server plays.
struct Guest : Role {
    const GuestData* data = nullptr;
    size_t step = 0;              // of its routine
    std::vector<int32_t> skills;  // the strongest first
    double busyUntil = 0;
    bool goesAlong = false;  // with a player of his team
    bool waits = false;      // where that one has gone he can't
};

struct Account {
    std::string name;
    int64_t guid;
    std::deque<Role> roles;  // they stay where they are in memory
    int32_t selected = 0;
    Client* client = nullptr;
    int64_t loginKey = 0;   // proves to a new connection that its player is logged in; 0 when he is not
    std::string cookie;     // the same for one that wants to go on in the game; of the last login
    std::string secret;     // digest of what its player's game proves itself with; none until one has come
    std::string host = {};  // where it was made, in this run
};

// What stands or walks in a map, but for the players.
struct Thing : Being {
    int32_t config = 0;
    int32_t count = 1;                     // of a drop
    const ThingData* data = nullptr;       // none for what came later, such as drops and helpers
    const MonsterData* monster = nullptr;  // none for what does not fight
    engine::Vec2 home;                     // where it comes back to after a hunt
    size_t step = 0;                       // of its path
    double restsUntil = 0;
    double staysUntil = 1e300;  // then it is gone for good
    int64_t prey = 0;           // whom it hunts
    bool goesHome = false;      // after a hunt: until it is there it spares all who don't strike it
    std::set<int64_t> foes;     // who has hurt it since it left its place
    double shieldedUntil = 0;   // 0: it has had no shield yet
};

// A blow that is still to come, whatever its caster does next: each leap of a lightning takes its time.
struct Strike {
    double at;
    int64_t caster, target;  // without a target it takes those elsewhere whom the skill sweeps along
    const SkillData* skill;
    engine::Vec2 from = {};  // where the caster stood then
    float facing = 0;
};

struct Map {
    const MapData* data;
    std::shared_ptr<const QEND::Grid> ground = {};  // none where nobody knows what stands in the way
    std::vector<Thing> things = {};
    std::vector<Thing> arriving = {};  // the next step puts them among the others
    std::vector<Role*> roles = {};
    std::vector<Strike> strikes = {};
    bool passes = false;  // it was opened for somebody, and ends when nobody is in it any more
    int32_t beaten = 0;   // waves of the dungeon that runs there
    Kept kept = {};       // by features
};

struct World {
    // With a file for them, accounts and roles are kept from one run to the next.
    explicit World(const std::string& content, std::string accountsFile = {});
    World(const World&) = delete;
    ~World();

    // Lets time pass, in steps of equal length.
    void Tick(double seconds);

    // The one that is there for everybody.
    Map* FindMap(int32_t id);
    // One more of its kind, for those who enter it together at once.
    Map& OpenMap(int32_t id);
    // Takes over from the packed content where one can walk. Without it everybody walks straight on.
    void ReadGrounds(const std::string& content);
    Account* FindLogin(int64_t loginKey);
    // Whether he plays right now or not; none when nobody has that id.
    Role* FindRole(int64_t id);
    // Those of all accounts, and the guests.
    template <class F>
    void ForEachRole(F&& each) {
        for (auto& [name, account] : accounts) {
            for (Role& role : account.roles) each(role);
        }
        for (Guest& guest : guests) each(guest);
    }
    // Those that play and see their map.
    template <class F>
    void ForEachPlayer(F&& each) {
        for (Map& map : maps) {
            for (size_t i = 0; i < map.roles.size(); ++i) {  // one may go to another map
                if (Role* role = map.roles[i]; role->client && role->shown) each(*role);
            }
        }
    }
    // By chance.
    template <class List>
    const auto& OneOf(const List& list) {
        return list[static_cast<size_t>(random.Range(0, static_cast<int32_t>(std::size(list))))];
    }
    // Lets something happen later, such as the answer of a guest who thinks first.
    void After(double seconds, std::function<void()> then) { later_.emplace(now + seconds, std::move(then)); }
    // A new one of a job, at the place where all begin.
    Role MakeRole(const std::string& name, int32_t job);
    // What has come is kept even if the program is killed in a moment.
    void SaveSoon() { saveAt_ = 0; }
    // Unix time.
    static int64_t ServerTime();
    // 0 for what is over.
    int32_t SecondsUntil(double time) const { return engine::ToInt(std::max(0.0, time - now)); }

    static constexpr double stepLength = 0.1;  // seconds

    const WorldData data;
    std::map<std::string, Account> accounts;
    std::list<Map> maps;
    std::deque<Guest> guests;
    double now = 0;
    int64_t nextThing = 5'000'000'001;  // ids
    int64_t nextRole = 1'000'001;       // of accounts, too
    engine::Random random{1};
    Kept kept;                         // by features, for everybody
    std::vector<std::string> testers;  // names of accounts; "*" for all
    // Hears of every valid request before it is answered. The request is none when its body is empty.
    std::function<void(int16_t cmd, const QEND::MsgData* request)> onRequest;

private:
    void Step();

    const std::string accountsFile_;
    std::optional<engine::FileLock> accountsLock_;  // another server would write over them
    std::multimap<double, std::function<void()>> later_;
    double passed_ = 0;  // time that has not yet made a whole step
    double saveAt_ = 0;
};

// Days since 1970, by the server's clock.
int64_t Today();

// Whether his commands count, and every map is open to him.
bool IsTester(const World& world, const Account& account);

}  // namespace sample
