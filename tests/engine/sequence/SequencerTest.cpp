/*
 * Drives a Sequencer frame by frame and checks which events it calls, in what order and at what
 * time. Events are components on child objects of the sequence; most tests use one that writes
 * each call into a shared list, which TakeCalls reads and empties. Play starts the events that are
 * due at zero at once, each Step moves the time on, and at the end the events that have begun are
 * put back and the sequence reports that it is over. The last two tests use real events instead,
 * one that shows an object and one that moves a camera.
 */
#include "engine/sequence/Sequencer.h"

#include <gmock/gmock.h>

#include <functional>

#include "engine/math/Near.h"
#include "engine/object/Runtime.h"
#include "engine/render/Camera.h"
#include "engine/sequence/SequenceShot.h"

namespace engine {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

std::vector<std::string>& RecordedCalls() { return Shared<std::vector<std::string>>(); }
// Empties the list as it returns it, so each check sees the calls made since the one before.
std::vector<std::string> TakeCalls() { return std::exchange(RecordedCalls(), {}); }

// Marks each call by its form: "a!" when the event fires, "a" while it runs, "a." when its time is
// up and "-a" when it is put back.
class RecordingEvent : public SequenceEvent {
public:
    static void Describe(Type<RecordingEvent>& type) { type.Base<SequenceEvent>(); }

    std::function<void()> does, whenOver;

    // The call is noted before does runs, so an event that throws still leaves its mark.
    void OnFire() override {
        RecordedCalls().push_back(Owner().Name() + "!");
        if (does) does();
    }
    void OnProcess(float) override { RecordedCalls().push_back(Owner().Name()); }
    void OnEnd() override { RecordedCalls().push_back(Owner().Name() + "."); }
    void OnStop() override {
        RecordedCalls().push_back("-" + Owner().Name());
        // whenOver is emptied before it is called. It may start the sequence again, and a second
        // stop of this event would otherwise call it once more.
        if (whenOver) std::exchange(whenOver, nullptr)();
    }
};

class Sequences : public testing::Test {
protected:
    Sequences() {
        sequence = runtime.Create("film")->AddComponent<Sequencer>();
        sequence->finished = {Callback<void(Ref<Sequencer>)>([this](Ref<Sequencer> which) {
            EXPECT_EQ(which, sequence);
            RecordedCalls().push_back("over");
        })};
    }
    template <class T = RecordingEvent>
    T* Add(const std::string& name, float time, float duration = 0) {
        auto* object = runtime.Create(name);
        // Being below the sequence in the tree is what makes the event belong to it.
        object->GetTransform().SetParent(&sequence->GetTransform());
        auto* event = object->AddComponent<T>();
        event->time = time;
        event->duration = duration;
        return event;
    }

