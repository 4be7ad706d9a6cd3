// A model that a panel shows: the body on its anchor, what hangs on it, and what it plays. All previews are built on
// it; each keeps only its rules for what is shown.
#pragma once

#include <string>

#include "config/ConfigTables.h"
#include "engine/object/Runtime.h"
#include "engine/object/SceneObject.h"
#include "engine/ui/PointerEvent.h"

namespace engine {
class Camera;
class ClipPlayer;
}  // namespace engine

namespace QEND {

// The job that holds a piece of its weapon in each hand.
constexpr int32_t twoBlades = 4;

class ShownModel {
public:
    using Object = engine::Ref<engine::SceneObject>;

    Object body, leftWeapon, rightWeapon, wing;
    // Where it returns to after each other clip.
    std::string standAction;

    // The row of a model; none with a line in the log.
    static ConfigRow RowOf(int32_t model);
    // A new object of a model, or of a template; none when it cannot be had.
    static engine::SceneObject* Make(int32_t model);
    static engine::SceneObject* MakeFrom(const std::string& path);

    // Stands there in place of the last one, whose parts go with it.
    void Put(engine::SceneObject* model, engine::Transform& anchor);
    void Clear();
    // In the hands, in place of the last one: as a whole in the right one, or with a piece for each. None empties them.
    bool HangWeapon(engine::SceneObject* weapon, bool paired);
    void HangWing(engine::SceneObject* wings);

    engine::ClipPlayer* Player() const;
    bool Has(const std::string& clip) const;
    bool Play(const std::string& clip) const;
    // And then stands again.
    void PlayOnce(const std::string& clip, float fade = 0) const;

    // Turns by a fixed step about its own axis, whatever the length of a drag.
    static void Turn(engine::Transform& what, const engine::PointerEvent* drag, float degrees,
                     const engine::Vec3& axis = {0, 1, 0});
    // The picture of a camera, on the image of this object.
    static void ShowPicture(engine::SceneObject& object, const engine::Camera* camera);
    // As a model's row has it.
    static void Pose(engine::Transform& anchor, const ConfigRow& row);
    static engine::Camera* CameraOf(const engine::SceneObject& rig) { return rig.FindBelow<engine::Camera>(true); }
};

}  // namespace QEND
