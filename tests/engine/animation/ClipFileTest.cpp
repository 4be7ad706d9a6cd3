// Clips and animator states from content files.
#include <gmock/gmock.h>

#include "engine/animation/Animator.h"
#include "engine/animation/Hearing.h"
#include "engine/math/Near.h"
#include "engine/scene/ContentFiles.h"

namespace engine {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

class ClipFiles : public AnimationTest {
protected:
    ContentFiles files;
};

TEST_F(ClipFiles, AnimatorPlaysClipFromFile) {
    // The events stand out of order on purpose: the bell at 0.5 must still be heard before the 7
    // at 1.5.
    files["Open.clip"] = R"({"length": 2, "wrap": "Clamp", "tracks": [
        {"path": "Door", "rotation": [[0, 0, 350, 0], [2, 0, 90, 0]], "scale": [[0, 2, 2, 2]]},
        {"component": "Hearing", "field": "level", "curve": [[0, 0, 1], [2, 2, 1]]}],
        "events": [{"time": 1.5, "method": "Hear", "argument": 7}, {"time": 0.5, "method": "Bell"}]})";
    // Speed 2 makes each step of 0.5 one second of the clip, so the checks fall at its middle and
    // at its end.
    files["Door.animator"] = R"({"default": "Open", "states": [
        {"name": "Closed"}, {"name": "Open", "clip": "Open.clip", "speed": 2}]})";
    files["Gate.template"] = R"({"components": [{"class": "Hearing"}, {"class": "Animator", "states": "Door.animator"}],
        "children": [{"name": "Door"}]})";
    auto gate = files.Read<Template>("Gate.template");
    // This must be an ASSERT, as the test can't go on to use the template after a failed read.
    ASSERT_THAT(files.TakeProblems(), IsEmpty());
    SceneObject* copy = runtime.Copy(gate->Root());
    runtime.Step(0.5);
    Transform* door = copy->GetTransform().FindChild("Door");
    // The short way from 350 to 90 is 100 degrees through 0. Half of it leads to 350 + 50 = 400,
    // which is 40; the long way would give 220.
    EXPECT_THAT(door->LocalAngles(), Near({0, 40, 0}, 0.01f)) << "the short way round";
    EXPECT_EQ(door->LocalScale(), (Vec3{2, 2, 2}));
    EXPECT_EQ(copy->GetComponent<Hearing>()->level, 1);
    runtime.Step(0.5);
    EXPECT_THAT(copy->GetComponent<Hearing>()->heard, ElementsAre(-1, 7));
}

TEST_F(ClipFiles, BrokenFileReportsItsLine) {
    // Both keys have time 1, so equal times are refused too. The second key, which breaks the
    // order, is on the third line of the text.
    files["Bad.clip"] = R"({"length": 2, "tracks": [
        {"position": [[1, 0, 0, 0],
                      [1, 0, 0, 0]]}]})";
    EXPECT_FALSE(files.Read("Bad.clip"));
    EXPECT_THAT(files.TakeProblems(), ElementsAre(HasSubstr("line 3: the keys are not in order of time")));
}

}  // namespace
}  // namespace engine
