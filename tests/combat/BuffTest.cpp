// The effects of buffs on characters, and that nothing of them stays when the buffs end.
#include "actor/ActorBuffs.h"
#include "actor/ActorHolds.h"
#include "actor/ActorMgr.h"
#include "actor/MonsterObj.h"
#include "actor/ObjectPoolManager.h"
#include "actor/PlayerObj.h"
#include "actor/SceneLoader.h"
#include "combat/Buff.h"
#include "combat/BuffEffects.h"
#include "combat/BuffMgr.h"
#include "combat/BuffTrigger.h"
#include "core/EventMgr.h"
#include "core/EventNames.h"
#include "motion/ActorState.h"
#include "motion/StateParameter.h"
#include "net/msg/Player.h"
#include "res/GameObjPoolMgr.h"
#include "res/PackedContent.h"

namespace QEND {
namespace {

using engine::Vec3;
using testing::ElementsAre;
using testing::IsEmpty;

// Puts buffs on one actor in a small packed world and checks what they do to his body, holds and
// visuals while they last, and that this is gone afterwards. The constructor packs the tables and
// templates first, because the actor's body is then made from them. A test adds a buff with Give,
// steps the runtime so that time passes, and takes the buff away with End or Clear, or lets it run
// out. Give and End work on whatever actor points to, so a test can put another body in its place.
class Buffs : public PackedContent {
protected:
    Buffs() {
        // The ids tell what a row is for. Rows 1 to 14 have an action_type equal to their id, and
        // rows 100 to 110 share action_type 4 and differ in limitType, so 106 is limit 6. Rows 20
        // to 25 vary one kind by its parameters. Ids such as 98 and 99 have no row on purpose. Row
        // 24 gives the whole path of its visual, where the others give only a name.
        Pack({{"Lua/main.lua", R"(
                ConfigData = {NpcConfig = {Model = {[11] = {skl = "Animation/body", size = 20000, type = 2}}}}
                ConfigData.ConstsConfig = {Consts = {}, NameToValue = {}}
                t_skill, t_effect, t_consts = {}, {}, {}
                t_buff = {}
                local function buff(id, kind, more)
                    local row = {id = id, name = "", buff_type = 2, action_type = kind, mutex = 0, buff_param = "",
                                 buff_param3 = "glow", buff_param4 = 0, limitType = 0}
                    for name, value in pairs(more or {}) do row[name] = value end
                    t_buff[id] = row
                end
                for kind = 1, 14 do buff(kind, kind) end
                for limit = 0, 10 do buff(100 + limit, 4, {limitType = limit}) end
                buff(20, 1, {buff_param = "1.5"})
                buff(21, 6, {buff_param4 = 1})
                buff(22, 6, {buff_param4 = 2})
                buff(23, 5, {buff_param = "700", buff_param3 = ""})
                buff(25, 1000)
                buff(24, 0, {buff_type = 0, buff_param3 = "Effect/skill/buff/glow"}))"},
              {"Animation/body.template",
               R"({"name": "body", "children": [{"name": "E_top"}, {"name": "E_Spine", "active": false}]})"},
              {"Effect/skill/buff/glow.template", R"({"name": "glow"})"}});
        CoreEntry::SetgObjPoolMgr(CoreEntry::CoreRootObj()->AddComponent<ObjectPoolManager>());
        engine::SceneObject* body = CoreEntry::gSceneLoader()->CreateGameObject(11);
        actor = body->GetOrAddComponent<MonsterObj>();
        actor->Init(11, 1, 7, "", false);
        actor->SetPosition(Vec3{3, 0, 3});
        CoreEntry::gActorMgr()->AddActorObj(actor);
    }

