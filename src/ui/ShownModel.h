// A model that a panel shows: the body on its anchor, its weapon and wings, and its animation. All previews use it;
// each adds only its own rules.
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

// Loads a template in the background for its owner. Only the last request counts: a template that comes for an earlier
// one, or after the owner's end, is ignored.
class LatestTemplateLoad {
public:
    using LoadedFunction = std::function<void(const engine::Ptr<engine::Template>& loaded)>;

    // `owner` has this object as a member. `onLoaded` gets null if there is no such template. It is called at once if
    // the template is there already.
    void Start(engine::Component& owner, const std::string& path, LoadedFunction onLoaded);
    void Cancel() { ++m_number; }

private:
    uint32_t m_number = 0;
};

class ShownModel {
public:
    using Object = engine::Ref<engine::SceneObject>;

    Object body, leftWeapon, rightWeapon, wing;
    // The clip that plays whenever another one is over.
    std::string standAction;
    bool bFinishReturn = false;  // standAction has to follow the present clip

    // Returns the row of a model; without one, writes a line to the log.
    static ConfigRow FindModelRowOrLog(int32_t modelId);
    // Return a new object of a model, or of a template; null if it can't be made.
    static engine::SceneObject* MakeModel(int32_t modelId);
    static engine::SceneObject* MakeModelOrWarn(int32_t modelId, const char* warningFormat);
    static engine::SceneObject* MakeFromTemplate(const std::string& path);
    static engine::SceneObject* MakeFromTemplate(const engine::Ptr<engine::Template>& source);
    // The warnings that MakeModelOrWarn() writes for parts of a person.
    static constexpr const char* clothesWarning = "加载衣服id:{0}失败";
    static constexpr const char* weaponWarning = "加载武器id:{0}失败";
    static constexpr const char* wingWarning = "加载翅膀id:{0}失败";
    static std::string GetTemplatePath(const ConfigRow& row) { return Column<std::string>(row, "skl"); }
    static engine::SceneObject* MakeFromTemplateOrLog(const std::string& path);

    // Puts a part on the middle of `point`, and activates it. With `keepSize` it stays as large in the world as it was.
    static void AttachPart(engine::SceneObject& part, engine::Transform& point, bool keepSize = false);
    // Puts a model on the anchor, in place of the last one, which is destroyed with its weapon and wings.
    void ReplaceModel(engine::SceneObject* model, engine::Transform& anchor);
    void DestroyModel();
    // Puts a weapon into the hands in place of the last one: as a whole into the right hand, or with `paired` a piece
    // into each. Null empties the hands. Destroys the pieces of `weapon` that no hand holds.
    void ReplaceWeapon(engine::SceneObject* weapon, bool paired);
    void ReplaceWeapon(int32_t modelId, bool paired);
    void ReplaceWings(engine::SceneObject* wings);

    engine::ClipPlayer* FindClipPlayer() const;
    bool HasClip(const std::string& clip) const;
    bool Play(const std::string& clip) const;
    // Plays a clip, and then standAction.
    void CrossFadeThenStand(const std::string& clip, float fade = 0) const;
    // Plays a clip, and then standAction. OnFrame() has to be called in each frame for that.
    void PlayThenStand(const std::string& clip);
    void OnFrame();

    // Returns how far a drag turns a model about the vertical axis, in degrees: `degreesPerTenPixels` for every 10
    // pixels, on a screen that is 720 high.
    static float DragAngle(const engine::PointerEvent* drag, float degreesPerTenPixels);
    // Turns an object by DragAngle() about one of its own axes.
    static void RotateByDrag(engine::Transform& transform, const engine::PointerEvent* drag, float degreesPerTenPixels,
                             const engine::Vec3& axis = {0, 1, 0});
    // Shows the picture of a camera on the RawImage of an object. Without a camera or its target, the object keeps its
    // picture.
    static void ShowCameraTexture(engine::SceneObject& object, const engine::Camera* camera);
    // Makes the scene of a preview below the panel manager's 3D root: at `position`, or without that where no other rig
    // is seen. Returns null, with a line in the log, if there is no template.
    static engine::SceneObject* MakePreviewRig(const std::string& templatePath, const engine::Vec3* position = nullptr);
    static engine::SceneObject* FindObjectBelow(const engine::SceneObject& rig, const std::string& name);
    static void DestroyAndClear(Object& object);
    // Gives the rig's camera a texture of its own: otherwise two rigs of one template draw into the same one.
    // DestroyPreviewRig() releases it.
    static void GiveCameraOwnTexture(const engine::SceneObject& rig);
    static void DestroyPreviewRig(Object& rig);
    // Gives the anchor the position and the rotation that a model's row has, and the scale 1.
    static void ApplyPose(engine::Transform& anchor, const ConfigRow& row);
    static engine::Camera* FindCameraBelow(const engine::SceneObject& rig) {
        return rig.FindBelow<engine::Camera>(true);
    }
};

// Shows the skills of a role, one at each call: the next one only when the last one is over.
class SkillSequence {
public:
    explicit SkillSequence(std::vector<std::string> clips) : actionNames(std::move(clips)) {}

    // Begins again with the first clip. PlayNextUnlessPlaying() does nothing before `earliestTime`, in seconds of game
    // time.
    void Restart(double earliestTime = 0);
    void Restart(std::vector<std::string> clips, double earliestTime);
    void PlayNextUnlessPlaying(const ShownModel& model);

private:
    std::vector<std::string> actionNames;
    size_t actionNameIndex = 0;
    double m_lastActionOverTime = 0;
};

}  // namespace QEND
