// A piece of movement: how transforms below an object move, which fields of its components change, and which methods
// are called on the way. Shared by all who play it; without a model it is a length and calls.
#pragma once

#include <vector>

#include "engine/assets/Asset.h"
#include "engine/math/Curve.h"
#include "engine/math/Rotation.h"

namespace engine {

class AssetReaders;

// A call by name on the object that plays the clip.
class AnimationEvent : public Record {
public:
    static void Describe(Type<AnimationEvent>& type);

    float time = 0;
    std::string method;
    Value argument;             // none = called without
    bool needsReceiver = true;  // a call that nobody answers is logged
};

class AnimationClip : public Asset {
public:
    static void Describe(Type<AnimationClip>& type);
    static void AddReaders(AssetReaders& readers);

    enum class Wrap : uint8_t { Once, Loop, PingPong, Clamp };

    // Even movement between the keys of one transform; the first and the last pose hold outside.
    struct PoseTrack {
        enum class Part : uint8_t { Position, Rotation, Scale };
        std::string path;  // below the object that plays; empty = itself
        Part part = Part::Position;
        std::vector<float> times;
        std::vector<Vec4> values;  // rotations as quaternions
    };
    struct FieldTrack {
        std::string path;
        std::string component;  // the class, by the name that content files use
        std::string field;      // "alpha", or a part of a plain value: "color.a"
        Ptr<Curve> curve;
    };

    float length = 0;
    Wrap wrap = Wrap::Once;
    std::vector<PoseTrack> poses;
    std::vector<FieldTrack> fields;

    size_t ContentSize() const override;
    float Length() const { return length; }
    // In order of time. One that is added stays for all later plays.
    const std::vector<Ptr<AnimationEvent>>& Events() const { return events_; }
    void AddEvent(const Ptr<AnimationEvent>& event);

private:
    std::vector<Ptr<AnimationEvent>> events_;
};

}  // namespace engine
