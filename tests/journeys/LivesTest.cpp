// After random events another player looks and stands there like one who has just come with the same record.
// SEED=number tries other lives.
#include <gmock/gmock.h>

#include <iostream>
#include <random>
#include <set>

#include "Seed.h"
#include "actor/ActorHits.h"
#include "actor/ActorMgr.h"
#include "actor/ActorOutfit.h"
#include "actor/OtherPlayer.h"
#include "combat/BehitParam.h"
#include "combat/DamageParam.h"
#include "core/EventNames.h"
#include "data/RaiseEvent.h"
#include "hud/HPBarManager.h"
#include "net/NetReadBuffer.h"
#include "net/msg/Player.h"
#include "net/msg/SceneObject.h"
#include "net/msg/Skill.h"
#include "sample/SampleGame.h"
#include "server/Growth.h"

namespace QEND {
namespace {

using Human = MsgData_sSceneObjectEnterHuman;

// Each instance is a plain function with one signature, so fields of different integer types fit
// into the same table. The cast takes the value to the type of the field.
template <auto field>
void SetField(Human& record, int32_t value) {
    record.*field = static_cast<std::remove_cvref_t<decltype(record.*field)>>(value);
}

// Ties the type of a look in a change message to the field that holds the same look in the record.
// A look missing from either side would make the lived body and its twin differ. The lists are
// short, so a random choice often repeats a value or goes back to an earlier one.
constexpr struct {
    EModelChange type;
    void (*set)(Human& record, int32_t value);
    std::initializer_list<int32_t> values;
} looks[] = {
    {MODEL_CHANGE_DRESS, SetField<&Human::Dress>, {2001, 2002, 2003}},
    {MODEL_CHANGE_WEAPON, SetField<&Human::Weapon>, {1, 3, 5}},
    {MODEL_CHANGE_RIDE, SetField<&Human::Ride>, {0, 1, 2, 1001}},
    {MODEL_CHANGE_WING, SetField<&Human::Wing>, {0, 1}},
    {MODEL_CHANGE_FASHION_DRESS, SetField<&Human::FashionDress>, {0, 1}},
    {MODEL_CHANGE_FASHION, SetField<&Human::FashionState>, {0, 1}},
    {MODEL_CHANGE_MAGICKEY, SetField<&Human::MagicKey>, {0, 1}},
    {MODEL_CHANGE_ZHANNU, SetField<&Human::ZhanNuLevel>, {0, 1}},
    {MODEL_CHANGE_ZHENFA, SetField<&Human::ZhenfaId>, {0, 1}},
};

class OtherPlayers : public testing::Test {
protected:
    // The player has to stand in the map before a test begins, as the others are placed beside her
    // and she deals the blows.
    OtherPlayers() {
        game.Enter("Anna", 1);
        StepFrames(60);
    }

    ActorObj* Find(int64_t id) { return CoreEntry::gActorMgr()->GetActorByServerID(id); }
    // Passes on a new object made from the message, so callers can hand over locals. It opens no
    // runtime scope itself: the caller must hold one.
    template <class T>
    static void Receive(GameEvent event, const T& message) {
        QEND::RaiseEvent(event, EventParameter::Get(engine::Ptr<MsgData>(engine::New<T>(message))));
    }
    // An entering goes through the byte form, unlike other events: the record is packed, and the
    // handler gets a buffer to read it from. A field that pack() left out would be missing from
    // the body too.
    template <class R>
    void ReceiveEntering(const R& record) {
        engine::Runtime::Scope scope(game.runtime);
        NetWriteBuffer out;
        record.pack(out);
        auto in = engine::New<NetReadBuffer>(out.Written());
        auto parameter = EventParameter::Get();
        parameter->objParameter = engine::ToValue(in);
        QEND::RaiseEvent(GE_OBJ_ENTER_SCENE, parameter);
    }
    // Names the body by its id alone and leaves the record as it is, so the same record can enter
    // again afterwards.
    void ReceiveLeaving(const Human& record) {
        engine::Runtime::Scope scope(game.runtime);
        MsgData_sSceneObjectLeaveNotify leave;
        leave.ObjectID = static_cast<uint64_t>(record.Guid);
        leave.ObjectType = static_cast<int8_t>(EnEntType_Player);
        Receive(GE_OBJ_LEAVE_SCENE, leave);
    }
    // Writes the health into the record before it is told, so that a twin made from the record
    // later has the same health as the body.
    void ReceiveHealth(Human& record, int32_t health) {
        record.CurHp = health;
        sample::Entity entity;
        entity.id = record.Guid;
        Receive(GE_SC_ATTRINFO, sample::AttributesMessage(entity, {{eaHp, health}}));
    }
    void StepFrames(int count) {
        while (count-- > 0) game.Step();
    }

