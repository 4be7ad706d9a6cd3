#include "engine/animation/ClipMixer.h"

#include <algorithm>
#include <cmath>

#include "engine/object/Runtime.h"

namespace engine {
namespace {

using PoseTrack = AnimationClip::PoseTrack;

Vec4 Sample(const PoseTrack& track, float time) {
    if (track.times.size() == 1 || time <= track.times.front()) return track.values.front();
    if (time >= track.times.back()) return track.values.back();
    size_t next = std::upper_bound(track.times.begin(), track.times.end(), time) - track.times.begin();
    float share = (time - track.times[next - 1]) / (track.times[next] - track.times[next - 1]);
    const Vec4 &before = track.values[next - 1], &after = track.values[next];
    if (track.part != PoseTrack::Part::Rotation) return Lerp(before, after, share);
    Quat turned = Slerp({before.x, before.y, before.z, before.w}, {after.x, after.y, after.z, after.w}, share);
    return {turned.x, turned.y, turned.z, turned.w};
}

Value FieldValue(float number, const ValueType& type) {
    if (type.kind == ValueType::Kind::Bool) return number >= 0.5f;
    if (type.kind == ValueType::Kind::Float) return double{number};
    return static_cast<int64_t>(std::lround(number));
}

bool TakesNumbers(const Member& member) {
    using Kind = ValueType::Kind;
    if (!member.type || !member.Writable()) return false;
    Kind kind = member.type->kind;
    return kind == Kind::Bool || kind == Kind::Int || kind == Kind::Float || kind == Kind::Enum;
}

}  // namespace

int32_t ClipMixer::TargetOf(const Transform& root, const std::string& path) {
    const Transform* found = path.empty() ? &root : root.FindChild(path);
    if (!found) return -1;
    auto known =
        std::find_if(targets_.begin(), targets_.end(), [&](const Target& target) { return target.transform == found; });
    if (known == targets_.end()) known = targets_.insert(known, Target{const_cast<Transform*>(found)});
    return static_cast<int32_t>(known - targets_.begin());
}

void ClipMixer::Prepare(const Transform& root, const Ptr<AnimationClip>& clip) {
    Binding& binding = bindings_[clip.Get()];
    bool complete = binding.clip.Stored() && binding.targets.size() == clip->poses.size() &&
                    binding.fields.size() == clip->fields.size();
    for (int32_t target : binding.targets) complete = complete && target >= 0 && targets_[target].transform;
    for (const Field& field : binding.fields) complete = complete && field.component;
    if (complete) return;

    binding.clip = clip;
    binding.targets.clear();
    binding.fields.clear();
    for (const PoseTrack& track : clip->poses)
        binding.targets.push_back(track.times.empty() ? -1 : TargetOf(root, track.path));
    for (const auto& track : clip->fields) {
        Field field;
        const Transform* at = track.path.empty() ? &root : root.FindChild(track.path);
        const TypeInfo* type = Runtime::Current().Types().Find(track.component);
        Component* component = at && type ? at->Owner().GetComponent(*type) : nullptr;
        size_t dot = track.field.find('.');
        field.member = component ? component->GetType().Find(track.field.substr(0, dot)) : nullptr;
        if (field.member && dot != std::string::npos) {
            bool plain = field.member->type && field.member->type->kind == ValueType::Kind::Struct;
            field.part = plain ? field.member->type->type().Find(track.field.substr(dot + 1)) : nullptr;
            if (!field.part) field.member = nullptr;
        }
        if (field.member && TakesNumbers(field.part ? *field.part : *field.member)) field.component = component;
        if (component && !field.component)
            log::Warning("clip " + clip->Name() + ": " + track.component + " has no number " + track.field);
        binding.fields.push_back(field);
    }
}

void ClipMixer::Mix(const AnimationClip& clip, float time, float share) {
    const Binding& binding = bindings_.at(&clip);
    for (size_t i = 0; i < binding.targets.size(); ++i) {
        if (binding.targets[i] < 0) continue;
        const PoseTrack& track = clip.poses[i];
        Target& target = targets_[binding.targets[i]];
        auto part = static_cast<size_t>(track.part);
        Vec4 value = Sample(track, time);
        // The same rotation can be written with two signs; only like ones can be added.
        if (track.part == Part::Rotation && Dot(value, target.sums[part]) < 0) value = -value;
        target.sums[part] += value * share;
        target.shares[part] += share;
    }
}

void ClipMixer::Apply() {
    for (Target& target : targets_) {
        Transform* transform = target.transform.Get();
        for (size_t part = 0; part < target.sums.size(); ++part) {
            float share = std::exchange(target.shares[part], 0);
            Vec4 sum = std::exchange(target.sums[part], {});
            if (share <= 0 || !transform) continue;
            if (static_cast<Part>(part) == Part::Rotation) {
                transform->SetLocalRotation(Unit(Quat{sum.x, sum.y, sum.z, sum.w}));
            } else {
                Vec3 value = Vec3{sum.x, sum.y, sum.z} / share;
                static_cast<Part>(part) == Part::Position ? transform->SetLocalPosition(value)
                                                          : transform->SetLocalScale(value);
            }
        }
    }
}

void ClipMixer::WriteFields(const AnimationClip& clip, float time) {
    const Binding& binding = bindings_.at(&clip);
    for (size_t i = 0; i < binding.fields.size(); ++i) {
        const Field& field = binding.fields[i];
        Object* component = field.component.Get();
        if (!component) continue;
        float number = clip.fields[i].curve ? clip.fields[i].curve->Evaluate(time) : 0;
        if (!field.part) {
            field.member->Write(component, FieldValue(number, *field.member->type));
        } else {
            Value whole = field.member->Read(component);
            field.part->Write(TypeInfo::Self(whole, field.member->type->type()), FieldValue(number, *field.part->type));
            field.member->Write(component, whole);
        }
    }
}

}  // namespace engine
