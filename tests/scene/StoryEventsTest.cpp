// The events of stories that move and animate the characters of the world, and leave them as they were.
#include "scene/StoryEvents.h"

#include "actor/ActorMgr.h"
#include "actor/MonsterObj.h"
#include "actor/NpcObj.h"
#include "core/EventNames.h"
#include "data/Hub.h"
#include "motion/ActorState.h"
#include "scene/StoryMgr.h"
#include "scene/StoryPlayCountSave.h"
#include "scene/StoryTriggerOnBossBorn.h"

namespace QEND {
namespace {

using engine::Vec3;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

class Stories : public Hub {
protected:
    void SetUp() override {
        Begin();
        // Smith is the person with id 3, and monster 50 names the same 3 as its young form.
        // GrownMonsterIsFoundByYoungId relies on this clash.
        Run("t_consts = {} t_npc = {[3] = {look = 0, scale = 1, name = 'Smith', potrolId = ''}} t_monster = {[50] = "
            "{young = 3}}");
        CoreEntry::InitUI();
        player = runtime.Create("player")->AddComponent<PlayerObj>();
        player->Init(0, 0, 0, {}, false);
        CoreEntry::gActorMgr()->MainPlayer = player;
        smith = runtime.Create("smith")->AddComponent<NpcObj>();
        smith->Init(0, 3, 30, {}, true);
        smith->GetTransform().SetPosition({5, 0, 5});
        CoreEntry::gActorMgr()->AddActorObj(smith.Get());
        sequence = runtime.Create("film")->AddComponent<engine::Sequencer>();
        // Far longer than a test runs, so a story ends when the test stops it and not by itself.
        sequence->duration = 100;
        spot = &runtime.Create("spot")->GetTransform();
        // The height of 3 is deliberate: characters put here must end at height 0, which shows
        // that they were set on the ground and not just copied to the spot.
        spot->SetPosition({8, 3, 9});
        spot->SetAngles({0, 90, 0});
        // The setup itself may send requests and write to the log. Emptying both lets a test count
        // what its own story causes.
        requests.clear();
        log.Take();
    }
    // Adds an event of type T to the film's object and fills in the common fields, skipping those
    // that T does not have. A `configID` of 0 means the player, while other ids are looked up
    // among the characters.
    template <class T>
    T* Add(int32_t configID = 0) {
        auto* event = sequence->Owner().AddComponent<T>();
        if constexpr (requires { event->ConfigID; }) event->ConfigID = configID;
        if constexpr (requires { event->DstPos; }) event->DstPos = spot;
        return event;
    }

