/*
 * Turns each kind of change into a getter and a setter, which Value wraps into a tween, and drives
 * all running tweens from one list. Start begins a tween and lists it if it still runs; Step then
 * advances the list once per frame and removes the tweens that have ended. Cancelling only marks a
 * tween, and the list is cleaned up in the next Step. The closures hold references to objects and
 * components that may be destroyed before the tween ends, which Tween treats as the end of the
 * tween.
 */
#include "engine/tween/Tweens.h"

#include <algorithm>

#include "engine/object/Runtime.h"
#include "engine/render/Renderer.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Graphic.h"

namespace engine {
namespace {

// The colour of an object is that of its graphic, else that of its renderer's own material. If an object has neither,
// its tween runs all the same, for callers that wait for the end.
struct Tint {
    explicit Tint(SceneObject& object) : graphic(object.GetComponent<Graphic>()) {
        // The renderer is only asked for when there is no graphic, so at most one of the two
        // members is set.
        if (Renderer* renderer = graphic ? nullptr : object.GetComponent<Renderer>())
            material = renderer->OwnMaterial();
    }
    // With neither a material nor a graphic this returns a default colour, and Set does nothing.
    Color Get() const {
        if (material) return material->MainColor();
        return graphic.Stored() ? graphic->GetColor() : Color();
    }
    void Set(const Color& color) const {
        if (material)
            material->SetMainColor(color);
        else if (graphic.Stored())
            graphic->SetColor(color);
    }

