// The UI does the same in a second at every frame rate.
#include <gmock/gmock.h>

#include "core/CoreEntry.h"
#include "engine/object/Runtime.h"
#include "engine/ui/ScrollView.h"
#include "res/LoadModule.h"
#include "types.h"
#include "ui/ButtonParts.h"
#include "ui/CurveAnimations.h"
#include "ui/JumpingNumberTextComponent.h"
#include "ui/LScrollView.h"
#include "ui/ShownModel.h"
#include "ui/SpriteAnimation.h"
#include "ui/TransformAnimation.h"

namespace QEND {
namespace {

using engine::RectTransform;
using engine::Vec2;

// A game that runs at one frame rate.
struct Game {
    // The members are built before this body runs, so the root object gets its LoadModule while
    // the runtime of this game exists.
    explicit Game(double rate) : rate(rate) { CoreEntry::CoreRootObj()->GetOrAddComponent<LoadModule>(); }

    void Run(
        double seconds, const std::function<void()>& eachFrame = [] {}) {
        // Rounding keeps the number of frames right where the product isn't exact: half a second
        // is 5 frames at rate 10 and 72 at rate 144. eachFrame runs before the step, so the step
        // already works with its input.
        for (auto frames = std::lround(seconds * rate); frames > 0; --frames) {
            eachFrame();
            runtime.Step(1 / rate);
        }
    }
    template <class T>
    T& Make(Vec2 size = {100, 100}, engine::Transform* above = nullptr, const char* name = "part") {
        RectTransform& rect = RectTransform::GetOrConvert(*runtime.Create(name));
        if (above) rect.SetParent(above, false);
        rect.SetSize(size);
        return *rect.Owner().AddComponent<T>();
    }
    // Pulls the list up by 300 in half a second, and lets go.
    void Fling(auto& list) {
        engine::PointerEvent finger;
        list.OnBeginDrag(finger);
        Run(0.5, [&] {
            // The movement per frame shrinks as the rate grows, so the finger covers the same way:
            // 5 times 60 at rate 10, and 30 times 10 at rate 60.
            finger.position.y += static_cast<float>(600 / rate);
            list.OnDrag(finger);
        });
        list.OnEndDrag(finger);
    }

