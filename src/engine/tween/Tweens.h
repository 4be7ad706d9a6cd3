// Starts tweens, and updates them in each frame. Each tween goes from the value at its first step to `to`, within so
// many seconds; with 0 or less, the value is set at once.
#pragma once

#include <optional>
#include <vector>

#include "engine/math/Rotation.h"
#include "engine/tween/Tween.h"

namespace engine {

class Tweens {
public:
    static void Describe(Type<Tweens>& type);
    Tweens();

    static Ptr<Tween> Position(SceneObject& object, const Vec3& to, float seconds);
    static Ptr<Tween> PositionX(SceneObject& object, float to, float seconds);
    static Ptr<Tween> LocalPosition(SceneObject& object, const Vec3& to, float seconds);
    static Ptr<Tween> LocalPositionX(SceneObject& object, float to, float seconds);
    static Ptr<Tween> Scale(SceneObject& object, const Vec3& to, float seconds);
    // Turns the object to these angles relative to its parent, in degrees, the short way round.
    static Ptr<Tween> Rotation(SceneObject& object, const Vec3& localDegrees, float seconds);
    static Ptr<Tween> AnchoredPosition(SceneObject& object, Vec2 to, float seconds);
    // Fades the object's canvas group, else its graphic, else the own material of its renderer.
    static Ptr<Tween> Alpha(SceneObject& object, float to, float seconds);
    static Ptr<Tween> Color(SceneObject& object, const engine::Color& to, float seconds);

    // Changes any number: `get` returns its present value, `set` sets it. Ends with the object.
    static Ptr<Tween> Number(SceneObject& object, Callback<float()> get, Callback<void(float)> set, float to,
                             float seconds);
    // Changes any value that can be added and scaled, or a rotation.
    template <class Get, class Set, class T>
    static Ptr<Tween> Value(SceneObject& object, Get get, Set set, const T& to, float seconds) {
        return Start(object, seconds, [get, set, to, from = std::optional<T>()](float share) mutable {
            if (!from) from = get();
            if constexpr (std::same_as<T, Quat>)
                set(Slerp(*from, to, share));
            else
                set(*from + (to - *from) * share);  // curves may lead beyond the target
        });
    }

    // Runs tweens one after another: each step returns the next tween, and is called when the one before has reached
    // its target. Cancelling a tween ends the sequence.
    static void InSequence(std::vector<Callback<Ptr<Tween>()>> steps);

    static bool Running(const SceneObject& object);
    // Stops the tweens of an object without calling their end callbacks.
    static void Cancel(const SceneObject& object);
    // Like Cancel, but also stops the tweens of all objects below this one.
    static void CancelBelow(const SceneObject& object);

private:
    static Ptr<Tween> Start(SceneObject& object, float seconds, Tween::Setter set);
    void Step();

    std::vector<Ptr<Tween>> running_;
};

}  // namespace engine
