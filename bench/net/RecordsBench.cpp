// Players that enter the scene, against a decoder and an encoder written by hand for the same fields.
#include <cstdlib>
#include <memory>

#include "Compare.h"
#include "net/NetReadBuffer.h"
#include "net/NetWriteBuffer.h"
#include "net/SceneObjectEnter.h"

namespace QEND {
namespace {

using Human = MsgData_sSceneObjectEnterHuman;

// Copies one value after the other and looks each time whether it still fits.
struct Decoder {
    // The bytes belong to the caller. `at` is the next one to read and `end` lies one past the
    // last, so their distance is what is left.
    const uint8_t* at;
    const uint8_t* end;

    template <class T>
    void operator()(T& value) {
        // Compares sizes and not pointers, so that no pointer beyond the end is ever formed. With
        // 3 bytes left, a value of 4 ends the program.
        if (static_cast<size_t>(end - at) < sizeof(T)) std::abort();
        // Values follow each other without padding and may lie at odd addresses, where a plain
        // read through a cast pointer would be undefined.
        std::memcpy(&value, at, sizeof(T));
        at += sizeof(T);
    }
};

// The counterpart of Decoder: it writes into a buffer of the caller and ends the program when a
// value doesn't fit.
struct Encoder {
    uint8_t* at;
    uint8_t* end;

    template <class T>
    void operator()(const T& value) {
        if (static_cast<size_t>(end - at) < sizeof(T)) std::abort();
        std::memcpy(at, &value, sizeof(T));
        at += sizeof(T);
    }
};

// One list serves both directions, as the coder decides whether a field is read or written. The
// order is the layout of the bytes and must match that of `pack`. Two swapped fields of equal size
// would go unnoticed here, since only the remaining length is checked. Each field is copied as raw
// memory, so it must hold its content itself, without pointers.
template <class Coder, class Object>
void CodeFields(Coder&& code, Object& o) {
    code(o.DataSize);
    code(o.Guid);
    code(o.ObjType);
    code(o.PosX);
    code(o.PosY);
    code(o.Dir);
    code(o.Speed);
    code(o.RoleName);
    code(o.Prof);
    code(o.Sex);
    code(o.Dress);
    code(o.Weapon);
    code(o.FashionWing);
    code(o.FashionDress);
    code(o.FashionWeapon);
    code(o.HonourWeapon);
    code(o.Level);
    code(o.CurHp);
    code(o.MaxHp);
    code(o.WuHunId);
    code(o.TeamID);
    code(o.GuildID);
    code(o.GuildName);
    code(o.GuildPos);
    code(o.Ride);
    code(o.ZazenID);
    code(o.ZazenIdx);
    code(o.Title);
    code(o.Icon);
    code(o.VipLv);
    code(o.PKStatus);
    code(o.Bits);
    code(o.ShenBin);
    code(o.Faction);
    code(o.LingZhi);
    code(o.Realm);
    code(o.Vplan);
    code(o.ActPet);
    code(o.Wing);
    code(o.GroupSuitFlag);
    code(o.Footprints);
    code(o.Power);
    code(o.MagicKey);
    code(o.GlorLEvel);
    code(o.MagicKeyQuality);
    code(o.PiFeng);
    code(o.GuanZhi);
    code(o.Treasure);
    code(o.GroupId);
    code(o.MilitaryLv);
    code(o.TxHuang);
    code(o.TxBlue);
    code(o.TianGangLevel);
    code(o.ZhanNuLevel);
    code(o.MateName);
    code(o.HunQiLevel);
    code(o.MingLun);
    code(o.ShengQi);
    code(o.MagickeyAwake);
    code(o.ZhuanZhi);
    code(o.ZhenfaId);
    code(o.ShenWu);
    code(o.FeiShengId);
    code(o.JianYu);
    code(o.ChangeID);
    code(o.FashionState);
    code(o.EquipStarMin);
    code(o.MagicKeyStar);
    code(o.MoShenID);
}

class PlayersEnter : public testing::Test {
protected:
    PlayersEnter() {
        NetWriteBuffer buffer;
        for (size_t i = 0; i < 100; ++i) {
            Human human;
            // Tells UnpackSceneObject which kind of object follows; the cast to Human in the
            // packing test relies on it.
            human.ObjType = EnEntType_Player;
            human.Guid = static_cast<int64_t>(i);
            human.RoleName = "a name of some length";
            buffer.Reset();
            human.pack(buffer);
            // Copies the bytes, because the next round resets the buffer and writes over them.
            bodies.emplace_back(buffer.Written().begin(), buffer.Written().end());
        }
    }

    std::vector<std::vector<uint8_t>> bodies;
};

TEST_F(PlayersEnter, UnpackingIsNearlyAsFastAsByHand) {
    auto byHand = [&] {
        // Makes an object of its own for each player and frees them all within the measured time,
        // as the other side does.
        std::vector<std::unique_ptr<Human>> humans;
        for (const auto& body : bodies) {
            humans.push_back(std::make_unique<Human>());
            CodeFields(Decoder{body.data(), body.data() + body.size()}, *humans.back());
        }
        // Without this the compiler could drop work whose result nobody reads.
        benchmark::DoNotOptimize(humans.data());
    };
    // Lives outside the lambda, so one reader is set to each body in turn.
    NetReadBuffer buffer;
    auto generated = [&] {
        std::vector<engine::Ptr<MsgData_sSceneObjectEnterHead>> humans;
        for (const auto& body : bodies) {
            buffer.Init(body);
            humans.push_back(UnpackSceneObject(buffer));
        }
        benchmark::DoNotOptimize(humans.data());
    };
    EXPECT_LE(MeasureRatio("unpacking 100 players", byHand, generated), 2);
}

TEST_F(PlayersEnter, PackingIsNearlyAsFastAsByHand) {
    // Both sides pack this one unpacked player, so they work on equal content.
    NetReadBuffer reader(bodies[5]);
    auto human = UnpackSceneObject(reader);
    std::vector<uint8_t> output(5120);
    auto byHand = [&] {
        // Each turn starts a new Encoder at the front, so the output holds one player at a time,
        // just as the Reset below does for the buffer.
        for (int i = 0; i < 100; ++i)
            CodeFields(Encoder{output.data(), output.data() + output.size()}, static_cast<Human&>(*human));
        benchmark::DoNotOptimize(output.data());
    };
    NetWriteBuffer buffer;
    auto generated = [&] {
        for (int i = 0; i < 100; ++i) {
            buffer.Reset();
            human->pack(buffer);
        }
        benchmark::DoNotOptimize(buffer.Data().data());
    };
    EXPECT_LE(MeasureRatio("packing 100 players", byHand, generated), 2);
    // The buffer has been used by the rounds above, so packing again must get by with the memory
    // it already has.
    EXPECT_EQ(CountAllocations(generated), 0);
}

}  // namespace
}  // namespace QEND
