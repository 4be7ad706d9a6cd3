// Applies clips to an object and the objects below it: sets their poses and fields, and mixes the poses of several
// clips. An object below that a clip leaves out gets the pose from before any clip moved it. A transform gets its pose
// only when that pose, or one below it, is read: bodies that nobody looks at cost nothing.
#pragma once

#include <array>
#include <deque>
#include <memory>
#include <optional>
#include <unordered_map>
#include <vector>

#include "engine/animation/AnimationClip.h"
#include "engine/object/SceneObject.h"

namespace engine {

class ClipState;

class ClipMixer {
public:
    // The transforms and fields that a clip, or a pose that stands still, changes below an object. They are found once,
    // so that a frame needs no search by name.
    struct ClipBinding;

    struct Layer {
        std::shared_ptr<const ClipBinding> binding;
        float time = 0;
        float blendWeight = 1;           // a transform gets the weighted mean of the layers that have a pose for it
        ClipState* clipState = nullptr;  // moves `time` on; null = the layer stands still
    };

    ClipMixer() = default;
    ClipMixer(const ClipMixer&) = delete;
    ~ClipMixer() { WritePendingPoses(); }

    // Callers may change the time and weight of a layer in any frame, but add and remove layers only with EditLayers.
    std::vector<Layer>& Layers() { return layers_; }
    const std::vector<Layer>& Layers() const { return layers_; }
    // Returns the layers, for adding and removing some. Transforms that wait for their pose get it first, from the
    // layers as they are now.
    std::vector<Layer>& EditLayers() {
        WritePendingPoses();
        layersChanged_ = true;
        return layers_;
    }
    void WritePendingPoses();

    std::shared_ptr<const ClipBinding> FindOrCreateBinding(const Transform& root, const Ptr<AnimationClip>& clip);
    // Keeps the present pose of each transform that `binding` or an earlier clip moves, unless a layer with a weight
    // gives it one.
    std::shared_ptr<const ClipBinding> CaptureUnlayeredParts(const ClipBinding& binding);

    // Has to be called in each frame, before the times of the layers change: finds the transforms and components anew
    // if objects below the root have come, gone or moved.
    void RefreshTargets(const Transform& root);
    // Has to be called in each frame, after the times have changed: lets the transforms follow.
    void UpdatePoses();
    void WriteFields(Layer layer);

private:
    using Part = AnimationClip::PoseTrack::Part;
    static constexpr size_t partCount = 3;

    struct Target final : PoseSource {
        Target(ClipMixer& mixer, int32_t index) : mixer(&mixer), index(index) {}
        void WritePose(Transform& to) override;
        // Whether this still stands for the transform at that path, and clips move this part of its pose. Once its
        // transform has gone, it is used for another one.
        bool IsTargetOf(const std::string& trackPath, Part trackPart) const {
            return transform && path == trackPath && movedParts[static_cast<size_t>(trackPart)];
        }

        ClipMixer* mixer;
        int32_t index;
        Ref<Transform> transform;
        std::string path;                          // below the root
        std::array<bool, partCount> movedParts{};  // the parts of the pose that some clip moves
        // The pose from before any clip moved it; none for the root.
        std::array<std::optional<Vec4>, partCount> originalPose;
        bool isPosePending = false;
    };

    int32_t TryFindOrAddTarget(const Transform& root, const std::string& path);
    void UpdatePose(Target& target);
    // Returns false if no layer has a value for this part of the target's pose.
    bool TryMixPosePart(int32_t target, Part part, Vec4& value) const;

    std::deque<Target> targets_;  // a deque, as transforms keep pointers to its items
    std::unordered_map<const AnimationClip*, std::shared_ptr<const ClipBinding>> bindings_;
    std::vector<Layer> layers_;
    // Some targets no longer wait for a pose, so `UpdatePoses` has to call `SetPoseAtNextRead` for them.
    bool mustUpdatePoses_ = true;
    // Layers came or went, so `UpdatePoses` also has to set the transforms that none of them moves.
    bool layersChanged_ = false;
};

}  // namespace engine