    // Gives every buff its own instance id by counting last up, so that two buffs of one type stay
    // distinct and can be ended one by one. Life is in milliseconds; 0 or -1 means no length. The
    // result is empty when the buff was not added, as for a type without a row.
    engine::Ptr<Buff> Give(int32_t type, int32_t life) {
        auto data = engine::New<BuffData>();
        data->BufferInstanceID = ++last;
        data->buffType = type;
        data->Life = life;
        CoreEntry::gBuffMgr()->AddBuff(data, actor);
        return actor->Buffs().Find(last);
    }
    // Removes by instance id, not by type, so other buffs of the same type stay. The short step
    // lets one frame pass before the caller looks at the outcome.
    void End(const engine::Ptr<Buff>& buff) {
        CoreEntry::gBuffMgr()->RemoveBuff(buff->mBuffId, actor);
        runtime.Step(0.01);
    }
    static engine::Ref<engine::SceneObject> VisualOf(const engine::Ptr<Buff>& buff) {
        return buff->GetBuffEffect<BuffEffect>()->boneEffect;
    }
    // An empty reference and an inactive object, or one below an inactive parent, all count as not
    // shown. So a test needn't know whether a visual was destroyed or only put away.
    static bool Shown(const engine::Ref<engine::SceneObject>& visual) { return visual && visual->ActiveInHierarchy(); }