    Ref<Graphic> graphic;
    Ptr<Material> material;
};

// An object's transform may be replaced by one for the UI, so it is asked for each time.
template <class Get, class Set, class T>
Ptr<Tween> TweenTransform(SceneObject& object, Get get, Set set, const T& to, float seconds) {
    // The closures outlive this call and perhaps the object, so they capture a Ref by value and
    // not the C++ reference.
    Ref<SceneObject> target = &object;
    return Tweens::Value(
        object, [=]() -> T { return std::invoke(get, target->GetTransform()); },
        [=](const T& now) { std::invoke(set, target->GetTransform(), now); }, to, seconds);
}

// Changes only x; the other coordinates stay as they are at each step.
template <class Get, class Set>
Ptr<Tween> TweenX(SceneObject& object, Get get, Set set, float to, float seconds) {
    auto getX = [=](const Transform& transform) { return std::invoke(get, transform).x; };
    auto setX = [=](Transform& transform, float x) {
        // Reads the whole position again at each step. If other code moves y from 0 to 5 while x
        // is tweened, y stays 5.
        Vec3 position = std::invoke(get, transform);
        position.x = x;
        std::invoke(set, transform, position);
    };
    return TweenTransform(object, getX, setX, to, seconds);
}

}  // namespace

void Tweens::Describe(Type<Tweens>& type) {
    type.Statics<&Tweens::Position, &Tweens::PositionX, &Tweens::LocalPosition, &Tweens::LocalPositionX, &Tweens::Scale,
                 &Tweens::Rotation, &Tweens::AnchoredPosition, &Tweens::Alpha, &Tweens::Color, &Tweens::Number,
                 &Tweens::InSequence, &Tweens::Running, &Tweens::Cancel, &Tweens::CancelBelow>();
}

Tweens::Tweens() {
    // The runtime keeps `this`, so the object must stay at its address for as long as the phase is
    // run.
    Runtime::Current().OnPhase(Phase::Simulation, 10, [this] { Step(); });
}

Ptr<Tween> Tweens::Position(SceneObject& object, const Vec3& to, float seconds) {
    return TweenTransform(object, &Transform::Position, &Transform::SetPosition, to, seconds);
}

Ptr<Tween> Tweens::PositionX(SceneObject& object, float to, float seconds) {
    return TweenX(object, &Transform::Position, &Transform::SetPosition, to, seconds);
}

Ptr<Tween> Tweens::LocalPosition(SceneObject& object, const Vec3& to, float seconds) {
    return TweenTransform(object, &Transform::LocalPosition, &Transform::SetLocalPosition, to, seconds);
}

Ptr<Tween> Tweens::LocalPositionX(SceneObject& object, float to, float seconds) {
    return TweenX(object, &Transform::LocalPosition, &Transform::SetLocalPosition, to, seconds);
}

Ptr<Tween> Tweens::Scale(SceneObject& object, const Vec3& to, float seconds) {
    return TweenTransform(object, &Transform::LocalScale, &Transform::SetLocalScale, to, seconds);
}

Ptr<Tween> Tweens::Rotation(SceneObject& object, const Vec3& localDegrees, float seconds) {
    // The angles are made into one rotation here, so the tween turns directly to it and not angle
    // by angle. A target of 370 degrees therefore gives no extra full turn, but ends where 10
    // degrees would.
    return TweenTransform(object, &Transform::LocalRotation, &Transform::SetLocalRotation, FromEuler(localDegrees),
                          seconds);
}

Ptr<Tween> Tweens::AnchoredPosition(SceneObject& object, Vec2 to, float seconds) {
    Ref<SceneObject> target = &object;
    return Value(
        object, [=] { return RectTransform::GetOrConvert(*target).AnchoredPosition(); },
        [=](Vec2 now) { RectTransform::GetOrConvert(*target).SetAnchoredPosition(now); }, to, seconds);
}

Ptr<Tween> Tweens::Alpha(SceneObject& object, float to, float seconds) {
    // Which component is faded is settled here, once. A canvas group added while the tween runs
    // isn't taken into account.
    if (Ref<CanvasGroup> group = object.GetComponent<CanvasGroup>())
        return Value(
            object, [=] { return group->alpha; }, [=](float now) { group->alpha = now; }, to, seconds);
    Tint tint(object);
    auto set = [=](float now) {
        // Takes the present colour at each step and replaces only its alpha, so changes that other
        // code makes to the red, green and blue during the fade are kept.
        engine::Color color = tint.Get();
        color.a = now;
        tint.Set(color);
    };
    return Value(
        object, [=] { return tint.Get().a; }, set, to, seconds);
}

Ptr<Tween> Tweens::Color(SceneObject& object, const engine::Color& to, float seconds) {
    Tint tint(object);
    return Value(
        object, [=] { return tint.Get(); }, [=](const engine::Color& now) { tint.Set(now); }, to, seconds);
}

Ptr<Tween> Tweens::Number(SceneObject& object, Callback<float()> get, Callback<void(float)> set, float to,
                          float seconds) {
    return Value(object, std::move(get), std::move(set), to, seconds);
}

// Settings that the caller chains to the result, such as Delay or Ease, come after Begin but
// before the first Step, so they apply to the whole tween. With 0 seconds the value has already
// been set by then, and they no longer matter.
Ptr<Tween> Tweens::Start(SceneObject& object, float seconds, Tween::Setter set) {
    auto tween = New<Tween>(object, seconds, std::move(set));
    tween->Begin();
    if (tween->Running())
        Shared<Tweens>().running_.push_back(tween);
    else
        tween->ReleaseCallbacks();
    return tween;
}

// Each running tween carries the remaining steps with it. With steps A, B and C, A is called now
// and its tween keeps B and C; when that tween finishes, this function is called again with those
// two. A step that returns null or a tween that has already ended is passed over at once, so the
// loop goes on to the next.
void Tweens::InSequence(std::vector<Callback<Ptr<Tween>()>> steps) {
    while (!steps.empty()) {
        Ptr<Tween> tween = steps.front()();
        steps.erase(steps.begin());
        if (!tween || !tween->Running()) continue;
        // Set after the step has returned its tween. Cancel clears it again, which is how
        // cancelling the current tween drops the steps that remain.
        tween->startNext_ = [steps] { InSequence(steps); };
        return;
    }
}

bool Tweens::Running(const SceneObject& object) {
    const auto& running = Shared<Tweens>().running_;
    // The list may still hold tweens that ended after the last Step, so being listed isn't enough.
    return std::ranges::any_of(running,
                               [&](const auto& tween) { return tween->Running() && tween->object_ == &object; });
}

void Tweens::Cancel(const SceneObject& object) {
    for (const auto& tween : Shared<Tweens>().running_) {
        // Nothing is erased here, so a tween's callback may call this while Step goes through the
        // list.
        if (tween->object_ == &object) tween->Cancel();
    }
}

void Tweens::CancelBelow(const SceneObject& object) {
    for (const auto& tween : Shared<Tweens>().running_) {
        SceneObject* target = tween->object_.Get();
        // A target that is already destroyed gives null and is skipped; its tween ends by itself
        // in its next Step.
        if (target && (target == &object || target->GetTransform().IsBelow(object.GetTransform()))) tween->Cancel();
    }
}

void Tweens::Step() {
    // Callbacks may start further tweens, whose first step is in the next frame.
    for (size_t i = 0, count = running_.size(); i < count; ++i) {
        // Goes by index and holds its own Ptr, because a callback that starts a tween appends to
        // the list and may move its storage.
        Ptr<Tween> tween = running_[i];
        if (tween->Running()) tween->Step();
    }
    // A separate pass, since by now the callbacks called above have returned and may be destroyed.
    // It also covers tweens that were finished or cancelled between two frames. Releasing can run
    // destructors of captured objects, and these could start tweens too, hence the index and the
    // size read anew each time.
    for (size_t i = 0; i < running_.size(); ++i) {
        Ptr<Tween> tween = running_[i];
        if (!tween->Running()) tween->ReleaseCallbacks();
    }
    std::erase_if(running_, [](const auto& tween) { return !tween->Running(); });
}

}  // namespace engine
