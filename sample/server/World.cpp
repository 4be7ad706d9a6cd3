#include "server/World.h"

#include <algorithm>
#include <ctime>

#include "server/Login.h"
#include "server/Maps.h"

namespace sample {

World::World(const std::string& dataFolder) : data(WorldData::Read(dataFolder)) {
    for (const MapData& map : data.maps) maps.push_back(MakeMap(*this, map));
}

void World::Tick(double seconds) {
    now += seconds;
    for (Map& map : maps) WalkAbout(*this, map);
    DropLostRoles(*this);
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