    Runtime runtime;
    Ref<Sequencer> sequence;
};

// In this test b lasts from 1 to 2.2, so it still runs at 2 and ends in the step to 3. The event a
// has no duration, yet runs once in the step after it fired. An event that throws does not keep
// the others from running.
TEST_F(Sequences, EventsRunAtTheirTime) {
    Add("b", 1, 1.2f);
    Add("a", 0)->Owner().SetActive(false);  // hidden events are called, too
    Add("broken", 1)->does = [] { throw std::runtime_error("broken"); };
    Add("gone", 2);
    // This event has a sequencer on its own object and so is not called by the outer one.
    Add("another's", 0)->Owner().AddComponent<Sequencer>();
    sequence->Play();
    EXPECT_THAT(TakeCalls(), ElementsAre("a!"));
    runtime.Step(0.5);
    EXPECT_THAT(TakeCalls(), ElementsAre("a", "a."));
    runtime.Step(0.5);
    EXPECT_THAT(TakeCalls(), ElementsAre("b!", "broken!"));
    // Destroyed before its time comes, so no call of it may appear at 2.
    runtime.DestroyNow(runtime.Find("gone"));
    runtime.Step(1);
    EXPECT_THAT(TakeCalls(), ElementsAre("b", "broken", "broken."));
    EXPECT_FLOAT_EQ(sequence->ElapsedSeconds(), 2);
    runtime.Step(1);
    EXPECT_THAT(TakeCalls(), ElementsAre("b", "b.", "-broken", "-b", "-a", "over"))
        << "what came last is put back first";
    EXPECT_FALSE(sequence->IsPlaying());
    runtime.Step(1);
    EXPECT_THAT(TakeCalls(), IsEmpty());
}

// A sequence without events ends in the next frame, also while the game stands still. However a sequence ends, "over"
// is told once, and only events that have begun are put back.
TEST_F(Sequences, EndIsReportedExactlyOnce) {
    runtime.SetTimeScale(0);
    runtime.Step(0.1);
    sequence->Play();
    EXPECT_THAT(TakeCalls(), IsEmpty());
    runtime.Step(0.1);
    EXPECT_THAT(TakeCalls(), ElementsAre("over"));

    // One second into the sequence the first event has begun and the second has not, so just
    // "-now" may follow.
    Add("now", 0, 100);
    Add("later", 50);
    // Destroying the object comes last, since the other ways need the sequence again.
    const std::function<void()> ends[] = {
        [&] { sequence->Stop(); },
        [&] { sequence->SetEnabled(false); },
        [&] { sequence->Owner().SetActive(false); },
        [&] { runtime.DestroyNow(&sequence->Owner()); },
    };
    for (const auto& end : ends) {
        // Undoes what the previous way of ending switched off.
        sequence->Owner().SetActive(true);
        sequence->SetEnabled(true);
        sequence->Play();
        runtime.Step(1);
        TakeCalls();
        end();
        EXPECT_THAT(TakeCalls(), ElementsAre("-now", "over"));
        runtime.Step(1);
        EXPECT_THAT(TakeCalls(), IsEmpty());
    }
}

TEST_F(Sequences, ReplayRestartsFromBeginning) {
    auto* event = Add("a", 0, 5);
    sequence->Play();
    runtime.Step(1);
    runtime.Step(1);
    TakeCalls();
    sequence->Play();
    // Starting a running sequence again puts its events back but does not report an end.
    EXPECT_THAT(TakeCalls(), ElementsAre("-a", "a!"));
    EXPECT_FLOAT_EQ(sequence->ElapsedSeconds(), 0);
    // An event may start the sequence again when that ends.
    event->whenOver = [this] { sequence->Play(); };
    sequence->Play();
    // Although the event calls Play from inside Play, it fires once.
    EXPECT_THAT(TakeCalls(), ElementsAre("-a", "a!"));
    // The earlier callback was used up, so it has to be set again.
    event->whenOver = [this] { sequence->Play(); };
    sequence->Stop();
    // When the restart happens inside Stop, the end is still reported before the event fires anew.
    EXPECT_THAT(TakeCalls(), ElementsAre("-a", "over", "a!"));
}

TEST_F(Sequences, ShowEventActivatesObjectDuringItsTime) {
    auto* line = Add<SequenceShow>("line", 1, 1);
    EXPECT_NE(line->MissingSettingText(), "") << "it would be there from the start";
    line->Owner().SetActive(false);
    EXPECT_EQ(line->MissingSettingText(), "");
    sequence->Play();
    std::string shows;
    for (int i = 0; i < 4; ++i) {
        // The object is shown from 1 to 2 seconds, and the steps end at 0.5, 1, 1.5 and 2, which
        // gives 0110.
        runtime.Step(0.5);
        shows += line->Owner().ActiveSelf() ? "1" : "0";
    }
    EXPECT_EQ(shows, "0110");
    sequence->Play();
    runtime.Step(1);
    EXPECT_TRUE(line->Owner().ActiveSelf());
    // Stopping halfway hides the object as well, without waiting for the event's time to run out.
    sequence->Stop();
    EXPECT_FALSE(line->Owner().ActiveSelf());
}

TEST_F(Sequences, ShotMovesCameraAlongPathAndHome) {
    auto* main = runtime.Create("main");
    main->SetTag("MainCamera");
    main->AddComponent<Camera>()->fieldOfView = 50;
    main->GetTransform().SetPosition({0, 9, -9});
    auto* eye = runtime.Create("eye");
    auto* camera = eye->AddComponent<Camera>();
    auto* shot = Add<SequenceShot>("shot", 0, 4);
    shot->GetTransform().SetPosition({100, 0, 0});
    shot->AffectedObject = eye;
    shot->easing = Easing::Linear;
    // The points are relative to the shot, which stands at x = 100, so the way starts at (100, 1,
    // 0). The point looked at is (110, 1, 0), which makes the camera face along x.
    shot->way = {{0, 1, 0}, {2, 1, 0}, {4, 1, 0}};
    shot->eyes = {{10, 1, 0}};
    shot->view = {30, 40};
    sequence->Play();
    EXPECT_THAT(eye->GetTransform().Position(), Near(Vec3{100, 1, 0}));
    EXPECT_THAT(eye->GetTransform().ForwardAxis(), Near(Vec3{1, 0, 0}));
    // Two of four seconds with linear easing is half of everything: x goes from 100 to 102 and the
    // view from 30 to 35.
    runtime.Step(2);
    EXPECT_THAT(eye->GetTransform().Position(), Near(Vec3{102, 1, 0}));
    EXPECT_FLOAT_EQ(camera->fieldOfView, 35);
    // Now the way ends where the main camera stands, with its field of view of 50 instead of the
    // shot's own 40.
    shot->goesHome = true;
    sequence->Play();
    for (int i = 0; i < 2; ++i) runtime.Step(2);
    EXPECT_THAT(eye->GetTransform().Position(), Near(Vec3{0, 9, -9})) << "no jump is left for the main camera";
    EXPECT_FLOAT_EQ(camera->fieldOfView, 50);
}

}  // namespace
}  // namespace engine