    engine::Runtime runtime;
    double rate;
};

struct Measure {
    const char* what;
    double tolerance;  // mostly the change within one frame at the lowest rate
    std::function<double(Game& game)> take;
};

// Returns the seconds until a flung list is at rest. `distanceLeft` is the way to its end that is left when the finger
// lifts.
double RestsAfter(Game& game, float distanceLeft) {
    auto& view = game.Make<engine::Image>();
    // The container is made, with its own name, before the list component is added, so that the
    // list finds it when it starts.
    game.Make<engine::Image>({100, 9000}, &view.GetTransform(), "container");
    auto& list = *view.Owner().AddComponent<Lui::LScrollView>();
    list.direction = Lui::ScrollDirection::VERTICAL;
    list.inertanceEnable = true;
    // The fling itself uses up 300. With 5000 left the list has room to run out, while with 10
    // left it shoots past its end and has to come back.
    list.setContentOffset({0, -300 - distanceLeft});
    game.Fling(list);
    double restTime = 0;
    const double start = game.runtime.Time().time;
    float lastOffset = 0;
    game.Run(8, [&] {
        if (std::exchange(lastOffset, list.getContentOffset().y) != lastOffset)
            restTime = game.runtime.Time().time - start;
    });
    return restTime;
}

TEST(FrameRates, WidgetsBehaveAlikeAtEveryRate) {
    const Measure measures[] = {
        {"a list runs on", 0.1, [](Game& game) { return RestsAfter(game, 5000); }},
        {"a list comes back from its end", 0.1, [](Game& game) { return RestsAfter(game, 10); }},
        {"how far it goes", 1,
         [](Game& game) {
             auto& view = game.Make<engine::ScrollView>();
             view.content = &game.Make<engine::Image>({100, 9000}, &view.GetTransform()).Rectangle();
             view.horizontal = false;
             // Starting in the middle of the 9000 high content keeps both ends far away, so only
             // the slowing down is measured, not the stop at an end.
             view.SetPosition({0, 0.5f});
             game.Fling(view);
             // Taken after the finger has lifted, so the 300 of the pull itself don't count.
             const float from = view.content->AnchoredPosition().y;
             game.Run(5);
             return static_cast<double>(view.content->AnchoredPosition().y - from);
         }},
        {"a role is turned", 0.1,
         [](Game& game) {
             engine::PointerEvent finger;
             // As in Fling, the frames of the half second add up to 300 at every rate. The sum of
             // the angles must then be the same, too.
             finger.movement.x = static_cast<float>(600 / game.rate);
             float turn = 0;
             game.Run(0.5, [&] { turn += ShownModel::DragAngle(&finger, 6); });
             return static_cast<double>(turn);
         }},
        {"a button is held", 0.5,
         [](Game& game) {
             auto& button = game.Make<OnButtonPressed>();
             int calls = 0;
             // A frame at rate 10 lasts 0.1 s, twice this delay, so the calls can't simply follow
             // the frames. The counts are whole numbers, and a tolerance of 0.5 allows not one
             // call more or less.
             button.delay = 0.05f;
             button.action = [&] { ++calls; };
             engine::PointerEvent finger;
             button.OnPointerDown(finger);
             game.Run(3);
             return static_cast<double>(calls);
         }},
        {"pictures change", 1,
         [](Game& game) {
             auto& pictures = game.Make<SpriteAnimation>();
             auto& shown = *pictures.Owner().AddComponent<engine::Image>();
             pictures.AutoNativeSize = false;
             pictures.Loop = true;
             pictures.FrameGap = 0.04f;
             // Every sprite is an object of its own, so its place in the list tells how far the
             // animation has come. A gap of 0.04 s makes 25 pictures a second, or about 100 in
             // four seconds, so 1000 are enough to never start over.
             for (int i = 0; i < 1000; ++i) pictures.Frames.push_back(engine::New<engine::Sprite>());
             pictures.Play();
             game.Run(4);
             return static_cast<double>(std::ranges::find(pictures.Frames, shown.GetSprite()) -
                                        pictures.Frames.begin()) /
                    4;
         }},
        {"a bar runs full", 0.11,
         [](Game& game) {
             auto& bar = *game.Make<engine::Image>().Owner().AddComponent<GrowAnimation>();
             double end = 0;
             // The end is the time of the call with count 0. Other calls leave it as it is.
             bar.ShowGrowAnimation(0.5f, 5, [&](int32_t count) { end = count == 0 ? game.runtime.Time().time : end; });
             game.Run(8);
             return end;
         }},
        {"a number rolls", 0.11,
         [](Game& game) {
             auto& text = game.Make<engine::Text>();
             // The object is switched off while the component gets its lists, and on again once
             // they are filled, so that it doesn't start with empty ones.
             text.Owner().SetActive(false);
             auto& number = *text.Owner().AddComponent<JumpingNumberTextComponent>();
             number._numbers.push_back(&text);
             number._unactiveNumbers.push_back(&game.Make<engine::Text>());
             text.Owner().SetActive(true);
             double end = 0;
             number.OnComplete = [&] { end = game.runtime.Time().time; };
             number.AnimateTo(90);
             game.Run(8);
             return end;
         }},
    };
    for (const Measure& measure : measures) {
        Game referenceGame(60);
        const double expected = measure.take(referenceGame);
        // Guards against measures that do nothing: a callback that never comes would give 0 at
        // every rate, and all the comparisons below would hold.
        EXPECT_GT(std::abs(expected), measure.tolerance) << measure.what;
        for (double rate : {10, 30, 144}) {
            Game game(rate);
            EXPECT_NEAR(measure.take(game), expected, measure.tolerance) << measure.what << " at " << rate;
        }
    }
}

}  // namespace
}  // namespace QEND