    engine::Ref<PlayerObj> player;
    engine::Ref<NpcObj> smith;
    engine::Ref<engine::Sequencer> sequence;
    engine::Transform* spot = nullptr;
};

TEST_F(Stories, PlayCharacterAnimationsUntilStopped) {
    auto* wave = Add<StoryPlayAnim>(3);
    wave->AnimName = "wave";
    // No character has id 99. The event must report this in the log and leave Smith's animation,
    // in the same story, undisturbed.
    Add<StoryPlayAnim>(99)->AnimName = "nobody";
    sequence->Play();
    EXPECT_EQ(smith->curActorState(), AS_STORY_PLAY_ANIM);
    EXPECT_THAT(log.Take(), testing::Contains(HasSubstr("播放动画，找不到角色 cfgid:99")));
    sequence->Stop();
    EXPECT_TRUE(smith->IsStanding());

    wave->IsLoop = true;
    sequence->Play();
    EXPECT_EQ(smith->curActorState(), AS_STORY_PLAY_ANIM_LOOP);
    // With another EntityID he no longer counts as the character that the story animated, so Stop
    // must leave his looping state alone instead of making him stand.
    smith->EntityID += 1;  // his body is somebody else's by now
    sequence->Stop();
    EXPECT_EQ(smith->curActorState(), AS_STORY_PLAY_ANIM_LOOP);
}

// The player stays where a story puts him, as the server is told of it. Everybody else goes back.
TEST_F(Stories, OnlyPlayerStaysAtStoryPosition) {
    Add<StorySetPositoin>(3);
    Add<StorySetPositoin>(0);
    sequence->Play();
    for (const ActorObj* actor : {static_cast<ActorObj*>(player.Get()), static_cast<ActorObj*>(smith.Get())}) {
        EXPECT_EQ(actor->GetTransform().Position(), (Vec3{8, 0, 9})) << "on the ground";
        EXPECT_NEAR(actor->GetTransform().Angles().y, 90, 1e-3);
    }
    // The request may go out some frames after the move, hence the wait. Exactly one is expected,
    // and it carries the place in thousandths: 8 and 9 become 8000 and 9000.
    EXPECT_TRUE(Until([&] { return !requests.empty(); }));
    EXPECT_THAT(requests, ElementsAre(testing::AllOf(HasSubstr("7000"), HasSubstr("8000"), HasSubstr("9000"))));
    sequence->Stop();
    EXPECT_EQ(player->GetTransform().Position(), (Vec3{8, 0, 9}));
    EXPECT_EQ(smith->GetTransform().Position(), (Vec3{5, 0, 5}));
}

// Id 3 fits both Smith and the bear, whose own id is 50 but whose young form is 3. The event has
// to pick the bear.
TEST_F(Stories, GrownMonsterIsFoundByYoungId) {
    auto* bear = runtime.Create("bear")->AddComponent<MonsterObj>();
    bear->Init(0, 50, 50, {}, false);
    CoreEntry::gActorMgr()->AddActorObj(bear);
    Add<StorySetPositoin>(3);
    sequence->Play();
    EXPECT_EQ(bear->GetPosition(), (Vec3{8, 0, 9})) << "monsters come before the people of that id";
}

TEST_F(Stories, NpcWalksToTargetAndReturnsAfterwards) {
    auto* walk = Add<StoryMoveTo>(3);
    sequence->Play();
    // Called directly, so that the start of the walk can be checked before any frame has run.
    walk->OnFire();
    EXPECT_TRUE(smith->m_bAutoMove);
    smith->GetTransform().SetPosition({8, 0, 9});  // there is no ground to walk on here
    Frame();
    Frame();
    EXPECT_EQ(smith->curActorState(), AS_STORY_STAND);
    // Two frames pass with Smith at the target, yet the arrival must be logged once. Each
    // comparison adds 0 or 1, so `ends` is the number of matching lines.
    int ends = 0;
    for (const std::string& line : log.Take()) ends += line.find("寻路结束") != std::string::npos;
    EXPECT_EQ(ends, 1);
    sequence->Stop();
    EXPECT_TRUE(smith->IsStanding());
    EXPECT_FALSE(smith->m_bAutoMove);
    EXPECT_EQ(smith->GetTransform().Position(), (Vec3{5, 0, 5}));
}

// A story that ends lets go of characters who are still on their way: one who passes that spot later just goes on.
TEST_F(Stories, ReleaseWalkingCharactersAtEnd) {
    // Stopping the film and switching off its object are two separate ways to end a story, and
    // both must clean up. Smith is caught halfway, at (6, 0, 7), and must return to his start.
    for (bool switchedOff : {false, true}) {
        Add<StoryMoveTo>(3);
        Add<StoryMoveTo>(0);
        sequence->Play();
        Frame();
        smith->GetTransform().SetPosition({6, 0, 7});
        switchedOff ? sequence->Owner().SetActive(false) : sequence->Stop();
        EXPECT_EQ(smith->GetTransform().Position(), (Vec3{5, 0, 5})) << switchedOff;
        EXPECT_FALSE(smith->m_bAutoMove);
        // The player now stands on the target of the finished story. If his walk were still being
        // watched, these two frames would count as an arrival and put him in the story's standing
        // state.
        player->GetTransform().SetPosition({8, 0, 9});
        Frame();
        Frame();
        EXPECT_NE(player->curActorState(), AS_STORY_STAND);
        // Back to the origin, or the second round would begin with the player already at the
        // target.
        player->GetTransform().SetPosition({});
    }
}

TEST_F(Stories, MonsterMovedByServerKeepsItsPosition) {
    auto* wolf = runtime.Create("wolf")->AddComponent<MonsterObj>();
    wolf->Init(0, 7, 70, {}, false);
    CoreEntry::gActorMgr()->AddActorObj(wolf);
    Add<StoryMoveTo>(7);
    sequence->Play();
    Frame();
    // Moving the wolf during the story makes its starting place out of date. Stop must notice this
    // and not pull it back, unlike Smith, who returns.
    wolf->SetPosition(Vec3{2, 0, 2});  // the server leads it
    sequence->Stop();
    EXPECT_EQ(wolf->GetPosition(), (Vec3{2, 0, 2}));
}

TEST_F(Stories, WalkingObjectPlaysRunAndStandClips) {
    auto* walk = Add<StoryGameObjectMoveTo>();
    auto* clips = smith->Owner().GetOrAddComponent<engine::ClipPlayer>();
    for (const char* name : {"run", "stand"}) {
        auto clip = engine::New<engine::AnimationClip>();
        clip->SetName(name);
        clip->length = 1;
        clips->AddClip(clip);
    }
    // Without an AffectedObject the event falls back on the film's own object, which has nothing
    // to walk with, so a log entry is all that comes of it.
    sequence->Play();  // its object cannot walk
    EXPECT_THAT(log.Take(), testing::Contains(HasSubstr("film needs a component such as NpcObj")));
    walk->AffectedObject = &smith->Owner();
    sequence->Play();
    Frame();
    EXPECT_TRUE(clips->IsPlaying("run"));
    smith->GetTransform().SetPosition({8, 0, 9});
    Frame();
    Frame();
    EXPECT_TRUE(clips->IsPlaying("stand"));
    EXPECT_NEAR(smith->GetTransform().Angles().y, 90, 1e-3);

    // Back at the start he has a way to go again, so this time Stop comes in the middle of the run
    // and must itself change the clip to "stand".
    smith->GetTransform().SetPosition({5, 0, 5});
    sequence->Play();
    Frame();
    EXPECT_TRUE(clips->IsPlaying("run"));
    sequence->Stop();
    EXPECT_TRUE(clips->IsPlaying("stand")) << "he does not run on the spot";
}

// The second story starts while the first holds the state and ends after it. If each story put
// back the value it had found, the second would restore true and the game would stay in a story
// for good.
TEST_F(Stories, InStoryStateEndsDespiteOverlap) {
    auto* in = Add<SetInStory>();
    in->IsIn = true;
    Add<StoryBossName>();
    heard.clear();
    sequence->Play();
    EXPECT_TRUE(StoryMgr::IsInStory());
    EXPECT_THAT(heard, testing::Contains(testing::Field(&Heard::event, GE_CC_StoryBossName)));
    // Another story begins meanwhile, and lasts longer.
    auto* second = runtime.Create("second")->AddComponent<engine::Sequencer>();
    second->duration = 100;
    second->Owner().AddComponent<SetInStory>()->IsIn = true;
    second->Play();
    sequence->Stop();
    second->Stop();
    EXPECT_FALSE(StoryMgr::IsInStory());
}

TEST_F(Stories, AnimationEventLastsAsLongAsClip) {
    auto wave = engine::New<engine::AnimationClip>();
    wave->SetName("wave");
    wave->length = 3;
    auto* event = Add<StoryGameObjectPlayAnimEvent>();
    event->animationClip = wave;
    event->playbackSpeed = 2;
    event->wrapMode = engine::AnimationClip::Wrap::Clamp;
    auto* clips = sequence->Owner().AddComponent<engine::ClipPlayer>();
    sequence->Play();
    EXPECT_TRUE(clips->IsPlaying("wave"));
    // The clip's 3 seconds at double speed take 3 / 2 = 1.5 seconds.
    EXPECT_FLOAT_EQ(event->duration, 1.5f);
    EXPECT_FLOAT_EQ(clips->State("wave")->speed, 2);
    EXPECT_EQ(clips->State("wave")->wrap, engine::AnimationClip::Wrap::Clamp);
    sequence->Stop();
    EXPECT_EQ(clips->State("wave")->wrap, engine::AnimationClip::Wrap::Once);
    EXPECT_FLOAT_EQ(clips->State("wave")->speed, 1);
}

TEST_F(Stories, BossStoryRespectsPlayCount) {
    sequence->Owner().AddComponent<StoryTriggerOnBossBorn>();
    StoryTriggerOnBossBorn::CheckRegister();
    // Raises the arrival of a boss and tells whether the story plays. The film must be stopped
    // before the next call, or the play before it would be counted again.
    auto startsOnBoss = [&] {
        QEND::RaiseEvent(GE_FuBen_BossRefresh);
        return sequence->IsPlaying();
    };
    for (int i = 0; i < 2; ++i) {
        EXPECT_TRUE(startsOnBoss());
        sequence->Stop();
    }
    auto* count = sequence->Owner().AddComponent<StoryPlayCountSave>();
    count->StoryName = "boss1";
    EXPECT_THAT(count->GetKeyName(), testing::EndsWith("-StoryPlayCount-boss1"));
    // Each stored number meets four bosses: 0 allows one play, -1 two and 1 none. -5 allows just
    // one, so a lower number does not simply mean more plays.
    for (auto [storedCount, expectedPlays] : {std::pair{0, 1}, {-1, 2}, {-5, 1}, {1, 0}}) {
        count->Set(storedCount);
        int playCount = 0;
        for (int i = 0; i < 4; ++i) {
            playCount += startsOnBoss();
            sequence->Stop();
        }
        EXPECT_EQ(playCount, expectedPlays) << storedCount;
    }
}

TEST(StoryPlaces, AreReachedWithinTolerance) {
    EXPECT_TRUE(StoryMgr::IsMoveTo({}, {0.09f, 0.9f, 0}));
    EXPECT_FALSE(StoryMgr::IsMoveTo({}, {0.2f, 0, 0}));
    EXPECT_FALSE(StoryMgr::IsMoveTo({}, {0, 1.1f, 0}));
}

}  // namespace
}  // namespace QEND
