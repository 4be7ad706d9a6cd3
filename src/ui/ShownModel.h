// A model that a panel shows: the body on its anchor, what hangs on it, and what it plays. All previews are built on
// it; each keeps only its rules for what is shown.
#pragma once

#include <functional>
#include <string>

#include "config/ConfigTables.h"
#include "engine/object/Runtime.h"
#include "engine/object/SceneObject.h"
#include "engine/scene/Template.h"
#include "engine/ui/PointerEvent.h"

namespace engine {
class Camera;
class ClipPlayer;
}  // namespace engine

namespace QEND {

// What somebody wishes to see, while it loads. Only the last wish counts: what comes for an earlier one, or after the
// owner's end, comes to nothing.
class LatestLoad {
public:
    using Then = std::function<void(const engine::Ptr<engine::Template>& loaded)>;

    // `owner` has this as a member. Calls back with none when there is no such template; at once when it is there.
    void Start(engine::Component& owner, const std::string& path, Then then);
    void Cancel() { ++m_number; }

private:
    uint32_t m_number = 0;
};

class ShownModel {
public:
    using Object = engine::Ref<engine::SceneObject>;

    Object body, leftWeapon, rightWeapon, wing;
    // Where it returns to after each other clip.
    std::string standAction;
    bool bFinishReturn = false;  // when the present one has ended

    // The row of a model; none with a line in the log.
    static ConfigRow RowOf(int32_t model);
    // A new object of a model, or of a template; none when it cannot be had.
    static engine::SceneObject* Make(int32_t model);
    static engine::SceneObject* MakePart(int32_t model, const char* warning);
    static engine::SceneObject* MakeFrom(const std::string& path);
    static engine::SceneObject* MakeFrom(const engine::Ptr<engine::Template>& source);
    // The warnings for what somebody wears.
    static constexpr const char* noClothes = "加载衣服id:{0}失败";
    static constexpr const char* noWeapon = "加载武器id:{0}失败";
    static constexpr const char* noWing = "加载翅膀id:{0}失败";
    // The template of a row.
    static std::string PathOf(const ConfigRow& row) { return Column<std::string>(row, "skl"); }
    static engine::SceneObject* MakeOrLog(const std::string& path);

    // Active, in the middle of that point; with `keepSize` as large in the world as it was.
    static void Hang(engine::SceneObject& part, engine::Transform& point, bool keepSize = false);
    // Stands there in place of the last one, whose parts go with it.
    void Put(engine::SceneObject* model, engine::Transform& anchor);
    void Clear();
    // In the hands, in place of the last one: as a whole in the right one, or with a piece for each. None empties them.
    bool HangWeapon(engine::SceneObject* weapon, bool paired);
    bool HangWeapon(int32_t model, bool paired);
    void HangWing(engine::SceneObject* wings);

    engine::ClipPlayer* Player() const;
    bool Has(const std::string& clip) const;
    bool Play(const std::string& clip) const;
    // And then stands again.
    void PlayOnce(const std::string& clip, float fade = 0) const;
    // The same, when OnFrame is called in each frame.
    void PlayAndReturn(const std::string& clip);
    void OnFrame();

    // In degrees about the axis up: a step for every 10 pixels of the drag, on a screen that is 720 high.
    static float TurnOf(const engine::PointerEvent* drag, float step);
    // Turns something by that, about an axis of its own.
    static void Turn(engine::Transform& what, const engine::PointerEvent* drag, float degrees,
                     const engine::Vec3& axis = {0, 1, 0});
    // The picture of a camera, on the image of this object.
    static void ShowPicture(engine::SceneObject& object, const engine::Camera* camera);
    // The scene of a preview, below the panel manager's 3D root: in this place, or without one where no other rig is
    // seen. None, with a line in the log, without a template.
    static engine::SceneObject* MakeRig(const std::string& path, const engine::Vec3* place = nullptr);
    static engine::SceneObject* Below(const engine::SceneObject& rig, const std::string& name);
    static void End(Object& object);
    // Two rigs of one template draw into the same texture, unless they get one each. It goes with the rig.
    static void OwnPicture(const engine::SceneObject& rig);
    static void EndRig(Object& rig);
    // Gives the anchor the pose that a model's row has.
    static void Pose(engine::Transform& anchor, const ConfigRow& row);
    static engine::Camera* CameraOf(const engine::SceneObject& rig) { return rig.FindBelow<engine::Camera>(true); }
};

// What a role can do, shown one after the other: each when the one before is over.
class ShowActions {
public:
    explicit ShowActions(std::vector<std::string> clips) : actionNames(std::move(clips)) {}

    // From the first one on, not before this time.
    void Restart(double time = 0);
    void Restart(std::vector<std::string> clips, double time);
    void PlayNext(const ShownModel& model);

private:
    std::vector<std::string> actionNames;
    size_t actionNameIndex = 0;
    double m_lastActionOverTime = 0;
};

}  // namespace QEND
