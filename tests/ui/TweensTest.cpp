// Numbers, places and sizes that change over time, and parts of panels that move by themselves.
#include "PanelWorld.h"
#include "engine/tween/TweenAlpha.h"
#include "ui/CurveAnimations.h"
#include "ui/JumpingNumberTextComponent.h"
#include "ui/OnEnableTween.h"
#include "ui/TransformAnimation.h"
#include "ui/TweenAttr.h"
#include "ui/TweenFloat.h"
#include "ui/TweenPositionY.h"

namespace QEND {
namespace {

using engine::Vec3;
using testing::ElementsAre;
using testing::FloatNear;
using testing::IsEmpty;

// Moves time by hand, in frames of known length, and compares what tweens and animated parts show
// afterwards. Part and Make create the objects, Step runs one frame and Wait runs many short ones.
// Tweens hand their values to callbacks, which most tests collect in a list named reported, with a
// special number such as -1 or 0 for the end. Taking that list with std::exchange empties it, so
// the next check sees only newer values. RollingNumber adds a counter with ten digit texts to the
// same fixture.
class PanelTweens : public PanelWorld {
protected:
    void SetUp() override { Begin("panel 'UIMain' {}"); }

    engine::SceneObject* Part() {
        engine::SceneObject* part = runtime.Create("part", engine::TypeOf<engine::RectTransform>());
        part->AddComponent<engine::Image>();
        return part;
    }
    template <class T>
    T* Make() {
        return Part()->AddComponent<T>();
    }
    void Wait(double seconds) {
        // Splits the time into frames of at most 0.05 seconds, with a shorter last one if needed.
        // The limit of 1e-6 keeps the rounding error of repeated subtraction from adding one more,
        // nearly empty frame.
        for (double secondsLeft = seconds; secondsLeft > 1e-6; secondsLeft -= 0.05) Step(std::min(secondsLeft, 0.05));
    }
};

TEST_F(PanelTweens, NumbersReportValuesAndEnd) {
    std::vector<float> reported;
    auto report = [&](float value) { reported.push_back(value); };
    auto end = [&] { reported.push_back(-1); };
    // With equal ends or no duration there is nothing to run: the target and the end are reported
    // at once, and no object is created.
    EXPECT_EQ(TweenFloat::Begin(1, 5, 5, report, end), nullptr);
    EXPECT_EQ(TweenFloat::Begin(0, 5, 6, report, end), nullptr);
    EXPECT_THAT(std::exchange(reported, {}), ElementsAre(5, -1, 6, -1));

    engine::Ref<engine::SceneObject> ownObject = TweenFloat::Begin(1, 0, 10, report, end);
    // The frames of 0.3 seconds don't fit the duration of 1 second. The fourth one, at 1.2
    // seconds, reports 12, beyond the target, and the exact 10 follows before the end. The
    // remaining frames report nothing.
    for (int i = 0; i < 6; ++i) Step(0.3);
    constexpr float near = 1e-4f;
    EXPECT_THAT(std::exchange(reported, {}),
                ElementsAre(FloatNear(3, near), FloatNear(6, near), FloatNear(9, near), FloatNear(12, near), 10, -1));
    // The object was made for this tween alone and is destroyed with its end, which turns the
    // reference false.
    EXPECT_FALSE(ownObject);

    // The number runs on an object that stays. A callback that fails doesn't affect the other one.
    engine::Ref<engine::SceneObject> object = Part();
    // The value callback throws on purpose. The end callback must still come, and it is the only
    // thing that is reported below.
    engine::Ref<TweenFloat> down = TweenFloat::Begin(
        *object, 1, 10, 0, [](float) { throw std::runtime_error("no"); }, end, false);
    // Paused before its first frame, the tween must still stand at its start value of 10 after
    // twice its duration.
    down->PauseTweenFloat();
    Wait(2);
    EXPECT_EQ(down->m_CurrentValue(), 10);
    down->ContinueTweenFloat();
    Wait(1.1);
    EXPECT_THAT(std::exchange(reported, {}), ElementsAre(-1));
    EXPECT_FALSE(down);
    EXPECT_TRUE(object);

    int rounds = 0;
    engine::Ref<TweenFloat> again;
    // A named std::function lets the end callback call itself again. It starts the same tween from
    // within its own end, so that end must not remove a tween that has just been restarted.
    std::function<void()> restart = [&] {
        if (++rounds < 3)
            again->BeginTweenFloat(
                0.2f, 0, 1, nullptr, [&] { restart(); }, false);
    };
    again = TweenFloat::Begin(
        *object, 0.2f, 0, 1, nullptr, [&] { restart(); }, false);
    // Three runs of 0.2 seconds fit well into this second. The third end starts nothing, and only
    // then is the component removed.
    Wait(1);
    EXPECT_EQ(rounds, 3) << "its own end starts it anew";
    EXPECT_FALSE(again);

    // The numbers are duration, start and target. A duration of 0 reports the target 2 at once and
    // leaves the tween switched off.
    TweenAttr* tween = TweenAttr::Begin(*object, report, 0, 10, 2);
    EXPECT_FALSE(tween->Enabled());
    TweenAttr2::Begin(*object, report, 1, 0, 4);
    EXPECT_EQ(TweenAttr::Begin(*object, report, 0, 10, 3), tween) << "the same one again, and not the second kind";
    Step(0.5);
    Step(0.5);
    // The 3 comes from the second start of the first tween, again without delay. The other kind
    // runs from 0 to 4 in one second and gives 2 and 4 in the two frames.
    EXPECT_THAT(reported, ElementsAre(2, 3, 2, 4));
}

TEST_F(PanelTweens, ThrownObjectFliesInArc) {
    engine::SceneObject* stone = runtime.Create("stone");
    auto* flight = TweenPositionY::Begin(*stone, 0.6f, {10, 0, 0});
    Step(0.3);
    // Halfway through the time, the stone has covered half of the distance and is at height 5.
    EXPECT_LT(engine::Distance(stone->GetTransform().Position(), {5, 5, 0}), 1e-3f);
    Step(0.31);
    // The flight ends 1 above the height that was given as its target.
    EXPECT_LT(engine::Distance(stone->GetTransform().Position(), {10, 1, 0}), 1e-3f);
    EXPECT_FALSE(flight->Enabled());
    TweenPositionY::BeginOffset(*stone, 0, {0, 0, 5}, 0);
    // The offset is added to the present place, and without duration it applies at once.
    EXPECT_EQ(stone->GetTransform().Position(), Vec3(10, 1, 5));
}

TEST_F(PanelTweens, PartsAnimateInOnEveryShow) {
    auto* slides = Make<OnEnableTweenPosition>();
    auto* fades = Make<OnEnableTweenAlpha>();
    auto* grows = Make<OnEnableTweenScale>();
    for (int time = 0; time < 2; ++time) {
        // The second round meets the same start values although the first was broken off after 0.2
        // seconds. A part that took its half-finished state as its new goal or start would fail
        // here or after the loop.
        EXPECT_EQ(slides->GetTransform().LocalPosition(), Vec3(0, 400, 0));
        EXPECT_EQ(fades->m_widget->Alpha(), 0);
        EXPECT_NEAR(grows->GetTransform().LocalScale().x, 0.02, 1e-4);
        Wait(time == 0 ? 0.2 : 1);
        EXPECT_LT(slides->GetTransform().LocalPosition().y, 400);
        for (engine::Component* part : std::initializer_list<engine::Component*>{slides, fades, grows}) {
            // In the first round this hides the parts and the next line shows them again, which
            // restarts their animations. In the second round they are active already, and nothing
            // changes.
            part->Owner().SetActive(time == 1);
            if (time == 0) part->Owner().SetActive(true);
        }
    }
    EXPECT_EQ(slides->GetTransform().LocalPosition(), Vec3());
    EXPECT_FLOAT_EQ(fades->m_widget->Alpha(), 0.88f);
    EXPECT_NEAR(grows->GetTransform().LocalScale().x, 1, 0.01);

    for (OnEnableTween* part : std::initializer_list<OnEnableTween*>{slides, fades, grows})
        part->PlayLeaveAnimation(0.1f);
    // A part that is leaving stops taking hits at once, before it has faded.
    EXPECT_FALSE(fades->m_widget->takesHits);
    Wait(0.2);
    EXPECT_EQ(slides->GetTransform().LocalPosition(), Vec3(0, 400, 0));
    EXPECT_EQ(fades->m_widget->Alpha(), 0);
    EXPECT_NEAR(grows->GetTransform().LocalScale().x, 0.02, 1e-4);
    EXPECT_THAT(Problems(), IsEmpty());
}

TEST_F(PanelTweens, AnimatedPartsFollowTheirAnchorEdge) {
    auto& view = engine::RectTransform::GetOrConvert(*Part());
    std::vector<engine::RectTransform*> parts;
    for (int i = 0; i < 2; ++i) {
        auto& part = engine::RectTransform::GetOrConvert(*Part());
        part.SetParent(&view, false);
        // Both anchors are at the right edge, so a new width of the parent moves the part while
        // its anchored position stays the same. An animation that returned to a remembered local
        // position would put it in the wrong place.
        part.SetAnchors({1, 0}, {1, 0});
        part.SetAnchoredPosition({-20, 30});
        parts.push_back(&part);
    }
    parts[0]->Owner().AddComponent<OnEnableTweenPosition>();
    // A curve that is constantly 0 makes the mark hop without moving, so its position can be
    // compared exactly.
    parts[1]->Owner().AddComponent<JumpMark>()->JumpCurve = CurveUtil::CreateConstantCurve(0);
    Wait(1);
    for (float width : {400.0f, 300.0f}) {
        view.SetSize({width, 200});
        // Hiding and showing plays the entrance again at the new width.
        parts[0]->Owner().SetActive(false);
        parts[0]->Owner().SetActive(true);
        Wait(1);
        for (const auto* part : parts) EXPECT_EQ(part->AnchoredPosition(), (engine::Vec2{-20, 30}));
    }
}

TEST_F(PanelTweens, GrowingBarReportsEveryFullRound) {
    auto* bar = Make<GrowAnimation>();
    std::vector<int32_t> reported;
    auto report = [&](int32_t count) { reported.push_back(count); };
    bar->SetProgress(0.2f);
    // The bar runs from 0.2 to full, then once from empty to full, and then up to 0.5, which makes
    // two full rounds.
    bar->ShowGrowAnimation(0.5f, 2, report);
    Wait(0.25);
    // 0.6 is halfway between 0.2 and full.
    EXPECT_NEAR(bar->ShowImage->FillAmount(), 0.6, 0.01);
    Wait(1.65);
    // One long frame ends the animation, to show that the bar stops at its target and doesn't
    // overshoot.
    Step(0.3);
    // 1 and 2 count the full rounds, and 0 tells that the animation is over.
    EXPECT_THAT(std::exchange(reported, {}), ElementsAre(1, 2, 0));
    EXPECT_FLOAT_EQ(bar->ShowImage->FillAmount(), 0.5f) << "however long its last frame";

    // A lower value is shown at once.
    bar->ShowGrowAnimation(0.3f, 0, report);
    Step(0.01);
    EXPECT_FLOAT_EQ(bar->ShowImage->FillAmount(), 0.3f);
    Wait(1.1);
    EXPECT_THAT(reported, ElementsAre(0));
}

TEST_F(PanelTweens, FirstAnimationStartsAtCurrentPosition) {
    engine::SceneObject* part = Part();
    part->GetTransform().SetLocalPosition({120, 40, 0});
    part->SetActive(false);
    // Stop and Play are both called before the object was ever active. Neither may fall back on a
    // start position of zero that was never taken from the part.
    part->AddComponent<JumpMark>()->Stop(true);
    part->AddComponent<TransformAnimation>()->Play();
    part->SetActive(true);
    for (int frame = 0; frame < 10; ++frame) Step(0.1);
    EXPECT_EQ(part->GetTransform().LocalPosition(), Vec3(120, 40, 0));

    part = Part();
    part->SetActive(false);
    auto* move = part->AddComponent<TransformAnimation>();
    // The part is still at its first place when it is stopped and is moved only afterwards. Play
    // has to begin from the new place, not from one remembered at Stop.
    move->Stop();
    part->GetTransform().SetLocalPosition({120, 40, 0});
    part->SetActive(true);
    move->Play();
    EXPECT_EQ(part->GetTransform().LocalPosition(), Vec3(120, 40, 0)) << "put there after it was stopped";
}

TEST_F(PanelTweens, MarksHopEffectsRestartAndPartsGrow) {
    auto* mark = Make<JumpMark>();
    auto* loop = Make<LongLoop>();
    auto* pop = Make<ScaleAni>();
    engine::SceneObject* effect = Part();
    loop->Obj = effect;
    loop->LoopTime = 1;
    // Only x has a curve, so y and z keep their scale of 1, and x ends at the value of the last
    // key.
    pop->CurveX = engine::New<engine::Curve>(std::vector<engine::CurveKey>{{0, 0}, {0.2f, 2}});
    pop->Play();
    int hidden = 0;
    // 45 frames of 0.05 seconds make 2.25 seconds. With a loop time of 1, the effect restarts
    // twice and is hidden for one frame each time.
    for (int frame = 0; frame < 45; ++frame) {
        Step(0.05);
        hidden += !effect->ActiveSelf();
        // Six steps are done at frame 5 and eighteen at frame 17, which is 0.3 and 0.9 seconds. A
        // hop thus lasts 0.6 seconds, with its top in the middle.
        if (frame == 5 || frame == 17) {
            EXPECT_NEAR(mark->GetTransform().LocalPosition().y, 5, 0.01) << "at the top of each hop";
        }
    }
    EXPECT_EQ(hidden, 2);
    EXPECT_EQ(pop->GetTransform().LocalScale(), Vec3(2, 1, 1));
    EXPECT_FALSE(pop->Enabled());
    mark->Stop(true);
    EXPECT_EQ(mark->GetTransform().LocalPosition().y, 0);

    // Drops older messages before the index that is out of range is tried.
    log.Take();
    Make<SpriteSwith>()->SetSpriteByIndex(-1);
    EXPECT_THAT(log.Take(), testing::Contains(testing::HasSubstr("图片索引越界:-1")));
}

class RollingNumber : public PanelTweens {
protected:
    void SetUp() override {
        PanelTweens::SetUp();
        engine::SceneObject* object = Part();
        // The object stays inactive until both lists are filled, so the component doesn't start
        // with missing digits.
        object->SetActive(false);
        number = object->AddComponent<JumpingNumberTextComponent>();
        for (int i = 0; i < 10; ++i) {
            // Even turns give the five digits that are shown, odd ones the five spare digits that
            // take their place while rolling.
            auto& texts = i % 2 ? number->_unactiveNumbers : number->_numbers;
            texts.push_back(
                runtime.Create("digit", engine::TypeOf<engine::RectTransform>())->AddComponent<engine::Text>());
        }
        object->SetActive(true);
        number->OnComplete = [this] { ++completedCount; };
    }
    // Returns the digits that are shown, the highest place first.
    std::string Shown() const {
        std::string shown;
        // The list begins with the lowest place, so each digit is put in front of those before it.
        for (const auto& digit : number->_numbers) shown.insert(0, digit->GetText());
        return shown;
    }

