// How other characters are seen to walk in the sample world when messages arrive late, in bursts and out of order.
#include <gtest/gtest.h>

#include "actor/ActorMgr.h"
#include "combat/SkillCastMgr.h"
#include "core/ModuleServer.h"
#include "sample/SampleGame.h"
#include "scene/MapMgr.h"
#include "server/Fight.h"
#include "server/Maps.h"
#include "server/View.h"

namespace QEND {
namespace {

using engine::Vec2;

// Runs the sample server and the game together, disturbs the delivery of messages between them and
// compares what the player sees with what the server holds. The fixture enters a map and waits
// until the main player exists; tests then step both sides frame by frame. Positions are checked
// against the server's entities, whose `place.at.y` corresponds to z in the game. Some tests also
// change the server's state directly, to bring about a death, a leap or a move at a chosen moment.
struct DeliveryCase {
    const char* name;
    const char* order;
};
// GoogleTest prints a parameter with this operator, so a failing case shows its name.
std::ostream& operator<<(std::ostream& out, const DeliveryCase& delivery) { return out << delivery.name; }

class OtherCharacters : public testing::Test, protected SampleGame {
protected:
    void SetUp() override {
        Enter("Anna", 1);
        Until("the meadow", [this] { return role->hasLoadedMap && CoreEntry::gActorMgr()->MainPlayer; });
    }
    void Frame(double seconds = 0.05) { Step(seconds); }
};

class DelayedMovement : public OtherCharacters, public testing::WithParamInterface<DeliveryCase> {};

TEST_P(DelayedMovement, OthersReachServerPositionsSmoothly) {
    // 5 s of ordinary delivery, so that the characters are there before the messages are
    // disturbed.
    for (int i = 0; i < 100; ++i) Frame();
    server->SetDelivery(sample::Delivery::Parse(GetParam().order));

    constexpr double step = 0.05;
    constexpr int seconds = 40;
    std::map<int64_t, Vec2> lastPositions;
    // Counts how long the server has had no goal for an entity. The key is its address, so
    // entities must stay in place in memory during the test.
    std::map<const sample::Entity*, double> stillSeconds;
    float fastest = 0, farthest = 0;
    int walks = 0, jumps = 0, stands = 0;
    auto observe = [&](const sample::Entity& entity) {
        ActorObj* actor = entity.isPresent ? CoreEntry::gActorMgr()->GetActorByServerID(entity.id) : nullptr;
        const auto usualSpeed = static_cast<float>(entity.Get(eaSpeed));
        const bool fights = entity.cast || world->now < entity.foughtAt + 3;  // blows move it, too
        if (!actor || usualSpeed == 0 || entity.dead || fights || actor->IsMainPlayer()) {
            // Forgetting the place stops a speed from being measured across the gap. Otherwise a
            // character who was away or fighting would seem to jump when observed again.
            lastPositions.erase(entity.id);
            stillSeconds[&entity] = 0;
            return;
        }
        const Vec2 position{actor->GetPosition().x, actor->GetPosition().z};
        // Read before the count is updated. The 6 s give the seen character time to catch up with
        // late messages before his place is compared.
        const bool hasStood = stillSeconds[&entity] > 6;
        stillSeconds[&entity] = entity.goal ? 0 : stillSeconds[&entity] + step;
        if (auto before = lastPositions.find(entity.id); before != lastPositions.end()) {
            const float speed =
                std::hypot(position.x - before->second.x, position.y - before->second.y) / static_cast<float>(step);
            walks += speed > usualSpeed / 2;
            // Some haste is allowed for catching up. At a usual speed of 4, more than 12.4 per
            // second counts as a jump, which is 0.62 in one frame of 0.05 s.
            if (speed > usualSpeed * 3.1f) ++jumps;
            fastest = std::max(fastest, speed / usualSpeed);
        }
        lastPositions[entity.id] = position;
        if (!hasStood) return;
        ++stands;
        const float distanceOff = std::hypot(position.x - entity.place.at.x, position.y - entity.place.at.y);
        farthest = std::max(farthest, distanceOff);
    };
    for (int frame = 0; frame < seconds / step; ++frame) {
        Frame(step);
        for (const sample::Thing& thing : role->map->things) observe(thing);
        // The range is evaluated before the loop variable exists, so `role->map` still means the
        // player's own role.
        for (const sample::Role* role : role->map->roles) observe(*role);
    }
    std::cout << engine::Format(
        "{0}: {1} steps, {2} jumps, up to {3:F1} times their speed; {4} frames of standing, {5:F2} off\n",
        GetParam().name, walks, jumps, fastest, stands, farthest);
    // Without enough walking and standing, the two checks below would pass without having tested
    // anything.
    EXPECT_GT(walks, 500);
    EXPECT_GT(stands, 500);
    EXPECT_EQ(jumps, 0);
    EXPECT_LT(farthest, 0.3f);
}

TEST_F(OtherCharacters, RunningCharactersAreAnimated) {
    sample::EnterMap(*world, *role, {1003, {40, 9}, 0});  // where the guests fight
    Until("the meadow", [this] { return role->hasLoadedMap && !MapMgr::Instance().IsChangingMap(); });
    server->SetDelivery(sample::Delivery::Parse("burst,late,shuffle"));
    std::map<int64_t, Vec2> places;
    int runs = 0, slides = 0;
    for (int frame = 0; frame < 1800; ++frame) {
        Frame();
        for (const auto& actor : CoreEntry::gActorMgr()->GetAllActors()) {
            const Vec2 at{actor->GetPosition().x, actor->GetPosition().z};
            // Stores the new place and hands back the one from the frame before.
            const Vec2 before = std::exchange(places[actor->ServerID], at);
            // 0.05 in a frame of 0.05 s is a speed of 1. Slower ones are left out, since hardly
            // any movement is seen.
            if (!actor->IsRunning() || engine::Distance(before, at) < 0.05f) continue;
            ++runs;
            // A character who moves while the standing clip plays is seen to slide.
            slides += actor->GetCurPlayAction() == "stand";
        }
    }
    EXPECT_GT(runs, 500);
    EXPECT_EQ(slides, 0);
}

TEST_F(OtherCharacters, PoisonedGuestDiesAndRevives) {
    auto guest =
        std::ranges::find_if(world->guests, [&](const sample::Guest& guest) { return guest.map == role->map; });
    ASSERT_NE(guest, world->guests.end());
    // Looked up anew each time, since the guest's character may be gone or replaced between
    // frames.
    auto body = [&] { return CoreEntry::gActorMgr()->GetActorByServerID(guest->id); };
    Until("a guest", [&] { return body() != nullptr; });
    // Poison kills him.
    guest->attributes[eaHp] = 1;
    constexpr int32_t poison = 4;
    // With 1 point of health left, the first loss from the poison is enough to kill him.
    guest->buffs.push_back({1, poison, &world->data.buffs.at(poison), guest->id, world->now + 9, world->now});
    Until("his death", [&] { return guest->dead && body() && body()->IsDeath(); });
    Until("his return", [&] { return !guest->dead; });
    // Half a second for the news of the revival to reach the game, as the server's state changes
    // first.
    for (int i = 0; i < 10; ++i) Frame();
    ActorObj* actor = body();
    ASSERT_TRUE(actor);
    EXPECT_FALSE(actor->IsDeath());
    EXPECT_GT(actor->curHp(), 1);
    EXPECT_NEAR(actor->GetPosition().x, guest->place.at.x, 1);
    EXPECT_NEAR(actor->GetPosition().z, guest->place.at.y, 1);
    // He must not lie there in the death clip although he lives again.
    EXPECT_FALSE(actor->IsPlayingAction("die001"));
}

// The last argument builds the test names from the cases. GoogleTest allows just letters, digits
// and underscores there, so a case name must not contain spaces.
INSTANTIATE_TEST_SUITE_P(, DelayedMovement,
                         testing::Values(DeliveryCase{"Bursts", "burst"}, DeliveryCase{"Late", "late,shuffle"}),
                         [](const auto& info) { return info.param.name; });

TEST_F(OtherCharacters, GameAndServerAgreeAfterLeap) {
    constexpr int32_t leap = 1012;
    sample::EnterMap(*world, *role, {1003, {40, 9}, 0});
    Until("the meadow", [this] { return role->hasLoadedMap && !MapMgr::Instance().IsChangingMap(); });
    auto& things = role->map->things;
    auto prey =
        std::ranges::find_if(things, [](const sample::Thing& thing) { return thing.monster && thing.isPresent; });
    ASSERT_TRUE(prey != things.end());
    const Vec2 preyPosition = prey->place.at;
    sample::StopAt(*prey, preyPosition);
    // Nothing may run away, die or strike a blow during the three rounds, as that would move the
    // target or the player.
    for (sample::Thing& thing : things)
        sample::SetAttributes(thing, {{eaMaxHp, 1e8}, {eaHp, 1e8}, {eaSpeed, 0}, {eaAtk, 0}});
    enum { Uninterrupted, NewClothes, PutElsewhere };
    for (int interruption : {Uninterrupted, NewClothes, PutElsewhere}) {
        sample::PlaceRole(*world, *role, preyPosition + Vec2{5, 0});
        // 7 s for the move to arrive and for the previous round's leap to be over.
        for (int i = 0; i < 140; ++i) Frame();
        auto player = [] { return CoreEntry::gActorMgr()->MainPlayer; };
        player()->SelectTarget(CoreEntry::gActorMgr()->GetActorByServerID(prey->id));
        ModuleServer::MS().GSkillCastMgr->CastSkill(leap);
        // No frame runs between the cast and this, so the server moves him while the game has
        // already begun the leap.
        if (interruption == PutElsewhere) sample::PlaceRole(*world, *role, preyPosition + Vec2{0, 6});
        for (int i = 0; i < 6; ++i) Frame();
        // 0.3 s after the cast, so the change of clothes falls into the leap.
        if (interruption == NewClothes) sample::ChangeLook(*role, role->look.dress, MODEL_CHANGE_DRESS, 2002);
        for (int i = 0; i < 60; ++i) Frame();
        // He started at 5 beside the prey, so he must have come at least 1 closer. The next two
        // lines then require that the server has him at the same place.
        EXPECT_LT(player()->GetPosition().x, preyPosition.x + 4) << interruption;
        EXPECT_NEAR(role->place.at.x, player()->GetPosition().x, 0.01f) << interruption;
        EXPECT_NEAR(role->place.at.y, player()->GetPosition().z, 0.01f) << interruption;
    }
}

}  // namespace
}  // namespace QEND
