/*
 * Keeps what a role owns and answers the game's requests to move, use, sell, sort, split and pick
 * up items. All items of a role lie in one flat list, `role.items`, where `bag` and `pos` say in
 * which slot each belongs; the sizes of the bags are kept apart in `role.bagSizes`. Most requests
 * find the item with `ItemAt`, put a result code into a reply, and change something only if the
 * code is still `ITEM_OK`. Adding or erasing an item can move the others in memory, so pointers
 * and references into the list must not be used after that. Changes to single items go to the game
 * as separate messages, while sorting sends the whole bag again.
 */
#include "server/Bag.h"

#include <algorithm>

#include "engine/base/Find.h"
#include "net/NetMsgDef.h"
#include "net/msg/MagicKey.h"
#include "server/Client.h"
#include "server/Equipment.h"
#include "server/Fight.h"
#include "server/Growth.h"
#include "server/Training.h"
#include "server/View.h"
#include "server/World.h"

namespace sample {
namespace {

using QEND::NetMsgDef;

// The slots of the worn items that everybody sees.
enum Slot : int32_t { SLOT_WEAPON = 0, SLOT_BACK = 1, SLOT_DRESS = 2 };

// Limits each bag that can be expanded, not the sum of them.
constexpr int32_t maxSlots = 200;

// Gems and magic keys count as worn too. This keeps them from being discarded, sold, split, sorted
// or taken; for moves, `CanMoveTo` has its own rule.
bool IsWorn(int32_t bag) { return bag == BAG_WORN || bag == BAG_GEMS || bag == BAG_MAGIC_KEYS; }

// Returns null for an empty slot. The pointer leads into `role.items` and holds only until an item
// is added or erased.
Item* ItemAt(Role& role, int32_t bag, int32_t pos) {
    return engine::FindIf(role.items, [&](const Item& item) { return item.bag == bag && item.pos == pos; });
}

// `SortBag` and `Expand` take a size of 0 to mean that the role has no such bag.
int32_t BagSizeOf(const Role& role, int32_t bag) { return engine::Lookup(role.bagSizes, bag); }

bool HasSlot(const Role& role, int32_t bag, int32_t pos) { return pos >= 0 && pos < BagSizeOf(role, bag); }

// Returns the first free slot, or -1 without any.
int32_t FindFreeSlot(Role& role, int32_t bag) {
    for (int32_t pos = 0; pos < BagSizeOf(role, bag); ++pos) {
        if (!ItemAt(role, bag, pos)) return pos;
    }
    return -1;
}

void FillItemRecord(QEND::MsgData_sItemInfo& record, const Item& item) {
    record.UID = item.uid;
    record.ID = item.id;
    record.Count = item.count;
    record.Bag = item.bag;
    record.Pos = item.pos;
}

template <class M>
void SendItem(const Role& role, QEND::MsgId<M> message, const Item& item) {
    // Without a client the change still stands, just untold, so the functions that give and take
    // items also work for a role whose player is not connected.
    if (!role.client) return;
    M record;
    FillItemRecord(record, item);
    role.client->Send(message, record);
}
void SendItemAdded(const Role& role, const Item& item) { SendItem(role, NetMsgDef::S_ITEM_ADD, item); }
void SendItemChanged(const Role& role, const Item& item) { SendItem(role, NetMsgDef::S_ITEM_UPDATE, item); }

// Takes away so many pieces of an item.
void RemovePieces(Role& role, Item& item, int32_t count) {
    // When the last piece goes, the item is erased and the reference the caller passed no longer
    // stands for it. Callers therefore read what they need beforehand.
    item.count -= count;
    if (item.count > 0) return SendItemChanged(role, item);
    QEND::MsgData_sItemDel removal;
    // Copied before the erasing, after which `item` would refer to whatever moved into its place.
    removal.Bag = item.bag;
    removal.Pos = item.pos;
    // The index comes from the address, so `item` has to be an element of `role.items` and not a
    // copy.
    role.items.erase(role.items.begin() + (&item - role.items.data()));
    if (role.client) role.client->Send(NetMsgDef::S_ITEM_DEL, removal);
}

const ItemData& ItemDataOf(const World& world, const Item& item) { return world.data.items.at(item.id); }

// Shows a worn item on the role, or no longer.
void ShowWornItem(const World& world, Role& role, const Item& item, bool isWorn) {
    // Weapon and dress are shown by the id of the item, but the back by the `wing` of its data.
    // Items in other slots change nothing here.
    const int32_t look = isWorn ? item.id : 0;
    if (item.pos == SLOT_WEAPON) ChangeLook(role, role.look.weapon, QEND::MODEL_CHANGE_WEAPON, look);
    if (item.pos == SLOT_DRESS) ChangeLook(role, role.look.dress, QEND::MODEL_CHANGE_DRESS, look);
    if (item.pos == SLOT_BACK)
        ChangeLook(role, role.look.wing, QEND::MODEL_CHANGE_WING, isWorn ? ItemDataOf(world, item).wing : 0);
}

bool CanMoveTo(const World& world, const Role& role, const Item* item, int32_t bag, int32_t pos) {
    if (!HasSlot(role, bag, pos)) return false;
    // No item means the empty half of a swap, which fits anywhere that has a slot.
    if (!item) return true;
    for (int32_t eitherBag : {bag, item->bag}) {
        // Players can't move anything into or out of these bags.
        if (eitherBag == BAG_MAGIC_KEYS || eitherBag == BAG_GEMS) return false;
    }
    // A worn item fits only the slot that its data names: one with slot 0 can't go to slot 2.
    return bag != BAG_WORN || ItemDataOf(world, *item).slot == pos;
}

bool CanWear(const World& world, const Role& role, const Item* item, int32_t bag) {
    // Asks for the level only when something is about to be put on; taking it off is possible at
    // any level.
    return !item || bag != BAG_WORN || role.Get(QEND::eaLevel) >= ItemDataOf(world, *item).requiredLevel;
}

}  // namespace

void InitializeBagsAndItems(World& world, Role& role) {
    // Has to come first, because `Give` finds room by these sizes.
    role.bagSizes = world.data.startBagSizes;
    for (auto [id, count] : world.data.startItems) {
        const ItemData& data = world.data.items.at(id);
        if (data.magicKey) {
            role.items.push_back({world.nextObjectId++, id, 1, BAG_MAGIC_KEYS, 0});
            role.look.magicKey = data.magicKey;
        } else if (data.slot >= 0 && !ItemAt(role, BAG_WORN, data.slot)) {
            role.items.push_back({world.nextObjectId++, id, 1, BAG_WORN, data.slot});
            ShowWornItem(world, role, role.items.back(), true);
        } else {
            Give(world, role, id, count);
        }
    }
    // Comes before the health is filled up, so that the maximum is read with the equipment counted
    // in.
    UpdateEquipmentGains(world, role);
    role.attributes[QEND::eaHp] = role.Get(QEND::eaMaxHp);
}

void SendBag(const World& world, const Role& role, int32_t bag) {
    QEND::MsgData_sQueryItemResult list;
    list.ID = role.id;
    list.Bag = bag;
    list.Size = BagSizeOf(role, bag);
    // Only the common bag opens slots by time, so only its list carries the wait for the next one.
    if (bag == BAG_COMMON) list.OpenLastTime = world.SecondsUntil(role.bagSlotOpensAt);
    for (const Item& item : role.items) {
        if (item.bag != bag) continue;
        auto entry = engine::New<QEND::MsgData_sItemInfo>();
        FillItemRecord(*entry, item);
        list.ItemInfoList.push_back(std::move(entry));
    }
    list.ItemCount = static_cast<uint32_t>(list.ItemInfoList.size());
    role.client->Send(NetMsgDef::S_QUERY_ITEM_RESULT, list);
}

void SendBags(const World& world, const Role& role) {
    // Each bag gets its own message, even an empty one, so that the game learns its size.
    for (auto [bag, size] : role.bagSizes) SendBag(world, role, bag);
    SendMagicKeys(world, role);
}

void SendMagicKeys(const World& world, const Role& role) {
    QEND::MsgData_sUpdateMagicKeyInfo keys;
    for (const Item& item : role.items) {
        if (item.bag != BAG_MAGIC_KEYS) continue;
        auto key = engine::New<QEND::MsgData_sMagickeyinfo>();
        key->guid = item.uid;
        key->magickeyID = ItemDataOf(world, item).magicKey;
        key->level = 1;
        // The stars belong to the role, so all his keys show the same number.
        key->starCount = MagicKeyStarsOf(role);
        keys.items.push_back(std::move(key));
    }
    keys.count = static_cast<uint32_t>(keys.items.size());
    role.client->Send(NetMsgDef::S_UPDATEMAGICKEYINFO, keys);
}

bool Give(World& world, Role& role, int32_t itemId, int32_t count, int32_t refinePoints) {
    const ItemData& data = world.data.items.at(itemId);
    // Money becomes an attribute and takes no slot, so giving it can't fail for lack of room.
    if (data.isMoney) {
        AddPrivateAttributes(role, {{QEND::eaUnbindGold, count}});
        return true;
    }
    int64_t stackRoom = 0, usedSlots = 0;  // the stacks of some items have no real limit: 32 bits would overflow
    for (const Item& item : role.items) {
        if (item.bag != BAG_COMMON) continue;
        ++usedSlots;
        if (item.id == itemId) stackRoom += data.maxStack - item.count;
    }
    // Checked before anything changes, so that it is all or nothing. With stacks of 99, one stack
    // of 90 and 2 free slots there is room for 9 + 2 * 99 = 207: giving 207 works, 208 does not.
    if (stackRoom + (BagSizeOf(role, BAG_COMMON) - usedSlots) * data.maxStack < count) return false;
    for (Item& item : role.items) {
        const int32_t more =
            item.bag == BAG_COMMON && item.id == itemId ? std::min(count, data.maxStack - item.count) : 0;
        // Skips other items, full stacks, and everything that follows once `count` has reached 0.
        if (more <= 0) continue;
        item.count += more;
        count -= more;
        SendItemChanged(role, item);
    }
    // What did not fit on old stacks goes into new ones: of 120 pieces, 9 fill up a stack of 90,
    // then come stacks of 99 and 12. The check above has made sure of the free slots. Only these
    // new stacks get the refine points.
    while (count > 0) {
        const int32_t stackCount = std::min(count, data.maxStack);
        role.items.push_back(
            {world.nextObjectId++, itemId, stackCount, BAG_COMMON, FindFreeSlot(role, BAG_COMMON), refinePoints});
        SendItemAdded(role, role.items.back());
        SendEquipmentSetAndRefining(world, role, role.items.back());
        count -= stackCount;
    }
    return true;
}

void PutAt(World& world, Role& role, int32_t itemId, int32_t bag, int32_t freePos) {
    // Neither looks nor gains from equipment are refreshed here; that stays with the caller.
    role.items.push_back({world.nextObjectId++, itemId, 1, bag, freePos});
    SendItemAdded(role, role.items.back());
}

bool TryAssignFreeSlot(Role& role, Item& item) {
    // The item must not be in `role.items` yet, or it would find itself in its slot. The caller
    // adds it afterwards; when this fails, its bag and slot are unchanged.
    if (!ItemAt(role, item.bag, item.pos)) return true;
    const int32_t freeSlot = FindFreeSlot(role, BAG_COMMON);
    if (freeSlot < 0) return false;
    item.bag = BAG_COMMON;
    item.pos = freeSlot;
    return true;
}

void RemoveAt(Role& role, int32_t bag, int32_t pos) {
    if (Item* item = ItemAt(role, bag, pos)) RemovePieces(role, *item, item->count);
}

int32_t CountItems(const Role& role, int32_t itemId) {
    int32_t count = 0;
    for (const Item& item : role.items) count += item.bag == BAG_COMMON && item.id == itemId ? item.count : 0;
    return count;
}

bool TakeItems(Role& role, int32_t itemId, int32_t count) {
    // Makes sure that the search below finds a stack in each round.
    if (CountItems(role, itemId) < count) return false;
    while (count > 0) {
        // Searched anew each time, since `RemovePieces` may have erased the last one. Taking 5
        // from stacks of 3 and 4 takes 3, then 2, and leaves 2.
        Item& item = *std::ranges::find_if(
            role.items, [&](const Item& candidate) { return candidate.bag == BAG_COMMON && candidate.id == itemId; });
        const int32_t taken = std::min(count, item.count);
        RemovePieces(role, item, taken);
        count -= taken;
    }
    return true;
}

std::optional<Item> TakeUnwornItemAt(Role& role, int32_t bag, int32_t pos, int32_t count) {
    Item* item = IsWorn(bag) ? nullptr : ItemAt(role, bag, pos);
    if (!item || count < 1 || item->count < count) return std::nullopt;
    // Copied first, because `RemovePieces` erases the item when the whole stack is taken.
    Item taken = *item;
    taken.count = count;
    RemovePieces(role, *item, count);
    return taken;
}

void OfferBagSlotWhenDue(World& world, Role& role) {
    // `isBagSlotOffered` keeps the offer from being repeated on later calls; `Expand` clears it.
    // At the greatest size no more offers come.
    if (world.now < role.bagSlotOpensAt || role.isBagSlotOffered || BagSizeOf(role, BAG_COMMON) >= maxSlots) return;
    role.isBagSlotOffered = true;
    QEND::MsgData_sExpandBagTips tip;
    tip.Bag = BAG_COMMON;
    role.client->Send(NetMsgDef::S_EXPAND_BAG_TIPS, tip);
}

void QueryBag(World& world, Client& client, const QEND::MsgData_cQueryItem& request) {
    SendBag(world, *client.role, request.BagType);
}

void Discard(World&, Client& client, const QEND::MsgData_cDiscardItem& request) {
    QEND::MsgData_sDiscardItemResult reply;
    reply.CopyFieldsByName(request);
    Item* item = ItemAt(*client.role, request.Bag, request.Pos);
    if (!item) reply.Result = ITEM_NONE;
    if (item && IsWorn(request.Bag)) reply.Result = ITEM_WRONG_PLACE;
    // `ITEM_OK` implies that the item exists, so it can be dereferenced. The whole stack goes.
    if (reply.Result == ITEM_OK) RemovePieces(*client.role, *item, item->count);
    client.Send(NetMsgDef::S_DISCARD_ITEM_RESULT, reply);
}

void MoveOrSwapItem(World& world, Client& client, const QEND::MsgData_cSwapItem& request) {
    Role& role = *client.role;
    Item* moved = ItemAt(role, request.SrcBag, request.SrcPos);
    Item* other = ItemAt(role, request.DstBag, request.DstPos);
    QEND::MsgData_sSwapItemResult reply;
    reply.CopyFieldsByName(request);
    if (!moved)
        reply.Result = ITEM_NONE;
    else if (moved == other || !CanMoveTo(world, role, moved, request.DstBag, request.DstPos) ||
             !CanMoveTo(world, role, other, request.SrcBag, request.SrcPos))
        reply.Result = ITEM_WRONG_PLACE;
    else if (!CanWear(world, role, moved, request.DstBag) || !CanWear(world, role, other, request.SrcBag))
        reply.Result = ITEM_ROLE_LEVEL_TOO_LOW;
    client.Send(NetMsgDef::S_SWAP_ITEM_RESULT, reply);  // the game moves the items when it gets this
    if (reply.Result != ITEM_OK) return;
    // Both looks are taken off before either item moves, because `ShowWornItem` goes by the slot
    // the item is in. If the old weapon were taken off after the new one was shown, the role would
    // end up without any.
    for (Item* item : {moved, other}) {
        if (item && item->bag == BAG_WORN) ShowWornItem(world, role, *item, false);
    }
    moved->bag = request.DstBag;
    moved->pos = request.DstPos;
    if (other) {
        other->bag = request.SrcBag;
        other->pos = request.SrcPos;
    }
    for (Item* item : {moved, other}) {
        if (item && item->bag == BAG_WORN) ShowWornItem(world, role, *item, true);
    }
    UpdateEquipmentGains(world, role);
}

void UseItem(World& world, Client& client, const QEND::MsgData_cUseItem& request) {
    Role& role = *client.role;
    QEND::MsgData_sUseItemResult reply;
    reply.CopyFieldsByName(request);
    Item* item = ItemAt(role, request.Bag, request.Pos);
    // `data` is null only without an item, and the first branch below catches that before the
    // others read it.
    const ItemData* data = item ? &ItemDataOf(world, *item) : nullptr;
    if (!item || request.Count < 1 || item->count < request.Count)
        reply.Result = ITEM_NONE;
    else if ((data->healShare <= 0 && !data->mount) || request.Count != 1)
        reply.Result = ITEM_WRONG_PLACE;
    else if (role.dead || world.now < role.itemReadyAt[data->cooldownGroup])
        reply.Result = ITEM_NOT_READY;
    if (item) reply.ID = item->id;
    client.Send(NetMsgDef::S_USE_ITEM_RESULT, reply);
    if (reply.Result != ITEM_OK) return;
    // The wait holds for the whole group, so using one item also blocks the others in it.
    role.itemReadyAt[data->cooldownGroup] = world.now + data->cooldown;
    const double maxHp = role.Get(QEND::eaMaxHp);
    // Health stops at the maximum: with 800 of 1000 and a share of 0.3, the sum of 1100 becomes
    // 1000.
    if (data->healShare > 0)
        SetAttributes(role, {{QEND::eaHp, std::min(maxHp, role.Get(QEND::eaHp) + maxHp * data->healShare)}});
    if (data->mount) LendMount(role, data->mount, data->mountSeconds);
    // Comes last, because it erases the item when this was the only piece.
    RemovePieces(role, *item, 1);
}

void Sell(World& world, Client& client, const QEND::MsgData_cSellItem& request) {
    Role& role = *client.role;
    QEND::MsgData_sSellItemResult reply;
    Item* item = ItemAt(role, request.Bag, request.Pos);
    if (!item || IsWorn(request.Bag)) {
        reply.Result = item ? ITEM_WRONG_PLACE : ITEM_NONE;
        return client.Send(NetMsgDef::S_SELL_ITEM_RESULT, reply);
    }
    // The reply and the price are filled in before `RemovePieces` erases the item. The whole stack
    // is sold: 40 pieces at 25 bring 1000.
    reply.UID = item->uid;
    reply.ID = item->id;
    reply.Count = item->count;
    const double price = ItemDataOf(world, *item).price * static_cast<double>(item->count);
    RemovePieces(role, *item, item->count);
    AddPrivateAttributes(role, {{QEND::eaUnbindGold, price}});
    client.Send(NetMsgDef::S_SELL_ITEM_RESULT, reply);
}

void SortBag(World& world, Client& client, const QEND::MsgData_cPackItem& request) {
    Role& role = *client.role;
    QEND::MsgData_sPackItemResult reply;
    reply.BagType = request.BagType;
    if (IsWorn(request.BagType) || BagSizeOf(role, request.BagType) == 0) {
        reply.Result = ITEM_WRONG_PLACE;
        return client.Send(NetMsgDef::S_PACK_ITEM_RESULT, reply);
    }
    // Items that heal come first, then those that can be worn, each kind together.
    std::ranges::sort(role.items, {}, [&](const Item& item) {
        const ItemData& data = ItemDataOf(world, item);
        return std::tuple(item.bag, data.healShare <= 0, data.slot < 0, data.slot, item.id, -item.count);
    });
    // Fills up the stacks of each kind.
    for (size_t i = 1; i < role.items.size();) {
        Item &before = role.items[i - 1], &item = role.items[i];
        const bool isSameStack = item.bag == request.BagType && before.bag == item.bag && before.id == item.id;
        // With a limit of 99, stacks of 60, 50 and 20 become 99, 11 and 20, then 99 and 31.
        const int32_t moved = isSameStack ? std::min(item.count, ItemDataOf(world, item).maxStack - before.count) : 0;
        before.count += moved;
        item.count -= moved;
        // After erasing, the next item has index `i`, so the index only advances when the item
        // stays.
        if (item.count == 0)
            role.items.erase(role.items.begin() + static_cast<ptrdiff_t>(i));
        else
            ++i;
    }
    // Numbers the slots from 0 without gaps, in the sorted order.
    int32_t pos = 0;
    for (Item& item : role.items) {
        if (item.bag == request.BagType) item.pos = pos++;
    }
    SendBag(world, role, request.BagType);
    client.Send(NetMsgDef::S_PACK_ITEM_RESULT, reply);
}

void Expand(World& world, Client& client, const QEND::MsgData_cExpandBag& request) {
    Role& role = *client.role;
    QEND::MsgData_sExpandBagResult reply;
    reply.Bag = request.Bag;
    // In the request `NewSize` is the number of slots to add, in the reply the size of the bag.
    // After a refusal the reply holds the old size.
    reply.NewSize = BagSizeOf(role, request.Bag);
    const bool isFree =
        request.MoneyType == 0 && request.Bag == BAG_COMMON && role.isBagSlotOffered && request.NewSize == 1;
    const double price = isFree ? 0 : world.data.slotPrice * static_cast<double>(request.NewSize);
    // Subtracting on the right avoids an overflow with huge requests. A bag of 150 slots can get
    // 50 more, but not 51.
    if (IsWorn(request.Bag) || reply.NewSize == 0 || request.NewSize < 1 || request.NewSize > maxSlots - reply.NewSize)
        reply.Result = ITEM_WRONG_PLACE;
    else if (price > role.Get(QEND::eaUnbindMoney))
        reply.Result = ITEM_TOO_POOR;
    if (reply.Result == ITEM_OK) {
        // Paid from `eaUnbindMoney`, which is not the `eaUnbindGold` that selling brings in.
        if (price > 0) AddPrivateAttributes(role, {{QEND::eaUnbindMoney, -price}});
        reply.NewSize = role.bagSizes[request.Bag] += request.NewSize;
        // Any expansion, paid or free, ends a waiting offer and starts the wait for the next one.
        role.isBagSlotOffered = false;
        role.bagSlotOpensAt = world.now + world.data.secondsPerBagSlot;
    }
    client.Send(NetMsgDef::S_EXPAND_BAG_RESULT, reply);
}

void Split(World& world, Client& client, const QEND::MsgData_cSplitItem& request) {
    Role& role = *client.role;
    QEND::MsgData_sSplitItemResult reply;
    Item* item = ItemAt(role, request.Bag, request.Pos);
    const int32_t freeSlot = FindFreeSlot(role, request.Bag);
    // At least one piece has to stay behind: a stack of 10 can give away 1 to 9. So `RemovePieces`
    // below never erases the item.
    if (!item || request.Count < 1 || request.Count >= item->count)
        reply.Result = ITEM_NONE;
    else if (freeSlot < 0 || IsWorn(request.Bag))
        reply.Result = ITEM_WRONG_PLACE;
    client.Send(NetMsgDef::S_SPLIT_ITEM_RESULT, reply);
    if (reply.Result != ITEM_OK) return;
    // Built while `item` is still valid, as `push_back` may move the whole list.
    const Item part{world.nextObjectId++, item->id, request.Count, request.Bag, freeSlot};
    RemovePieces(role, *item, request.Count);
    role.items.push_back(part);
    SendItemAdded(role, part);
}

void PickUp(World& world, Client& client, const QEND::MsgData_cPickUpItem& request) {
    Role& role = *client.role;
    QEND::MsgData_sPickUpItem reply;
    std::vector<Thing*> taken;
    for (int64_t id : request.IDs) {
        // Each id is judged by itself, so one that fails does not stop the rest. After one that
        // finds no room, a smaller one may still fit.
        Thing* drop = role.hasLoadedMap ? FindThing(*role.map, id) : nullptr;
        auto result = engine::New<QEND::PickUpItem_Result>();
        result->ID = id;
        if (!drop || drop->kind != QEND::EnEntType_Item ||
            Distance(drop->place.at, role.place.at) > world.data.fight.pickUpReach)
            result->Result = QEND::PICK_UP_GONE;
        else if (drop->owner != role.id)
            result->Result = QEND::PICK_UP_NOT_YOURS;
        else if (!Give(world, role, drop->configId, drop->count))
            result->Result = QEND::PICK_UP_FULL;
        if (result->Result == QEND::PICK_UP_OK) {
            // Marked as gone at once, while `Remove` waits until the reply is out.
            drop->isPresent = false;
            taken.push_back(drop);
        }
        reply.Data.push_back(std::move(result));
    }
    reply.DataSize = static_cast<uint32_t>(reply.Data.size());
    client.Send(NetMsgDef::S_PICKUPITEM, reply);  // first, so that the game shows how it goes into the bag
    for (Thing* drop : taken) Remove(*drop);
}

}  // namespace sample
