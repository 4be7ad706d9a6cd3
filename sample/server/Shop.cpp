/*
 * Sells goods for gold at the request of the game's scripts. Buy reads the request, SellGoodsTo
 * checks and carries out the purchase, and a PurchaseResult goes back with the request's number,
 * whether or not it succeeded.
 */
#include "engine/base/Find.h"
#include "net/NetReadBuffer.h"
#include "net/NetWriteBuffer.h"
#include "server/Bag.h"
#include "server/Client.h"
#include "server/Feature.h"
#include "server/Growth.h"
#include "server/Quests.h"

namespace sample {
namespace {

// SHOP_NONE covers unknown goods, a count below 1 and a random refusal.
enum ShopResult : int32_t { SHOP_OK = 0, SHOP_NONE = 1, SHOP_TOO_POOR = 2, SHOP_NO_ROOM = 3, SHOP_TOO_FAR = 4 };

struct PurchaseResult : QEND::MsgData {
    int32_t requestNumber, result, goods, count;

    PurchaseResult(int32_t requestNumber, int32_t result, int32_t goods, int32_t count)
        : requestNumber(requestNumber), result(result), goods(goods), count(count) {}
    const engine::TypeInfo& GetType() const override { return engine::TypeOf<QEND::MsgData>(); }
    // The script reads four numbers in just this order.
    void pack(QEND::NetWriteBuffer& buffer) const override {
        for (int32_t value : {requestNumber, result, goods, count}) buffer.WriteInt32(value);
    }
};

// The protocol has no messages for shops: the game's scripts write and read these two (Lua/Model/Shop.lua).
constexpr int16_t purchaseRequest = 5001;
constexpr QEND::MsgId<PurchaseResult> purchaseAnswer = {15001};

ShopResult SellGoodsTo(World& world, Role& role, int32_t id, int32_t count) {
    const GoodsData* goods = engine::Find(world.data.goods, id);
    if (!goods || count < 1) return SHOP_NONE;
    // Potions and the like can be bought anywhere, also in a fight.
    if (world.data.items.at(goods->item).healShare <= 0 && !IsNearNpc(role, goods->npc)) return SHOP_TOO_FAR;
    const double price = goods->price * count;
    if (role.Get(QEND::eaUnbindGold) < price) return SHOP_TOO_POOR;
    // He pays only after the goods are in the bag, so a full bag costs nothing. At a price of 30,
    // 4 pieces need 120 gold.
    if (!Give(world, role, goods->item, count)) return SHOP_NO_ROOM;
    AddPrivateAttributes(role, {{QEND::eaUnbindGold, -price}});
    return SHOP_OK;
}

void Buy(World& world, Client& client, QEND::NetReadBuffer& body) {
    // The declarations run from left to right, which is the order of the numbers in the request.
    const int32_t requestNumber = body.ReadInt32(), id = body.ReadInt32(), count = body.ReadInt32();
    const int32_t result = client.ShouldRefuseRandomly() ? SHOP_NONE : SellGoodsTo(world, *client.role, id, count);
    client.Send(purchaseAnswer, PurchaseResult(requestNumber, result, id, count));
}

constexpr ScriptHandler shopHandlers[] = {{purchaseRequest, Buy}};

}  // namespace

// Without extern, a const at this level would be visible in this file only.
extern const Feature shop{.name = "shop", .scriptHandlers = shopHandlers};

}  // namespace sample
