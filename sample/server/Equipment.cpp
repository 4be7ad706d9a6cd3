/*
 * Works out what a role's worn equipment adds to its attributes, and answers requests to
 * strengthen slots, refine pieces and insert gems. EquipmentGainsOf sums up everything from the
 * items and slot levels, and `wornGains` remembers the sum that is in effect. After a change,
 * UpdateEquipmentGains replaces the old sum with a new one, so changes must be made before it is
 * called. Slot levels belong to the slot, while refining points and offers belong to the single
 * piece.
 */
#include "server/Equipment.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "data/EquipRecords.h"
#include "engine/base/Find.h"
#include "net/NetMsgDef.h"
#include "net/msg/Equip.h"
#include "net/msg/EquipGrowth.h"
#include "server/Accounts.h"
#include "server/Bag.h"
#include "server/Chat.h"
#include "server/Client.h"
#include "server/Growth.h"

namespace sample {
namespace {

using QEND::NetMsgDef;

enum ForgeResult : int32_t { FORGE_OK = 0, FORGE_REFUSED = 1 };

struct RoleEquipment {
    // The levels as they were paid for, which may lie above the present maximum. Read them through
    // EffectiveSlotLevel when their effect matters.
    std::array<int32_t, QEND::PlayerEquipPos::Count> slotLevels{};
    TemporaryGains wornGains;  // what all of his equipment gives him at present
};

// Returns the level of a slot that counts. A role keeps more levels than today's tables allow, but they have no effect.
int32_t EffectiveSlotLevel(const World& world, const RoleEquipment& equipment, int32_t pos) {
    // With a stored level of 12 and a maximum of 10, 10 counts. The position must be a valid slot,
    // as at() throws otherwise.
    return std::min(equipment.slotLevels.at(static_cast<size_t>(pos)), world.data.equipment.maxSlotLevel);
}

// Cells are numbered through all slots: slot 3 has cells 12 to 15, and 12 is the open one.
// Dividing a cell by this number gives its slot.
constexpr int32_t gemCellsPerSlot = 4;  // for gems; one of them is open
// Both offered and accepted points are sent under this id.
constexpr int32_t refinedAttribute = 1;

// Looks only among the role's own items, so the uid of a piece that he doesn't have gives null.
Item* FindItem(Role& role, int64_t uid) { return engine::Find(role.items, uid, &Item::uid); }

// Returns what all worn equipment gives. Gems lie in the cells of their slot and work for what is worn there.
Attributes EquipmentGainsOf(const World& world, const Role& role, const RoleEquipment& equipment) {
    const EquipmentData& data = world.data.equipment;
    Attributes sum;
    std::map<int32_t, int32_t> sets;
    for (const Item& item : role.items) {
        if (item.bag != BAG_WORN) continue;
        const ItemData& itemData = world.data.items.at(item.id);
        Add(sum, itemData.gains);
        // The share per level is rounded up before it is multiplied, so each level brings the
        // same. A gain of 25 with a divisor of 10 gives 3 per level, thus 12 at level 4. Only the
        // item's own gains are strengthened, not refining, gems or sets.
        for (auto [type, gain] : itemData.gains)
            sum[type] += std::ceil(gain / data.slotLevelDivisor) * EffectiveSlotLevel(world, equipment, item.pos);
        Add(sum, data.gainsPerRefinePoint, item.refinePoints);
        // Set 0 means that the item belongs to none.
        if (itemData.set) ++sets[itemData.set];
        for (const Item& gem : role.items) {
            // A gem in cell 12 works for slot 3. While nothing is worn there, it gives nothing.
            if (gem.bag == BAG_GEMS && gem.pos / gemCellsPerSlot == item.pos)
                Add(sum, world.data.items.at(gem.id).gains);
        }
    }
    for (auto [setId, pieces] : sets) {
        for (const auto& [needed, gains] : data.sets.at(setId)) {
            // Steps of a set add up: with steps at 2 and 4 pieces, wearing 4 gives the gains of
            // both.
            if (pieces >= needed) Add(sum, gains);
        }
    }
    return sum;
}

// Needs a connected role, as the client is used without a check. It sends the levels that count,
// not the stored ones.
void SendSlotLevels(const World& world, const Role& role) {
    QEND::MsgData_sEquipPosInfo info;
    for (int32_t pos = 0; pos < QEND::PlayerEquipPos::Count; ++pos) {
        info.items.push_back(engine::New<QEND::MsgData_sEquipData>());
        info.items.back()->pos = pos;
        info.items.back()->level = SlotLevelOf(world, role, pos);
    }
    info.count = static_cast<uint32_t>(info.items.size());
    role.client->Send(NetMsgDef::S_EQUIPPOSINFO, info);
}

void StrengthenSlot(World& world, Client& client, const QEND::MsgData_cEquipPosLevelUp& request) {
    const EquipmentData& data = world.data.equipment;
    Role& role = *client.role;
    auto& slots = role.featureData.GetOrAdd<RoleEquipment>().slotLevels;
    QEND::MsgData_sEquipPosLevelUp reply;
    reply.result = FORGE_REFUSED;
    reply.pos = request.pos;
    // The position comes from the game, and at() would throw for one outside the slots.
    if (request.pos >= 0 && request.pos < QEND::PlayerEquipPos::Count) {
        int32_t& level = slots.at(static_cast<size_t>(request.pos));
        // SpendGold comes last, so a slot at its maximum costs nothing. The price grows with the
        // level: the step from 0 to 1 costs one slotLevelPrice, that from 4 to 5 costs five.
        if (level < data.maxSlotLevel && SpendGold(role, data.slotLevelPrice * (level + 1))) {
            reply.result = FORGE_OK;
            ++level;
        }
        // Also filled in after a refusal, so that the game shows the level that is true.
        reply.level = SlotLevelOf(world, role, request.pos);
    }
    client.Send(NetMsgDef::S_EQUIPPOSLEVELUP, reply);
    UpdateEquipmentGains(world, role);
}

void SendRefineOffer(const Role& role, const Item& piece) {
    QEND::MsgData_sEquipPeiYang offer;
    offer.id = piece.uid;
    offer.items = {engine::New<QEND::MsgData_sNewSuperVO>()};
    offer.items[0]->id = refinedAttribute;
    offer.items[0]->wash = piece.offeredPoints;
    offer.count = 1;
    role.client->Send(NetMsgDef::S_EquipPeiYang, offer);
}

// Offers a number of points for a piece, by chance. The best offer stays until it is taken.
void RefineEquipment(World& world, Client& client, const QEND::MsgData_cEquipPeiYang& request) {
    const EquipmentData& data = world.data.equipment;
    Role& role = *client.role;
    Item* piece = FindItem(role, request.id);
    // The order guards each step: the piece must exist before its data is looked up, and gold is
    // spent only once it is known that the item can be worn.
    if (!piece || world.data.items.at(piece->id).slot < 0 || !SpendGold(role, data.refinePrice)) {
        QEND::MsgData_sEquipPeiYang refusal;
        refusal.id = request.id;
        refusal.result = FORGE_REFUSED;
        return client.Send(NetMsgDef::S_EquipPeiYang, refusal);
    }
    // With a maximum of 10, a fraction of 0.37 gives 1 + 3 = 4 points. If 7 were offered before, 7
    // stay on offer, though the attempt is paid for.
    piece->offeredPoints =
        std::max(piece->offeredPoints, 1 + static_cast<int32_t>(world.random.Fraction() * data.maxRefinePoints));
    SendRefineOffer(role, *piece);
}

void AcceptRefineOffer(World& world, Client& client, const QEND::MsgData_cEquipPeiYangSet& request) {
    Role& role = *client.role;
    Item* piece = FindItem(role, request.id);
    QEND::MsgData_sEquipPeiYangSet reply;
    reply.id = request.id;
    reply.result = piece && piece->offeredPoints > 0 ? FORGE_OK : FORGE_REFUSED;
    if (reply.result == FORGE_OK) {
        // The offer replaces the old points and is not added to them: 5 points and an offer of 8
        // make 8. Setting the offer to 0 keeps it from being accepted twice.
        piece->refinePoints = std::exchange(piece->offeredPoints, 0);
        SendEquipmentSetAndRefining(world, role, *piece);
        UpdateEquipmentGains(world, role);
    }
    client.Send(NetMsgDef::S_EquipPeiYangSet, reply);
}

// --- Gems

void SendGemCells(World&, Client& client, const QEND::MsgData_cReqGemOpenInfo&) {
    // Does not look at the request, so SendEquipmentOnConnect can call it with an empty one.
    QEND::MsgData_sGemOpenInfo info;
    for (int32_t pos = 0; pos < QEND::PlayerEquipPos::Count; ++pos) {
        info.Data.push_back(engine::New<QEND::MsgData_sGemOpenItem>());
        // The first cell of each slot, thus 0, 4, 8 and so on. InsertGem accepts just these.
        info.Data.back()->Pos = pos * gemCellsPerSlot;
        info.Data.back()->IsOpen = 1;
    }
    info.Size = static_cast<uint32_t>(info.Data.size());
    client.Send(NetMsgDef::S_GEMSLOTINFO, info);
}

// Puts a gem into a slot. A gem that was there before goes back into the bag.
void InsertGem(World& world, Client& client, const QEND::MsgData_cReqEquipGemInset& request) {
    Role& role = *client.role;
    const Item* gem = FindItem(role, request.Guid);
    // Must agree with the cells that SendGemCells reports: 12 is accepted, 13 is not.
    const bool isOpen = request.Pos >= 0 && request.Pos % gemCellsPerSlot == 0 &&
                        request.Pos / gemCellsPerSlot < QEND::PlayerEquipPos::Count;
    QEND::MsgData_sReqEquipGemInset reply;
    // A gem has to come from the common bag, so one that lies in a cell can't be moved straight to
    // another.
    if (gem && isOpen && world.data.items.at(gem->id).isGem && gem->bag == BAG_COMMON) {
        // The ids are copied because taking and giving items changes `role.items`, after which
        // `gem` and `oldGem` may no longer point to valid items.
        const int32_t gemId = gem->id;
        const Item* oldGem = engine::FindIf(
            role.items, [&](const Item& item) { return item.bag == BAG_GEMS && item.pos == request.Pos; });
        const int32_t oldGemId = oldGem ? oldGem->id : 0;
        // The new gem makes room for the old one.
        TakeItems(role, gemId, 1);
        if (oldGemId == 0 || Give(world, role, oldGemId, 1)) {
            // The cell is emptied only after the old gem has found room in the bag, so a failure
            // leaves it as it was.
            RemoveAt(role, BAG_GEMS, request.Pos);
            PutAt(world, role, gemId, BAG_GEMS, request.Pos);
            UpdateEquipmentGains(world, role);
            reply.Data = {engine::New<QEND::MsgData_sGemInsetItem>()};
            reply.Data[0]->Pos = request.Pos;
            reply.Size = 1;
        } else {
            // Undoes TakeItems. The reply then stays without data, as with any refused request.
            Give(world, role, gemId, 1);
            Inform(role, NOTICE_NO_ROOM);
        }
    }
    client.Send(NetMsgDef::S_GEMINSET, reply);
}

// --- Saving, and what a game is told at the start

void SendEquipmentOnConnect(World& world, Role& role) {
    // Older accounts have no such section, but what their worn pieces give is a part of their attributes already.
    if (!role.featureData.Find<RoleEquipment>())
        role.featureData.GetOrAdd<RoleEquipment>().wornGains = EquipmentGainsOf(world, role, RoleEquipment());
    SendSlotLevels(world, role);
    for (const Item& item : role.items) {
        SendEquipmentSetAndRefining(world, role, item);
        // Only an offer better than the present points is shown again.
        if (item.offeredPoints > item.refinePoints) SendRefineOffer(role, item);
    }
    SendGemCells(world, *role.client, {});
}

engine::Json SaveEquipment(const Role& role) {
    const auto* equipment = role.featureData.Find<RoleEquipment>();
    if (!equipment) return engine::Json::Object();
    engine::Json json = engine::Json::Object({{"slots", WriteNumbers(equipment->slotLevels)}});
    // Saved because these gains are already part of the role's attributes. The next start has to
    // know how much to take away, even if the tables have changed by then.
    if (equipment->wornGains) json.Set("worn", WriteAttributes(*equipment->wornGains));
    return json;
}

void LoadEquipment(World& world, Role& role, const engine::Json& json) {
    auto& equipment = role.featureData.GetOrAdd<RoleEquipment>();
    ReadNumbers(json.At("slots"), equipment.slotLevels);
    if (const engine::Json* refined = json.Find("refined")) {  // accounts from before
        for (const auto& [uid, value] : refined->Members()) {
            // The keys are uids written as text. A piece that the role no longer has is passed
            // over.
            if (Item* piece = FindItem(role, std::stoll(uid))) piece->refinePoints = ReadInt(value);
        }
    }
    // Comes last, because the new sum depends on the slot levels and refining points read above.
    ReplaceSavedGains(world, role, json.Find("worn"), equipment.wornGains, EquipmentGainsOf(world, role, equipment));
}

// Needs::Role matters here: the functions use `client.role` without checking it.
constexpr Handler equipmentHandlers[] = {
    {NetMsgDef::C_EQUIPPOSLEVELUP, Needs::Role, Call<StrengthenSlot>},
    {NetMsgDef::C_EquipPeiYang, Needs::Role, Call<RefineEquipment>},
    {NetMsgDef::C_EquipPeiYangSet, Needs::Role, Call<AcceptRefineOffer>},
    {NetMsgDef::C_GEMSLOTINFO, Needs::Role, Call<SendGemCells>},
    {NetMsgDef::C_GEMINSET, Needs::Role, Call<InsertGem>},
};

}  // namespace

const Feature equipment{.name = "equipment",
                        .handlers = equipmentHandlers,
                        .onConnected = SendEquipmentOnConnect,
                        .write = SaveEquipment,
                        .read = LoadEquipment};

// Sums up everything anew rather than applying a difference, so an extra call without a change
// does no harm, as after a refused StrengthenSlot.
void UpdateEquipmentGains(const World& world, Role& role) {
    auto& equipment = role.featureData.GetOrAdd<RoleEquipment>();
    ReplaceGains(world, role, equipment.wornGains, EquipmentGainsOf(world, role, equipment));
}

// A role without equipment data has level 0. Being const, it can't be given any here.
int32_t SlotLevelOf(const World& world, const Role& role, int32_t pos) {
    const auto* equipment = role.featureData.Find<RoleEquipment>();
    return equipment ? EffectiveSlotLevel(world, *equipment, pos) : 0;
}

void SendEquipmentSetAndRefining(const World& world, const Role& role, const Item& item) {
    const ItemData& itemData = world.data.items.at(item.id);
    // A negative slot marks an item that can't be worn.
    if (itemData.slot < 0 || !role.client) return;
    QEND::MsgData_sEquipAdd piece;
    piece.uid = item.uid;
    piece.groupId = itemData.set;
    // Every entry gets a record of its own, though only the first of `NewSuperitems` is filled in.
    for (auto& attribute : piece.Superitems) attribute = engine::New<QEND::MsgData_sSuperVO>();
    for (auto& attribute : piece.NewSuperitems) attribute = engine::New<QEND::MsgData_sNewSuperVO>();
    piece.NewSuperitems[0]->id = refinedAttribute;
    piece.NewSuperitems[0]->wash = item.refinePoints;
    role.client->Send(NetMsgDef::S_EQUIPADD, piece);
}

}  // namespace sample
