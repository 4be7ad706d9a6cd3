// Writes the poses and fields of clips onto an object and what lies below it, several clips in shares if need be. Knows
// the transforms and members that each clip moves, so that a frame looks up no names.
#pragma once

#include <unordered_map>
#include <vector>

#include "engine/animation/AnimationClip.h"
#include "engine/object/SceneObject.h"

namespace engine {

class ClipMixer {
public:
    // Finds again what was missing or has gone since; call it when a clip starts.
    void Prepare(const Transform& root, const Ptr<AnimationClip>& clip);

    // In each frame: every clip with its share, then all at once. Shares need not add up to 1.
    void Mix(const AnimationClip& clip, float time, float share);
    void Apply();
    void WriteFields(const AnimationClip& clip, float time);

private:
    using Part = AnimationClip::PoseTrack::Part;

    struct Target {
        Ref<Transform> transform;
        std::array<Vec4, 3> sums{};  // by part
        std::array<float, 3> shares{};
    };
    struct Field {
        Ref<Component> component;
        const Member* member = nullptr;
        const Member* part = nullptr;  // of a plain value
    };
    struct Binding {
        Ptr<AnimationClip> clip;
        std::vector<int32_t> targets;  // for each pose track; -1 = missing
        std::vector<Field> fields;     // for each field track
    };

    int32_t TargetOf(const Transform& root, const std::string& path);

    std::vector<Target> targets_;
    std::unordered_map<const AnimationClip*, Binding> bindings_;
};

}  // namespace engine
