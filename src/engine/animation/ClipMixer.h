// Writes the poses and fields of clips onto an object and what lies below it, several clips in shares if need be.
#pragma once

#include <memory>
#include <unordered_map>
#include <vector>

#include "engine/animation/AnimationClip.h"
#include "engine/object/SceneObject.h"

namespace engine {

class ClipState;

class ClipMixer {
public:
    // What a clip, or a pose that stands still, changes below an object; so a frame looks up no names.
    struct Movement;

    struct Layer {
        std::shared_ptr<const Movement> movement;
        float time = 0;
        float share = 1;             // of the pose; what a transform gets from all layers together counts as whole
        ClipState* clock = nullptr;  // moves the time on; none = it stands still
    };

    ClipMixer() = default;
    ClipMixer(const ClipMixer&) = delete;

    // Time and share may be changed at any frame.
    std::vector<Layer>& Layers() { return layers_; }
    // For adding and removing.
    std::vector<Layer>& Change() { return layers_; }

    std::shared_ptr<const Movement> Bind(const Transform& root, const Ptr<AnimationClip>& clip);
    // The present pose of all that `movement` moves and no layer with a share does.
    std::shared_ptr<const Movement> Hold(const Movement& movement);

    // In each frame, after the times have changed. Finds again what was replaced below the root.
    void Show(const Transform& root);
    void WriteFields(Layer layer);

private:
    using Part = AnimationClip::PoseTrack::Part;
    static constexpr size_t parts = 3;

    int32_t TargetOf(const Transform& root, const std::string& path);
    // False when no layer moves this part of it.
    bool Mix(int32_t target, Part part, Vec4& value) const;

    void WritePose(int32_t target);

    std::vector<Ref<Transform>> targets_;
    std::unordered_map<const AnimationClip*, std::shared_ptr<const Movement>> known_;
    std::vector<Layer> layers_;
};

}  // namespace engine
