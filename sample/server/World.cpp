#include "server/World.h"

#include <algorithm>
#include <ctime>

#include "server/Accounts.h"
#include "server/Growth.h"
#include "server/Login.h"
#include "server/Maps.h"

namespace sample {

constexpr double saveEvery = 60;  // seconds

World::World(const std::string& dataFolder, std::string accountsFile)
    : data(WorldData::Read(dataFolder)), accountsFile_(std::move(accountsFile)) {
    for (const MapData& map : data.maps) maps.push_back(MakeMap(*this, map));
    if (!accountsFile_.empty()) LoadAccounts(*this, accountsFile_);
}

World::~World() {
    if (!accountsFile_.empty()) SaveAccounts(*this, accountsFile_);
}

void World::Tick(double seconds) {
    now += seconds;
    for (Map& map : maps) WalkAbout(*this, map);
    Grow(*this);
    DropLostRoles(*this);
    if (accountsFile_.empty() || now < saveAt_) return;
    SaveAccounts(*this, accountsFile_);
    saveAt_ = now + saveEvery;
}

Map* World::FindMap(int32_t id) {
    auto found = std::ranges::find(maps, id, [](const Map& map) { return map.data->start.map; });
    return found == maps.end() ? nullptr : &*found;
}

Account* World::FindLogin(int64_t loginKey) {
    auto found = std::ranges::find_if(
        accounts, [&](const auto& entry) { return loginKey != 0 && entry.second.loginKey == loginKey; });
    return found == accounts.end() ? nullptr : &found->second;
}

int64_t World::ServerTime() { return std::time(nullptr); }

}  // namespace sample
