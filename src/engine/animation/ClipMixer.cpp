#include "engine/animation/ClipMixer.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Find.h"
#include "engine/object/Runtime.h"

namespace engine {
namespace {

using PoseTrack = AnimationClip::PoseTrack;

Vec4 SampleTrack(const PoseTrack& track, float time) {
    if (track.times.size() == 1 || time <= track.times.front()) return track.values.front();
    if (time >= track.times.back()) return track.values.back();
    size_t next = std::ranges::upper_bound(track.times, time) - track.times.begin();
    float share = (time - track.times[next - 1]) / (track.times[next] - track.times[next - 1]);
    const Vec4 &before = track.values[next - 1], &after = track.values[next];
    if (track.part != PoseTrack::Part::Rotation) return Lerp(before, after, share);
    Quat rotation = Slerp({before.x, before.y, before.z, before.w}, {after.x, after.y, after.z, after.w}, share);
    return {rotation.x, rotation.y, rotation.z, rotation.w};
}

Vec4 GetPosePart(const Transform& transform, PoseTrack::Part part) {
    if (part == PoseTrack::Part::Rotation) {
        const Quat& rotation = transform.LocalRotation();
        return {rotation.x, rotation.y, rotation.z, rotation.w};
    }
    const Vec3& value = part == PoseTrack::Part::Position ? transform.LocalPosition() : transform.LocalScale();
    return {value.x, value.y, value.z, 0};
}

Value ToFieldValue(float number, const ValueType& type) {
    if (type.kind == ValueType::Kind::Bool) return number >= 0.5f;
    if (type.kind == ValueType::Kind::Float) return double{number};
    return static_cast<int64_t>(std::lround(number));
}

bool AcceptsNumbers(const Member& member) {
    using Kind = ValueType::Kind;
    if (!member.type || !member.IsWritable()) return false;
    Kind kind = member.type->kind;
    return kind == Kind::Bool || kind == Kind::Int || kind == Kind::Float || kind == Kind::Enum;
}

const Transform* FindAtPath(const Transform& root, const std::string& path) {
    return path.empty() ? &root : root.FindChild(path);
}

Component* FindTrackComponent(const Transform& root, const AnimationClip::FieldTrack& track) {
    const Transform* at = FindAtPath(root, track.path);
    const TypeInfo* type = Runtime::Current().Types().Find(track.component);
    return at && type ? at->Owner().GetComponent(*type) : nullptr;
}

}  // namespace

struct ClipMixer::ClipBinding {
    struct Field {
        Ref<Component> component;
        const Member* member = nullptr;
        // the part of a plain value that changes, such as "a" of "color.a"; null = the whole member
        const Member* part = nullptr;
    };

    // These members are read in each frame, so they lie side by side in memory, which is faster.
    Ptr<AnimationClip> clip;  // null = a pose that stands still
    mutable uint32_t structureVersion = 0;
    bool complete = true;       // all transforms and components that the clip names were found
    std::vector<Field> fields;  // one for each field track
    std::vector<int32_t> targets;
    // by index of the target: the track for each part of its pose, or -1
    std::vector<std::array<int32_t, partCount>> tracks;

    std::vector<Vec4> heldPoseValues;   // the values of a pose that stands still
    std::vector<int32_t> trackTargets;  // the target of each pose track; -1 = none

