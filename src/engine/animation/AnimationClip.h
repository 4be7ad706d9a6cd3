// An animation clip: how transforms below an object move, which fields of its components change, and which methods are
// called on the way. All players share it. A clip may also have no movement: then it is only a length and calls.
#pragma once

#include <vector>

#include "engine/assets/Asset.h"
#include "engine/math/Curve.h"
#include "engine/math/Rotation.h"

namespace engine {

class AssetReaders;

// Calls a method on the object that plays the clip, when the clip gets to `time`.
class AnimationEvent : public Record {
public:
    static void Describe(Type<AnimationEvent>& type);

    float time = 0;  // seconds from the beginning of the clip
    std::string method;
    Value argument;             // none = the method is called without an argument
    bool needsReceiver = true;  // logs a warning if no component of the object has the method
};

class AnimationClip : public Asset {
public:
    static void Describe(Type<AnimationClip>& type);
    static void AddReaders(AssetReaders& readers);

    enum class Wrap : uint8_t { Once, Loop, PingPong, Clamp };

    // The keys of one part of a transform's pose. It moves evenly from key to key; before the first key and after the
    // last one it stands still.
    struct PoseTrack {
        enum class Part : uint8_t { Position, Rotation, Scale };
        std::string path;  // of the transform, below the object that plays the clip; empty = that object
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
    // The events in order of time. An added event stays in the clip, for all who play it.
    const std::vector<Ptr<AnimationEvent>>& Events() const { return events_; }
    void AddEvent(const Ptr<AnimationEvent>& event);

private:
    std::vector<Ptr<AnimationEvent>> events_;
};

}  // namespace engine