    ActorObj* actor;
    int64_t last = 0;
};

TEST_F(Buffs, DurationPausesWithActor) {
    auto buff = Give(6, 3000);
    auto visual = VisualOf(buff);
    EXPECT_TRUE(Shown(visual));
    // A step of 1/64 second has an exact binary value, so the sums carry no rounding error: 96
    // steps are 1.5 seconds, which leaves 1500 of 3000.
    for (int i = 0; i < 96; ++i) runtime.Step(1 / 64.0);
    EXPECT_EQ(buff->BuffLife, 1500);
    actor->SetBehaviorPause(true);
    runtime.Step(5);
    EXPECT_EQ(buff->BuffLife, 1500);
    actor->SetBehaviorPause(false);
    // 95 steps use up 1484.375 of the remaining 1500 milliseconds, so the buff must still be
    // there. The 96th step brings it to exactly zero and ends it.
    for (int i = 0; i < 95; ++i) runtime.Step(1 / 64.0);
    EXPECT_THAT(actor->Buffs().List, ElementsAre(buff));
    runtime.Step(1 / 64.0);
    EXPECT_THAT(actor->Buffs().List, IsEmpty());
    EXPECT_FALSE(Shown(visual));
}

TEST_F(Buffs, StunsAndLimitsEndWithTheirBuffs) {
    struct {
        int32_t limit;
        ACTOR_STATE state;
        bool stops;
        // The buffid expected in the hold. Only limit 6 records one, and it is the id of the row,
        // 106, not the instance id.
        int32_t buff;
    } cases[] = {{0, AS_STAND, false, 0}, {1, AS_DIZZY, false, 0},   {2, AS_LIMIT, true, 0},  {3, AS_STAND, false, 0},
                 {4, AS_LIMIT, false, 0}, {6, AS_LIMIT, false, 106}, {9, AS_LIMIT, false, 0}, {10, AS_STAND, false, 0}};
    for (const auto& each : cases) {
        SCOPED_TRACE(each.limit);
        auto buff = Give(100 + each.limit, 500);
        EXPECT_EQ(actor->curActorState(), each.state);
        if (each.state == AS_LIMIT) {
            EXPECT_EQ(actor->Holds().Limit->iState, each.limit);
            EXPECT_EQ(actor->Holds().Limit->bStopActor, each.stops);
            EXPECT_EQ(actor->Holds().Limit->buffid, each.buff);
        }
        // Twenty steps of 0.05 make one second, twice the length of the buff, so each case also
        // leaves the actor free for the next one.
        for (int i = 0; i < 20; ++i) runtime.Step(0.05);
        EXPECT_TRUE(actor->IsStanding());
        EXPECT_FALSE(actor->IsNonControl());
        EXPECT_TRUE(actor->TestCanDo(StateParameter(AS_RUN)));
    }
    // A buff without a length (0 or -1) ends only when the server says so.
    for (auto [type, life] :
         {std::pair(101, -1), {101, 0}, {102, -1}, {102, 0}, {106, -1}, {108, -1}, {109, 0}, {9, -1}, {9, 0}}) {
        SCOPED_TRACE(engine::Format("{0} for {1}", type, life));
        auto buff = Give(type, life);
        for (int i = 0; i < 20; ++i) runtime.Step(0.05);
        EXPECT_FALSE(actor->IsStanding());
        End(buff);
        EXPECT_TRUE(actor->IsStanding());
        EXPECT_FALSE(actor->IsNonControl());
    }
    // Several buffs of one kind hold him as long as the longest of them.
    for (int32_t type : {9, 104}) {
        SCOPED_TRACE(type);
        // The longest is neither the first nor the last, so a hold that follows either of those
        // would fail. After 1.0 second only the one of 1200 is left, and after 1.3 seconds none
        // is.
        Give(type, 500);
        Give(type, 1200);
        Give(type, 300);
        for (int i = 0; i < 20; ++i) runtime.Step(0.05);
        EXPECT_FALSE(actor->IsStanding());
        for (int i = 0; i < 6; ++i) runtime.Step(0.05);
        EXPECT_TRUE(actor->IsStanding());
    }
    auto disarmBuff = Give(11, 0), secondDisarmBuff = Give(11, -1), protection = Give(5, 0);
    runtime.Step(1);
    End(disarmBuff);
    // One of the two disarming buffs has ended, but the other still counts. Protection is a
    // separate hold and must not be touched by it.
    EXPECT_TRUE(actor->Holds().IsDisarmed && actor->Holds().IsProtectedFromDamage);
    End(secondDisarmBuff);
    End(protection);
    EXPECT_FALSE(actor->Holds().IsDisarmed || actor->Holds().IsProtectedFromDamage);
    // When one of two such buffs ends, the other one still holds him.
    for (bool firstEnds : {true, false}) {
        auto first = Give(104, 5000), second = Give(105, 5000);
        // Ends them in both orders: the limit that remains must be 5 when 104 goes first and 4
        // when 105 does. Afterwards Limit can still be read, with 0 in iState for no limit.
        End(firstEnds ? first : second);
        EXPECT_EQ(actor->Holds().Limit->iState, firstEnds ? 5 : 4);
        End(firstEnds ? second : first);
        EXPECT_EQ(actor->Holds().Limit->iState, 0);
    }
    // A hold whose buff was begun anew ends with that buff, also when another hold lay over it.
    const auto rooted = Give(104, 5000);
    auto lifted = engine::New<LimitParam>();
    lifted->keepTime = 300;
    lifted->iState = LimitParam::Floating;
    actor->Holds().EnterLimit(lifted);
    actor->Buffs().RestartSameAndEndMutexBuffs(104, nullptr, 0);
    // The floating hold, 300 milliseconds long, still lies on top when the rooting buff ends. When
    // it runs out after the next steps, the root beneath must not come back.
    End(rooted);
    for (int i = 0; i < 4; ++i) runtime.Step(0.1);
    EXPECT_TRUE(actor->Holds().IsAllowed(StateParameter(AS_RUN)));
    // A stun lasts on when another hold comes over it and ends first.
    for (int32_t above : {102, 108}) {
        Give(101, 3000);
        runtime.Step(0.1);
        // The upper hold would outlast the stun by far, so only End can take it away early. By
        // then about 0.2 of the stun's 3 seconds have passed, and the 30 steps below cover the
        // rest.
        auto limit = Give(above, 5000);
        runtime.Step(0.1);
        End(limit);
        EXPECT_TRUE(actor->IsNonControl()) << above;
        for (int i = 0; i < 30; ++i) runtime.Step(0.1);
        EXPECT_TRUE(actor->IsStanding()) << above;
    }
}

TEST_F(Buffs, VisualsAttachHideAndEndWithBuff) {
    // Reads where the visual hangs while the buff runs, then ends the buff so that the next call
    // starts without it. An empty name stands for no parent; the height is then one in the world
    // and not relative to a bone.
    auto parentAndHeight = [&](int32_t type) {
        auto buff = Give(type, 0);
        engine::SceneObject* parent = VisualOf(buff)->Parent();
        std::string name = parent ? parent->Name() : "";
        const float height = VisualOf(buff)->GetTransform().LocalPosition().y;
        End(buff);
        return std::pair(name, height);
    };
    EXPECT_EQ(parentAndHeight(6), std::pair(actor->Owner().Name(), 0.0f));
    EXPECT_EQ(parentAndHeight(21), std::pair(std::string("E_top"), 0.0f));
    EXPECT_EQ(parentAndHeight(22), std::pair(std::string(), 0.1f)) << "that part is not there now";

    auto seen = Give(2, 0), hides = Give(6, 0);
    // These checks use ActiveSelf and not Shown, because the switch of the visual itself is meant,
    // whatever its parents do. Kind 2 stays visible in stealth and kind 6 does not.
    actor->OnStealthState(true, false);
    EXPECT_TRUE(VisualOf(seen)->ActiveSelf());
    EXPECT_FALSE(VisualOf(hides)->ActiveSelf());
    EXPECT_FALSE(VisualOf(Give(6, 0))->ActiveSelf()) << "from the start";
    actor->OnStealthState(false, false);
    EXPECT_TRUE(VisualOf(hides)->ActiveSelf());

    auto limited = Give(102, 5000);
    // Kept because the restart may put another visual in its place. The one from before must not
    // be left showing when everything is cleared.
    auto before = VisualOf(limited);
    actor->Buffs().RestartSameAndEndMutexBuffs(102, nullptr, 0);
    EXPECT_TRUE(Shown(VisualOf(limited)));
    // Each effect takes back its visual and its change when all buffs are removed at once.
    std::vector<engine::Ref<engine::SceneObject>> visuals{VisualOf(seen), VisualOf(hides), VisualOf(limited), before};
    for (int32_t type : {20, 3, 5, 8, 9, 10, 11}) visuals.push_back(VisualOf(Give(type, 9000)));
    // No step follows, so Clear itself has to undo the visuals, the scale and the protection,
    // without waiting for a frame.
    actor->Buffs().Clear();
    for (const auto& visual : visuals) EXPECT_FALSE(Shown(visual));
    EXPECT_EQ(actor->GetTransform().LocalScale(), Vec3(1, 1, 1));
    EXPECT_FALSE(actor->Holds().IsProtectedFromDamage);
}

TEST_F(Buffs, SizeAndProtectionEndWithBuff) {
    auto large = Give(20, 400);
    EXPECT_EQ(actor->GetTransform().LocalScale(), Vec3(1.5f, 1.5f, 1.5f));
    // Row 5 has no parameter, so its protection takes the length of the buff, 500 milliseconds or
    // 0.5 seconds. Row 23 says 700, which counts instead of the 5000 of its buff.
    auto safe = Give(5, 500), shorter = Give(23, 5000);
    EXPECT_FLOAT_EQ(safe->GetBuffEffect<RecoverBuffEffect>()->keepTime, 0.5f) << "as long as the buff";
    EXPECT_FLOAT_EQ(shorter->GetBuffEffect<RecoverBuffEffect>()->keepTime, 0.7f);
    runtime.Step(0.6);
    EXPECT_EQ(actor->GetTransform().LocalScale(), Vec3(1, 1, 1));
    EXPECT_TRUE(actor->Holds().IsProtectedFromDamage) << "the longer one counts";
    // At 0.8 seconds the protection of 0.7 is over, although the buff that gave it still runs.
    runtime.Step(0.2);
    EXPECT_FALSE(actor->Holds().IsProtectedFromDamage);
}

TEST_F(Buffs, RebornBuffRevivesItsActorOnce) {
    engine::SceneObject* body = CoreEntry::gSceneLoader()->CreateGameObject(11);
    auto* player = body->GetOrAddComponent<PlayerObj>();
    player->Init(11, 1, 8, "", false);
    player->SetmaxHp(100);
    // Give now works on the player instead of the monster from the constructor.
    actor = player;
    auto buff = Give(3, 0);
    auto raiseDeath = [&](engine::SceneObject* dyingBody) {
        auto parameter = EventParameter::Get();
        parameter->goParameter = dyingBody;
        CoreEntry::gEventMgr()->TriggerEvent(GE_EVENT_DIE, parameter);
    };
    // A death of another body, and then a death event without any parameter, must both leave the
    // buff alone. The second also shows that its handler copes with a missing parameter.
    raiseDeath(&*CoreEntry::CoreRootObj());
    CoreEntry::gEventMgr()->TriggerEvent(GE_EVENT_DIE);
    EXPECT_FALSE(buff->IsFinished()) << "somebody else";
    raiseDeath(&actor->Owner());
    EXPECT_TRUE(buff->IsFinished());
    runtime.Step(0.01);
    EXPECT_THAT(actor->Buffs().List, IsEmpty());
    EXPECT_EQ(actor->curHp(), 100);
}

TEST_F(Buffs, EffectsCanBeStackedAndRemoved) {
    auto buff = Give(2, 0);
    buff->effects[0]->Stacking();
    EXPECT_EQ(buff->effects.size(), 2u) << "this kind grows";
    // The effect and its visual are held here, since the buff lets go of them in RemoveEffect and
    // they are looked at afterwards.
    auto removed = buff->effects[0];
    auto visual = removed->boneEffect;
    buff->RemoveEffect(removed);
    EXPECT_TRUE(removed->IsFinished());
    EXPECT_FALSE(Shown(visual));
    EXPECT_FALSE(buff->GetBuffEffect<ScaleBuffEffect>());
    EXPECT_THAT(Give(25, 0)->effects, IsEmpty()) << "there is no such effect";
    EXPECT_FALSE(Give(99, 0)) << "nor such a buff";
}

TEST_F(Buffs, ExitEffectShowsAfterBuffEnds) {
    CoreEntry::gObjPoolMgr()->PushToPool(11, 10);
    // Counts the active visuals directly under the actor. The name is compared only by its
    // beginning, so a suffix on a copy's name does no harm.
    auto shown = [&] {
        int32_t count = 0;
        for (auto* child : actor->Owner().Children()) count += child->Name().starts_with("glow") && child->ActiveSelf();
        return count;
    };
    // Adds the exit effect by hand. Its path is set before OnEnter, and it is put in the buff's
    // own list, so that the end of the buff reaches it too.
    auto give = [&] {
        auto buff = Give(24, 0);
        auto effect = engine::New<OnExitBuffEffect>();
        effect->Init(buff->desc, actor, actor);
        effect->effectPath = "Effect/skill/buff/glow";
        buff->effects.push_back(effect);
        effect->OnEnter(buff.Get());
        return buff;
    };
    End(give());
    EXPECT_EQ(shown(), 1);
    // After 2.1 seconds the visual has gone by itself, with no buff left to remove it.
    for (int i = 0; i < 21; ++i) runtime.Step(0.1);
    EXPECT_EQ(shown(), 0);
    // The buff is not ended here: death has to end it and so bring up the visual.
    give();
    actor->FallDead();
    EXPECT_EQ(shown(), 1);
    actor->RecycleObj();
    EXPECT_EQ(shown(), 0) << "its next user has nothing to do with it";
}

TEST_F(Buffs, TriggerShowsVisualOfItsBuff) {
    engine::SceneObject& object = *runtime.Create("pick-up");
    engine::Transform* place = &runtime.Create("ModelRoot")->GetTransform();
    // The two children are in place before the trigger is added. The test never sets
    // m_AnimationRoot, so the trigger has to find it among them.
    place->SetParent(&object.GetTransform());
    runtime.Create("AnimationRoot")->GetTransform().SetParent(place);
    auto* trigger = object.AddComponent<BuffTrigger>();
    // The same id twice must leave one visual and not two. Id 98 has no row, so the old visual
    // goes and none follows.
    for (int32_t id : {24, 24, 98}) {
        trigger->m_CurrentBuffId = id;
        trigger->RefreshBuff();
        runtime.Step(0.01);
        EXPECT_EQ(trigger->m_AnimationRoot->Children().size(), id == 24 ? 1u : 0u);
    }
    // Joins both lists in order and drops 0 and -1, so only ids above zero remain.
    EXPECT_THAT(trigger->MergerArray({3, 0, -1}, {5}), ElementsAre(3, 5));
}

}  // namespace
}  // namespace QEND
