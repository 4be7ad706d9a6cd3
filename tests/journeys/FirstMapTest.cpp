// Many things are made at their first use. A player in the first map after a start must not notice that: his actions
// have the same results as in every later map.
#include <gmock/gmock.h>

#include "actor/ActorMgr.h"
#include "actor/NpcObj.h"
#include "actor/PlayerObj.h"
#include "engine/device/Device.h"
#include "engine/input/Input.h"
#include "fx/CameraFollow.h"
#include "fx/CameraMgr.h"
#include "hud/JoyStickMgr.h"
#include "sample/SampleGame.h"
#include "server/Maps.h"

using namespace QEND;

namespace {

using engine::TouchPhase;
using engine::Vec2;

// The fixture runs one fixed series of controls and records what each does to the camera and the
// player's place, so that two runs can be compared entry by entry.
class FirstMap : public testing::Test {
protected:
    FirstMap() { game.Enter("Anna", 1); }

    void StepFrames(int frames) {
        while (frames-- > 0) game.Step();
    }
    // Both conditions are needed: the loaded flag alone could still belong to the map that he is
    // leaving.
    void GoToMap(const sample::Place& place) {
        sample::EnterMap(*game.world, *game.role, place);
        game.Until("the place",
                   [&] { return game.role->hasLoadedMap && game.role->map->data->start.map == place.map; });
    }
    // Each report gets a frame of its own, so the game meets every phase of a touch separately.
    void Touch(int32_t finger, TouchPhase phase, Vec2 at) {
        engine::Shared<engine::Input>().ReportTouch(finger, phase, at);
        game.Step();
    }
    // The finger stays down at the end, and the caller has to send Ended. An offset of {60, 50} is
    // covered in ten moves of {6, 5}.
    void Drag(int32_t finger, Vec2 from, Vec2 offset) {
        Touch(finger, TouchPhase::Began, from);
        for (int i = 1; i <= 10; ++i) Touch(finger, TouchPhase::Moved, from + offset * (float(i) / 10));
    }
    // Returns how the camera and the player's place have changed since the last call.
    std::vector<float> TakeChangesSinceLastCall() {
        const auto follow = CoreEntry::gCameraMgr()->FindFollowCamera();
        const engine::Vec3 place = CoreEntry::gActorMgr()->MainPlayer->GetPosition();
        // The first four values belong to the camera and the last two to the player's place.
        // TryControls relies on this order when it checks that the camera stays.
        const std::array now{follow->m_rotationAngle,
                             follow->m_height,
                             follow->m_distance,
                             CoreEntry::gCameraMgr()->MainCamera()->fieldOfView,
                             place.x,
                             place.z};
        std::vector<float> change;
        for (size_t i = 0; i < now.size(); ++i) change.push_back(now[i] - last[i]);
        last = now;
        return change;
    }
    using ControlEffects = std::vector<std::pair<const char*, std::vector<float>>>;
    // The result has ten entries in a fixed order: "steers" and "turns" for each of three places,
    // "pinches", "walks" for each of two keys, and "goes there".
    ControlEffects TryControls() {
        ControlEffects seen;
        auto note = [&](const char* what) { seen.emplace_back(what, TakeChangesSinceLastCall()); };
        auto player = CoreEntry::gActorMgr()->MainPlayer;
        const engine::Vec3 start = player->GetPosition();
        // Ten frames let the movement run out before he is put back. The last call drops all
        // changes so far, so the next note holds only its own control. The camera is not turned
        // back.
        auto back = [&] {
            StepFrames(10);
            player->SetPosition(start.x, start.z);
            StepFrames(2);
            TakeChangesSinceLastCall();
        };
        const auto& device = engine::Shared<engine::Device>();
        const Vec2 screen(static_cast<float>(device.screenWidth), static_cast<float>(device.screenHeight));
        StepFrames(60);
        // The first call measures from zero or from an earlier run, so its result is thrown away.
        TakeChangesSinceLastCall();
        // He steers with the stick, also from the corner, where its picture lies beside the finger. Another finger
        // turns the camera meanwhile.
        for (const Vec2 at : {Vec2{0.15f, 0.3f}, Vec2{0.01f, 0.01f}, Vec2{0.3f, 0.45f}}) {
            const Vec2 place{at.x * screen.x, at.y * screen.y}, other{screen.x * 0.6f, screen.y * 0.6f};
            Drag(1, place, {60, 50});
            note("steers");
            // Finger 1 is still down, since Drag doesn't lift it, and has to hold the stick while
            // finger 2 turns the camera.
            EXPECT_TRUE(CoreEntry::gJoystickMgr()->IsTouch());
            const auto& change = seen.back().second;
            EXPECT_THAT(std::vector(change.begin(), change.begin() + 4), testing::Each(0)) << "the camera stays";
            Drag(2, other, {80, 0});
            note("turns");
            Touch(2, TouchPhase::Ended, other);
            Touch(1, TouchPhase::Ended, place);
            back();
        }
        const Vec2 middle = screen * 0.6f;
        Touch(1, TouchPhase::Began, middle);
        // Both fingers begin at the same point, so their distance grows from 0 to 90.
        Drag(2, middle, {90, 0});
        note("pinches");
        for (int finger : {1, 2}) Touch(finger, TouchPhase::Ended, middle);
        // The wheel gets no note of its own: back() drops what it changes.
        engine::Shared<engine::Input>().ReportWheel(0.5f);
        back();
        for (engine::Key key : {engine::Key::W, engine::Key::D}) {
            engine::Shared<engine::Input>().ReportKey(key, true);
            StepFrames(20);
            note("walks");
            engine::Shared<engine::Input>().ReportKey(key, false);
            back();
        }
        // A touch on the ground.
        Touch(1, TouchPhase::Began, middle);
        // The finger is lifted where it came down, without a move between, which makes this a tap
        // and not a drag.
        Touch(1, TouchPhase::Ended, middle);
        StepFrames(40);
        note("goes there");
        back();
        return seen;
    }

    SampleGame game;
    std::array<float, 6> last{};
};

TEST_F(FirstMap, ControlsRespondAsInLaterMaps) {
    // This is a copy, because the role's own place changes as soon as he walks or travels.
    const sample::Place home = game.role->place;
    const ControlEffects first = TryControls();
    // He leaves and comes back, so that the second run has the same surroundings but is no longer
    // in the first map.
    GoToMap({1003, {30, 50}, 0});
    GoToMap(home);
    const ControlEffects later = TryControls();
    // The loop reads both lists with one index, so the test must stop here if their lengths
    // differ.
    ASSERT_EQ(first.size(), later.size());
    for (size_t i = 0; i < first.size(); ++i) {
        // Keys may lead him a frame more or less: their panel may come before him or after.
        const float step = first[i].first == std::string("walks") ? 0.2f : 0.01f;
        EXPECT_STREQ(first[i].first, later[i].first);
        // Each of the six changes may differ by `step`: 0.2 for the keys, 0.01 for all other
        // controls.
        EXPECT_THAT(first[i].second, testing::Pointwise(testing::FloatNear(step), later[i].second)) << first[i].first;
    }
}

}  // namespace
