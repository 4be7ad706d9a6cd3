/*
 * Turns the accounts, their roles and the state of the world into one JSON file and back. Saving
 * builds the whole text first and then replaces the file; loading checks the parsed file for
 * duplicate names, fills the world account by account, and reads the world's own sections last.
 * Features keep their data in sections under their own names and get them back through
 * `ReadSections`. An unknown section or attribute stops the loading, while values that depend on
 * today's tables, such as slots, speed and the starting map, are adjusted on the way in.
 */
#include "server/Accounts.h"

#include <algorithm>
#include <ranges>
#include <set>
#include <stdexcept>

#include "engine/base/Find.h"
#include "engine/base/Log.h"
#include "engine/io/Files.h"
#include "engine/text/Format.h"
#include "engine/text/Numbers.h"
#include "engine/type/Type.h"
#include "server/Bag.h"
#include "server/Feature.h"
#include "server/Growth.h"
#include "server/Maps.h"
#include "server/World.h"

namespace sample {
namespace {

using engine::Json;

Json Write(const Place& place) {
    return Json::Object({{"map", place.map}, {"at", Json::Array({place.at.x, place.at.y})}, {"facing", place.facing}});
}

// The values have no names, and `ReadItem` takes them by position, so the order here and there
// must agree and a new value can only go to the end.
Json Write(const Item& item) {
    return Json::Array({item.uid, item.id, item.count, item.bag, item.pos, item.refinePoints, item.offeredPoints});
}

Json Write(const Role& role) {
    Json items = Json::Array();
    // Items set aside are saved among the others, so they aren't lost while they can't be placed.
    // `ReadItem` sorts them out anew.
    for (const auto* list : {&role.items, &role.itemsSetAside}) {
        for (const Item& item : *list) items.Add(Write(item));
    }
    Json features = Json::Object();
    for (const Feature* feature : Features()) {
        // `ReadSections` refuses a section whose feature has no reader, so a feature with `write`
        // needs `read` as well.
        if (feature->write) features.Set(feature->name, feature->write(role));
    }
    // The look is saved without title, wing and magic key, because `ReadRole` and `ReadItem`
    // derive these from the VIP level and the items.
    return Json::Object({{"id", role.id},
                         {"name", role.name},
                         {"job", role.job},
                         {"icon", role.icon},
                         {"created", role.created},
                         {"lastLogin", role.lastLogin},
                         {"place", Write(NextLoginPlace(role))},
                         {"attributes", WriteAttributes(role.attributes)},
                         {"look", Json::Array({role.look.dress, role.look.weapon, role.look.mount})},
                         {"items", items},
                         {"bags", WriteCounts(role.bagSizes)},
                         {"learned", WriteNumbers(role.learnedSkills)},
                         {"features", features}});
}

// An unknown name is an error: if it were skipped, the next save would drop it from the file.
[[noreturn]] void RefuseName(const Json& value, const std::string& name) {
    throw engine::TypeMismatch(
        engine::Format("line {0}: this server has no data called \"{1}\"; perhaps a newer one has written the file",
                       value.Line(), name));
}

// Two entries with one name, as they come about when somebody joins two files, are an error: the next save would keep
// only one.
[[noreturn]] void RefuseDuplicate(const Json& value, const std::string& name) {
    throw engine::TypeMismatch(
        engine::Format("line {0}: there is a second \"{1}\"; only one can stay", value.Line(), name));
}
// Goes through the whole file from the outside in. Names have to differ only within one object, so
// two roles may each have a "name".
void RefuseDuplicates(const Json& json) {
    if (json.Is(Json::Kind::Array)) std::ranges::for_each(json.Items(), RefuseDuplicates);
    if (!json.Is(Json::Kind::Object)) return;
    std::set<std::string_view> names;
    for (const auto& [name, value] : json.Members()) {
        if (!names.insert(name).second) RefuseDuplicate(value, name);
        RefuseDuplicates(value);
    }
}

Place ReadPlace(const Json& json) {
    // With fewer than two coordinates `at` throws, and `ReadPart` turns that into an error with a
    // line number. A missing "facing" counts as 0.
    const auto& at = json.At("at").Items();
    return {ReadRequiredInt(json, "map"),
            {static_cast<float>(at.at(0).Number()), static_cast<float>(at.at(1).Number())},
            static_cast<float>(json.Number("facing", 0))};
}

// Older files may name a map into which a role was only taken. It can't begin in a dungeon, and in the map of an
// activity or a crown only if a portal leads there.
bool CanStartIn(const WorldData& data, const MapData& map) {
    const auto leadsThere = [&](const ThingData& thing) { return thing.to && thing.to->map == map.start.map; };
    const auto hasPortalThere = [&](const MapData& from) { return std::ranges::any_of(from.things, leadsThere); };
    const bool isCourt = engine::Contains(std::views::values(data.growth.crowns), map.start.map, &CrownData::map);
    // A dungeon is out even if a portal leads there. The portals of all maps are searched only for
    // the map of an activity or a crown; any other map will do without one.
    return !map.isDungeon && ((map.activityId == 0 && !isCourt) || std::ranges::any_of(data.maps, hasPortalThere));
}

// An item whose row the tables lack, or that finds no free slot, goes into `role.itemsSetAside` and is tried again at
// the next start.
void ReadItem(const Json& json, World& world, Role& role) {
    auto number = [&](size_t i) { return ReadInt(json.Items().at(i)); };
    Item item{json.Items().at(0).Int(), number(1), number(2), number(3), number(4)};
    // Rows with five or six values are accepted, and the points they lack keep their defaults.
    if (json.Items().size() > 5) item.refinePoints = number(5);
    if (json.Items().size() > 6) item.offeredPoints = number(6);
    // Done before the item may be set aside, so that no new object gets the id of one that waits:
    // uid 41 lifts the next id to at least 42.
    world.nextObjectId = std::max(world.nextObjectId, item.uid + 1);
    const ItemData* data = engine::Find(world.data.items, item.id);
    // The tables may have another slot for it today.
    if (data && item.bag == BAG_WORN && data->slot >= 0) item.pos = data->slot;
    if (!data || !TryAssignFreeSlot(role, item)) return role.itemsSetAside.push_back(item);
    // A wing shows only while it is worn, a magic key from whichever bag it lies in. If there are
    // several, the last one read counts.
    if (item.bag == BAG_WORN && data->wing) role.look.wing = data->wing;
    if (data->magicKey) role.look.magicKey = data->magicKey;
    role.items.push_back(item);
}

// Required values that are missing make this throw, and the `ReadPart` around the call names the
// line. The steps build on each other: attributes come before what is derived from them, and look
// and bags before the items.
Role ReadRole(const Json& json, World& world) {
    Role role;
    role.id = json.At("id").Int();
    role.name = json.At("name").Text();
    role.job = ReadRequiredInt(json, "job");
    role.icon = ReadRequiredInt(json, "icon");
    role.created = json.At("created").Int();
    role.lastLogin = json.At("lastLogin").Int();
    role.attributes = ReadAttributes(json.At("attributes"));
    role.place = ReadPlace(json.At("place"));
    const MapData* map = world.data.FindMap(role.place.map);
    // A map that the tables no longer have, or where nobody can begin, is replaced by the start of
    // the first map, and the saved position goes with it.
    if (!map || !CanStartIn(world.data, *map)) role.place = world.data.maps.front().start;
    role.attributes[QEND::eaPower] = PowerOf(world, role.attributes);
    // The speed comes from today's job table, not from the file.
    if (const Attributes* job = engine::Find(world.data.jobAttributes, role.job))
        role.attributes[QEND::eaSpeed] = job->at(QEND::eaSpeed);
    ReadNumbers(json.At("learned"), role.learnedSkills);
    const auto& look = json.At("look").Items();
    // Replaces the whole look, so it has to come before the title below and before the items,
    // which add wing and magic key.
    role.look = {ReadInt(look.at(0)), ReadInt(look.at(1)), ReadInt(look.at(2))};
    if (role.Get(QEND::eaVipLevel) > 0) role.look.title = titleOfVips;
    // Read before the items, which look for free slots. Bags that the file doesn't name keep the
    // size a new role has.
    for (auto [bag, size] : ReadCounts(json.At("bags"))) role.bagSizes[bag] = size;
    for (const Json& item : json.At("items").Items()) ReadItem(item, world, role);
    return role;
}

// Adds the line number to failures that don't name one; `TypeMismatch` does already.
template <class F>
void ReadPart(const Json& json, const std::string& name, F&& read) {
    try {
        read();
    } catch (const engine::TypeMismatch&) {
        // Passed on unchanged, as the handler below would replace its exact message with a general
        // one.
        throw;
    } catch (const std::exception&) {
        throw engine::TypeMismatch(
            engine::Format("line {0}: a value of \"{1}\" is missing or wrong", json.Line(), name));
    }
}

// Gives each section to the feature that has written it.
template <class Read, class... Whose>
void ReadSections(const Json& sections, Read Feature::*read, Whose&... owners) {
    // `read` selects the reader, and `owners` are what it fills: the world and a role for
    // `Feature::read`, the world alone for `Feature::readWorld`.
    const auto features = Features();
    for (const auto& [name, section] : sections.Members()) {
        const Feature* feature =
            engine::FindIf(features, [&](const Feature* each) { return each->name == name && each->*read; });
        if (!feature) RefuseName(section, name);
        // The reader isn't called then, so a feature sees no difference between an empty section
        // and a missing one.
        if (section == Json::Object()) continue;  // the feature had nothing to keep
        ReadPart(section, name, [&] { (feature->*read)(owners..., section); });
    }
}

void ReadAccount(const Json& json, World& world) {
    const std::string& name = json.At("name").Text();
    // `RefuseDuplicates` can't notice this: the accounts are entries of an array, each an object
    // with its own "name".
    if (world.accounts.contains(name)) RefuseDuplicate(json, name);
    Account& account = world.accounts[name];
    account.name = name;
    account.guid = json.At("guid").Int();
    account.selectedRole = ReadRequiredInt(json, "selected");
    account.secret = json.Text("secret", "");  // older files have none
    // Accounts and roles draw their ids from one counter: an account with guid 7 and roles 8 and 9
    // leaves it at 10 or more.
    world.nextRoleId = std::max(world.nextRoleId, account.guid + 1);
    for (const Json& role : json.At("roles").Items()) {
        ReadPart(role, "roles", [&] { account.roles.push_back(ReadRole(role, world)); });
        Role& added = account.roles.back();
        // Noted before the features are read, as they may change the maximum. A role saved with
        // 100 of 100 starts with 120 if that is the maximum now; one saved with 60 of 100 isn't
        // filled up.
        const bool isWhole = added.Get(QEND::eaHp) >= added.Get(QEND::eaMaxHp);
        // The role already has its attributes and items when the features see it.
        ReadSections(role.At("features"), &Feature::read, world, added);
        if (isWhole) added.attributes[QEND::eaHp] = added.Get(QEND::eaMaxHp);  // which may be more today
        world.nextRoleId = std::max(world.nextRoleId, added.id + 1);
    }
}

}  // namespace

// Attributes are saved by the names of `EStatType`, so its numbers may change between two starts.
// A renamed entry, however, makes `ReadAttributes` refuse files with the old name.
Json WriteAttributes(const Attributes& attributes) {
    Json json = Json::Object();
    for (auto [type, value] : attributes) json.Set(engine::TypeOf<QEND::EStatType>().NameOf(type), value);
    return json;
}

Attributes ReadAttributes(const Json& json) {
    Attributes attributes;
    for (const auto& [name, value] : json.Members()) {
        const auto type = engine::TypeOf<QEND::EStatType>().NumberOf(name);
        if (!type) RefuseName(value, name);
        attributes[static_cast<QEND::EStatType>(*type)] = value.Number();
    }
    return attributes;
}

// Exchanges the gains a role was saved with for today's. `applied` is what the saved attributes
// already contain: with 10 saved and 15 today, `ReplaceGains` gets 10 as the old and 15 as the new
// value. If nothing was saved, today's gains are taken as already contained, so they aren't added
// a second time.
void ReplaceSavedGains(const World& world, Role& role, const Json* saved, TemporaryGains& applied,
                       const Attributes& newGains) {
    if (saved)
        applied = ReadAttributes(*saved);
    else if (!newGains.empty())
        applied = newGains;
    if (applied) ReplaceGains(world, role, applied, newGains);
}

// Names in JSON are text, so the ids become decimal digits here, and `ReadCounts` parses them
// back.
Json WriteCounts(const std::map<int32_t, int32_t>& counts) {
    Json json = Json::Object();
    for (auto [id, count] : counts) json.Set(std::to_string(id), count);
    return json;
}

std::map<int32_t, int32_t> ReadCounts(const Json& json) {
    std::map<int32_t, int32_t> counts;
    for (const auto& [id, count] : json.Members()) counts[engine::Parse<int32_t>(id)] = ReadInt(count);
    return counts;
}

// A missing file is no error and leaves the world as it is. After a failure in the middle, the
// world may hold part of the accounts, so the caller must not go on to save it over the file.
void LoadAccounts(World& world, const std::string& path) try {
    if (!engine::files::Exists(path)) return;
    const Json file = Json::Parse(engine::files::ReadText(path));
    // Runs before the first account is read, while the world is still untouched.
    RefuseDuplicates(file);
    for (const Json& account : file.At("accounts").Items()) ReadAccount(account, world);
    // Comes last, when all accounts and roles are in place.
    ReadSections(file.At("world"), &Feature::readWorld, world);
} catch (const std::exception& failure) {
    std::string why = failure.what();
    // The reason lands in the middle of a sentence, in front of a semicolon.
    if (why.ends_with('.')) why.pop_back();
    throw std::runtime_error(engine::Format(
        "{0}: {1}; the accounts stay as they are: mend them there, or move the file away to begin with none", path,
        why));
}

// Failures are logged and reported only through the result; nothing derived from `std::exception`
// leaves this function.
bool SaveAccounts(const World& world, const std::string& path) try {
    // One line for each account: a file that a person may look into.
    std::string text = "{\"accounts\": [";
    const char* separator = "\n";
    for (const auto& [name, account] : world.accounts) {
        Json roles = Json::Array();
        for (const Role& role : account.roles) roles.Add(Write(role));
        // Puts a line break before the first account and a comma with a line break before each
        // later one, so no comma is left at the end, and without accounts the array is simply
        // empty.
        text += std::exchange(separator, ",\n");
        text += Json::Object({{"name", name},
                              {"guid", account.guid},
                              {"selected", account.selectedRole},
                              {"secret", account.secret},
                              {"roles", roles}})
                    .Write();
    }
    Json features = Json::Object();
    for (const Feature* feature : Features()) {
        if (feature->writeWorld) features.Set(feature->name, feature->writeWorld(world));
    }
    // Everything that can throw while the text is built has run by now, so such a failure leaves
    // the former file as it was.
    engine::files::WriteAtomically(path, text + "\n],\n\"world\": " + features.Write() + "}\n");
    return true;
} catch (const std::exception& failure) {
    engine::log::Error(std::string("server: accounts are not saved: ") + failure.what());
    return false;
}

}  // namespace sample