    // Adds the paths of all active parts of a body to the list, without effects, which pass.
    static void AddActiveParts(const engine::SceneObject& part, const std::string& path,
                               std::multiset<std::string>& list) {
        // Returns before it looks at the children, so an inactive part or an effect takes
        // everything below it out of the list.
        if (!part.ActiveSelf() || part.Name().starts_with("fx_")) return;
        // The body itself goes in under an empty path, so its own name doesn't count, and its
        // children as "/name". The list keeps duplicates: a weapon that hangs there twice gives
        // two equal paths, and differs from one weapon.
        list.insert(path);
        for (const engine::SceneObject* child : part.Children())
            AddActiveParts(*child, path + "/" + child->Name(), list);
    }
    std::multiset<std::string> DescribeBody(int64_t id) {
        engine::Runtime::Scope scope(game.runtime);
        ActorObj* actor = Find(id);
        // A missing body yields a word that can be compared, so its absence shows as a difference
        // from a twin that is there.
        if (!actor) return {"nobody"};
        std::multiset<std::string> figure = {engine::Format(
            "dead {0}, body {1}, health {2} of {3}, speed {4}, riding {5}, wings {6}, state {7}", actor->IsDeath(),
            actor->resid, actor->curHp(), actor->maxHp(), actor->GetSpeed(), actor->Outfit().IsRiding(),
            actor->Outfit().HasWing(), static_cast<int32_t>(actor->curActorState()))};
        AddActiveParts(actor->Owner(), "", figure);
        return figure;
    }

