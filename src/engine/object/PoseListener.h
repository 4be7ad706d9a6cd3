// The base of everything that follows the world pose of a transform, such as a body in the world of physics.
// OnPoseOutdated is called when the pose may have changed: once, until somebody reads the pose again.
#pragma once

namespace engine {

class PoseListener {
public:
    virtual ~PoseListener() = default;
    virtual void OnPoseOutdated() = 0;

private:
    friend class Transform;
    PoseListener* next_ = nullptr;
};

}  // namespace engine
