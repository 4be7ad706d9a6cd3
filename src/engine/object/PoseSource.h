// Gives a transform its local pose only when that is read: clips move bodies in this way, and most of them are out of
// sight.
#pragma once

namespace engine {

class Transform;

class PoseSource {
public:
    // Sets the pose. Called once after each `Transform::SetPoseAtNextRead`, at the first read or write of the pose or
    // of one below.
    virtual void WritePose(Transform& transform) = 0;

protected:
    ~PoseSource() = default;
};

}  // namespace engine
