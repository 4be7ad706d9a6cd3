// Items: how they lie in the bags, are worn, used, sold, dropped and picked up.
#pragma once

#include <optional>

#include "net/msg/Item.h"

namespace sample {

class Client;
struct Item;
struct Role;
struct World;

enum Bag : int32_t { BAG_COMMON = 0, BAG_WORN = 1, BAG_STORAGE = 2, BAG_GEMS = 7, BAG_MAGIC_KEYS = 8 };
enum ItemResult : int32_t {
    ITEM_OK = 0,
    ITEM_NONE = 1,
    ITEM_WRONG_PLACE = 2,
    ITEM_NOT_READY = 3,
    ITEM_TOO_POOR = 4,
    ITEM_ROLE_LEVEL_TOO_LOW = 5
};

void InitializeBagsAndItems(World& world, Role& role);
void SendBag(const World& world, const Role& role, int32_t bag);
void SendBags(const World& world, const Role& role);
// Gives a role items. Returns false when there is no room for all of them; then nothing changes.
bool Give(World& world, Role& role, int32_t itemId, int32_t count, int32_t refinePoints = 0);
// `PutAt` makes an item in a slot that has to be free; `RemoveAt` takes away whatever lies in a slot. Both tell the
// role's game.
void PutAt(World& world, Role& role, int32_t itemId, int32_t bag, int32_t freePos);
void RemoveAt(Role& role, int32_t bag, int32_t pos);
// Finds a slot for an item that comes back. Where something else lies in its old one by now, it gets a free one in the
// bag. Returns false when there is none.
[[nodiscard]] bool TryAssignFreeSlot(Role& role, Item& item);
void SendMagicKeys(const World& world, const Role& role);
// These count and take only what lies in the bag itself, not what is worn or stored. `TakeItems` takes nothing, and
// returns false, when there are too few.
int32_t CountItems(const Role& role, int32_t itemId);
bool TakeItems(Role& role, int32_t itemId, int32_t count);
// Takes items out of a bag, for somebody else. Returns nothing when there are not so many, or the role wears them.
[[nodiscard]] std::optional<Item> TakeUnwornItemAt(Role& role, int32_t bag, int32_t pos, int32_t count);
// Offers the player the next slot of the bag when its time has come. He opens it himself.
void OfferBagSlotWhenDue(World& world, Role& role);

void QueryBag(World& world, Client& client, const QEND::MsgData_cQueryItem& request);
void Discard(World& world, Client& client, const QEND::MsgData_cDiscardItem& request);
void MoveOrSwapItem(World& world, Client& client, const QEND::MsgData_cSwapItem& request);
void UseItem(World& world, Client& client, const QEND::MsgData_cUseItem& request);
void Sell(World& world, Client& client, const QEND::MsgData_cSellItem& request);
void SortBag(World& world, Client& client, const QEND::MsgData_cPackItem& request);
void Expand(World& world, Client& client, const QEND::MsgData_cExpandBag& request);
void Split(World& world, Client& client, const QEND::MsgData_cSplitItem& request);
void PickUp(World& world, Client& client, const QEND::MsgData_cPickUpItem& request);

}  // namespace sample
