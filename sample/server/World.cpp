/*
 * Builds the world from its data, moves it on in steps of fixed length, and stores its accounts in
 * a file if it was given one. Tick gathers the time that has passed and calls Step, which runs
 * maps, delayed calls, features, guests and views in that order, then saves when it is due. The
 * constructor spawns things before LoadWalkGrids can be called, so the latter corrects the places
 * of monsters.
 */
#include "server/World.h"

#include <algorithm>
#include <cmath>
#include <ctime>
#include <stdexcept>

#include "engine/assets/BundleFile.h"
#include "engine/assets/BundleNames.h"
#include "engine/base/Find.h"
#include "engine/io/Files.h"
#include "motion/Grid.h"
#include "server/Accounts.h"
#include "server/Bag.h"
#include "server/Chat.h"
#include "server/Feature.h"
#include "server/Fight.h"
#include "server/Growth.h"
#include "server/Guests.h"
#include "server/Login.h"
#include "server/Maps.h"
#include "server/Things.h"
#include "server/View.h"

namespace sample {

constexpr double saveEvery = 60, tryAgain = 20;  // seconds
constexpr double rounding = 1e-6;                // sums of times may be off by less than this

World::World(const std::string& content, std::string accountsFile)
    : data(WorldData::Read(content)), accountsFile_(std::move(accountsFile)) {
    for (const MapData& map : data.maps) SpawnThings(*this, maps.emplace_back(&map));
    if (!accountsFile_.empty()) {
        // A server that has just been ended may still write the file.
        try {
            // The lock comes before the reading. Otherwise the other server could still save after
            // this one has read, and the next save here would overwrite that.
            accountsLock_.emplace(accountsFile_ + ".lock", std::chrono::seconds(10));
        } catch (const engine::FileLock::AlreadyLocked&) {
            throw std::runtime_error("another server uses " + accountsFile_ + "; end it first");
        }
        LoadAccounts(*this, accountsFile_);
        engine::files::DeleteUnfinishedCopiesOf(accountsFile_);  // now that nobody may need it
    }
    SpawnGuests(*this);
}

// Stores what has happened since the last regular save. The lock is a member, so it is still held
// while this runs.
World::~World() {
    if (!accountsFile_.empty()) SaveAccounts(*this, accountsFile_);
}

// Time that doesn't fill a step is kept for the next call: if a step took 0.1 s, 0.25 s would run
// two and leave 0.05 s.
void World::Tick(double seconds) {
    for (unsteppedTime_ += seconds; unsteppedTime_ >= stepLength - rounding; unsteppedTime_ -= stepLength) Step();
}

// The clock moves first, so that everything in the step sees the same time. A delayed call is
// taken out of later_ before it runs, so it may add others; those already due run in the same
// step.
void World::Step() {
    now += stepLength;
    for (Map& map : maps) {
        if (std::ranges::none_of(map.roles, &Role::client)) continue;  // nobody is there to see it
        UpdateThings(*this, map);
        ApplyDueHits(*this, map);
        for (Role* role : map.roles) {
            UpdateMovement(*role);
            UpdateCastAndBuffs(*this, *role);
            EndFightAndHeal(*this, *role);
            // Roles without a client still move and fight above, as long as somebody else on the
            // map has one.
            if (!role->client || !role->hasLoadedMap) continue;
            CallPet(*this, *role);
            OfferBagSlotWhenDue(*this, *role);
            UpdateGathering(*this, *role);
        }
    }
    while (!later_.empty() && now >= later_.begin()->first) later_.extract(later_.begin()).mapped()();
    for (const Feature* feature : Features()) {
        if (feature->onStep) feature->onStep(*this);
    }
    maps.remove_if([](const Map& map) { return map.isTemporary && map.roles.empty(); });
    UpdateGuests(*this);
    UpdateViews(*this);
    RemoveLostRolesFromWorld(*this);
    if (accountsFile_.empty() || now < saveAt_) return;
    const bool saved = SaveAccounts(*this, accountsFile_);
    // After a save at 600 s the next is due at 660 s, but after a failure already at 620 s.
    saveAt_ = now + (saved ? saveEvery : tryAgain);
    if (!saved) ForEachPlayerWithLoadedMap([](const Role& role) { Inform(role, NOTICE_NOT_SAVED); });
}

// Rounds up, so 119.2 s give 120, and a time that has passed gives 0. Without `rounding`,
// 5.0000001 s would give 6.
int32_t World::SecondsUntil(double time) const {
    return engine::ToInt(std::ceil(std::max(0.0, time - now - rounding)));
}

Map* World::FindMap(int32_t id) {
    return engine::Find(maps, id, [](const Map& map) { return map.data->start.map; });
}

// The id must belong to a map, since the result of FindMap isn't checked. Put a role into the copy
// before Step next clears up, because it removes temporary maps that are empty.
Map& World::AddMapCopy(int32_t id) {
    const Map& like = *FindMap(id);
    Map& map = maps.emplace_back(like.data, like.walkGrid);
    map.isTemporary = true;
    SpawnThings(*this, map);
    return map;
}

void World::LoadWalkGrids(const std::string& packedContent) {
    const std::string folder = "Data/MapData/", bundle = engine::BundleNameOf(folder + "any");
    const std::string path = packedContent + '/' + std::string(engine::ManifestThatLists(bundle)) + '/' + bundle;
    if (!engine::files::IsFile(path)) return;  // other content than that of this world
    const engine::BundleFile file(path);
    std::map<std::string, std::shared_ptr<const QEND::Grid>> grounds;
    for (Map& map : maps) {
        const auto* entry =
            engine::Find(file.Entries(), folder + map.data->gridFile + ".bytes", &engine::BundleFile::Entry::path);
        if (!entry) continue;
        // Maps with the same grid file share one grid, which is read only once.
        auto& grid = grounds[map.data->gridFile];
        if (!grid) grid = std::make_shared<const QEND::Grid>(file.Read(*entry));
        map.walkGrid = grid;
        for (Thing& thing : map.things) {
            // Needs the new grid, so it has to follow the assignment above.
            if (thing.monster) thing.place.at = NearestFreePlace(map, thing.place.at);
        }
    }
}

Account* World::FindLoggedInAccount(int64_t loginKey) {
    // Otherwise a key of 0 would match an account whose own loginKey is 0.
    if (loginKey == 0) return nullptr;
    auto* found = engine::FindIf(accounts, [&](const auto& entry) { return entry.second.loginKey == loginKey; });
    return found ? &found->second : nullptr;
}

Role* World::FindRole(int64_t id) {
    Role* found = nullptr;
    ForEachRole([&](Role& role) {
        if (role.id == id) found = &role;
    });
    return found;
}

Role World::MakeRole(const std::string& name, int32_t job) {
    Role role;
    role.id = nextRoleId++;
    role.name = name;
    role.job = job;
    role.place = data.maps.front().start;
    role.created = UnixTime();
    // Replaces all attributes, so the single ones have to be set after it. The power comes last,
    // since it is calculated from the others.
    role.attributes = data.jobAttributes.at(job);
    role.attributes[QEND::eaProf] = job;
    role.attributes[QEND::eaLevel] = 1;
    role.bagSlotOpensAt = now + data.secondsPerBagSlot;
    InitializeBagsAndItems(*this, role);
    role.attributes[QEND::eaPower] = PowerOf(*this, role.attributes);
    return role;
}

int64_t World::UnixTime() { return std::time(nullptr); }

// Counts whole days since 1970 in UTC, so a new day begins at midnight UTC, whatever the local
// time.
int64_t Today() { return World::UnixTime() / 86400; }

bool IsTester(const World& world, const Account& account) {
    return std::ranges::any_of(world.testers,
                               [&](const std::string& name) { return name == "*" || name == account.name; });
}

}  // namespace sample
