/*
 * Computes the pose and field of view of a shot for one moment of its event. The eased share of
 * the duration picks a point on the splines through `way`, `eyes` and `view`; with `goesHome` the
 * result is then drawn towards the main camera by the same share.
 */
#include "engine/sequence/SequenceShot.h"

#include <algorithm>
#include <cmath>

#include "engine/render/Camera.h"

namespace engine {
namespace {

// The point at `share` on the smooth line through `points`: 0 is the first one, 1 the last one.
template <class T>
T SplinePoint(const std::vector<T>& points, float share) {
    // Needs at least one point. With 3 points, share 0.75 is position 1.5, so segment 1 with t =
    // 0.5. Share 1 is position 2, which the clamp turns into segment 1 with t = 1: exactly the
    // last point.
    const auto last = std::ptrdiff_t(points.size()) - 1;
    const float position = share * float(last);
    const auto from = std::clamp<std::ptrdiff_t>(std::ptrdiff_t(position), 0, std::max<std::ptrdiff_t>(last - 1, 0));
    const float t = position - float(from);
    // Neighbours beyond the ends repeat the end point, so a single point gives itself.
    auto at = [&](std::ptrdiff_t i) { return points[size_t(std::clamp<std::ptrdiff_t>(i, 0, last))]; };
    const T a = at(from - 1), b = at(from), c = at(from + 1), d = at(from + 2);
    return b + ((c - a) * t + (a * 2.0f - b * 5.0f + c * 4.0f - d) * (t * t) +
                (b * 3.0f - a - c * 3.0f + d) * (t * t * t)) *
                   0.5f;
}

}  // namespace

void SequenceShot::Describe(Type<SequenceShot>& type) {
    type.Base<SequenceEvent>()
        .Fields<&SequenceShot::way, &SequenceShot::eyes, &SequenceShot::view, &SequenceShot::easing,
                &SequenceShot::goesHome>();
}

std::string SequenceShot::MissingSettingText() const {
    if (duration <= 0) return "a \"duration\" above 0";
    if (way.empty()) return "\"way\", such as [[31, 1.5, 32]]";
    return eyes.empty() ? "\"eyes\", the points that it looks at" : "";
}

void SequenceShot::OnProcess(float elapsedSeconds) {
    if (way.empty()) return;
    const float share = ApplyEasing(easing, duration > 0 ? std::clamp(elapsedSeconds / duration, 0.0f, 1.0f) : 1);
    Transform& moved = AffectedObject->GetTransform();
    // An object that moves itself can't be the space of its own points, or each step would shift
    // them for the next one.
    const Transform* space = &moved == &GetTransform() ? moved.Parent() : &GetTransform();
    auto inWorld = [&](const Vec3& point) { return space ? space->PointToWorld(point) : point; };
    Vec3 position = inWorld(SplinePoint(way, share));
    Quat rotation = eyes.empty() ? moved.Rotation() : FromLook(inWorld(SplinePoint(eyes, share)) - position);
    auto* camera = AffectedObject->GetComponent<Camera>();
    // The 0 is not used, since only a camera receives the field of view below.
    float fieldOfView = !view.empty() ? SplinePoint(view, share) : camera ? camera->fieldOfView : 0;
    const Camera* mainCamera = goesHome ? Camera::Main() : nullptr;
    if (mainCamera && mainCamera != camera) {
        position = Lerp(position, mainCamera->GetTransform().Position(), share);
        // The camera stays upright all the way.
        rotation = FromLook(Slerp(rotation, mainCamera->GetTransform().Rotation(), share) * axis::Forward);
        if (camera) fieldOfView += (mainCamera->fieldOfView - fieldOfView) * share;
    }
    moved.SetPosition(position);
    moved.SetRotation(rotation);
    if (camera) camera->fieldOfView = fieldOfView;
}

}  // namespace engine