    JumpingNumberTextComponent* number = nullptr;
    int completedCount = 0;
};

TEST_F(RollingNumber, RollsToItsTarget) {
    number->SetNumber(42, false);
    EXPECT_EQ(Shown(), "00042");
    number->Change(0, 100);
    EXPECT_EQ(Shown(), "00004") << "a thirtieth of the way, rounded up";
    Step(0.02);
    EXPECT_GT(number->_unactiveNumbers[0]->Rectangle().AnchoredPosition().y, 1) << "the old digit leaves upwards";
    Step(0.04);
    Step(0.05);
    // Three steps of 4 have been made by now, the first of them within Change itself.
    EXPECT_EQ(Shown(), "00012");
    // With another target, the number goes on from its present value.
    number->Change(100, 200);
    // The roll starts at the shown 12 and not at the given 100: 188 / 30 is 6.3, rounded up to 7,
    // and 12 + 7 is 19.
    EXPECT_EQ(Shown(), "00019");
    Wait(2);
    EXPECT_EQ(Shown(), "00200");
    // The roll to 100 was replaced before its end, so only the one to 200 counts as completed.
    EXPECT_EQ(completedCount, 1);
    number->AnimateTo(190);
    Wait(0.1);
    // Downwards, a thirtieth of 10 is less than 1, so each step takes off a whole 1: 199, 198,
    // 197.
    EXPECT_EQ(Shown(), "00197");
    // A hidden number gets its last value at once.
    number->Owner().SetActive(false);
    EXPECT_EQ(Shown(), "00190");
    number->Change(190, 70);
    EXPECT_EQ(Shown(), "00070");
    // Jumping to the last value while hidden counts as completing too, once for 190 and once for
    // 70.
    EXPECT_EQ(completedCount, 3);
    EXPECT_THAT(Problems(), IsEmpty());
}

TEST_F(PanelTweens, ScriptsCanStartTweens) {
    // The same Begin takes an object first or goes without one, and then returns the object it
    // made. A nil callback is allowed. With a duration of 0, TweenAttr calls back before Begin
    // returns, so last is 7 right away.
    LuaMgr::Instance()->DoString(R"(
        local QEND, engine = Native.QEND, Native.engine
        local last
        QEND.TweenFloat.Begin(0.5, 0, 1, function(value) last = value end)
        local part = QEND.TweenFloat.Begin(5, 0, 1, nil)
        part.name = "part"
        QEND.TweenFloat.Begin(part, 0.5, 0, 1, function() end, function() table.insert(heard, "end") end, false)
        QEND.TweenAttr.Begin(part, function(value) last = value end, 0, 1, 7)
        assert(last == 7)
        local way = QEND.TweenPositionY.Begin(part, 1, {x = 1, y = 0, z = 0})
        way.Height = 2
        assert(way.Height == 2 and way.value.x == 0)
        local curve = QEND.CurveUtil.CreateDialogIn(2)
        QEND.CurveUtil.scaleCurve(curve, 1)
        assert(curve.keys[4].time == 1 and QEND.CurveUtil.CreateAlphaIn(1).keys[2].value > 0.7)
    )");
    // Long enough for the tweens of half a second, while the one of 5 seconds on the same part
    // still runs.
    Wait(0.7);
    EXPECT_THAT(Heard(), ElementsAre("end"));
    EXPECT_THAT(Problems(), IsEmpty());
}

}  // namespace
}  // namespace QEND