    // Must stand before the generator, which is built from it: members are initialised in the
    // order of their declaration.
    const unsigned seed = Seed();
    std::mt19937 random{seed};
    SampleGame game;
};

TEST_F(OtherPlayers, MatchServerRecordAfterRandomEvents) {
    std::cout << "seed " << seed << "\n";
    const engine::Vec3 here = [&] {
        engine::Runtime::Scope scope(game.runtime);
        return CoreEntry::gActorMgr()->MainPlayer->GetPosition();
    }();
    // Ends at the first life that fails, so that the story printed is the one that led to the
    // difference.
    for (int life = 0; life < 12 && !HasFailure(); ++life) {
        Human record;
        record.ObjType = EnEntType_Player;
        // The step of two leaves the next number free for the twin: life 3 has ...006 and its twin
        // ...007, and life 4 begins with ...008.
        record.Guid = 7'000'000'000 + 2 * life;
        record.RoleName = "Bert";
        record.Prof = 1;
        record.Level = 5;
        record.Speed = 4000;
        record.CurHp = record.MaxHp = 100;
        record.Dress = 2001;
        record.Weapon = 1;
        // The record counts in thousandths, and its second coordinate is the z of the scene. From
        // x = 30 it becomes 30000 + 2000, two units beside the player.
        record.PosX = engine::ToInt(here.x * 1000) + 2000;
        record.PosY = engine::ToInt(here.z * 1000);
        ReceiveEntering(record);
        std::string story = "seed " + std::to_string(seed) + ", life " + std::to_string(life) + ":";
        game.hurries = true;
        for (int event = 0; event < 14; ++event) {
            engine::Runtime::Scope scope(game.runtime);
            // Four of the eight numbers fall to the default, so about half of the events change
            // the look.
            switch (random() % 8) {
                case 0:
                    // The word is chosen first, since ReceiveHealth overwrites the health on which
                    // it depends.
                    story += record.CurHp > 0 ? " dies" : " gets up";
                    if (record.CurHp > 0) {
                        ReceiveHealth(record, 0);
                        MsgData_sObjDeadInfo death;
                        death.ID = record.Guid;
                        Receive(GE_SC_OBJ_DEAD, death);
                    } else {
                        ReceiveHealth(record, record.MaxHp / 2);
                        MsgData_sRevive revival;
                        revival.RoleID = record.Guid;
                        // Back from thousandths to units of the scene: 32000 becomes 32.0. The
                        // divisor is a floating number, so the fraction stays.
                        revival.PosX = record.PosX / 1000.0;
                        revival.PosY = record.PosY / 1000.0;
                        Receive(GE_SC_REVIVE, revival);
                    }
                    break;
                case 1: {
                    ActorObj* actor = Find(record.Guid);
                    // An event that can't happen now ends before it gets into the story, which
                    // then tells just what was done.
                    if (!actor || record.CurHp <= 0) break;
                    story += " is thrown";
                    auto hit = engine::New<BehitParam>();
                    hit->hp = 10;
                    hit->damgageInfo = engine::New<DamageParam>();
                    hit->damgageInfo->attackActor = CoreEntry::gActorMgr()->MainPlayer;
                    hit->damgageInfo->behitActor = actor;
                    hit->damgageInfo->skillID = 1012;
                    actor->Hits().ApplyHit(hit);
                    // The blow itself goes straight to the actor, and then the health is told as
                    // the server would. It stays at 1 or more: 50 becomes 40, but 10 becomes 1. So
                    // death comes only through the first case, which also sends its message.
                    ReceiveHealth(record, std::max(1, record.CurHp - 10));
                    break;
                }
                case 2: {
                    auto* player = dynamic_cast<OtherPlayer*>(Find(record.Guid));
                    if (!player) break;
                    // Read before the switch, as both the word and the call depend on the earlier
                    // state.
                    const bool shown = player->Visiable;
                    story += shown ? " is hidden" : " is shown";
                    shown ? player->HideModel() : player->ShowModel();
                    break;
                }
                case 3:
                    story += " leaves and comes";
                    ReceiveLeaving(record);
                    // In half of the cases he comes back at once, without a frame between, while
                    // his old body may still be going. Otherwise 0 to 9 frames pass.
                    if (random() % 2) StepFrames(static_cast<int>(random() % 10));
                    ReceiveEntering(record);
                    break;
                default: {
                    const auto& look = looks[random() % std::size(looks)];
                    const int32_t value = look.values.begin()[random() % look.values.size()];
                    story += engine::Format(" wears {0}: {1}", static_cast<int32_t>(look.type), value);
                    // The record changes together with the message, or the twin would come in the
                    // old look.
                    look.set(record, value);
                    MsgData_sPlayerShowChanged change;
                    change.RoleID = record.Guid;
                    change.Type = look.type;
                    change.Value = value;
                    Receive(GE_SC_PLAYER_SHOW_CHANGED, change);
                    break;
                }
            }
            // In a third of the cases the next event follows in the same frame, and else after 0
            // to 19 frames, so events also meet changes that are still under way.
            if (random() % 3 > 0) StepFrames(static_cast<int>(random() % 20));
        }
        game.hurries = false;
        StepFrames(20);
        {
            engine::Runtime::Scope scope(game.runtime);
            // Being hidden is not part of the record, so the twin comes visible. The lived body
            // must be shown before they can be compared.
            if (auto* player = dynamic_cast<OtherPlayer*>(Find(record.Guid))) player->ShowModel();
        }
        Human twin = record;
        ++twin.Guid;
        ReceiveEntering(twin);
        StepFrames(150);
        const auto lived = DescribeBody(record.Guid), fresh = DescribeBody(twin.Guid);
        std::vector<std::string> more, less;
        // Works on the sorted order that a multiset has, and counts duplicates: if one body has a
        // path twice and the other once, one remains. Both directions are needed to see surplus
        // parts as well as missing ones.
        std::ranges::set_difference(lived, fresh, std::back_inserter(more));
        std::ranges::set_difference(fresh, lived, std::back_inserter(less));
        EXPECT_TRUE(more.empty() && less.empty())
            << "there is " << testing::PrintToString(more) << " in place of " << testing::PrintToString(less) << "\n"
            << story;
        ReceiveLeaving(record);
        ReceiveLeaving(twin);
        StepFrames(90);
    }
}

// The server plays copies of players, and tells of them as of players: they ride again after a death, and show their
// new level.
TEST_F(OtherPlayers, RevivedCopiesRideAndShowNewLevel) {
    MsgData_sSceneObjectEnterVirtualPlayer copy;
    copy.ObjType = EntType_VirtualPlayer;
    copy.Guid = copy.RoleID = 7'100'000'000;
    copy.Job = 1;
    copy.Dress = 2001;
    copy.HP = 100;
    copy.WuHunID = 1;
    ReceiveEntering(copy);
    StepFrames(90);
    const auto rides = [&] {
        engine::Runtime::Scope scope(game.runtime);
        return Find(copy.Guid)->Outfit().IsRiding();
    };
    // Must hold before the death, or the check after it would prove nothing.
    ASSERT_TRUE(rides());
    // Holds the scope that Receive needs, and lets 30 frames pass, so that the next check sees the
    // result.
    const auto receive = [&](GameEvent event, const auto& message) {
        engine::Runtime::Scope scope(game.runtime);
        Receive(event, message);
        StepFrames(30);
    };
    MsgData_sObjDeadInfo death;
    death.ID = copy.Guid;
    receive(GE_SC_OBJ_DEAD, death);
    EXPECT_FALSE(rides());
    MsgData_sRevive revival;
    revival.RoleID = copy.Guid;
    receive(GE_SC_REVIVE, revival);
    EXPECT_TRUE(rides());

    sample::Entity entity;
    entity.id = copy.Guid;
    receive(GE_SC_ATTRINFO, sample::AttributesMessage(entity, {{eaLevel, 77}}));
    MsgData_sPlayerShowChanged change;
    change.RoleID = copy.Guid;
    change.Type = MODEL_CHANGE_DRESS;
    change.Value = 2002;
    // The dress comes after the level, so the bar is read when the body has already changed, and
    // must still show 77.
    receive(GE_SC_PLAYER_SHOW_CHANGED, change);
    engine::Runtime::Scope scope(game.runtime);
    EXPECT_THAT(HPBarManager::Instance().GetCurObjBar(copy.Guid)->NameText->GetText(), testing::HasSubstr("77"));
}

}  // namespace
}  // namespace QEND
