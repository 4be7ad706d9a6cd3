// Starts tweens and moves them on in each frame. All go from the value at their first step to the one given, within so
// many seconds; 0 or less sets it at once.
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
    // Relative to the parent, the short way; in degrees.
    static Ptr<Tween> Rotation(SceneObject& object, const Vec3& to, float seconds);
    static Ptr<Tween> AnchoredPosition(SceneObject& object, Vec2 to, float seconds);
    // Of the object's canvas group, else of its graphic, else of its renderer's own material.
    static Ptr<Tween> Alpha(SceneObject& object, float to, float seconds);
    static Ptr<Tween> Color(SceneObject& object, const engine::Color& to, float seconds);

    // Any number, for as long as the object lives.
    static Ptr<Tween> Number(SceneObject& object, Callback<float()> get, Callback<void(float)> set, float to,
                             float seconds);
    // Any value that can be added and scaled, or a rotation.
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

    // Each step starts a tween when the one before has reached its target. One that is cancelled ends the sequence.
    static void InSequence(std::vector<Callback<Ptr<Tween>()>> steps);

    static bool Running(const SceneObject& object);
    // Without their end callbacks. The second form reaches all objects below, too.
    static void Cancel(const SceneObject& object);
    static void CancelBelow(const SceneObject& object);

private:
    static Ptr<Tween> Start(SceneObject& object, float seconds, Tween::Setter set);
    void Step();

    std::vector<Ptr<Tween>> running_;
};

}  // namespace engine