    int32_t TrackOf(int32_t target, Part part) const {
        return static_cast<size_t>(target) < tracks.size() ? tracks[target][static_cast<size_t>(part)] : -1;
    }
    void SetTrack(int32_t target, Part part, size_t track) {
        if (!Contains(targets, target)) targets.push_back(target);
        if (static_cast<size_t>(target) >= tracks.size()) tracks.resize(target + 1, {-1, -1, -1});
        tracks[target][static_cast<size_t>(part)] = static_cast<int32_t>(track);
    }
    bool IsCurrentFor(const Transform& root) const {
        return !clip.Stored() || (structureVersion == root.StructureVersion() && fields.size() == clip->fields.size());
    }
    // Whether each track still leads to the same transform or component, although something below the root has changed,
    // such as an effect that hangs there for a moment.
    bool RevalidateTargets(const ClipMixer& mixer, const Transform& root) const {
        if (trackTargets.size() != clip->poses.size() || fields.size() != clip->fields.size()) return false;
        for (size_t i = 0; i < trackTargets.size(); ++i) {
            const PoseTrack& track = clip->poses[i];
            const bool isSame = trackTargets[i] < 0
                                    ? track.times.empty() || !FindAtPath(root, track.path)
                                    : mixer.targets_[trackTargets[i]].IsTargetOf(track.path, track.part);
            if (!isSame) return false;
        }
        for (size_t i = 0; i < fields.size(); ++i) {
            if (fields[i].component != FindTrackComponent(root, clip->fields[i])) return false;
        }
        structureVersion = root.StructureVersion();
        return true;
    }
};

// --- Finding what moves

int32_t ClipMixer::TryFindOrAddTarget(const Transform& root, const std::string& path) {
    const Transform* found = FindAtPath(root, path);
    if (!found) return -1;
    Target* freeTarget = nullptr;
    for (Target& target : targets_) {
        if (target.transform == found) return target.index;
        if (!target.transform) freeTarget = &target;
    }
    if (!freeTarget) freeTarget = &targets_.emplace_back(*this, static_cast<int32_t>(targets_.size()));
    freeTarget->transform = const_cast<Transform*>(found);
    freeTarget->path = path;
    freeTarget->movedParts = {};
    freeTarget->originalPose = {};
    freeTarget->isPosePending = false;
    return freeTarget->index;
}

std::shared_ptr<const ClipMixer::ClipBinding> ClipMixer::FindOrCreateBinding(const Transform& root,
                                                                             const Ptr<AnimationClip>& clip) {
    auto& binding = bindings_[clip.Get()];
    if (binding && binding->complete && binding->IsCurrentFor(root)) return binding;
    // A transform that is no longer at its path isn't moved any more, even if it still is below the same root.
    for (Target& target : targets_) {
        if (target.transform && target.transform != FindAtPath(root, target.path)) target.transform = nullptr;
    }
    if (binding && binding->RevalidateTargets(*this, root)) return binding;

    auto newBinding = std::make_shared<ClipBinding>();
    newBinding->clip = clip;
    newBinding->structureVersion = root.StructureVersion();
    for (size_t i = 0; i < clip->poses.size(); ++i) {
        const PoseTrack& track = clip->poses[i];
        int32_t target = track.times.empty() ? -1 : TryFindOrAddTarget(root, track.path);
        newBinding->trackTargets.push_back(target);
        if (target < 0) {
            newBinding->complete = false;
            continue;
        }
        newBinding->SetTrack(target, track.part, i);
        const auto part = static_cast<size_t>(track.part);
        // Not for the root itself: others place it, so a clip changes only the parts of its pose for which it has
        // tracks.
        if (!std::exchange(targets_[target].movedParts[part], true) && !track.path.empty())
            targets_[target].originalPose[part] = GetPosePart(*targets_[target].transform, track.part);
    }
    for (const auto& track : clip->fields) {
        ClipBinding::Field field;
        Component* component = FindTrackComponent(root, track);
        size_t dot = track.field.find('.');
        field.member = component ? component->GetType().Find(track.field.substr(0, dot)) : nullptr;
        if (field.member && dot != std::string::npos) {
            bool plain = field.member->type && field.member->type->kind == ValueType::Kind::Struct;
            field.part = plain ? field.member->type->type().Find(track.field.substr(dot + 1)) : nullptr;
            if (!field.part) field.member = nullptr;
        }
        if (field.member && AcceptsNumbers(field.part ? *field.part : *field.member)) field.component = component;
        if (component && !field.component)
            log::Warning("clip " + clip->Name() + ": " + track.component + " has no field " + track.field +
                         " of numbers");
        newBinding->complete &= component != nullptr;
        newBinding->fields.push_back(field);
    }
    return binding = newBinding;
}

std::shared_ptr<const ClipMixer::ClipBinding> ClipMixer::CaptureUnlayeredParts(const ClipBinding& binding) {
    // The last held pose is used again once no layer shows it. Its key is null, as it belongs to no clip.
    auto& heldPose = bindings_[nullptr];
    if (!heldPose || heldPose.use_count() > 1) heldPose = std::make_shared<ClipBinding>();
    auto pose = std::const_pointer_cast<ClipBinding>(heldPose);
    pose->heldPoseValues.clear();
    pose->targets.clear();
    pose->tracks.clear();
    for (const Target& target : targets_) {
        const Transform* transform = target.transform.Get();
        for (Part part : {Part::Position, Part::Rotation, Part::Scale}) {
            const bool movedByClips =
                target.originalPose[static_cast<size_t>(part)] || binding.TrackOf(target.index, part) >= 0;
            Vec4 mixed;
            if (!transform || !movedByClips || TryMixPosePart(target.index, part, mixed)) continue;
            pose->SetTrack(target.index, part, pose->heldPoseValues.size());
            pose->heldPoseValues.push_back(GetPosePart(*transform, part));
        }
    }
    return pose;
}

// --- Poses

void ClipMixer::RefreshTargets(const Transform& root) {
    for (Layer& layer : layers_) {
        if (layer.binding->IsCurrentFor(root)) continue;
        WritePendingPoses();
        layer.binding = FindOrCreateBinding(root, layer.binding->clip);
    }
}

void ClipMixer::UpdatePoses() {
    if (!mustUpdatePoses_) return;
    mustUpdatePoses_ = false;
    for (const Layer& layer : layers_) {
        for (int32_t index : layer.binding->targets) UpdatePose(targets_[index]);
    }
    // After a change of the layers, transforms that none of them moves need their pose once: from then on they stand
    // still.
    if (!std::exchange(layersChanged_, false)) return;
    for (Target& target : targets_) UpdatePose(target);
}

void ClipMixer::UpdatePose(Target& target) {
    Transform* transform = target.isPosePending ? nullptr : target.transform.Get();
    if (!transform) return;
    if (&transform->GetType() == &TypeOf<Transform>()) {
        target.isPosePending = true;
        transform->SetPoseAtNextRead(target);
    } else {
        target.WritePose(*transform);  // at once: the place of a rectangle depends on more than its pose
    }
}

void ClipMixer::WritePendingPoses() {
    mustUpdatePoses_ = true;
    for (Target& target : targets_) {
        if (!target.isPosePending) continue;
        if (const Transform* transform = target.transform.Get()) transform->LocalPosition();
        target.isPosePending = false;
    }
}

bool ClipMixer::TryMixPosePart(int32_t target, Part part, Vec4& value) const {
    const auto& originalValue = targets_[target].originalPose[static_cast<size_t>(part)];
    Vec4 sum;
    float totalWeight = 0;
    for (const Layer& layer : layers_) {
        const ClipBinding& binding = *layer.binding;
        if (layer.blendWeight <= 0) continue;
        const bool isHeldPose = !binding.clip.Stored();
        Vec4 layerValue;
        if (const int32_t track = binding.TrackOf(target, part); track >= 0)
            layerValue =
                isHeldPose ? binding.heldPoseValues[track] : SampleTrack(binding.clip->poses[track], layer.time);
        else if (originalValue && !isHeldPose)
            layerValue = *originalValue;
        else
            continue;
        // The same rotation can be written with two signs; only like ones can be added.
        if (part == Part::Rotation && Dot(layerValue, sum) < 0) layerValue = -layerValue;
        sum += layerValue * layer.blendWeight;
        totalWeight += layer.blendWeight;
    }
    if (totalWeight <= 0) return false;
    value = sum / totalWeight;
    return true;
}

void ClipMixer::Target::WritePose(Transform& to) {
    isPosePending = false;
    mixer->mustUpdatePoses_ = true;
    Vec4 value;
    auto mixes = [&](Part part) {
        return movedParts[static_cast<size_t>(part)] && mixer->TryMixPosePart(index, part, value);
    };
    if (mixes(Part::Position)) to.SetLocalPosition(Xyz(value));
    if (mixes(Part::Rotation)) to.SetLocalRotation({value.x, value.y, value.z, value.w});
    if (mixes(Part::Scale)) to.SetLocalScale(Xyz(value));
}

// --- Fields

// Takes a copy of the layer, since a field that is written may start another clip, which changes the layers.
void ClipMixer::WriteFields(Layer layer) {
    const ClipBinding& binding = *layer.binding;
    for (size_t i = 0; i < binding.fields.size(); ++i) {
        const ClipBinding::Field& field = binding.fields[i];
        Object* component = field.component.Get();
        if (!component) continue;
        const auto& track = binding.clip->fields[i];
        float number = track.curve ? track.curve->Evaluate(layer.time) : 0;
        if (!field.part) {
            field.member->Write(component, ToFieldValue(number, *field.member->type));
        } else {
            Value structValue = field.member->Read(component);
            field.part->Write(TypeInfo::SelfAddress(structValue, field.member->type->type()),
                              ToFieldValue(number, *field.part->type));
            field.member->Write(component, structValue);
        }
    }
}

}  // namespace engine
