// The state of the running sample world: plain data, changed by the handlers of the players' messages and by Tick.
#pragma once

#include <deque>
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "engine/math/Random.h"
#include "server/WorldData.h"

namespace QEND {
class MsgData;
}

namespace sample {

class Client;
struct Map;

struct Role {
    int64_t id;
    std::string name;
    int32_t job;
    int32_t icon;
    int64_t created;  // Unix time
    int64_t lastLogin = 0;
    Attributes attributes;
    int32_t pkMode = 0;              // whom it may fight, by the game's PKMode
    Place place;                     // where it is, or will be when it comes back
    std::optional<Place> home = {};  // where it returns to from a map of the cross server

    Map* map = nullptr;  // none while it does not play
    bool shown = false;  // the game has loaded the map and knows what is in it
    Client* client = nullptr;
    double lostAt = 0;  // the end of the last connection
};

struct Account {
    std::string name;
    int64_t guid;
    std::deque<Role> roles;  // they stay where they are in memory
    int32_t selected = 0;
    Client* client = nullptr;
    int64_t loginKey = 0;  // proves to a new connection that its player is logged in; 0 when he is not
    std::string cookie;    // the same for one that wants to go on in the game; of the last login
};

// What stands or walks in a map, but for the players.
struct Thing {
    int64_t id;
    const ThingData* data;
    const MonsterData* monster;  // none for everything else
    engine::Vec2 at;             // while it walks, where it set out
    float facing;
    double hp = 0;
    bool walks = false;
    engine::Vec2 goal = {};
    double leftAt = 0, arrivesAt = 0;
    double restsUntil = 0;
};

struct Map {
    const MapData* data;
    std::vector<Thing> things;
    std::vector<Role*> roles;
};

struct World {
    // With a file for them, accounts and roles are kept from one run to the next.
    explicit World(const std::string& dataFolder, std::string accountsFile = {});
    World(const World&) = delete;
    ~World();

    // Moves on what lives by itself.
    void Tick(double seconds);

    Map* FindMap(int32_t id);
    Account* FindLogin(int64_t loginKey);
    // Unix time.
    static int64_t ServerTime();

    const WorldData data;
    std::map<std::string, Account> accounts;
    std::vector<Map> maps;
    double now = 0;
    double growsAt = 0;            // when the roles next learn something
    int64_t nextThing = 1;         // ids
    int64_t nextRole = 1'000'001;  // of accounts, too
    engine::Random random{1};
    // Hears of every valid request before it is answered. The request is none when its body is empty.
    std::function<void(int16_t cmd, const QEND::MsgData* request)> onRequest;

private:
    const std::string accountsFile_;
    double saveAt_ = 0;
};

}  // namespace sample
