// Writes the poses and fields of clips onto an object and what lies below it, several clips in shares if need be. What
// a clip leaves out, below the object, has the pose from before any clip moved it. A transform gets its pose when
// somebody asks for it or for what hangs on it: bodies that nobody looks at cost nothing.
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
    ~ClipMixer() { Settle(); }

    // Time and share may be changed at any frame.
    std::vector<Layer>& Layers() { return layers_; }
    const std::vector<Layer>& Layers() const { return layers_; }
    // For adding and removing: what waits for its pose gets it first, from the layers as they are.
    std::vector<Layer>& Change() {
        Settle();
        changed_ = true;
        return layers_;
    }
    void Settle();

    std::shared_ptr<const Movement> Bind(const Transform& root, const Ptr<AnimationClip>& clip);
    // The present pose of all that `movement` gives one and no layer with a share does.
    std::shared_ptr<const Movement> Hold(const Movement& movement);

    // In each frame: finds again what was replaced below the root, before the times change, ...
    void Follow(const Transform& root);
    // ... and lets the poses follow afterwards.
    void Show();
    void WriteFields(Layer layer);

private:
    using Part = AnimationClip::PoseTrack::Part;
    static constexpr size_t parts = 3;

    struct Target final : PoseSource {
        Target(ClipMixer& mixer, int32_t index) : mixer(&mixer), index(index) {}
        void WritePose(Transform& transform) override;
        // Whether it still is the part at that path, and clips move it so: another one may have its number by now.
        bool Moves(const std::string& at, Part field) const {
            return transform && path == at && moves[static_cast<size_t>(field)];
        }

        ClipMixer* mixer;
        int32_t index;
        Ref<Transform> transform;
        std::string path;                               // where it hangs
        std::array<bool, parts> moves{};                // what some clip moves of it
        std::array<std::optional<Vec4>, parts> before;  // its pose until a clip first moved it
        bool waits = false;
    };

    int32_t TargetOf(const Transform& root, const std::string& path);
    void Await(Target& target);
    // False when no layer gives a pose to this part of it.
    bool Mix(int32_t target, Part part, Vec4& value) const;

    std::deque<Target> targets_;  // transforms know their places
    std::unordered_map<const AnimationClip*, std::shared_ptr<const Movement>> known_;
    std::vector<Layer> layers_;
    bool asked_ = true;     // not all targets wait
    bool changed_ = false;  // what no layer moves has yet to get its pose
};

}  // namespace engine
