// Clips and animator states from content files. docs/models.md shows them.
#include "engine/animation/AnimatorStates.h"
#include "engine/assets/FieldReader.h"

namespace engine {
namespace {

using Part = AnimationClip::PoseTrack::Part;

// One track of the file can hold keys for position, rotation and scale; each list becomes a pose
// track of its own with the same path.
void ReadPoses(const Json& track, AnimationClip& clip) {
    constexpr std::pair<const char*, Part> parts[] = {
        {"position", Part::Position}, {"rotation", Part::Rotation}, {"scale", Part::Scale}};
    for (const auto& [name, part] : parts) {
        const Json* keys = track.Find(name);
        if (!keys) continue;
        AnimationClip::PoseTrack poseTrack{track.Text("path", ""), part, {}, {}};
        for (const Json& key : keys->Items()) {
            const auto& items = key.Items();
            std::string line = "line " + std::to_string(key.Line()) + ": ";
            // Has to come before `number`, which reads the items by index.
            if (items.size() != 4)
                throw TypeMismatch(line + "a key must be a time and three numbers, such as [0.5, 0, 1, 0]");
            auto number = [&](size_t index) { return float(items[index].Number()); };
            // Equal times are refused too, since sampling divides by the time between two
            // neighbouring keys: after a key at 0.5, another at 0.5 throws, while 0.6 passes.
            if (!poseTrack.times.empty() && number(0) <= poseTrack.times.back())
                throw TypeMismatch(line + "the keys are not in order of time");
            poseTrack.times.push_back(number(0));
            Vec3 value{number(1), number(2), number(3)};
            // Rotations are three Euler angles in the file but are kept as quaternions, as the
            // mixer blends them in that form.
            Quat rotation = FromEuler(value);
            poseTrack.values.push_back(part == Part::Rotation ? Vec4{rotation.x, rotation.y, rotation.z, rotation.w}
                                                              : Vec4{value.x, value.y, value.z, 0});
        }
        // A list without keys adds no track, so sampling can rely on a first and a last key.
        if (!poseTrack.times.empty()) clip.poses.push_back(std::move(poseTrack));
    }
}

Ptr<Asset> ReadClip(const AssetSource& source) {
    Json json = Json::ParseContentFile(source.bytes);
    FieldReader reader(source);
    auto clip = New<AnimationClip>();
    clip->length = float(json.At("length").Number());
    // The three named keys are handled by hand: `length` is described without a setter, and tracks
    // and events need objects built for them.
    reader.ReadFields(json, *clip, {"length", "tracks", "events"});
    if (const Json* tracks = json.Find("tracks")) {
        for (const Json& track : tracks->Items()) {
            ReadPoses(track, *clip);
            const Json* field = track.Find("field");
            // A track without a field only moves poses; one with both adds to both lists, under
            // the same path.
            if (!field) continue;
            auto curve = FromValue<Ptr<Curve>>(reader.ReadValue(track.At("curve"), ValueTypeOf<Ptr<Curve>>()));
            clip->fields.push_back({track.Text("path", ""), track.At("component").Text(), field->Text(), curve});
        }
    }
    if (const Json* events = json.Find("events")) {
        for (const Json& each : events->Items()) {
            auto event = New<AnimationEvent>();
            reader.ReadFields(each, *event);
            // The event is filled first, because its time decides its place. The file may
            // therefore list events in any order.
            clip->AddEvent(event);
        }
    }
    return clip;
}

Ptr<Asset> ReadStates(const AssetSource& source) {
    auto states = New<AnimatorStates>();
    // The described members are enough here: the list of states and the name under "default".
    FieldReader(source).ReadFields(Json::ParseContentFile(source.bytes), *states);
    return states;
}

}  // namespace

void AnimationClip::AddReaders(AssetReaders& readers) { readers.Add(".clip", &ReadClip); }
void AnimatorStates::AddReaders(AssetReaders& readers) { readers.Add(".animator", &ReadStates); }

}  // namespace engine
